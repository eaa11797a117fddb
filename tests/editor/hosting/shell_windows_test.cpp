#include "tests/editor/shell_windows.h"

#include "editor/create_editor.h"
#include "tests/support/screen.h"
#include "tests/support/web_server.h"
#include "values/store_context.h"

namespace {

// How to open one of the windows.
struct Opening {
    const char* name;
    const char* button;  // of the frame or its caption
    int menuItem = -1;
    const char* thenClick = nullptr;
    const char* window = nullptr;  // the window that is open at the end; null if the editor awaits the server
    bool endsWithAState = false;
};

const Opening Openings[] = {
    {"Menu", "settings", -1, nullptr, "MixerModeMenu"},
    {"Settings", "settings", ZSettingsMenu::Settings, nullptr, "Settings"},
    {"Controllers", "settings", ZSettingsMenu::MIDISettings, "Learn0", "ControllerEditor", true},
    {"MultiParameter", "multiparam0", -1, nullptr, "MultiParameterEditor", true},
    {"Selector", "multiparam0", -1, "add", "ParameterSelector", true},
    {"Morph", "Morph", -1, nullptr, "ABCDEditor", true},
    {"Contact", "settings", ZSettingsMenu::ContactSupport, nullptr, "note"},
    {"SilentUpdate", "settings", ZSettingsMenu::CheckForUpdates},
    {"SilentForm", "settings", ZSettingsMenu::SubmitPreset, "okbutton"},
    {"SilentExchange", "settings", ZSettingsMenu::Settings, "onlinepresetexchangenow"},
};

// The test's thread is the host's, the editor has its own, and a third one plays audio, MIDI and automation.
class OpenWindow : public testing::TestWithParam<Opening> {
protected:
    OpenWindow() {
        ConfigurePlugins(home, {{"ServerHost", server.GetHost()}, {"FormKey", "key"}});
        server.Start({WebServer::Silence, WebServer::Silence});
    }

    // The body may open a dialog, and so outlive this call.
    void OnGUIThread(const std::function<void(ZControl& newest)>& body) {
        editor->Run([body] { body(*ControlTest::FindShownWindow()); });
    }
    ZString GetNewestId() {
        ZString id;
        OnGUIThread([&](ZControl& newest) { id = newest.GetId(); });
        return id;
    }
    bool Shows(const ZString& id) {
        return Becomes([&] { return GetNewestId() == id; });
    }
    // Takes the step, and waits for what it opens.
    void Advance(const std::function<void(ZControl& newest)>& step, bool opensWindow) {
        const ZString before = GetNewestId();
        OnGUIThread(step);
        if (!opensWindow) return;
        ASSERT_TRUE(Becomes([&] {
            const ZString id = GetNewestId();
            return id != before && id != frameId;
        }));
    }
    static void Press(ZControl& window, const char* id) {
        ZButton* const button = FindControl<ZButton>(window, id);
        (button ? *button : GetCaptionButton(window, id)).Click(0, 0);
    }

    void Open(const Opening& opening) {
        const int requests = server.requestCount;
        ASSERT_TRUE(editor->GetSize() && editor->Open(parent.id));
        frameId = GetNewestId();
        Advance([=](ZControl& frame) { Press(frame, opening.button); }, true);
        if (opening.menuItem >= 0)
            Advance([=](ZControl& menu) { ChooseMenuItem(menu, opening.menuItem); },
                    opening.window || opening.thenClick);
        if (opening.thenClick) Advance([=](ZControl& window) { Press(window, opening.thenClick); }, false);
        ASSERT_TRUE(opening.window ? Shows(opening.window)
                                   : Becomes([&] { return server.requestCount > requests; }));
    }
    void Play(const std::stop_token& stop) {
        Samples left(64), right(64);
        for (int block = 0; !stop.stop_requested(); ++block) {
            shell.ProcessMIDIController(0, 0, 0, block % 8, 0.5);
            shell.SetParameter(block % shell.GetParameterCount(), block % 10 / 10.0);
            const float* inputs[2 * ZPorts::PlacesPerBus] = {left.data(), right.data()};
            float* outputs[ZPorts::PlacesPerBus] = {left.data(), right.data()};
            shell.ProcessAudio(inputs, outputs, 64, true);
            TestScreen::Pause(1);
        }
    }

    const TestScreen screen;
    const EmptyHome home;
    WebServer server;
    const HostWindow parent{{0, 0, 699, 599}};
    ZTarvickAudioEffectPlugin shell{ZTremoloProduct};
    const std::unique_ptr<ZPluginEditor> editor = ZCreateEditor(shell);
    ZString frameId;
};

INSTANTIATE_TEST_SUITE_P(, OpenWindow, testing::ValuesIn(Openings),
                         [](const auto& info) { return info.param.name; });

TEST_P(OpenWindow, LetsTheHostLoadCloseAndEnd) {
    const std::jthread audio([this](const std::stop_token& stop) { Play(stop); });
    Open(GetParam());
    EXPECT_TRUE(editor->Run([this] {
        ZXMLItem state;
        shell.Store(ZStoreContext::Saving(state));
        shell.Store(ZStoreContext::Loading(state));
    }));
    if (GetParam().endsWithAState) {
        EXPECT_TRUE(Shows(frameId));
    }
    editor->Close();
    editor->Run([] { EXPECT_FALSE(ControlTest::FindShownWindow()); });
    if (!GetParam().window) {
        EXPECT_TRUE(Becomes([&] { return server.hasClientHungUp.load(); }));
    }

    Open(GetParam());
    EXPECT_TRUE(editor->End([] {}));
}

TEST_P(OpenWindow, EndsWhenTheHostOnlyHidesTheEditor) {
    Open(GetParam());
    ZMultiParameter& learner = *shell.multiParameters[1];
    learner.StartLearning(false);
    xcb_unmap_window(parent.connection, parent.id);
    parent.connection.Synchronize();
    EXPECT_TRUE(Shows(frameId));
    EXPECT_TRUE(Becomes([&] { return !learner.IsLearning(); }));
    EXPECT_TRUE(editor->End([] {}));
}

}  // namespace
