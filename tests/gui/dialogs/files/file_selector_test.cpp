#include "gui/dialogs/elements.h"
#include "tests/gui/dialogs/files/files_fixture.h"
#include "tests/support/counter.h"
#include "tests/support/markup.h"

namespace {

using FileSelectorTest = ControlTest;
using ShownSelector = Shown<ZFileSelector>;

TEST_F(FileSelectorTest, TheListFollowsTheTree) {
    const Folder folder{"a/in-a", "a/b/in-b", "gone/"};
    ShownSelector shown(folder.Path());
    auto& tree = GetControl<ZDirectoryTreeControl>(shown);
    auto& list = GetControl<ZFileListBox>(shown);
    Counter changes(shown.control.onDirectoryChanged);

    hand.DoubleClick(Row(tree, "a"));
    hand.Click(Row(tree, "a/b"));
    EXPECT_EQ(GetRows(list), Texts{"in-b"});
    EXPECT_EQ(changes.Take(), 2);

    tree.ToggleOpen(*tree.FindItemByPath("a", false));
    DeliverPosted();
    EXPECT_EQ(GetRows(list), Texts{"in-a"});
    EXPECT_EQ(changes.Take(), 1);

    folder.Remove("gone");
    hand.Click(Row(tree, "gone"));
    EXPECT_EQ(GetRows(list), Texts{});
    EXPECT_FALSE(list.IsEnabled());
    hand.Click(Row(tree, "a"));
    EXPECT_TRUE(list.IsEnabled());
}

TEST_F(FileSelectorTest, ItsStateBringsBackFolderAndFile) {
    const Folder folder{"Bass/x", "bass/1", "bass/One", "bass/one"};
    ZXMLItem state("state");
    for (const char* const name : {"One", "one"}) {
        ShownSelector first(folder.Path()), second(folder.Path());
        first.control.SetPath("bass", name);
        state.DeleteSubItems();
        first.control.SaveState(state);
        second.control.LoadState(state);
        DeliverPosted();
        EXPECT_EQ(second.control.GetRelativeDirectory(), "bass");
        EXPECT_EQ(second.control.GetFileName(), name);
    }
}

TEST_F(FileSelectorTest, FlagsChooseItsParts) {
    const Folder folder{"file", "sub/"};
    ShownSelector bare(folder.Path("new/base"), ZFileTypes(), ZFileSelector::NoTree);
    EXPECT_TRUE(ZDirectoryExists(folder.Path("new/base")));
    EXPECT_FALSE(GetControl(bare, "DirectoryTree").IsShown());
    EXPECT_TRUE(GetControl(bare, "FileList").IsShown());
    EXPECT_EQ(FindControl(bare, "rename"), nullptr);

    ShownSelector full(folder.Path(), ZFileTypes(), ZFileSelector::Usual | ZFileSelector::Captions);
    EXPECT_EQ(GetControl(full, "FileList").caption, "Available files");
    EXPECT_TRUE(GetControl(full, "create").IsShown());
    KeepPicture(full, "file_selector");
}

TEST_F(FileSelectorTest, MarkupKnowsTheFileControls) {
    ZRegisterDialogElements();
    ZWindow window(nullptr, "", "Test");
    window.LoadFromXml(Markup(
        R"(<w><vertical><directorytree id="a"/><filelistbox id="b"/><fileselector id="c"/></vertical></w>)"));
    EXPECT_EQ(GetRows(GetControl<ZDirectoryTreeControl>(window, "a")), Texts{"/"});
    EXPECT_NE(FindControl<ZFileListBox>(window, "b"), nullptr);
    EXPECT_NE(FindControl<ZFileSelector>(window, "c"), nullptr);
}

}  // namespace
