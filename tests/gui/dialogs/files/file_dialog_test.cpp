#include "gui/dialogs/files/file_dialog.h"

#include "core/xml/xml_item.h"
#include "gui/lists/menu/menu.h"
#include "tests/gui/dialogs/files/files_fixture.h"
#include "tests/support/empty_home.h"
#include "tests/support/ordinary_user.h"

namespace {

const ZFileTypes presets{{"Presets", {"zpresets"}}};
const ZFileTypes severalTypes{{"Presets", {"zpresets"}}, {"Texts", {"txt", "htm"}}, {"All files", {}}};

constexpr const char* noFile = "You have to select a file.";
constexpr const char* notAccessible = "Sorry, this directory is not accessible.";

class FileDialogTest : public ControlTest {
protected:
    std::optional<ZString> Open(Answer answer, const ZFileTypes& types = presets) {
        WhenDialogOpens(std::move(answer));
        return ZAskForFileToOpen(nullptr, "Files", "Open", types);
    }
    std::optional<ZString> Save(Answer answer, const ZFileTypes& types = presets) {
        WhenDialogOpens(std::move(answer));
        return ZAskForFileToSave(nullptr, "Files", "Save", types);
    }
    void TypeAndEnter(ZControl& dialog, const ZString& editId, const ZString& text) {
        auto& edit = GetControl<ZEdit>(dialog, editId);
        edit.SetFocus();
        edit.ReplaceText(text);
        hand.Key(dialog, ZKey::Enter);
    }
    // The message comes, and the dialog stays.
    void ExpectRefusal(ZControl& dialog, const ZString& editId, const ZString& text, const ZString& message) {
        WhenDialogOpens(Acknowledge(message));
        TypeAndEnter(dialog, editId, text);
        EXPECT_EQ(dialog.modalResult, 0);
    }
    static ZString GetText(ZControl& dialog, const ZString& editId) {
        return GetControl<ZEdit>(dialog, editId).GetText();
    }

    const Folder folder{"Bass.zpresets", "Lead.zpresets", "notes.txt", "empty/", "dir.zpresets/"};
};

TEST_F(FileDialogTest, OpensAFileAndOffersItAgainTheNextTime) {
    const auto byDoubleClick = [&](ZControl& dialog) {
        TypeAndEnter(dialog, "path", folder.Path());
        auto& list = GetControl<ZFileListBox>(dialog);
        hand.DoubleClick(BelowLastRow(list));
        EXPECT_EQ(dialog.modalResult, 0);
        hand.DoubleClick(Row(list, 1));
    };
    EXPECT_EQ(Open(byDoubleClick), folder.Path("Lead.zpresets"));

    const auto byEnter = [&](ZControl& dialog) {
        EXPECT_EQ(GetText(dialog, "path"), folder.Path());
        hand.Key(dialog, ZKey::Enter);
    };
    EXPECT_EQ(Open(byEnter), folder.Path("Lead.zpresets"));
    EXPECT_EQ(Open([&](ZControl& dialog) { hand.Click(GetControl(dialog, "cancel")); }), std::nullopt);
}

// The dialog must not open again at the place above "/" (an empty path), where no file can be.
TEST_F(FileDialogTest, BeginsInTheDocumentsOrElseInTheHome) {
    const EmptyHome home;
    const ZString homeFolder = ZString::FromUTF8(home.folder);
    const auto expectFolder = [&](const ZString& expected) {
        return [&, expected](ZControl& dialog) {
            EXPECT_EQ(GetText(dialog, "path"), expected);
            TypeAndEnter(dialog, "path", "");
            dialog.Close();
        };
    };
    home.Write("user-dirs.dirs", "XDG_DOCUMENTS_DIR=\"" + home.folder + "/Papers\"\n");
    Save(expectFolder(homeFolder));
    home.Write("Papers/letter", "");
    Save(expectFolder(homeFolder + "/Papers"));
}

TEST_F(FileDialogTest, OpensNothingThatIsNotThere) {
    Open([&](ZControl& dialog) {
        const auto expectNoFile = [&] {
            WhenDialogOpens(Acknowledge(noFile));
            hand.Click(GetControl(dialog, "ok"));
            EXPECT_EQ(dialog.modalResult, 0);
        };
        expectNoFile();
        TypeAndEnter(dialog, "path", folder.Path("empty"));
        expectNoFile();
        TypeAndEnter(dialog, "path", folder.Path());
        folder.Remove("Bass.zpresets");
        expectNoFile();
        dialog.Close();
    });
}

TEST_F(FileDialogTest, SavesOnlyToAFileInAFolderThatWasChosen) {
    const auto answer = [&](ZControl& dialog) {
        TypeAndEnter(dialog, "path", "");
        ExpectRefusal(dialog, "filename", "In the current directory", noFile);
        for (const ZString& path : {ZString("."), folder.Path("gone"), folder.Path("notes.txt")})
            ExpectRefusal(dialog, "path", path, notAccessible);
        TypeAndEnter(dialog, "path", folder.Path());
        for (const char* const name : {"", "dir"}) ExpectRefusal(dialog, "filename", name, noFile);
        TypeAndEnter(dialog, "filename", "b.zpresets");
    };
    EXPECT_EQ(Save(answer), folder.Path("b.zpresets"));
    const ZString elsewhere = folder.Path("empty/c");
    EXPECT_EQ(Save([&](ZControl& dialog) { TypeAndEnter(dialog, "filename", elsewhere); }),
              elsewhere + ".zpresets");
}

// On some systems /home is such a folder.
TEST_F(FileDialogTest, ATypedPathLeadsThroughAFolderThatCannotBeListed) {
    const OrdinaryUser user;
    folder.Make("homes/mine/Pad.zpresets");
    std::filesystem::permissions(folder / "homes", std::filesystem::perms::owner_exec);
    const auto first = [&](ZControl& dialog) {
        ExpectRefusal(dialog, "path", folder.Path("homes"), notAccessible);
        TypeAndEnter(dialog, "path", folder.Path());
        auto& tree = GetControl<ZDirectoryTreeControl>(dialog);
        EXPECT_FALSE(tree.FindItemByPath(folder.Path("homes"), false)->HasChildren());
        EXPECT_EQ(tree.FindItemByPath(folder.Path("homes/.."), false), nullptr);
        TypeAndEnter(dialog, "path", folder.Path("homes/mine"));
        dialog.EndModalOk();
    };
    EXPECT_EQ(Open(first), folder.Path("homes/mine/Pad.zpresets"));
    EXPECT_EQ(Open([](ZControl& dialog) { dialog.EndModalOk(); }), folder.Path("homes/mine/Pad.zpresets"));
    std::filesystem::permissions(folder / "homes", std::filesystem::perms::owner_all);
}

TEST_F(FileDialogTest, AsksBeforeOverwriting) {
    const ZString question =
        "Are you sure you want to overwrite file \"" + folder.Path("Bass.zpresets") + "\"?";
    const auto answer = [&](ZControl& dialog) {
        TypeAndEnter(dialog, "path", folder.Path());
        GetControl<ZEdit>(dialog, "filename").ReplaceText("bass");
        auto& list = GetControl<ZFileListBox>(dialog);
        hand.Click(Row(list, 0));
        EXPECT_EQ(GetText(dialog, "filename"), "Bass");

        WhenDialogOpens(SayNo(question));
        hand.Click(GetControl(dialog, "ok"));
        EXPECT_EQ(dialog.modalResult, 0);
        WhenDialogOpens(SayYes(question));
        hand.DoubleClick(Row(list, 0));
    };
    EXPECT_EQ(Save(answer), folder.Path("Bass.zpresets"));
}

TEST_F(FileDialogTest, AListedNameMeansTheListedFileHoweverItsExtensionIsSpelt) {
    folder.Make("Pad.ZPRESETS");
    EXPECT_EQ(Save([&](ZControl& dialog) {
                  TypeAndEnter(dialog, "path", folder.Path());
                  GetControl<ZEdit>(dialog, "filename").ReplaceText("Pad");
                  WhenDialogOpens(SayYes("Are you sure you want to overwrite file \"" +
                                         folder.Path("Pad.ZPRESETS") + "\"?"));
                  hand.Click(GetControl(dialog, "ok"));
              }),
              folder.Path("Pad.ZPRESETS"));
}

TEST_F(FileDialogTest, TheTypeDecidesOnListAndExtensionAndIsRemembered) {
    const auto expectTexts = [&](ZControl& dialog) {
        EXPECT_EQ(GetControl<ZButton>(dialog, "filter").GetContent().GetText(), "Texts (txt;htm)");
        EXPECT_EQ(GetRows(GetControl<ZFileListBox>(dialog)), Texts{"notes.txt"});
    };
    const auto chooseTexts = [&](ZControl& dialog) {
        TypeAndEnter(dialog, "path", folder.Path());
        hand.Click(GetControl(dialog, "filter"));
        ZMenu& menu = *FindShownWindow<ZMenu>();
        EXPECT_EQ(menu.GetItem(2)->GetText(), "All files");
        hand.Click(Row(menu, 1));
        expectTexts(dialog);
        TypeAndEnter(dialog, "filename", "new");
    };
    EXPECT_EQ(Save(chooseTexts, severalTypes), folder.Path("new"));

    const auto again = [&](ZControl& dialog) {
        expectTexts(dialog);
        hand.Key(dialog, ZKey::Enter);
    };
    EXPECT_EQ(Save(again, severalTypes), folder.Path("new"));
}

TEST_F(FileDialogTest, HasATypeButtonAsFarAsThereIsAChoice) {
    ZFileDialog none("", false, "Open", {}, folder.Path()), one("", false, "Open", presets, folder.Path());
    EXPECT_EQ(FindControl(none, "filter"), nullptr);
    EXPECT_EQ(GetControl<ZFileListBox>(none).GetItemCount(), 3);
    EXPECT_FALSE(GetControl(one, "filter").IsEnabled());
}

TEST_F(FileDialogTest, ARememberedFolderThatIsGoneIsReportedOnce) {
    Save([&](ZControl& dialog) {
        TypeAndEnter(dialog, "path", folder.Path("empty"));
        dialog.Close();
    });
    folder.Remove("empty");
    const auto expectParent = [&](ZControl& dialog) {
        EXPECT_EQ(GetText(dialog, "path"), folder.Path());
        dialog.Close();
    };
    WhenDialogOpens(Acknowledge(notAccessible));
    Save(expectParent);
    Save(expectParent);
}

TEST_F(FileDialogTest, AStateGivesWayToWhatTheCallerHoldsAndBringsBackItsControls) {
    ZFileDialog dialog("", true, "Save", severalTypes, folder.Path());
    auto& own = dialog.GetCustomPanel().Add<ZEdit>("own", "kept");
    ZXMLItem state("state");
    dialog.SaveState(state);
    own.ReplaceText("changed");
    state.SetAttribute("filterindex", "3");
    state.SetAttribute("FileName", "Old");

    dialog.GoToPath("empty", true);
    dialog.SetFileName("New.zpresets", true);
    dialog.LoadState(state);
    EXPECT_EQ(dialog.GetFilePath(), folder.Path("empty/New.zpresets"));
    EXPECT_EQ(own.GetText(), "kept");
}

using FileDialogDesktopTest = DesktopTest;
INSTANTIATE_TEST_SUITE_P(, FileDialogDesktopTest, testing::Bool());

TEST_P(FileDialogDesktopTest, IsUsedByMouseAndKeys) {
    const Folder folder{"Bass.zpresets", "Warm pad.zpresets", "Drums/Snares/", "Keys/", "Vocals/"};
    ZWindow editor(nullptr, "", "Editor");
    editor.ShowWindow();

    WhenDialogOpens([&](ZControl& dialog) {
        Inject(GetControl(dialog, "path"), "click 1 key ctrl+a type " + folder.Path().ToStdString());
        Inject("key Return");
        // The test must not create anything in another folder.
        ASSERT_EQ(GetControl<ZFileSelector>(dialog).GetDirectory(), folder.Path());
        Inject(GetControl(dialog, "filter"), "click 1");
        KeepPicture(PhotographScreen(), "file_dialog_save");
        Inject("key Escape");
        WhenDialogOpens([](ZControl&) { Inject("type New"), Inject("key Return"); });
        Inject(GetControl(dialog, "create"), "click 1");
        Inject(GetControl(dialog, "filename"), "click 1 type Mine");
        Inject("key Return");
    });
    EXPECT_EQ(ZAskForFileToSave(&editor, "Files", "Export presets", severalTypes),
              folder.Path("New/Mine.zpresets"));

    folder.Remove("New");
    WhenDialogOpens([](ZControl&) { Inject("key Return"); });
    WhenDialogOpens([&](ZControl& dialog) {
        KeepPicture(dialog, "file_dialog_open");
        Inject(Row(GetControl<ZFileListBox>(dialog), 1), "click 1 click 1");
    });
    EXPECT_EQ(ZAskForFileToOpen(&editor, "Files", "Import presets", presets),
              folder.Path("Warm pad.zpresets"));
}

}  // namespace
