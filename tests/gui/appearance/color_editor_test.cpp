#include "gui/appearance/color_editor.h"

#include "gui/appearance/color_select_button.h"
#include "gui/appearance/elements.h"
#include "gui/controls/content/content_drawing.h"
#include "gui/inputs/text/edit.h"
#include "gui/inputs/values/tracker.h"
#include "gui/window/clipboard.h"
#include "tests/support/counter.h"
#include "tests/support/empty_home.h"
#include "tests/support/gui_fixture.h"
#include "tests/support/markup.h"

namespace {

// A colour editor for a variable, in a window.
struct Editing : ZWindow {
    explicit Editing(const char* first)
        : ZWindow(nullptr, "", "Test"),
          color(ZColor::ParseHex(first)),
          editor(Add<ZColorEditor>("", &color)) {
        editor.SetCaption("Colour");
        SetClientControl(&editor);
        ShowWindow();
    }
    ZTracker& Slider(const char* name) { return GetControl<ZTracker>(editor, name); }
    int Number(const char* name) { return static_cast<int>(Slider(name).GetValue()->ToString().ToInt64()); }
    ZHSV GetSliderHSV() {
        return {uint8_t(Number("Hue")), uint8_t(Number("Saturation")), uint8_t(Number("Value"))};
    }
    void Step(const char* name, int steps) {
        Slider(name).SetValueNormalized((Number(name) + steps) / 255.0);
        ProcessMessages();
    }
    void ExpectAllViews(const char* text) {
        EXPECT_EQ(color.ToHexText(), text);
        EXPECT_EQ(hex.GetText(), text);
        EXPECT_EQ(ZColor(Number("Red"), Number("Green"), Number("Blue"), Number("Alpha")), color) << text;
        EXPECT_EQ(field.GetHSV(), GetSliderHSV()) << text;
    }

    ZColor color;
    ZColorEditor& editor;
    ZColorEditorField& field = GetControl<ZColorEditorField>(editor);
    ZEdit& hex = GetControl<ZEdit>(editor, "hex");
    Counter changes{editor.notifyEvent};
};

TEST_F(ControlTest, AllViewsFollowWhatTheUserChanges) {
    Editing editing("336699C0");
    editing.ExpectAllViews("336699C0");
    editing.Step("Red", 1);
    editing.ExpectAllViews("346699C0");
    editing.Step("Saturation", -255);
    editing.ExpectAllViews("999999C0");
    hand.Click({editing.field, 255, 0});
    EXPECT_EQ(editing.GetSliderHSV(), (ZHSV{149, 255, 255}));
    EXPECT_EQ(editing.color, ZSetHSV({0, 0, 0, 0xC0}, {149, 255, 255}));
    hand.Click(GetControl<ZColorButton>(editing.editor));
    editing.ExpectAllViews("808080FF");
    EXPECT_EQ(editing.changes.Take(), 4);

    editing.editor.SetColor(ZColor(255, 0, 0));
    DeliverPosted();
    editing.ExpectAllViews("FF0000FF");
    EXPECT_EQ(editing.changes.Take(), 0);
}

TEST_F(ControlTest, TheHexadecimalTextCountsAfterEnter) {
    Editing editing("123456");
    editing.hex.SetFocus();
    for (const auto& [typed, shown] :
         {std::pair{"00ff00", "00FF00FF"}, {"00ff0080", "00FF0080"}, {" #0000ff", "0000FFFF"}}) {
        editing.hex.SelectAll();
        hand.Type(editing, typed);
        EXPECT_EQ(editing.changes.Take(), 0);
        hand.Key(editing, ZKey::Enter);
        editing.ExpectAllViews(shown);
        EXPECT_EQ(editing.changes.Take(), 1);
    }
}

TEST_F(ControlTest, RoundingNeverMovesTheNumbersThatTheUserHasSet) {
    Editing editing("FF0000");
    editing.Step("Saturation", -200);
    for (int hue = 1; hue <= 200; ++hue) {
        editing.Step("Hue", 1);
        ASSERT_EQ(editing.GetSliderHSV(), (ZHSV{uint8_t(hue), 55, 255}));
    }
    editing.Step("Value", -250);
    editing.Step("Alpha", -1);
    editing.Step("Value", 250);
    EXPECT_EQ(editing.GetSliderHSV(), (ZHSV{200, 55, 255}));
}

TEST_F(ControlTest, GreyKeepsTheHueAndBlackTheSaturationToo) {
    Editing editing("0000FF");
    for (const auto& [color, expected] :
         {std::pair{ZColor(0, 0, 0), ZHSV{170, 255, 0}}, {ZColor(128, 128, 128), ZHSV{170, 0, 128}}}) {
        editing.field.SetColor(color);
        EXPECT_EQ(editing.field.GetHSV(), expected);
        editing.editor.SetColor(color);
        EXPECT_EQ(editing.GetSliderHSV(), expected);
    }
    editing.Step("Hue", 10);
    editing.ExpectAllViews("808080FF");
    EXPECT_EQ(editing.field.GetHSV().hue, 180);
}

TEST_F(ControlTest, FieldAndStripGiveTheColourThatTheyShowOnEveryAxis) {
    const struct {
        const char* axis;
        ZHSV inField, atGap, inStrip;
    } cases[] = {{"Huelabel", {170, 200, 155}, {170, 255, 0}, {255, 255, 0}},
                 {"Saturationlabel", {200, 255, 155}, {255, 255, 0}, {255, 255, 0}},
                 {"Valuelabel", {200, 155, 255}, {255, 0, 255}, {255, 0, 255}}};
    for (const auto& [axis, inField, atGap, inStrip] : cases) {
        SCOPED_TRACE(axis);
        Editing editing("0000FF");
        ZColorEditorField& field = editing.field;
        const auto shownAt = [&](int x, int y) {
            return Photograph(editing).Row(field.originY + y)[field.originX + x];
        };
        hand.Click(GetControl(editing, axis));
        EXPECT_EQ(editing.changes.Take(), 0);

        hand.Click({field, 280, 40});
        EXPECT_EQ(shownAt(280, 40), editing.color);
        const ZColor pointedAt = shownAt(30, 60);
        hand.Click({field, 30, 60});
        EXPECT_EQ(editing.color, pointedAt);

        editing.editor.SetColor(ZColor(0, 0, 255));
        hand.Click({field, 200, 100});
        EXPECT_EQ(field.GetHSV(), inField);
        KeepPicture(editing, std::string("color_editor_") + axis);
        hand.Drag({field, 200, 100}, {field, 263, 400});
        EXPECT_EQ(field.GetHSV(), atGap);
        hand.Drag({field, 264, 100}, {field, 264, -5});
        EXPECT_EQ(field.GetHSV(), inStrip);
    }
}

TEST_F(ControlTest, ColourPresetsAreSwatchesThatAllEditorsShare) {
    const EmptyHome home;
    home.Write("zcolorpresets.xml", R"(<presets><preset value="11223344"/></presets>)");
    Editing editing("FF0000");
    hand.Click(GetCaptionButton(editing.editor, "presetnext"));
    editing.ExpectAllViews("11223344");
    EXPECT_EQ(editing.changes.Take(), 1);

    ZXMLItem preset;
    ZContent item;
    editing.editor.StorePreset(preset, 1, editing, false);
    editing.editor.CreatePresetItem(preset, item, editing);
    const auto& swatch = static_cast<const ZBitmap&>(*ZGetContentImage(item, *ZControlDrawerGuard(editing)));
    EXPECT_EQ(swatch.GetArea(), ZRect::At({}, {48, 24}));
    EXPECT_EQ(swatch.Row(23)[47], editing.color);
}

TEST_F(ControlTest, ColoursComeFromMarkupAndFromStates) {
    ZRegisterAppearanceElements();
    ZWindow window(nullptr, "", "Test");
    window.LoadFromXml(Markup(R"(<window><top><colorselectbutton color="102030"/>
                                 <coloreditor color="40506070"/></top></window>)"));
    auto& editor = GetControl<ZColorEditor>(window);
    auto& button = GetControl<ZColorSelectButton>(window);
    ZXMLItem ofEditor, ofButton;
    EXPECT_TRUE(editor.SaveState(ofEditor) && button.SaveState(ofButton));
    EXPECT_EQ(ofEditor.GetAttribute("color"), "40506070");
    EXPECT_EQ(ofButton.GetAttribute("color"), "102030FF");

    editor.LoadState(ofButton);
    EXPECT_EQ(editor.GetColor().ToHexText(), "40506070");
    editor.saveSubControlState = true;
    editor.LoadState(ofButton);
    EXPECT_EQ(editor.GetColor().ToHexText(), "102030FF");

    ZColor variable;
    button.SetColor(&variable);
    button.LoadState(ofEditor);
    EXPECT_EQ(variable.ToHexText(), "40506070");
}

TEST_F(ControlTest, TheButtonFollowsItsEditorAndKeepsOnlyWhatIsAccepted) {
    const ZColor first(1, 2, 3, 4), grey(128, 128, 128);
    for (const auto& [ending, kept] :
         {std::pair{"buttonok", grey}, {"buttoncancel", first}, {"Close", first}}) {
        ZColor color = first;
        ZWindow window(nullptr, "", "Test");
        auto& button = window.Add<ZColorSelectButton>("button", &color);
        Counter changes(button.notifyEvent);
        window.SetClientControl(&button);
        window.ShowWindow();
        WhenDialogOpens([&](ZControl& editor) {
            EXPECT_EQ(GetControl<ZEdit>(editor).GetText(), "01020304");
            hand.Click(GetControl<ZColorButton>(editor));
            EXPECT_EQ(color, grey);
            EXPECT_EQ(changes.Take(), 1);
            hand.Click(GetControl(editor, ending));
        });
        hand.Click(button);
        EXPECT_EQ(color, kept) << ending;
        EXPECT_EQ(changes.Take(), 1);
    }
}

TEST_F(ControlTest, TheButtonTakesAColourThatIsTypedAndAccepted) {
    ZWindow window(nullptr, "", "Test");
    auto& button = window.Add<ZColorSelectButton>("button");
    window.SetClientControl(&button);
    window.ShowWindow();
    WhenDialogOpens([&](ZControl& editor) {
        GetControl<ZEdit>(editor).ReplaceText("#3366ff");
        hand.Click(GetControl(editor, "buttonok"));
    });
    hand.Click(button);
    EXPECT_EQ(button.GetColor().ToHexText(), "3366FFFF");
}

TEST_F(ControlTest, TheButtonMayGoWhileItsEditorIsOpen) {
    ZWindow window(nullptr, "", "Test");
    auto& button = window.Add<ZColorSelectButton>("button");
    window.ShowWindow();
    WhenDialogOpens([&](ZControl& editor) {
        window.DestroyChildren();
        hand.Click(GetControl<ZColorButton>(editor));
        hand.Click(GetControl(editor, "buttonok"));
    });
    button.Click(0, 0);
}

TEST_F(WindowTest, OnlyColoursArePasted) {
    Editing source("FF800040"), target("0000FF");
    const int format = ZClipboard::RegisterFormat("Tarvick Color");
    ZClipboard::SetText("00FF00");
    hand.Click(GetCaptionButton(target.editor, "paste"));
    target.ExpectAllViews("0000FFFF");
    EXPECT_EQ(target.changes.Take(), 0);

    hand.Click(GetCaptionButton(source.editor, "copy"));
    ZXMLItem copied;
    ZClipboard::GetItem(format, copied);
    EXPECT_EQ(copied.GetName() + copied.GetText(), "ZColorFF800040");
    hand.Click(GetCaptionButton(target.editor, "paste"));
    target.ExpectAllViews("FF800040");

    ZClipboard::SetItem(format, Markup("<other>00ff00</other>"));
    hand.Click(GetCaptionButton(target.editor, "paste"));
    target.ExpectAllViews("00FF00FF");
    EXPECT_EQ(target.changes.Take(), 2);
}

}  // namespace
