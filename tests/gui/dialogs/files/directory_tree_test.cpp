#include "tests/gui/dialogs/files/files_fixture.h"
#include "tests/support/counter.h"

namespace {

using DirectoryTreeTest = ControlTest;
using ShownTree = Shown<ZDirectoryTreeControl>;

constexpr const char* createPrompt = "Enter new directory name";

ZString DeleteQuestion(const ZString& name) {
    return "Are you sure you want to delete directory \"" + name + "\" and all subdirectories?";
}

TEST_F(DirectoryTreeTest, ListsWhenOpenedAndAfreshWhenReopened) {
    const Folder folder{"b/inner/", "A/file", ".hidden/", "back\\slash/", "b\xFF/", "file"};
    std::filesystem::create_directory_symlink(folder / "b", folder / "link");
    ShownTree shown(folder.Path());
    auto& tree = shown.control;
    EXPECT_EQ(GetRows(tree), (Texts{".hidden", "A", "b", "back\\slash", "link"}));
    EXPECT_FALSE(tree.FindItemByPath("A", false)->HasChildren());

    ZTreeItem& link = *tree.FindItemByPath("link", false);
    tree.ToggleOpen(link);
    EXPECT_EQ(GetRows(tree).back(), "link/inner");
    folder.Make("b/new/");
    tree.ToggleOpen(link);
    tree.ToggleOpen(link);
    EXPECT_EQ(GetRows(tree).back(), "link/new");
}

TEST_F(DirectoryTreeTest, FilesFollowTheFoldersWhereTheyAreAskedFor) {
    const Folder folder{"z/", "a"};
    ShownTree shown(folder.Path(), true);
    EXPECT_EQ(GetRows(shown.control), (Texts{"z", "a"}));
    EXPECT_FALSE(shown.control.FindItemByPath("a", false)->HasChildren());
}

TEST_F(DirectoryTreeTest, AFolderThatHasVanishedOpensEmpty) {
    const Folder folder{"gone/inner/"};
    ShownTree shown(folder.Path());
    ZTreeItem& gone = *shown.control.FindItemByPath("gone", false);
    folder.Remove("gone");
    EXPECT_TRUE(gone.HasChildren());
    shown.control.ToggleOpen(gone);
    EXPECT_FALSE(gone.HasChildren());
}

TEST_F(DirectoryTreeTest, AFolderChoosesItsFont) {
    const std::pair<const char*, int> cases[] = {
        {R"(<s font="bold"/>)", 1},
        {R"(<s font="2"/>)", 2},
        {R"(<s font="8"/>)", 0},
        {R"(<s font="-1"/>)", 0},
        {R"(<s font="odd"/>)", 0},
        {R"(<s other="1"/>)", -1},
        {"<<<", -1},
    };
    const Folder folder;
    for (const auto& [settings, font] : cases) {
        folder.Make("a/.dirsettings", settings);
        ShownTree shown(folder.Path());
        EXPECT_EQ(shown.control.FindItemByPath("a", false)->GetContent().Data().font, font) << settings;
    }
}

TEST_F(DirectoryTreeTest, APathLeadsAsFarAsItCan) {
    const Folder folder{"top/Bass/", "top/bass/", "top/Lead/", "top2/Bass/"};
    const std::pair<const char*, const char*> cases[] = {
        {"top/Bass", "top/Bass"},   {"top/bass", "top/bass"}, {"top/lead/", "top/Lead"},
        {"top/Lead/x", "top/Lead"}, {"top2/Bass", "top"},
    };
    ShownTree below(folder.Path("top"));
    for (const auto& [path, reached] : cases) {
        below.control.SetPath(folder.Path(path));
        EXPECT_EQ(below.control.GetSelectedPath(), folder.Path(reached));
    }
    EXPECT_EQ(below.control.FindItemByPath("Lead/x", false), nullptr);

    ShownTree whole;
    EXPECT_EQ(GetRows(whole.control), Texts{"/"});
    whole.control.SetPath(folder.Path("top/bass"));
    EXPECT_EQ(whole.control.GetRelativePathOf(whole.control.GetSelectedItem()), folder.Path("top/bass"));
    EXPECT_FALSE(whole.control.GetItemRect(whole.control.GetSelectedItem()).IsEmpty());
}

TEST_F(DirectoryTreeTest, CreatesRenamesAndDeletes) {
    const Folder folder{"a/inner/", "z/"};
    ShownTree shown(folder.Path());
    auto& tree = shown.control;
    tree.ToggleOpen(*tree.FindItemByPath("a", false));
    Counter selections(tree.onSelect);

    WhenDialogOpens(Enter(createPrompt, " new "));
    shown.Press("create");
    EXPECT_EQ(tree.GetSelectedPath(), folder.Path("new"));
    EXPECT_EQ(selections.Take(), 1);

    WhenDialogOpens(Enter("Rename directory \"new\" to", "New"));
    shown.Press("rename");
    EXPECT_EQ(folder.List(), (Texts{"New", "a", "a/inner", "z"}));
    EXPECT_EQ(tree.GetSelectedPath(), folder.Path("New"));
    EXPECT_EQ(selections.Take(), 1);

    tree.ToggleOpen(*tree.FindItemByPath("a", false));
    folder.Make("New/deep/file");
    WhenDialogOpens(SayYes(DeleteQuestion("New")));
    shown.Press("delete");
    EXPECT_EQ(folder.List(), (Texts{"a", "a/inner", "z"}));
    EXPECT_EQ(tree.GetSelectedPath(), folder.Path("a/inner"));
    EXPECT_EQ(selections.Take(), 1);
}

TEST_F(DirectoryTreeTest, CommandsThatFailOrAreRefusedLoseNothing) {
    const Folder folder{"a/file", "taken/"};
    ShownTree shown(folder.Path());
    shown.control.SelectRelativePath("a");
    const Texts before = folder.List();

    WhenDialogOpens(Enter("Rename directory \"a\" to", "taken"));
    WhenDialogOpens(Acknowledge("Could not rename file"));
    shown.Press("rename");
    WhenDialogOpens(Enter("Rename directory \"a\" to", "  "));
    shown.Press("rename");
    WhenDialogOpens(Enter(createPrompt, "file"));
    WhenDialogOpens(Acknowledge("Could not create path"));
    shown.Press("create");
    WhenDialogOpens([this](ZControl& question) { hand.Key(question, ZKey::Enter); });
    shown.Press("delete");

    EXPECT_EQ(folder.List(), before);
    EXPECT_EQ(shown.control.GetSelectedPath(), folder.Path("a"));
}

TEST_F(DirectoryTreeTest, DeletingALinkLeavesItsTarget) {
    const Folder folder{"target/file"};
    std::filesystem::create_directory_symlink(folder / "target", folder / "link");
    ShownTree shown(folder.Path());
    shown.control.SelectRelativePath("link");
    WhenDialogOpens(SayYes(DeleteQuestion("link")));
    shown.Press("delete");
    EXPECT_EQ(folder.List(), (Texts{"target", "target/file"}));
}

// A box that opens unexpectedly fails the test, and is closed without an answer.
TEST_F(DirectoryTreeTest, WhatHoldsTheHomeIsNeitherRenamedNorDeletedAndTheCurrentDirectoryIsNotUsed) {
    ShownTree shown;
    const std::filesystem::path home = getenv("HOME"), top = "/";
    const Folder folder;
    std::filesystem::create_directory_symlink(home.parent_path(), folder / "link");
    for (const auto& path : {home, folder / "link" / home.filename(), top, std::filesystem::path()}) {
        shown.control.SelectRelativePath(ZString::FromUTF8(path.string()));
        EXPECT_FALSE(GetControl(shown.control, "delete").enabled) << path;
        shown.Press("rename");
        shown.Press("delete");
    }

    const auto before = std::filesystem::current_path();
    std::filesystem::current_path(folder / "");
    WhenDialogOpens(Enter(createPrompt, "new"));
    WhenDialogOpens(Acknowledge("Could not create path \"new\"."));
    shown.Press("create");
    std::filesystem::current_path(before);
    EXPECT_EQ(folder.List(), Texts{"link"});
}

TEST_F(DirectoryTreeTest, ATreeThatIsGoneAfterItsQuestionDeletesNothing) {
    const Folder folder{"a/"};
    ShownTree shown(folder.Path());
    shown.control.SelectRelativePath("a");
    WhenDialogOpens([&](ZControl& question) {
        shown.DestroyChildren();
        SayYes(DeleteQuestion("a"))(question);
    });
    shown.Press("delete");
    EXPECT_EQ(folder.List(), Texts{"a"});
}

}  // namespace
