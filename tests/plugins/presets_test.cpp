#include <gtest/gtest.h>

#include <charconv>
#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "host/test_signal.h"
#include "plugin/shell/product_shell.h"
#include "presets/preset_document.h"
#include "products.h"
#include "tests/support/effect_fixture.h"
#include "tests/support/empty_home.h"
#include "values/store_context.h"

// The presets that come with the products.

namespace {

// A product in a song of 120 beats a minute.
class PlayedProduct {
public:
    explicit PlayedProduct(const ZProduct& product) : shell(product) {
        shell.SetSampleRate(SampleRate);
        shell.SetBlockSize(BlockSize);
        shell.SetChannelCounts(2, 2);
        shell.InitProcessing();
    }

    void Load(const ZXMLItem& preset) {
        ZXMLItem copy;
        copy.Assign(preset);
        shell.StoreSettings(ZStoreContext::Loading(copy));
    }

    // With a note, for those that are played by notes.
    Audio Play(const Audio& input) {
        Audio audio = input;
        shell.ProcessNote(0, 0, 0, 60, 1, true);
        for (int done = 0; done + BlockSize <= int(audio[0].size()); done += BlockSize) {
            float* outputs[ZPorts::PlacesPerBus] = {&audio[0][done], &audio[1][done]};
            const float* inputs[2 * ZPorts::PlacesPerBus] = {outputs[0], outputs[1]};
            const double beats = 2.0 * done / SampleRate;
            shell.SetHostTime({.tempo = 120, .position = beats, .barPosition = 0});
            shell.ProcessAudio(inputs, outputs, BlockSize, true);
            for (const ZPluginParameterInfo* record : shell.GetEffect().info.parameters)
                movements.push_back(record->value);
        }
        return audio;
    }

    std::vector<double> GetPositions() const {
        std::vector<double> positions;
        for (int index = 0; index < shell.GetParameterCount(); ++index)
            if (shell.GetParameterID(index).FindNoCase("MultiParameter") < 0)
                positions.push_back(shell.GetParameter(index));
        return positions;
    }

    static constexpr int SampleRate = 48000;
    static constexpr int BlockSize = 512;

    ZTarvickAudioEffectPlugin shell;
    std::vector<double> movements;  // of the effect's parameters, from block to block
};

float GetPeak(const Audio& audio) {
    float peak = 0;
    for (const Samples& channel : audio)
        for (const float sample : channel) peak = std::max(peak, std::abs(sample));
    return peak;
}

// Drums, a bass and a chord, with peaks at -6 dB.
Audio MakeLoop() {
    Audio loop = ZMakeTestSignal("loop", PlayedProduct::SampleRate, 2);
    const float gain = 0.5f / GetPeak(loop);
    for (Samples& channel : loop)
        for (float& sample : channel) sample *= gain;
    return loop;
}

std::vector<std::string> FindProducts() {
    std::vector<std::string> names;
    for (const auto& entry : std::filesystem::directory_iterator(PRESETS))
        if (entry.path().extension() == ".zpresets") names.push_back(entry.path().stem());
    return names;
}

const ZProduct& FindProduct(const std::string& name) {
    const auto found = std::ranges::find(ZProducts, name, &ZProduct::name);
    if (found == std::end(ZProducts)) throw ZException("No product has this name.");
    return **found;
}

class ProductPresets : public testing::TestWithParam<std::string> {
protected:
    ProductPresets() : document(ZString::FromUTF8(PRESETS "/" + GetParam() + ".zpresets")) {}

    void SetUp() override { ASSERT_FALSE(presets.IsEmpty()); }

    static const ZProduct& GetProduct() { return FindProduct(GetParam()); }
    static std::string GetName(const ZXMLItem& preset) { return preset.GetAttribute("name").ToStdString(); }

    ZPresetDocument document;
    const ZList<ZXMLItem*> presets = document.CollectPresets();
};

INSTANTIATE_TEST_SUITE_P(, ProductPresets, testing::ValuesIn(FindProducts()),
                         [](const auto& info) { return info.param; });

bool IsSameValue(const std::string& written, const std::string& kept) {
    const auto read = [](const std::string& text, double& number) {
        return std::from_chars(text.data(), text.data() + text.size(), number).ptr ==
               text.data() + text.size();
    };
    double a = 0, b = 0;
    return written == kept || (read(written, a) && read(kept, b) && std::abs(a - b) < 1e-4);
}

// Whatever a preset holds and the plug-in does not store again is unknown, out of range, or an unnecessary
// default.
void ExpectKept(const ZXMLItem& written, const ZXMLItem& kept) {
    SCOPED_TRACE(written.GetName().ToStdString());
    for (const auto& [name, value] : written.GetAttributes())
        EXPECT_TRUE(IsSameValue(value.ToStdString(), kept.GetAttribute(name, "nothing").ToStdString()))
            << name.ToStdString() << "=" << value.ToStdString() << " became "
            << kept.GetAttribute(name, "nothing").ToStdString();
    for (int i = 0; i < written.GetSubItemCount(); ++i) {
        const ZXMLItem& item = *written.GetSubItem(i);
        // Several elements may have the same name.
        ZXmlChildIterator before(written, item.GetName()), same(kept, item.GetName());
        const ZXMLItem* found = same.Next();
        while (before.Next() != &item) found = same.Next();
        ASSERT_TRUE(found) << "There is no " << item.GetName().ToStdString();
        ExpectKept(item, *found);
    }
}

TEST_P(ProductPresets, AreUnderstood) {
    PlayedProduct played(GetProduct());
    for (ZXMLItem* preset : presets) {
        SCOPED_TRACE(GetName(*preset));
        played.Load(*preset);
        ZXMLItem kept("preset");
        kept.SetAttribute("name", preset->GetAttribute("name"));
        // Without this mark, an exchange would share them as the user's own.
        kept.SetAttribute("ExchangeIndex", "0");
        EXPECT_TRUE(preset->FindAttribute("ExchangeIndex"));
        played.shell.StoreSettings(ZStoreContext::Saving(kept));
        ExpectKept(*preset, kept);
        // A name that no parameter has would be kept, and would move the most similar one.
        for (ZXmlTreeIterator walk(*preset); const ZXMLItem* item = walk.Next();)
            if (const ZString* id = item->FindAttribute("ParameterName"))
                EXPECT_EQ(played.shell.GetParameterID(played.shell.FindParameterByID(*id)), *id);
    }
}

TEST(Settings, AreAllStored) {
    ZXMLItem products;
    products.LoadFromFile(SETTINGS);
    for (int i = 0; i < products.GetSubItemCount(); ++i) {
        const ZXMLItem& settings = *products.GetSubItem(i);  // of the product that it is named after
        PlayedProduct played(FindProduct(settings.GetName().ToStdString()));
        ZXMLItem song, kept;
        song.Assign(settings);
        played.shell.Store(ZStoreContext::Loading(song));
        played.shell.Store(ZStoreContext::Saving(kept));
        ExpectKept(settings, kept);
    }
}

// Loading leaves some things alone that a preset doesn't mention.
TEST_P(ProductPresets, SoundTheSameAfterTheOneBefore) {
    const Audio loop = MakeLoop();
    const ZXMLItem* before = presets.back();
    for (const ZXMLItem* preset : presets) {
        SCOPED_TRACE(GetName(*preset));
        PlayedProduct fresh(GetProduct()), stepped(GetProduct());
        fresh.Load(*preset);
        stepped.Load(*std::exchange(before, preset));
        stepped.Load(*preset);
        const Audio sound = fresh.Play(loop);
        const bool isSame = stepped.Play(loop) == sound;
        // No two generators play the same noise.
        EXPECT_TRUE(isSame || GetParam() == "ZNoiseGenerator");
        EXPECT_EQ(stepped.movements, fresh.movements);

        EXPECT_EQ(sound == loop, GetParam() == "ZAnalyzer") << "It can't be heard.";
        EXPECT_GT(GetPeak(sound), 0.01);
        EXPECT_LE(GetPeak(sound), 1);
    }
}

// A knob that is touched must not jump.
TEST_P(ProductPresets, HaveKnobsThatStandWhereTheirParametersAre) {
    for (const ZXMLItem* preset : presets) {
        SCOPED_TRACE(GetName(*preset));
        PlayedProduct played(GetProduct());
        played.Load(*preset);
        const std::vector<double> before = played.GetPositions();
        for (const auto& multiParameter : played.shell.multiParameters) multiParameter->OnValueEdited();
        const std::vector<double> after = played.GetPositions();
        for (size_t i = 0; i < before.size(); ++i) EXPECT_NEAR(before[i], after[i], 1e-3);
    }
}

std::string Read(const std::string& path) {
    return (std::ostringstream() << std::ifstream(path).rdbuf()).str();
}

TEST(InstalledPresets, ComeOnlyWhereTheUserHasNone) {
    const EmptyHome home;
    home.Write("ZTremolopresets.xml", "mine");
    const auto install = [](const std::string& prefix, const std::string& before = "") {
        const std::string command =
            CMAKE " -DCMAKE_INSTALL_PREFIX=\"" + prefix + "\" -P \"" PRESETS "/install.cmake\"";
        return std::system((before + command + " >/dev/null 2>&1").c_str());
    };
    // As on a full disk: the next install must not take an incomplete file for the user's own.
    EXPECT_NE(install(getenv("HOME"), "trap '' XFSZ; ulimit -f 1; "), 0);
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(home.folder), {}), 1);
    EXPECT_EQ(install(getenv("HOME")), 0);
    EXPECT_EQ(Read(home.folder + "/ZTremolopresets.xml"), "mine");
    EXPECT_EQ(Read(home.folder + "/ZVibratopresets.xml"), Read(PRESETS "/ZVibrato.zpresets"));

    const EmptyHome other;
    EXPECT_EQ(install(other.folder + "/usr"), 0);
    EXPECT_FALSE(std::filesystem::exists(other.folder + "/ZVibratopresets.xml"));
    EXPECT_EQ(Read(other.folder + "/usr/share/ZLibrary/presets/ZVibrato.zpresets"),
              Read(PRESETS "/ZVibrato.zpresets"));
}

}  // namespace
