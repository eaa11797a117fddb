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

TEST_F(NotepadEditor, ThePopupCountsUnlessItIsCancelled) {
    const std::pair<Answer, bool> ends[] = {
        {[&](ZControl& box) { hand.Click(GetControl(box, "Cancel")); }, false},
        {[&](ZControl& box) {
             WhenDialogOpens([](ZControl& question) { question.EndModal(ZModalValue::Yes); });
             hand.Key(box, ZKey::Escape);
         },
         false},
        {[&](ZControl& box) { hand.Click(GetControl(box, "Ok")); }, true},
        {[&](ZControl& box) { box.Close(); }, true},  // as when the editor closes
    };
    for (const auto& [end, isKept] : ends) {
        OpenedEditor editor(ZNotepadProduct);
        auto& edit = editor.Get<ZEdit>("Edit");
        hand.Click(edit);
        hand.Type(edit, "verse");
        WhenDialogOpens([&](ZControl& box) {
            hand.Type(box, "Slower ");
            EXPECT_NE(editor.SaveState().find("Slower verse"), std::string::npos);
            end(box);
        });
        hand.Click(editor.Get("EditExternal"));
        EXPECT_EQ(edit.GetText(), isKept ? "Slower verse" : "verse");
        EXPECT_EQ(editor.SaveState().find("Slower verse") != std::string::npos, isKept);
    }
}

TEST_F(NotepadEditor, APresetReplacesANoteOnlyWhenTheUserAgrees) {
    const EmptyHome home;
    home.Write("ZNotepadpresets.xml", R"(<p><preset name="1" Text="one"/><preset name="2" Text="two"/></p>)");
    OpenedEditor editor(ZNotepadProduct);
    auto& edit = editor.Get<ZEdit>("Edit");
    const auto step = [&] { hand.Click(GetCaptionButton(editor.frame, "presetnext")); };
    step();
    EXPECT_EQ(edit.GetText(), "two");
    const std::pair<uint8_t, const char*> answers[] = {{ZKey::Enter, "two"}, {ZKey::Left, "one"}};
    for (const auto& [key, note] : answers) {
        WhenDialogOpens([&](ZControl& question) {
            hand.Key(question, key);
            hand.Key(question, ZKey::Enter);
        });
        step();
        EXPECT_EQ(edit.GetText(), note);
    }
}

TEST_F(NotepadEditor, ThePopupLeavesTheNoteOfASongThatTheHostLoadsMeanwhile) {
    // The popup changes that note only if the user goes on typing and then confirms.
    const std::tuple<bool, ZModalValue, const char*> ends[] = {
        {false, ZModalValue::OK, ""},
        {true, ZModalValue::No, ""},
        {true, ZModalValue::OK, "Slow and quiet verse"}};
    for (const auto& [goesOn, end, note] : ends) {
        OpenedEditor editor(ZNotepadProduct);
        const std::string otherSong = editor.SaveState();
        auto& edit = editor.Get<ZEdit>("Edit");
        hand.Click(edit);
        hand.Type(edit, "verse");
        WhenDialogOpens([&](ZControl& box) {
            hand.Type(box, "Slow ");
            editor.LoadState(otherSong);
            if (goesOn) hand.Type(box, "and quiet ");
            EXPECT_EQ(editor.SaveState(), otherSong);
            box.EndModal(end);
        });
        hand.Click(editor.Get("EditExternal"));
        EXPECT_EQ(edit.GetText(), note);
        EXPECT_EQ(editor.SaveState() == otherSong, !*note);
    }
}
