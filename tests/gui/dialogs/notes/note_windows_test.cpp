#include "gui/dialogs/notes/note_window.h"
#include "gui/dialogs/notes/note_window_with_attachement.h"
#include "gui/inputs/text/edit.h"
#include "tests/support/gui_fixture.h"

namespace {

using NoteWindowTest = WindowTest;

TEST_F(NoteWindowTest, TakesANoteAndRemembersOnlyTheAddress) {
    ZContent info(
        "Tell us what you miss, what does not work, or what you like. If you want an answer, "
        "please leave your address too.",
        ZStdBitmap::Notice);
    ZNoteWindow first(nullptr, "note", {}, &info);
    WhenDialogOpens([&](ZControl&) {
        Inject("type me@example.org");
        Inject(GetControl(first, "text"), "click 1 type Hello");
        KeepPicture(first, "note");
        Inject(GetControl(first, "okbutton"), "click 1");
    });
    EXPECT_EQ(first.ShowModal(), 1);
    EXPECT_EQ(first.caption, "Enter your note");
    EXPECT_EQ(first.GetNote(), "Hello");

    ZNoteWindow second(nullptr, "note");
    WhenDialogOpens([](ZControl&) { Inject("key Escape"); });
    EXPECT_EQ(second.ShowModal(), 2);
    EXPECT_EQ(second.GetEmail(), "me@example.org");
    EXPECT_EQ(second.GetNote(), "");
}

TEST_F(NoteWindowTest, TheSenderOfAPresetMayLeaveFieldsEmpty) {
    ZNoteWindowWithAttachement window("SendPreset");
    WhenDialogOpens([&](ZControl&) {
        Inject("key A n n Tab Tab w");
        KeepPicture(window, "submit");
        Inject("key Return");
    });
    EXPECT_EQ(window.ShowModal(), 1);
    EXPECT_EQ(window.nameEdit->GetText(), "Ann");
    EXPECT_EQ(window.emailEdit->GetText(), "");
    EXPECT_EQ(window.websiteEdit->GetText(), "w");
}

}  // namespace
