#pragma once

#include <map>
#include <thread>

#include "editor/frame/editor_frame.h"
#include "gui/controls/widgets/button.h"
#include "plugin/audio_plugin_adapter.h"
#include "tests/support/effect_fixture.h"
#include "tests/support/empty_home.h"
#include "tests/support/gui_fixture.h"

// A product's whole plug-in with its editor open, and a host that writes down what it is told. It lives in a
// test of any fixture of gui_fixture.h, whose thread is the GUI thread. The records of the products are
// declared in "products.h".
//
//     TEST_F(ControlTest, TheHostHearsOfAnEdit) {
//         OpenedEditor editor(ZTremoloProduct);
//         hand.Wheel(editor.Get<ZTracker>("Depth"), 1);
//         EXPECT_EQ(editor.TakeAutomated(), Names{"Depth"});
//         KeepPicture(editor.frame, "tremolo");
//     }

using Names = std::vector<std::string>;

class OpenedEditor : private ZAudioPluginAdapter {
public:
    static constexpr int SampleRate = 48000;
    static constexpr int BlockSize = 512;

    // The first editor of a test brings its product's colours.
    explicit OpenedEditor(const ZProduct& product);
    ~OpenedEditor() override;

    template <typename Effect>
    Effect& GetEffect() const {
        return static_cast<Effect&>(shell.GetEffect());
    }
    template <typename Control = ZControl>
    Control& Get(const ZString& id = {}) const {
        return GetControl<Control>(frame, id);
    }

    // The rest is what a host does. Parameters are known by their identifiers.
    void Open();
    void Close();
    void SetParameter(const ZString& id, double position);
    double GetParameter(const ZString& id) const;
    std::string SaveState();
    void LoadState(const std::string& state);
    // Stereo. A block that allocates fails the test.
    Audio Process(const Audio& input);
    // Plays a tone on another thread for as long as the answer lives, with a call before each block.
    [[nodiscard]] std::jthread RunAudio(std::function<void()> beforeBlock = {});
    // One tick of the editor's timer, and what that posts.
    void Tick();

    // The parameters of which the host has heard since the last call, each once, in the order of the first
    // time.
    Names TakeAutomated() { return std::exchange(automated, {}); }
    std::optional<bool> toldBypass;
    bool toldReplacement = false;
    // Whether the host has heard of anything since the last call, but for values that it knows.
    bool TakeNews() { return std::exchange(toldNews, false); }
    std::optional<ZControl::Size> toldSize;

    ZTarvickAudioEffectPlugin shell;

private:
    std::unique_ptr<ZEditorFrame> CreateFrame();
    int FindParameter(const ZString& id) const;

    void SendAutomation(int index, double value) override;
    void SendBypassAutomation(bool bypassed) override {
        toldBypass = bypassed;
        toldNews = true;
    }
    void ShowSwitching(int) override {}
    void EndEdits() override {}
    void StateChanged() override { toldNews = true; }
    void SettingsReplaced() override { toldReplacement = toldNews = true; }
    void ForgetAutomation() override { automated.clear(); }
    void PrepareProcessing() override {}
    void ChangeEditorSize(int width, int height) override { toldSize = {width, height}; }

    Names automated;
    std::map<int, double> known;  // parameters to the host
    bool toldNews = false;
    const std::unique_ptr<ZEditorFrame> ownedFrame;

public:
    ZEditorFrame& frame;
};
