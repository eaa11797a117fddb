#include "gui/dialogs/chooser.h"

#include "tests/gui/dialogs/answers.h"
#include "tests/support/thrown.h"

namespace {

using ChooserTest = ControlTest;
using ChooserWindowTest = WindowTest;

struct Chooser : ZStringListBoxWithTreeWindow {
    Chooser() : ZStringListBoxWithTreeWindow("chooser", "Select parameter", "Global") {
        AddString("", " - ", "Dry/Wet", 1);
        AddString("", " - ", "Output gain", 2);
    }
    void AddFolders() {
        AddString("Filter - Low", " - ", "Frequency", 3);
        AddString("Filter - High", " - ", "Frequency", 4);
        AddString("Filter - Low", " - ", "Gain", 5);
        AddString("Filter - Low", " - ", "Gain", 6);
        AddString("Modulator", " - ", "Rate", 6);
    }
    using ZStringListBoxWithTreeWindow::list, ZStringListBoxWithTreeWindow::listSingle,
        ZStringListBoxWithTreeWindow::tree;
};

TEST_F(ChooserTest, WithoutFoldersItIsOneListInWhichADoubleClickOnARowChooses) {
    Chooser chooser;
    WhenDialogOpens([&](ZControl&) {
        EXPECT_FALSE(chooser.tree.IsShown());
        KeepPicture(chooser, "chooser_single");
        hand.DoubleClick(BelowLastRow(chooser.listSingle));
        EXPECT_EQ(chooser.modalResult, 0);
        hand.DoubleClick(Row(chooser.listSingle, 0));
    });
    EXPECT_EQ(chooser.ShowModal(), 1);
    EXPECT_EQ(chooser.GetSelectedValue(), 1);
}

TEST_F(ChooserTest, FindsEveryValueInItsFolder) {
    Chooser chooser;
    chooser.AddFolders();
    EXPECT_EQ(chooser.tree.GetRoot()->GetChildCount(), 2);
    for (const int value : {4, 2, 6, 1, 5, 3, 6}) {
        chooser.SetSelectedValue(value);
        chooser.ShowWindow();
        EXPECT_EQ(chooser.GetSelectedValue(), value);
    }
    EXPECT_EQ(chooser.tree.GetSelectedItem()->GetText(), "Low");
    EXPECT_FALSE(chooser.listSingle.IsShown());
    EXPECT_EQ(ThrownMessage([&] { chooser.SetSelectedValue(7); }), "Unknown item to set.");

    chooser.tree.ToggleOpen(*chooser.tree.GetSelectedItem()->GetParent());
    DeliverPosted();
    EXPECT_EQ(chooser.list.GetItemCount(), 0);
    EXPECT_EQ(chooser.GetSelectedValue(), std::nullopt);
}

TEST_F(ChooserWindowTest, IsUsedByMouseAndKeys) {
    Chooser chooser;
    chooser.AddFolders();
    WhenDialogOpens([&](ZControl&) {
        Inject("key Down Down");
        Inject(Row(chooser.list, 1), "click 1");
        KeepPicture(chooser, "chooser");
        Inject("key Return");
    });
    EXPECT_EQ(chooser.ShowModal(), 1);
    EXPECT_EQ(chooser.GetSelectedValue(), 5);
}

}  // namespace
