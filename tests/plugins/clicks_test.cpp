#include "dsp/filters.h"
#include "plugin/shell/product_shell.h"
#include "products.h"
#include "tests/support/effect_fixture.h"

namespace {

constexpr int Rate = 48000;
constexpr int BlockSize = 480;

// A product as a host plays a low tone through it. Whatever is high above it in the output is a click, or the
// product's own.
class PlayedTone {
public:
    explicit PlayedTone(const ZProduct& product) : shell(product) {
        shell.SetSampleRate(Rate);
        shell.SetBlockSize(BlockSize);
        shell.SetChannelCounts(2, 2);
        shell.InitProcessing();
        highPass.SetHighPass(5000, Rate, 4);
    }

    void Set(const ZString& id, double position) {
        const int index = shell.FindParameterByID(id);
        if (shell.GetParameterID(index) == id) shell.SetParameter(index, position);
    }

    // Answers the loudest high sound, in decibels below the tone.
    double Play(double seconds) {
        float peak = 0;
        for (int end = played + static_cast<int>(seconds * Rate); played < end; played += BlockSize) {
            Samples input(BlockSize);
            for (int i = 0; i < BlockSize; ++i)
                input[i] = Level * std::sin(2 * std::numbers::pi * 200 * (played + i) / Rate + 1);
            Audio output(2, input);
            const float* inputs[2 * ZPorts::PlacesPerBus] = {input.data(), input.data()};
            float* outputs[ZPorts::PlacesPerBus] = {output[0].data(), output[1].data()};
            const size_t before = AllocationCount();
            shell.ProcessAudio(inputs, outputs, BlockSize, true);
            allocations += AllocationCount() - before;
            for (int channel : {0, 1}) {
                Samples& samples = output[channel];
                sound.insert(sound.end(), samples.begin(), samples.end());
                highPass.Process(memory[channel], samples.data(), samples.data(), BlockSize);
                for (float sample : samples) peak = std::max(peak, std::abs(sample));
            }
        }
        return 20 * std::log10(peak / Level + 1e-9);
    }

    ZTarvickAudioEffectPlugin shell;
    Samples sound;
    size_t allocations = 0;

private:
    static constexpr float Level = 0.25;

    ZAudioFilters::Filter highPass;
    ZAudioFilters::FilterState memory[2];
    int played = 0;
};

struct Change {
    const char* name;
    double loudest;  // decibels
    void (*make)(PlayedTone& product);
    void (*undo)(PlayedTone& product) = nullptr;
};
constexpr Change Changes[] = {
    {"bypass", -80, [](PlayedTone& product) { product.shell.SetBypass(true); },
     [](PlayedTone& product) { product.shell.SetBypass(false); }},
    {"slot", -37, [](PlayedTone& product) { product.shell.SwitchPreset(1); }},
    {"channel mode", -37, [](PlayedTone& product) { product.shell.SetChannelMode(ZChannelMode::Left); }},
    {"up-sampling", -37, [](PlayedTone& product) { product.shell.SetUpsampling(2, true); }},
    {"sinc", -37, [](PlayedTone& product) { product.shell.SetSinc(true); }},
    // Only the equalizer has these.
    {"band", -90, [](PlayedTone& product) { product.Set("Enable 2", 0); },
     [](PlayedTone& product) { product.Set("Enable 2", 1); }},
    {"type of a band", -90, [](PlayedTone& product) { product.Set("Type 2", 0.5); },
     [](PlayedTone& product) { product.Set("Type 2", 0.75); }},
};

class EveryProductPlays : public testing::TestWithParam<const ZProduct*> {};

INSTANTIATE_TEST_SUITE_P(, EveryProductPlays, testing::ValuesIn(ZProducts),
                         [](const auto& info) { return info.param->name; });

TEST_P(EveryProductPlays, WithoutAClickWhenSomethingChanges) {
    for (const Change& change : Changes) {
        SCOPED_TRACE(change.name);
        PlayedTone product(*GetParam());
        product.Set("Enable 2", 1);
        product.Set("Gain 2", 0.75);
        product.Play(0.5);
        double own = product.Play(0.2);
        for (const auto make : {change.make, change.undo}) {
            if (!make) continue;
            make(product);
            const double click = product.Play(0.3);
            own = std::max(own, product.Play(0.2));
            EXPECT_LE(click, std::max(change.loudest, own + 3));
        }
        EXPECT_EQ(product.allocations, 0u);
    }
}

TEST_P(EveryProductPlays, TheSameAgain) {
    if (GetParam()->name == std::string("ZNoiseGenerator")) return;  // nor should it
    const auto render = [&] {
        PlayedTone product(*GetParam());
        for (const Change& change : Changes) {
            change.make(product);
            product.Play(0.05);
        }
        return product.sound;
    };
    EXPECT_TRUE(render() == render());
}

}  // namespace
