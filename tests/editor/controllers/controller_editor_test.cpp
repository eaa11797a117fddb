#include "editor/controllers/controller_editor.h"

#include "tests/editor/shell_windows.h"

namespace {

class Controllers : public ShellWindows {
protected:
    void InWindow(const Answer& work) {
        UseSettingsMenu(ZSettingsMenu::MIDISettings, [&] { WhenDialogOpens(work); });
    }
    // Channels count from 1.
    void Move(int channel, int controller, double value) {
        editor->shell.ProcessMIDIController(0, 0, channel - 1, controller, value);
    }
    ZMIDIControllerSlot& GetSlot(int row) { return editor->shell.controllers.slots[row]; }
};

TEST_F(Controllers, AreNamed) {
    const ZStringList names = ZGetControllerNames();
    ASSERT_EQ(names.Count(), 130);
    EXPECT_EQ(names[3], "3");
    EXPECT_EQ(names[7], "7 - Main volume");
    EXPECT_EQ(names[ZMIDIControllerSlot::Aftertouch], "Aftertouch");
    EXPECT_EQ(names[ZMIDIControllerSlot::PitchBend], "Pitch-bend");
}

TEST_F(Controllers, AreLearnedAndDriveAParameterInItsUnits) {
    InWindow([&](ZControl& window) {
        ChooseParameter("Rate");
        Click(window, "Parameter2");
        EXPECT_EQ(GetShown(window, "Parameter2"), "Rate");
        Click(window, "Enable2");
        TypeValue(window, "Value2", "2 Hz");

        Move(5, 64, 1);
        Click(window, "Learn2");
        Click(window, "Learn3");
        editor->Tick();
        EXPECT_EQ(GetSlot(2).controller, 1);
        for (int controller : {7, 11}) {
            Move(2, controller, 1);
            editor->Tick();
        }
        EXPECT_EQ(GetShown(window, "Channel3"), "2");
        EXPECT_EQ(GetShown(window, "Controller3"), "11");
        EXPECT_EQ(GetSlot(4).controller, 1);

        Move(2, 11, 0);
        editor->Tick();
        EXPECT_EQ(GetShown(editor->frame, "Rate"), "2.00 Hz");
        KeepPicture(window, "controller_editor");

        ChooseParameter("Phase difference");
        Click(GetControl(window, "Notes"), "Parameter2");
        EXPECT_EQ(GetShown(GetControl(window, "Notes"), "Parameter2"), "Phase difference");
        EXPECT_EQ(GetShown(window, "Parameter2"), "Rate");
        Click(window, "okbutton");
    });
}

TEST_F(Controllers, OnlyTheCancelButtonRestoresAndOpeningLimitsNothing) {
    GetSlot(0).channel = 40;
    GetSlot(0).value = 3;
    const std::string before = editor->SaveState();
    const auto edit = [&](ZControl& window) {
        EXPECT_EQ(GetShown(window, "Channel0"), "");
        EXPECT_EQ(editor->SaveState(), before);
        ChooseParameter("Rate");
        Click(window, "Parameter1");
        Click(window, "Logarithmic3");
    };
    InWindow([&](ZControl& window) {
        edit(window);
        Click(window, "cancelbutton");
    });
    EXPECT_EQ(editor->SaveState(), before);
    InWindow([&](ZControl& window) {
        edit(window);
        hand.Key(window, ZKey::Escape);
    });
    const std::string edited = editor->SaveState();
    EXPECT_NE(edited, before);

    editor->LoadState(before);
    InWindow([&](ZControl&) { editor->LoadState(edited); });
    EXPECT_EQ(editor->SaveState(), edited);
}

TEST_F(Controllers, APresetHoldsThemAndNothingElse) {
    InWindow([&](ZControl& dialog) {
        auto& window = dynamic_cast<ControllerEditor&>(dialog);
        Step(window, "Controller0", 6);
        ZXMLItem preset("preset");
        for (int time = 0; time < 2; ++time) EXPECT_TRUE(window.StorePreset(preset, 0, window, true));
        EXPECT_EQ(preset.GetSubItemCount(), 2);

        Step(window, "Controller0", 1);
        editor->SetParameter("Depth", 0.125);
        window.LoadPreset(preset, window);
        EXPECT_EQ(GetShown(window, "Controller0"), "7 - Main volume");
        EXPECT_EQ(editor->GetParameter("Depth"), 0.125);
        Click(window, "okbutton");
    });
}

}  // namespace
