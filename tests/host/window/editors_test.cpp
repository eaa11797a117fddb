// The editors of the finished modules, as a host and its user meet them.

#include <algorithm>
#include <cmath>
#include <fstream>
#include <map>
#include <random>
#include <set>

#include "host/test_signal.h"
#include "tests/host/window/session.h"

namespace {

using Picture = std::vector<uint32_t>;
constexpr ZPluginFormat Formats[] = {ZPluginFormat::VST2, ZPluginFormat::VST3};

// The first parameter whose name begins so: VST 2.4 cuts long names.
int FindParameter(ZHostedPlugin& plugin, const std::string& name) {
    for (int index = 0; index < plugin.GetParameterCount(); ++index)
        if (plugin.GetParameterName(index).starts_with(name)) return index;
    throw std::runtime_error("There is no parameter " + name);
}

// The edges of letters alone have more shades than that.
bool IsPainted(const Picture& picture) {
    return std::set(picture.begin(), picture.end()).size() > 100;
}

template <typename Case>
class InBothFormats : public AtTheScreen,
                      public testing::WithParamInterface<std::tuple<Case, ZPluginFormat>> {
protected:
    const Case row = std::get<0>(this->GetParam());
    const ZPluginFormat format = std::get<1>(this->GetParam());
};

const auto NameCase = [](const auto& info) {
    return std::string(std::get<0>(info.param)) + GetFormatName(std::get<1>(info.param));
};

class EveryEditor : public InBothFormats<std::string> {
protected:
    const std::string product = row;
    Session session{product, format};
    ZHostedPlugin& plugin = *session.plugin;
};

INSTANTIATE_TEST_SUITE_P(, EveryEditor,
                         testing::Combine(testing::ValuesIn(ZProductNames), testing::ValuesIn(Formats)),
                         NameCase);

TEST_P(EveryEditor, PaintsAndLeavesTheStateAlone) {
    // While the custom curve is off, an open editor computes it anew from the other settings.
    if (product == "ZCompressor") plugin.SetParameter(FindParameter(plugin, "Enable custom"), 1);
    plugin.onEdit = [this](int index, double) {
        ADD_FAILURE() << "Edited " << plugin.GetParameterName(index);
    };
    const ZHostedPlugin::State state = plugin.SaveState();
    session.Play("loop");
    for (int round = 0; round < 2; ++round) {
        session.Open();
        EXPECT_TRUE(IsPainted(session.Photograph()));
        EXPECT_EQ(plugin.SaveState(), state);
        session.Close();
        EXPECT_EQ(plugin.SaveState(), state);
    }
}

// A slider of each product that changes the level of its sound; nothing where none does.
const std::map<std::string, std::string> HeardParameters = {
    {"ZAnalyzer", ""},
    {"ZAutoPitch", "Dry/wet"},
    {"ZAutopan", "Depth"},
    {"ZCompressor", "Output gain"},
    {"ZEqualizer", "Gain"},
    {"ZFlanger", "Feedback"},
    {"ZFreqShifter", "Dry/wet"},
    {"ZLimiter", "Output gain"},
    {"ZNoiseGenerator", "Wet"},
    {"ZNotepad", ""},
    {"ZOscillator", "Wet"},
    {"ZPhaser", "Dry/wet"},
    {"ZRingModulator", "Depth"},
    {"ZStereoExpander", "Depth"},
    {"ZTremolo", "Depth"},
    {"ZTuner", ""},
    {"ZUtility", "Gain"},
    {"ZVibrato", "Tremolo"},
    {"ZWaveShaper", "Output gain"},
};

class HeardEditor : public EveryEditor {
protected:
    struct Bar {
        Session::Point left, right;
    };

    // The first long run of pixels in which the editor differs from an earlier picture of it.
    std::optional<Bar> FindChangedBar(const Picture& before) const {
        constexpr int shortest = 60;
        const Picture now = session.Photograph();
        const int width = session.GetSize().x;
        for (int start = 0, end = 0; end < std::ssize(now); ++end) {
            if (now[end] != before.at(end)) continue;
            // Some rows lower, so as not to hit the very edge.
            const int y = start / width + 4;
            if (end - start >= shortest) return Bar{{start % width, y}, {end % width, y}};
            start = end + 1;
        }
        return {};
    }

    static double MeasureDecibels(ZHostedPlugin& effect) {
        const ZPlaySettings settings;
        ZAudio noise = ZMakeTestSignal("noise", settings.sampleRate, 1);
        std::ranges::reverse(noise[1]);  // which makes it stereo
        double energy = 0;
        for (const auto& channel : ZPlay(effect, noise, settings).audio)
            for (const double sample : channel) energy += sample * sample;
        return 10 * std::log10(energy + 1e-9);
    }
    // Measures another instance, which has no editor.
    double MeasureDecibelsAt(double position) const {
        const auto twin = ZLoadPlugin(GetInstalledPath(product, format), format);
        twin->SetParameter(parameter, position);
        return MeasureDecibels(*twin);
    }

    const int parameter = FindParameter(plugin, HeardParameters.at(product));
};

std::vector<std::string> FindHeardProducts() {
    std::vector<std::string> products;
    for (const auto& [product, slider] : HeardParameters)
        if (!slider.empty()) products.push_back(product);
    return products;
}

TEST(HeardParameters, AreKnownForAllProducts) {
    for (const std::string& product : ZProductNames)
        EXPECT_TRUE(HeardParameters.contains(product))
            << product << " needs a row in HeardParameters, in " << __FILE__ << ".";
}

INSTANTIATE_TEST_SUITE_P(, HeardEditor,
                         testing::Combine(testing::ValuesIn(FindHeardProducts()), testing::ValuesIn(Formats)),
                         NameCase);

// Automating the slider shows where it is, so the test needs no layout. Silence keeps the meters still.
TEST_P(HeardEditor, ShowsAutomationAndPassesAnEditOn) {
    plugin.SetParameter(parameter, 0);
    session.Play("silence");
    session.Open();
    const Picture before = session.Photograph();
    plugin.SetParameter(parameter, 1);
    std::optional<Bar> bar;
    session.WaitUntil("the automation shows", [&] { return (bar = FindChangedBar(before)).has_value(); });

    double heard = 1;
    plugin.onEdit = [&](int index, double position) {
        EXPECT_EQ(index, parameter) << plugin.GetParameterName(index);
        heard = position;
    };
    session.MoveTo({bar->right.x - 4, bar->right.y});
    session.SetButton(Session::Left, true);
    session.MoveTo({(bar->left.x + bar->right.x) / 2, bar->left.y});
    session.SetButton(Session::Left, false);
    session.WaitUntil("the host hears of the edit",
                      [&] { return heard < 0.9 && std::abs(heard - plugin.GetParameter(parameter)) < 1e-4; });
    session.Close();
    session.Stop();

    const double expected = MeasureDecibelsAt(heard), change = std::abs(expected - MeasureDecibelsAt(1));
    EXPECT_GT(change, 0.2);
    EXPECT_NEAR(MeasureDecibels(plugin), expected, change / 3);
}

TEST_F(AtTheScreen, AllEditorsAreOpenAtOnceAndCloseInAnyOrder) {
    const LeavesNothingRunning check;
    std::mt19937 random;
    std::vector<std::unique_ptr<Session>> sessions;
    for (const std::string& product : ZProductNames) {
        Session& session = *sessions.emplace_back(std::make_unique<Session>(product, Formats[random() % 2]));
        session.Play("loop");
        session.Open();
    }

    // Some plug-ins are destroyed right after their editors, the others at the end.
    std::vector<std::unique_ptr<Session>> closed;
    while (!sessions.empty()) {
        std::ranges::shuffle(sessions, random);
        Session& session = *sessions.back();
        session.BringToFront();
        EXPECT_TRUE(IsPainted(session.Photograph())) << session.plugin->GetName();
        session.Close();
        if (random() % 2) closed.push_back(std::move(sessions.back()));
        sessions.pop_back();
    }
}

struct Opening {
    const char* name;
    int fromTheRight;  // of the button in the caption
    std::vector<Session::KeySymbol> keys;
    const char* title;

    explicit operator std::string() const { return name; }
};

const Opening Openings[] = {
    {"Menu", 65, {}, ""},
    // "Set default editor size" says that it has done so.
    {"MessageBox",
     65,
     {XKB_KEY_Down, XKB_KEY_Down, XKB_KEY_Down, XKB_KEY_Down, XKB_KEY_Return},
     "Information"},
    {"Help", 18, {}, "Information"},
};

using OtherWindow = InBothFormats<Opening>;

INSTANTIATE_TEST_SUITE_P(, OtherWindow,
                         testing::Combine(testing::ValuesIn(Openings), testing::ValuesIn(Formats)), NameCase);

TEST_P(OtherWindow, EndsWhenTheHostClosesTheEditor) {
    const LeavesNothingRunning check;
    Session session("ZTremolo", format);
    session.Play("loop");
    for (int round = 0; round < 2; ++round) {
        session.Open();
        EXPECT_FALSE(session.FindOtherWindow());
        // Clicks are ignored for a moment after a window has gone.
        session.WaitUntil("the button opens a window", [&] {
            session.Click({session.GetSize().x - row.fromTheRight, 15});
            return session.FindOtherWindow() != XCB_NONE;
        });
        for (const Session::KeySymbol key : row.keys) session.Type(key);
        ASSERT_TRUE(session.FindOtherWindow());
        EXPECT_EQ(session.GetTitle(session.FindOtherWindow()), row.title);
        session.Close();
        EXPECT_FALSE(session.FindOtherWindow());
    }
}

TEST_F(AtTheScreen, AnEditorOpensWithDamagedStyleFiles) {
    const auto photograph = [] {
        Session session("ZUtility", ZPluginFormat::VST3);
        session.Open();
        return session.Photograph();
    };
    const std::string packName = "ZTexturedStyles/Default.zrf",
                      settingsName = "Tarvick/Tarvick ZUtility/Style.cfg";
    std::ifstream installed(INSTALLED_MODULES "/.config/" + packName, std::ios::binary);
    const std::string pack{std::istreambuf_iterator<char>(installed), {}};
    const std::string settings = R"(<StyleConfiguration Style="Default" ResizeX="1.5" ResizeY="1.5"/>)";
    const Picture builtIn = photograph();

    home.Write(packName, pack);
    home.Write(settingsName, settings);
    EXPECT_GT(photograph().size(), builtIn.size()) << "Sound files are not used.";

    const auto cut = [](const std::string& text) { return text.substr(0, text.size() * 3 / 4); };
    const std::pair<std::string, std::string> damages[] = {
        {"", ""}, {cut(pack), cut(settings)}, {settings, pack}, {pack, cut(settings)}};
    for (const auto& [packText, settingsText] : damages) {
        home.Write(packName, packText);
        home.Write(settingsName, settingsText);
        EXPECT_TRUE(photograph() == builtIn) << packText.size() << " and " << settingsText.size() << " bytes";
    }
}

}  // namespace
