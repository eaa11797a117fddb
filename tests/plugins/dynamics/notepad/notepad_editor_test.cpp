#include "gui/inputs/text/edit.h"
#include "gui/inputs/values/switcher.h"
#include "products.h"
#include "tests/support/editor_fixture.h"

using NotepadEditor = ControlTest;

TEST_F(NotepadEditor, WhatIsTypedIsSavedWithItsFont) {
    OpenedEditor editor(ZNotepadProduct);
    auto& edit = editor.Get<ZEdit>("Edit");
    EXPECT_TRUE(edit.HasFocus());
    hand.Type(edit, "Take the second chorus again, a little slower this time");
    EXPECT_EQ(edit.GetLines().Count(), 1);
    editor.Get<ZSwitcher>().StepValue(7);
    DeliverPosted();
    EXPECT_GT(edit.GetLines().Count(), 1);

    OpenedEditor other(ZNotepadProduct);
    other.LoadState(editor.SaveState());
    EXPECT_EQ(other.Get<ZEdit>("Edit").GetText(), edit.GetText());
    EXPECT_EQ(other.Get<ZEdit>("Edit").font, ZStdFont::Large4);

    edit.SetCursorPos(4);
    editor.Tick();
    editor.LoadState(editor.SaveState());
    EXPECT_EQ(edit.GetCursorPos(), 4);
}

TEST_F(NotepadEditor, ThePopupCountsOnlyWhenItIsConfirmed) {
    OpenedEditor editor(ZNotepadProduct);
    auto& edit = editor.Get<ZEdit>("Edit");
    hand.Click(edit);
    hand.Type(edit, "verse");
    for (const bool confirmed : {false, true}) {
        WhenDialogOpens([&](ZControl& box) {
            EXPECT_EQ(GetControl<ZEdit>(box).GetText(), "verse");
            GetControl<ZEdit>(box).ReplaceText("VERSE");
            box.EndModal(confirmed ? ZModalValue::OK : ZModalValue::Cancel);
        });
        hand.Click(editor.Get("EditExternal"));
        EXPECT_EQ(edit.GetText(), confirmed ? "VERSE" : "verse");
        EXPECT_EQ(editor.SaveState().find("VERSE") != std::string::npos, confirmed);
    }
}

TEST_F(NotepadEditor, ThePopupLeavesTheNoteOfASongThatTheHostLoadsMeanwhile) {
    OpenedEditor editor(ZNotepadProduct);
    const std::string otherSong = editor.SaveState();
    auto& edit = editor.Get<ZEdit>("Edit");
    hand.Click(edit);
    hand.Type(edit, "verse");
    WhenDialogOpens([&](ZControl& box) {
        GetControl<ZEdit>(box).ReplaceText("VERSE");
        editor.LoadState(otherSong);
        box.EndModalOk();
    });
    hand.Click(editor.Get("EditExternal"));
    EXPECT_EQ(edit.GetText(), "");
    EXPECT_EQ(editor.SaveState(), otherSong);
}
