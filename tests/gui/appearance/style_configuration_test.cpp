#include "core/streams/file_stream.h"
#include "gui/appearance/color_editor.h"
#include "gui/appearance/color_select_button.h"
#include "gui/appearance/textured_style_configuration.h"
#include "gui/controls/content/content_drawing.h"
#include "gui/controls/layouts/layout_strips.h"
#include "gui/inputs/values/tracker.h"
#include "tests/gui/dialogs/files/files_fixture.h"
#include "tests/support/empty_home.h"
#include "tests/support/markup.h"

namespace {

const ZString loadingError = "Error loading specified style definition.";

// The default style with a folder of its own, and a window that shows in it.
struct Styled {
    Styled() {
        style.dataPath = folder.Path();
        ZInstallStyleConfiguration(style);
        window.AddLayout<ZLayoutTop>().Add<ZButton>("", "Something");
        window.SetClientControl(&window.Add<ZMultiLineEdit>());
        window.ShowWindow();
        window.SetSize({window.minimalWidth + 30, window.minimalHeight + 20});
    }

    // Saves the present pack with one attribute of its definition changed, or removed if there is no value.
    void WriteStyle(const std::string& name, const char* attribute, const char* value) const {
        ZMemoryStream bytes;
        style.SaveResources(bytes);
        bytes.Seek(0, ZSeekOrigin::Start);
        ZResourcePackage pack;
        pack.Load(bytes);
        pack.GetIndex().SetAttribute(attribute, value);
        if (!value) pack.GetIndex().RemoveAttribute(attribute);
        ZStdFileStream file(folder.Path(name + ".zrf"), ZFileMode::Create);
        pack.Save(file);
    }
    ZString GetMark() const { return style.GetResources().GetIndex().GetAttribute("mark"); }
    // All that there is to see of the style.
    std::vector<ZColor> Look() { return Photograph(window).Colors(); }
    bool Configure() { return style.ShowConfiguration(&window); }

    const Folder folder;
    ZTexturedStyle& style = static_cast<ZTexturedStyle&>(*ZGUIContext::Get()->defaultStyle);
    ZWindow window{nullptr, "", "Test"};
};

void Press(ZControl& dialog, const char* id) {
    Hand().Click(GetControl(dialog, id));
}

void StepSize(ZControl& dialog, const char* id, int steps) {
    GetControl<ZTracker>(dialog, id).StepValue(steps);
    ZControl::ProcessMessages();
}

void ChooseStyle(ZControl& dialog, int row) {
    Hand().Click(Row(GetControl<ZStringListBox>(dialog), row));
}

ControlTest::Answer ChooseGrey() {
    return [](ZControl& editor) {
        Hand().Click(GetControl<ZColorButton>(editor));
        KeepPicture(editor, "select_a_color");
        Press(editor, "buttonok");
    };
}

TEST_F(ControlTest, ChangesShowAtOnceAndOnlyCancelAndEscTakeThemBack) {
    for (const auto& [ending, hasFiles] :
         {std::pair{"cancel", true}, {"cancel", false}, {"Esc", false}, {"ok", true}, {"Close", false}}) {
        SCOPED_TRACE(ending);
        context.reset();
        SetUp();
        Styled styled;
        if (hasFiles) {
            styled.WriteStyle("default", "mark", "");
            styled.WriteStyle("Another", "mark", "other");
        }
        const auto before = styled.Look();
        std::vector<ZColor> changed;
        WhenDialogOpens([&](ZControl& dialog) {
            if (hasFiles) EXPECT_EQ(GetControl<ZStringListBox>(dialog).GetSelectedIndex(), 1);
            KeepPicture(dialog, "style_configuration");
            WhenDialogOpens(ChooseGrey());
            Press(dialog, "maincoloreditor1");
            EXPECT_TRUE(styled.Look() != before);
            StepSize(dialog, "resizex", 50);
            StepSize(dialog, "resizey", -50);
            if (hasFiles) ChooseStyle(dialog, 0);

            EXPECT_EQ(styled.GetMark(), hasFiles ? "other" : "");
            EXPECT_EQ(styled.style.GetMainColors()[1], ZColor(128, 128, 128));
            EXPECT_EQ(styled.window.ScaleX(100), 200);
            EXPECT_EQ(styled.window.ScaleY(100), 80);
            changed = styled.Look();
            if (ZString(ending) == "Esc")
                hand.Key(dialog, ZKey::Escape);
            else
                Press(dialog, ending);
        });
        EXPECT_TRUE(styled.Configure());
        const bool isCancelled = ZString(ending) != "ok" && ZString(ending) != "Close";
        EXPECT_TRUE(styled.Look() == (isCancelled ? before : changed));
        EXPECT_EQ(styled.GetMark(), hasFiles && !isCancelled ? "other" : "");
    }
}

TEST_F(ControlTest, MerelyLookingChangesNothing) {
    WhenDialogOpens([](ZControl& dialog) { Press(dialog, "ok"); });
    EXPECT_FALSE(Styled().Configure());
}

TEST_F(ControlTest, ADamagedStyleIsReportedAndChangesNothing) {
    Styled styled;
    styled.folder.Make("Broken.zrf", "no pack");
    styled.WriteStyle("Default", "mark", "default");
    styled.WriteStyle("Halfway", "iconcolor", nullptr);
    styled.WriteStyle("Good", "mark", "good");
    WhenDialogOpens([&](ZControl& dialog) {
        ChooseStyle(dialog, 2);
        for (const int damaged : {0, 3}) {
            WhenDialogOpens(Acknowledge(loadingError));
            ChooseStyle(dialog, damaged);
            EXPECT_EQ(GetControl<ZStringListBox>(dialog).GetSelectedIndex(), 2);
            EXPECT_EQ(styled.style.GetStyleName(), "Good");
            EXPECT_EQ(styled.GetMark(), "good");
        }
        styled.folder.Make("Good.zrf", "no pack any more");
        StepSize(dialog, "resizex", 1);
        EXPECT_DOUBLE_EQ(styled.style.GetResizeX(), 1.1);

        styled.folder.Make("Default.zrf", "nor this");
        Press(dialog, "cancel");
    });
    styled.Configure();
    EXPECT_EQ(styled.GetMark(), "");
    EXPECT_EQ(styled.style.GetResizeX(), 1);
}

TEST_F(ControlTest, ASizeSliderDoesNotRunAwayUnderTheMouse) {
    Styled styled;
    WhenDialogOpens([&](ZControl& dialog) {
        auto& slider = GetControl<ZTracker>(dialog, "resizex");
        const int length = slider.GetWidth();
        const int start = dialog.x + slider.originX;
        const auto along = [&](int percent) {
            return Spot(dialog, start + length * percent / 100 - dialog.x, slider.originY + 4);
        };
        hand.Press(along(5));
        double before = 0;
        for (int percent = 5; percent <= 100; ++percent) {
            hand.Move(along(percent));
            ASSERT_GE(styled.style.GetResizeX(), before) << percent;
            before = styled.style.GetResizeX();
        }
        EXPECT_EQ(before, 2);
        hand.Release(along(0));
        EXPECT_EQ(styled.style.GetResizeX(), 0.8);
        Press(dialog, "ok");
    });
    styled.Configure();
}

TEST_F(ControlTest, APresetSetsTheColoursThatItHas) {
    const EmptyHome home;
    home.Write("zbasestyleconfigurationpresets.xml",
               R"(<presets><preset value0="01020304" value1="050607" value3="08090A0B"/></presets>)");
    Styled styled;
    const ZMainColors expected{
        ZColor(1, 2, 3, 4), {5, 6, 7}, styled.style.GetMainColors()[2], {8, 9, 10, 11}};
    ZTexturedStyleConfiguration dialog(nullptr, styled.style);
    dialog.ShowWindow();
    hand.Click(GetCaptionButton(GetControl(dialog, "colors"), "presetnext"));
    EXPECT_EQ(styled.style.GetMainColors(), expected);
    EXPECT_EQ(GetControl<ZColorButton>(dialog, "maincoloreditor3").GetColor(), expected[3]);

    ZXMLItem preset;
    ZContent item;
    dialog.StorePreset(preset, 1, dialog, false);
    dialog.CreatePresetItem(preset, item, dialog);
    const auto& squares = static_cast<const ZBitmap&>(*ZGetContentImage(item, *ZControlDrawerGuard(dialog)));
    for (int i = 0; i < 4; ++i) EXPECT_EQ(squares.Row(23)[24 * i + 23], expected[i]);
}

TEST_F(ControlTest, ASavedDefinitionLoadsAgainAndLooksTheSame) {
    Styled styled;
    ZInstallStyleConfiguration(static_cast<ZBaseStyle&>(styled.style));
    const auto before = styled.Look();
    WhenDialogOpens([&](ZControl& dialog) {
        KeepPicture(dialog, "base_style_configuration");
        WhenDialogOpens(ChooseFile(styled.folder, "mine"));
        Press(dialog, "savedef");
        WhenDialogOpens(ChooseGrey());
        Press(dialog, "maincoloreditor1");
        const auto grey = styled.Look();

        styled.WriteStyle("broken", "iconcolor", nullptr);
        WhenDialogOpens(ChooseFile(styled.folder, "broken.zrf"));
        WhenDialogOpens(Acknowledge(loadingError));
        Press(dialog, "loaddef");
        EXPECT_TRUE(styled.Look() == grey);

        WhenDialogOpens(ChooseFile(styled.folder, "mine.zrf"));
        Press(dialog, "loaddef");
        EXPECT_TRUE(styled.Look() == before);

        WhenDialogOpens(ChooseFile(styled.folder, ZString().AppendRepeated('x', 300)));
        WhenDialogOpens(Acknowledge("Error saving style definition."));
        Press(dialog, "savedef");
        Press(dialog, "ok");
    });
    EXPECT_TRUE(styled.Configure());
}

}  // namespace
