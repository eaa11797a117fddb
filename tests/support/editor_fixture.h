#pragma once

#include <thread>

#include "editor/frame/editor_frame.h"
#include "gui/controls/widgets/button.h"
#include "tests/support/effect_fixture.h"
#include "tests/support/empty_home.h"
#include "tests/support/gui_fixture.h"

// A product's whole plug-in with its editor open, and a host that writes down what it is told. For tests on
// the fixtures of gui_fixture.h, whose thread is the GUI thread. The records of the products are declared in
// "products.h".
//
//     TEST_F(ControlTest, TheHostHearsOfAnEdit) {
//         OpenedEditor editor(ZTremoloProduct);
//         hand.Wheel(editor.Get<ZTracker>("Depth"), 1);
//         EXPECT_EQ(editor.TakeAutomated(), Names{"Depth"});
//         KeepPicture(editor.frame, "tremolo");
//     }

using Names = std::vector<std::string>;

class OpenedEditor {
public:
    static constexpr int SampleRate = 48000;
    static constexpr int BlockSize = 512;

    // The editor has the colours of its product, unless another window exists already.
    explicit OpenedEditor(const ZProduct& product);
    ~OpenedEditor();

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
    // Plays a tone on the returned thread for as long as that lives, with a call before each block.
    [[nodiscard]] std::jthread RunAudio(std::function<void()> beforeBlock = {});
    // One tick of the editor's timer, and what that posts.
    void Tick();

    // The parameters of which the host has heard since the last call, each once, in the order of the first
    // time.
    Names TakeAutomated() { return std::exchange(automated, {}); }
    std::optional<bool> toldBypass;
    bool toldReplacement = false;
    // All that it has heard since the last call, from a plug-in that tells only news: "(Depth Depth Depth)
    // state " is an edit of "Depth" from its beginning to its end, then a change that no parameter shows.
    std::string TakeTold();
    bool TakeNews() { return !TakeTold().empty(); }
    std::optional<ZControl::Size> toldSize;

private:
    class Host;
    std::unique_ptr<Host> host;

public:
    ZTarvickAudioEffectPlugin shell;

private:
    std::unique_ptr<ZEditorFrame> CreateFrame();
    int FindParameter(const ZString& id) const;

    Names automated;
    const std::unique_ptr<ZEditorFrame> ownedFrame;

public:
    ZEditorFrame& frame;
};
