#include <cmath>
#include <cstdio>
#include <random>

#include "plugin/shell/product_shell.h"
#include "products.h"
#include "tests/support/effect_fixture.h"
#include "values/enums.h"
#include "values/store_context.h"

// With any settings, the output stays within reason and dies away.

namespace {

// A product whose settings are each at an end of their range, or anywhere between.
class Corner {
public:
    Corner(const ZProduct& product, unsigned number) : random(number), shell(product) {
        DrawCurves();
        for (int index = 0; index < shell.GetParameterCount(); ++index) {
            const double position = Draw();
            if (IsFree(shell.GetParameterID(index))) shell.SetParameter(index, position);
        }
        shell.SetSampleRate(Rate);
        shell.SetBlockSize(BlockSize);
        shell.SetChannelCounts(2, 2);
        BeginAnew();
    }

    void BeginAnew() { shell.InitProcessing(); }

    // Answers the peak.
    float Play(const Samples& sound) {
        float peak = 0;
        for (size_t done = 0; done < sound.size(); done += BlockSize, beats += 2.0 * BlockSize / Rate) {
            const float* inputs[2 * ZPorts::PlacesPerBus] = {&sound[done], &sound[done]};
            float* outputs[ZPorts::PlacesPerBus] = {output[0].data(), output[1].data()};
            shell.SetHostTime({.tempo = 120, .position = beats});
            shell.ProcessAudio(inputs, outputs, BlockSize, true);
            for (const Samples& samples : output)
                for (const float sample : samples)
                    peak = std::max(peak, std::isfinite(sample) ? std::abs(sample) : INFINITY);
        }
        return peak;
    }

    std::string GetSettings() const {
        std::string settings;
        for (int index = 0; index < shell.GetParameterCount(); ++index)
            if (shell.GetParameter(index) != shell.GetParameterDefaultValue(index))
                settings += "\n  " + shell.GetParameterName(index).ToStdString() + ": " +
                            shell.GetParameterValueName(index).ToStdString();
        return settings;
    }

    static constexpr int Rate = 48000;
    static constexpr int BlockSize = 4096;
    static constexpr int Second = 12 * BlockSize;  // and a little more

private:
    // Leaves out gains and "Math", which may be as loud as they are set, and multiparameters, which move
    // other parameters.
    static bool IsFree(const ZString& id) {
        const auto has = [&id](const char* word) { return id.FindNoCase(word) >= 0; };
        return !has("gain") && !has("Math") && !has("MultiParameter");
    }

    double Draw() {
        const unsigned end = random() % 3;
        return end < 2 ? end : random() * 0x1p-32;
    }

    // All drawn curves are stored as points.
    void DrawCurves() {
        constexpr auto& types = ZEnumNames<ZControlPointType>;
        ZXMLItem settings("settings");
        shell.StoreSettings(ZStoreContext::Saving(settings));
        for (ZXmlTreeIterator walk(settings); ZXMLItem* item = walk.Next();) {
            if (item->GetName() != "Point") continue;
            item->SetDoubleAttribute("y", Draw());
            item->SetAttribute("Type", types[random() % std::size(types)]);
        }
        shell.StoreSettings(ZStoreContext::Loading(settings));
    }

    std::mt19937 random;
    ZTarvickAudioEffectPlugin shell;
    Audio output{2, Samples(BlockSize)};
    double beats = 0;
};

class AnyCorner : public testing::TestWithParam<const ZProduct*> {};

INSTANTIATE_TEST_SUITE_P(, AnyCorner, testing::ValuesIn(ZProducts),
                         [](const auto& info) { return info.param->name; });

// The corners are numbered, and Z_CORNERS=100-199 plays a hundred others. These few cover much: in the last
// one a flanger's quick sweep meets full feedback.
std::vector<unsigned> GetCorners() {
    unsigned first, last;
    const char* const wanted = getenv("Z_CORNERS");
    if (!wanted || std::sscanf(wanted, "%u-%u", &first, &last) != 2) return {24, 25, 26, 27, 28, 29, 7063};
    std::vector<unsigned> numbers;
    for (unsigned number = first; number <= last; ++number) numbers.push_back(number);
    return numbers;
}

TEST_P(AnyCorner, StaysWithinReason) {
    for (const unsigned number : GetCorners()) {
        Corner corner(*GetParam(), number);
        EXPECT_LE(corner.Play(MakeNoise(2 * Corner::Second)), 8)
            << "Corner " << number << corner.GetSettings();
        corner.Play(Samples(20 * Corner::Second));
        EXPECT_LE(corner.Play(Samples(Corner::Second)), 1) << "Corner " << number << corner.GetSettings();
    }
}

// Otherwise an export would begin with the end of the previous one.
TEST_P(AnyCorner, LeavesNothingForTheNextStart) {
    if (GetParam()->name == std::string("ZNoiseGenerator")) return;  // no two play the same
    const Samples silence(Corner::BlockSize);
    for (unsigned number = 0; number < 20; ++number) {
        Corner corner(*GetParam(), number), unplayed(*GetParam(), number);
        corner.Play(MakeNoise(Corner::BlockSize));
        corner.BeginAnew();
        EXPECT_NEAR(corner.Play(silence), unplayed.Play(silence), 1e-6)
            << "Corner " << number << corner.GetSettings();
    }
}

}  // namespace
