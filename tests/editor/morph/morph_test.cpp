#include "editor/morph/morph_pad.h"
#include "gui/controls/values/selector.h"
#include "tests/editor/shell_windows.h"

namespace {

class Morph : public ShellWindows {
protected:
    // The slots differ in "Depth" only, and B is the current one.
    void SetUp() override {
        ShellWindows::SetUp();
        for (const auto& [slot, depth] : {std::pair{0, 0.1}, {2, 0.5}, {3, 0.9}, {1, 0.3}}) {
            editor->shell.SwitchPreset(slot);
            editor->SetParameter("Depth", depth);
        }
    }
    void InWindow(const std::function<void(ZControl& window, ZMorphPad& pad)>& work) {
        WhenDialogOpens([&](ZControl& window) { work(window, GetControl<ZMorphPad>(window)); });
        Click(editor->frame, "Morph");
    }
    double GetDepth() { return editor->GetParameter("Depth"); }
};

TEST_F(Morph, BlendsWhatDiffersAndTellsTheHost) {
    const std::string before = editor->SaveState();
    InWindow([&](ZControl& window, ZMorphPad& pad) {
        EXPECT_EQ(editor->SaveState(), before);
        EXPECT_EQ(pad.GetPosition(), (ZMorphPad::Position{1, 0}));
        hand.Click(pad);
        EXPECT_NEAR(GetDepth(), 0.45, 0.003);
        EXPECT_EQ(editor->TakeAutomated(), Names{"Depth"});

        // The handle stays under the point by which it was taken.
        const auto [x, y] = pad.GetHandleCentre();
        hand.Drag({pad, x + 5, y - 5}, {pad, x + 65, y + 35});
        EXPECT_EQ(pad.GetHandleCentre(), (ZControl::Point{x + 60, y + 40}));
        KeepPicture(window, "morph");
        hand.Drag(pad, {pad, -50, 1000});
        EXPECT_EQ(GetShown(editor->frame, "Depth"), "50.0%");
        editor->TakeAutomated();
        window.DispatchEvent({.type = ZSystemEvent::Activation, .activated = false});
        EXPECT_EQ(window.modalResult, 0) << "A click into the host leaves it open";
        hand.Key(window, ZKey::Escape);
    });
    EXPECT_EQ(editor->SaveState(), before);
    EXPECT_TRUE(editor->toldReplacement);
}

TEST_F(Morph, KeepsTheBlendInItsSlotOrInE) {
    for (const ZModalValue answer : {ZModalValue::Yes, ZModalValue::No}) {
        InWindow([&](ZControl& window, ZMorphPad& pad) {
            hand.Click({pad, 4, 4});
            ExpectBox("Question", {}, answer);
            Click(window, "okbutton");
        });
        const bool isInE = answer == ZModalValue::Yes;
        EXPECT_NEAR(GetDepth(), 0.1, 1e-9);
        EXPECT_EQ(editor->Get<ZSelector>("presets").GetSelected(), isInE ? 4 : 1);
        editor->shell.SwitchPreset(2);
        editor->shell.SwitchPreset(1);
        EXPECT_NEAR(GetDepth(), isInE ? 0.3 : 0.1, 1e-9);
    }

    // E is no corner, so nothing is asked.
    editor->shell.SwitchPreset(4);
    InWindow([&](ZControl& window, ZMorphPad& pad) {
        EXPECT_EQ(pad.GetPosition(), (ZMorphPad::Position{0.5, 0.5}));
        Click(window, "okbutton");
    });
    EXPECT_NEAR(GetDepth(), 0.1, 1e-9);
}

TEST_F(Morph, AMultiParameterDoesNotOverrideItsTargets) {
    editor->shell.multiParameters[0]->SetTargetParameter(0, editor->shell.FindParameterByID("Depth"));
    editor->SetParameter("MultiParameter 1", 1);
    InWindow([&](ZControl& window, ZMorphPad& pad) {
        hand.Click({pad, 4, 4});
        EXPECT_EQ(editor->GetParameter("MultiParameter 1"), 0.5);
        EXPECT_NEAR(GetDepth(), 0.1, 1e-9);
        Click(window, "cancelbutton");
    });
}

TEST_F(Morph, EndsWithoutRestoringWhenTheSlotIsSwitched) {
    InWindow([&](ZControl&, ZMorphPad& pad) {
        hand.Click(pad);
        editor->shell.SwitchPreset(3);
    });
    EXPECT_NEAR(GetDepth(), 0.9, 1e-9);
}

}  // namespace
