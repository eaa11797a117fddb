#include <gtest/gtest.h>

#include <atomic>
#include <cmath>
#include <filesystem>
#include <random>
#include <thread>

#include "core/streams/memory_stream.h"
#include "core/xml/xml_item.h"
#include "host/plugin.h"
#include "host/test_signal.h"
#include "tests/host/installed_modules.h"

// What hosts inflict on plug-ins, on every module in both formats.

namespace {

using State = ZHostedPlugin::State;

std::vector<std::string> FindModules() {
    std::vector<std::string> modules = {TEST_MODULE};
    for (const std::string& product : ZProductNames)
        modules.push_back(GetInstalledPath(product, ZPluginFormat::VST2));
    return modules;
}

// A plug-in with the buffers that a host keeps for it.
class Session {
public:
    Session(const std::string& module, ZPluginFormat format, double sampleRate = 48000)
        : plugin(ZLoadPlugin(module, format)) {
        noise = ZMakeTestSignal("noise", 48000, 0.5)[0];
        inputs.resize(plugin->GetInputCount());
        outputs.resize(plugin->GetOutputCount());
        plugin->Start(sampleRate, LongestBlock);
    }
    ~Session() { plugin->Stop(); }

    // Fails when an output is not finite or absurdly loud, or when the plug-in writes beyond the block.
    void Play(int count, bool inPlace = false) {
        std::vector<const float*> inputPointers;
        std::vector<float*> outputPointers;
        for (std::vector<float>& output : outputs) {
            output.assign(noise.begin(), noise.begin() + count);
            output.push_back(Guard);
            outputPointers.push_back(output.data());
        }
        for (size_t channel = 0; channel < inputs.size(); ++channel)
            inputPointers.push_back(inPlace ? outputPointers[channel % outputs.size()] : noise.data());
        plugin->Process(inputPointers.data(), outputPointers.data(), count);
        for (const std::vector<float>& output : outputs) {
            ASSERT_EQ(output.back(), Guard);
            ASSERT_TRUE(
                std::all_of(output.begin(), output.end(), [](float x) { return std::abs(x) < 1e6f; }));
        }
    }

    static constexpr int LongestBlock = 512;
    static constexpr float Guard = 1234;

    const std::unique_ptr<ZHostedPlugin> plugin;

private:
    std::vector<float> noise;
    ZAudio inputs, outputs;
};

class Torture : public testing::TestWithParam<std::tuple<std::string, ZPluginFormat>> {
protected:
    Session Open() { return Session(module, format); }

    const std::string module = std::get<0>(GetParam());
    const ZPluginFormat format = std::get<1>(GetParam());
    std::minstd_rand random;
};

TEST_P(Torture, Blocks) {
    Session session = Open();
    for (const bool inPlace : {false, true})
        for (const int count : {0, 1, 7, 512, 33, 8192, 0, 20000, 1}) session.Play(count, inPlace);
}

TEST_P(Torture, SampleRates) {
    Session session = Open();
    for (const double rate : {8000, 384000, 44100, 96000, 11025, 192000}) {
        session.plugin->Stop();
        session.plugin->Start(rate, Session::LongestBlock);
        session.Play(2000);
    }
}

std::vector<double> GetPositions(ZHostedPlugin& plugin) {
    std::vector<double> positions;
    for (int index = 0; index < plugin.GetParameterCount(); ++index)
        positions.push_back(plugin.GetParameter(index));
    return positions;
}

TEST_P(Torture, Parameters) {
    Session session = Open();
    ZHostedPlugin& plugin = *session.plugin;
    const State before = plugin.SaveState();
    std::atomic<bool> isDone = false;
    std::jthread project([&] {
        while (!isDone) EXPECT_TRUE(plugin.LoadState(plugin.SaveState()));
    });
    std::uniform_real_distribution<double> anywhere(0, 1);
    for (int index = 0; index < plugin.GetParameterCount(); ++index) {
        for (const double position : {0.0, 1.0, anywhere(random)}) {
            plugin.SetParameter(index, position);
            session.Play(100);
        }
    }
    for (int round = 0; round < 20; ++round) {
        for (int index = 0; index < plugin.GetParameterCount(); ++index)
            plugin.SetParameter(index, anywhere(random));
        session.Play(500);
    }
    isDone = true;
    project.join();

    // A loaded state brings back all settings, whatever was set in between.
    for (int index = 0; index < plugin.GetParameterCount(); ++index)
        plugin.SetParameter(index, anywhere(random));
    session.Play(500);
    const std::vector<double> positions = GetPositions(plugin);
    const State changed = plugin.SaveState();
    EXPECT_TRUE(plugin.LoadState(before));
    EXPECT_EQ(plugin.SaveState(), before);
    if (!positions.empty()) EXPECT_NE(GetPositions(plugin), positions);
    EXPECT_TRUE(plugin.LoadState(changed));
    for (int index = 0; index < plugin.GetParameterCount(); ++index)
        EXPECT_NEAR(plugin.GetParameter(index), positions[index], 1e-5) << plugin.GetParameterName(index);
}

// What the host's own text field sends: the shown text again, one that was emptied, one of another language.
TEST_P(Torture, Texts) {
    Session session = Open();
    ZHostedPlugin& plugin = *session.plugin;
    for (int index = 0; index < plugin.GetParameterCount(); ++index) {
        SCOPED_TRACE(plugin.GetParameterName(index));
        const double usual = plugin.GetParameter(index);
        for (const double position : {0.0, 0.3, 1.0}) {
            plugin.SetParameter(index, position);
            session.Play(100);
            const double before = plugin.GetParameter(index);
            const std::string shown = plugin.GetParameterText(index);
            for (const char* text : {"", "abc", "-inf dB"})
                EXPECT_EQ(plugin.FindPosition(index, text).value_or(before), before) << text;
            plugin.SetParameter(index, plugin.FindPosition(index, shown).value_or(before));
            EXPECT_EQ(plugin.GetParameterText(index), shown);
        }
        plugin.SetParameter(index, usual);
    }
}

// Random messages: also notes that never end, and controllers that no plug-in uses.
TEST_P(Torture, MIDI) {
    Session session = Open();
    for (int round = 0; round < 50; ++round) {
        for (int message = 0; message < 48; ++message) {
            const auto draw = [this] { return uint8_t(random() >> 8 & 0x7F); };
            session.plugin->SendMIDI(message, {uint8_t(draw() | 0x80), draw(), draw()});
        }
        session.Play(64);
    }
}

// Every number in the element and below it becomes this one.
void SetNumbers(ZXMLItem& item, const ZString& number) {
    for (const ZAttribute& attribute : ZList<ZAttribute>(item.GetAttributes()))
        if (attribute.value.ToDouble() != 0 || attribute.value == "0")
            item.SetAttribute(attribute.name, number);
    for (int index = 0; index < item.GetSubItemCount(); ++index) SetNumbers(*item.GetSubItem(index), number);
}

template <typename Change>
State ChangeState(const State& state, Change change) {
    ZMemoryStream bytes(state.data(), int(state.size())), changed;
    ZXMLItem settings;
    settings.LoadCompressed(bytes);
    change(settings);
    settings.SaveCompressed(changed);
    return {changed.Data(), changed.Data() + changed.GetSize()};
}

// Many hosts set every parameter again after they have loaded a state, in an order of their own, and with the
// six digits that they keep. No parameter may move by that, not even the target of a multiparameter.
TEST_P(Torture, ParametersWrittenBack) {
    Session session = Open();
    ZHostedPlugin& plugin = *session.plugin;
    const int count = plugin.GetParameterCount();
    if (count == 0) return;
    const ZString led = ZString::FromUTF8(plugin.GetParameterName(0));
    plugin.LoadState(ChangeState(plugin.SaveState(), [&](ZXMLItem& settings) {
        ZXMLItem* const multiParameters = settings.FindSubItem("MultiParameters");
        if (!multiParameters) return;
        ZXMLItem& target = *multiParameters->GetSubItem(0)->GetSubItem(0);
        target.SetAttribute("ParameterName", led);
        target.SetAttribute("Value", "0.9");
    }));
    std::uniform_real_distribution<double> anywhere(0, 1);
    std::vector<int> order;
    for (int index = count - 1; index >= 0; --index) {
        plugin.SetParameter(index, anywhere(random));
        order.push_back(index);
    }
    session.Play(500);

    const State before = plugin.SaveState();
    EXPECT_TRUE(plugin.LoadState(before));
    std::ranges::shuffle(order, random);
    for (const int index : order) {
        char digits[32];
        snprintf(digits, sizeof digits, "%.6g", plugin.GetParameter(index));
        plugin.SetParameter(index, std::atof(digits));
        session.Play(10);
    }
    EXPECT_EQ(plugin.SaveState(), before);
}

TEST_P(Torture, StatesOfStrangers) {
    Session session = Open();
    ZHostedPlugin& plugin = *session.plugin;
    plugin.SetParameter(0, 0.3);
    session.Play(100);
    const State own = plugin.SaveState();
    State bytes(1000);
    for (uint8_t& byte : bytes) byte = uint8_t(random());
    for (const State& stranger : {State(), bytes, State(own.begin(), own.begin() + own.size() / 2)}) {
        EXPECT_FALSE(plugin.LoadState(stranger));
        EXPECT_EQ(plugin.SaveState(), own);
    }

    plugin.LoadState(Session(TEST_MODULE, format).plugin->SaveState());
    session.Play(5000);
    for (const char* number : {"1e300", "-1e300", "nan", "2147483647", "-1", "0", "0.000000000001"}) {
        SCOPED_TRACE(number);
        plugin.LoadState(ChangeState(own, [&](ZXMLItem& settings) { SetNumbers(settings, number); }));
        session.Play(5000);
        plugin.SaveState();
    }
    EXPECT_TRUE(plugin.LoadState(own));
    EXPECT_EQ(plugin.SaveState(), own);
}

// Instances of both formats, closed in any order.
TEST_P(Torture, ManyInstances) {
    const LeavesNothingRunning check;
    std::vector<std::unique_ptr<Session>> sessions;
    for (int number = 0; number < 100; ++number)
        sessions.push_back(
            std::make_unique<Session>(module, number % 2 ? ZPluginFormat::VST2 : ZPluginFormat::VST3));
    std::shuffle(sessions.begin(), sessions.end(), random);
    while (!sessions.empty()) {
        sessions.back()->Play(64);
        sessions.pop_back();
    }
}

INSTANTIATE_TEST_SUITE_P(Modules, Torture,
                         testing::Combine(testing::ValuesIn(FindModules()),
                                          testing::Values(ZPluginFormat::VST2, ZPluginFormat::VST3)),
                         [](const auto& info) {
                             return std::filesystem::path(std::get<0>(info.param)).stem().string() +
                                    GetFormatName(std::get<1>(info.param));
                         });

// Some hosts close their plug-ins while the process ends, or never.
TEST(EndOfTheProcess, IsNoTrouble) {
    const auto end = [](ZPluginFormat format, bool isClosed) {
        static std::unique_ptr<Session> closed;
        [[gnu::used]] static Session* forgotten;
        auto session = std::make_unique<Session>(TEST_MODULE, format);
        session->plugin->SendMIDI(0, {0xC0, 3, 0});
        session->Play(100);
        if (isClosed)
            closed = std::move(session);
        else
            forgotten = session.release();
        std::exit(0);
    };
    for (const ZPluginFormat format : {ZPluginFormat::VST2, ZPluginFormat::VST3})
        for (const bool isClosed : {true, false})
            EXPECT_EXIT(end(format, isClosed), testing::ExitedWithCode(0), "");
}

}  // namespace
