#include "tests/gui/dialogs/files/files_fixture.h"
#include "tests/support/thrown.h"

namespace {

using FileListBoxTest = ControlTest;

const ZFileTypes presetTypes{{"Presets", {"zpresets"}}};

TEST_F(FileListBoxTest, FiltersAndSorts) {
    const Folder folder{"b.txt", "A.TXT", "a.htm", "c.wav", "Aa/", "bad\xFF.txt"};
    const std::pair<ZFileTypes, Texts> cases[] = {
        {{}, {"a.htm", "A.TXT", "b.txt", "c.wav", "Aa"}},
        {{{"Texts", {"txt", "htm"}}}, {"a.htm", "A.TXT", "b.txt", "Aa"}},
        {{{"Texts", {"txt"}}}, {"A", "b", "Aa"}},
    };
    Shown<ZFileListBox> shown(true);
    for (const auto& [types, rows] : cases) {
        shown.control.SetDirectory(folder.Path(), types);
        EXPECT_EQ(GetRows(shown.control), rows);
    }

    for (const ZString& path : {folder.Path("gone"), ZString(".")}) {
        EXPECT_FALSE(ThrownMessage([&] { shown.control.SetDirectory(path); }).IsEmpty());
        EXPECT_EQ(GetRows(shown.control), Texts{});
    }
    shown.Press("rename");
    shown.Press("delete");
}

TEST_F(FileListBoxTest, RenamingKeepsTheHiddenExtensionAndTheSelection) {
    const Folder folder{"Bass.zpresets", "lead.zpresets", "Drums.zpresets"};
    Shown<ZFileListBox> shown;
    shown.control.SetDirectory(folder.Path(), presetTypes);

    WhenDialogOpens(Enter("Rename file \"Bass\" to", ""));
    shown.Press("rename");
    WhenDialogOpens(Enter("Rename file \"Bass\" to", "Drums"));
    WhenDialogOpens(Acknowledge("Could not rename file"));
    shown.Press("rename");
    WhenDialogOpens(Enter("Rename file \"Bass\" to", "Lead"));
    shown.Press("rename");

    EXPECT_EQ(folder.List(), (Texts{"Drums.zpresets", "Lead.zpresets", "lead.zpresets"}));
    EXPECT_EQ(GetRows(shown.control).front(), "Drums");
    EXPECT_EQ(shown.control.GetSelectedPath(), folder.Path("Lead.zpresets"));
}

TEST_F(FileListBoxTest, DeletesExactlyWhatIsSelected) {
    const Folder folder{"Bass", "bass", "dir/file", "vanishing"};
    Shown<ZFileListBox> shown(true);
    auto& list = shown.control;
    list.SetDirectory(folder.Path());

    list.SelectFile("bass");
    WhenDialogOpens(SayNo("Are you sure you want to delete file \"bass\"?"));
    shown.Press("delete");
    WhenDialogOpens(SayYes("Are you sure you want to delete file \"bass\"?"));
    shown.Press("delete");

    list.SelectFile("dir");
    WhenDialogOpens(SayYes("Are you sure you want to delete directory \"dir\" and all subdirectories?"));
    shown.Press("delete");

    folder.Remove("vanishing");
    list.SelectFile("vanishing");
    WhenDialogOpens(SayYes("Are you sure you want to delete file \"vanishing\"?"));
    WhenDialogOpens(Acknowledge("Could not delete file"));
    shown.Press("delete");

    EXPECT_EQ(folder.List(), Texts{"Bass"});
    EXPECT_EQ(GetRows(list), (Texts{"Bass", "vanishing"}));
}

}  // namespace
