#include "gui/inputs/text/edit.h"

#include <future>

#include "gui/controls/scrolling/scroll_bar.h"
#include "gui/controls/style.h"
#include "gui/inputs/text/combo_edit.h"
#include "gui/lists/menu/menu.h"
#include "gui/raster/font.h"
#include "gui/window/clipboard.h"
#include "tests/gui/controls/values/stage.h"
#include "tests/support/screen.h"

namespace {

using EditTest = ControlTest;
using Lines = ZList<ZEdit::Range>;
constexpr uint8_t Shift = ZModifier::Shift;
constexpr uint8_t Control = ZModifier::Control;

// The text with [the selection], or else with the caret as "|".
ZString Describe(const ZEdit& edit) {
    ZString text = edit.GetText();
    const ZEdit::Range selection = edit.GetSelection();
    text.Insert(selection.End(), selection.length ? "]" : "|");
    if (selection.length) text.Insert(selection.start, "[");
    return text;
}

int WidthOf(ZEdit& edit, const ZString& text) {
    return edit.GetStyle().GetFont(edit.font)->GetTextWidth(text);
}

Spot SpotBehind(ZEdit& edit, const ZString& text) {
    return {edit, edit.bounds.left + WidthOf(edit, text) + 1, edit.bounds.top + 2};
}

TEST_F(EditTest, KeysMoveSelectAndErase) {
    Stage stage;
    auto& edit = stage.Place<ZMultiLineEdit>({200, 100}, "123\n456\n7");
    edit.SetFocus();
    const struct {
        uint8_t key;
        uint8_t modifiers;
        const char* expected;
    } steps[] = {
        {ZKey::Backspace, 0, "|123\n456\n7"}, {ZKey::Right, 0, "1|23\n456\n7"},
        {ZKey::Up, 0, "1|23\n456\n7"},        {ZKey::Down, Shift, "1[23\n4]56\n7"},
        {ZKey::Left, 0, "1|23\n456\n7"},      {ZKey::End, Shift, "1[23]\n456\n7"},
        {ZKey::Delete, 0, "1|\n456\n7"},      {ZKey::Delete, 0, "1|456\n7"},
        {ZKey::Enter, 0, "1\n|456\n7"},       {ZKey::Tab, Control, "1\n\t|456\n7"},
        {ZKey::Backspace, 0, "1\n|456\n7"},   {ZKey::PageDown, 0, "1\n456\n|7"},
        {ZKey::End, 0, "1\n456\n7|"},         {ZKey::Right, Shift, "1\n456\n7|"},
        {ZKey::Enter, 0, "1\n456\n7\n|"},     {ZKey::Up, 0, "1\n456\n|7\n"},
        {'A', Control, "[1\n456\n7\n]"},      {ZKey::Backspace, 0, "|"},
    };
    for (const auto& step : steps) {
        EXPECT_TRUE(hand.Key(edit, step.key, step.modifiers));
        ASSERT_EQ(Describe(edit), step.expected) << &step - steps;
    }
}

TEST_F(EditTest, ACharacterOfTwoCodeUnitsIsNeverSplit) {
    Stage stage;
    auto& edit = stage.Place<ZEdit>({200, 24}, u"🎸a🎹🥁");
    edit.SetFocus();
    const struct {
        uint8_t key;
        uint8_t modifiers;
        const char16_t* expected;
    } steps[] = {
        {ZKey::Right, Shift, u"[🎸]a🎹🥁"},
        {ZKey::End, 0, u"🎸a🎹🥁|"},
        {ZKey::Left, 0, u"🎸a🎹|🥁"},
        {ZKey::Backspace, 0, u"🎸a|🥁"},
        {ZKey::Delete, 0, u"🎸a|"},
        {ZKey::Delete, 0, u"🎸a|"},
    };
    for (const auto& step : steps) {
        hand.Key(edit, step.key, step.modifiers);
        ASSERT_EQ(Describe(edit), step.expected) << &step - steps;
    }
    hand.Click(SpotBehind(edit, edit.GetText().SubString(0, 1)));
    EXPECT_NE(edit.GetCursorPos(), 1);

    edit.SetMaxLength(4);
    hand.Key(edit, ZKey::End);
    hand.Type(edit, u"🎹b🎹");
    EXPECT_EQ(edit.GetText(), u"🎸ab");
    edit.SetMaxLength(1);
    EXPECT_EQ(edit.GetText(), "");
    edit.SetMaxLength(2);
    hand.Type(edit, u"🎹");
    EXPECT_EQ(edit.GetText(), u"🎹");
}

TEST_F(EditTest, TheMouseSelectsCharactersAndWords) {
    Stage stage;
    auto& edit = stage.Place<ZEdit>({200, 24}, u"ein grüner-Ton");
    hand.Drag(SpotBehind(edit, "ein g"), SpotBehind(edit, "e"));
    EXPECT_EQ(Describe(edit), u"e[in g]rüner-Ton");
    hand.DoubleClick(SpotBehind(edit, "ein g"));
    EXPECT_EQ(Describe(edit), u"ein [grüner]-Ton");
    hand.Type(edit, "A");
    EXPECT_EQ(Describe(edit), "ein A|-Ton");

    edit.ReplaceText(u"„Größe“ Ёлка…");
    hand.DoubleClick(SpotBehind(edit, u"„G"));
    EXPECT_EQ(Describe(edit), u"„[Größe]“ Ёлка…");
    hand.DoubleClick(SpotBehind(edit, u"„Größe“ Ё"));
    EXPECT_EQ(Describe(edit), u"„Größe“ [Ёлка]…");
}

TEST_F(EditTest, TypingObeysFilterLengthAndReadOnly) {
    const struct {
        const char* markup;
        uint8_t modifiers;
        const char* expected;
    } cases[] = {
        {R"(<e text="ab" cursorpos="1"/>)", 0, "a1x2|b"},
        {R"(<e text="ab" selectionstart="1" selectionend="9"/>)", 0, "a1x2|"},
        {R"(<e filter="INT"/>)", 0, "12|"},
        {R"(<e text="ab" maxlength="3"/>)", 0, "1|ab"},
        {R"(<e text="ab" readonly="1"/>)", 0, "|ab"},
        {R"(<e text="ab" selectionend="2"/>)", Control, "[ab]"},
    };
    for (const auto& test : cases) {
        Stage stage;
        auto& edit = stage.Place<ZEdit>({200, 24});
        edit.LoadFromXml(Markup(test.markup));
        edit.SetFocus();
        hand.modifiers = test.modifiers;
        hand.Type(edit, "1x\b2");
        EXPECT_EQ(Describe(edit), test.expected) << test.markup;
    }
}

TEST_F(EditTest, EnterIsTakenOnlyWhenSomebodyListens) {
    Stage stage;
    auto& edit = stage.Place<ZEdit>({200, 24});
    edit.SetFocus();
    EXPECT_FALSE(hand.Key(edit, ZKey::Enter));
    const Counter enters(edit.enterEvent);
    EXPECT_TRUE(hand.Key(edit, ZKey::Enter));
    EXPECT_EQ(enters.count, 1);
}

TEST_F(EditTest, LinesBreakAtBlanksLineFeedsAndInsideLongWords) {
    Stage stage;
    auto& edit = stage.Place<ZMultiLineEdit>({200, 100});
    const int frame = 200 - edit.bounds.Width();
    stage.Resize(edit, {frame + WidthOf(edit, "00000") + 1, 100});
    const std::pair<const char*, Lines> cases[] = {
        {"", {{0, 0}}},
        {"00\n", {{0, 2}, {3, 0}}},
        {"000 000", {{0, 3}, {4, 3}}},
        {"0000000", {{0, 5}, {5, 2}}},
        {"\n\n0 ", {{0, 0}, {1, 0}, {2, 2}}},
    };
    for (const auto& [text, lines] : cases) {
        edit.SetText(text);
        EXPECT_EQ(edit.GetLines(), lines) << text;
    }
    edit.SetText("000");
    stage.Resize(edit, {frame + 1, 100});
    EXPECT_EQ(edit.GetLines().Count(), 3);
    edit.SetWrapLines(false);
    EXPECT_EQ(edit.GetLines(), (Lines{{0, 3}}));
}

// Until the window has the keyboard, the host would take typed keys as its shortcuts.
TEST_F(EditTest, ShowsTheCaretOnlyWhileItsWindowHasTheKeyboard) {
    Stage stage;
    auto& edit = stage.Place<ZEdit>({200, 24}, "");
    edit.SetFocus();
    const auto blinks = [&] {
        const ZBitmap before = Photograph(stage);
        edit.OnTimer();
        return !(Photograph(stage).Colors() == before.Colors());
    };
    EXPECT_FALSE(blinks());
    stage.DispatchEvent({.type = ZSystemEvent::Activation, .activated = true});
    EXPECT_TRUE(blinks());
}

TEST_F(EditTest, TheViewFollowsTheCaretAndTheWheel) {
    Stage stage;
    const ZString longLine = ZString().AppendRepeated('0', 200);
    auto& area = stage.Place<ZMultiLineEdit>({200, 100}, ZString().AppendRepeated('\n', 50) + longLine);
    area.SetWrapLines(false);
    const auto shownAtCorner = [](ZEdit& edit) {
        return edit.GetCharIndexAt({edit.bounds.left, edit.bounds.top});
    };
    hand.Wheel(area, -3);
    EXPECT_EQ(shownAtCorner(area), 3);
    area.SetFocus();
    area.SetCursorPos(INT_MAX);
    hand.Type(area, "0");
    EXPECT_GT(shownAtCorner(area), 40);
    EXPECT_EQ(area.GetCharIndexAt({area.bounds.right, area.bounds.bottom}), area.GetText().Length());

    auto& line = stage.Place<ZEdit>({200, 24}, longLine);
    line.SetFocus();
    hand.Key(line, 'A', Control);
    Photograph(line);
    EXPECT_GT(shownAtCorner(line), 150);
    hand.Type(line, "1");
    Photograph(line);
    EXPECT_EQ(shownAtCorner(line), 0);
}

TEST_F(EditTest, SettingTheTextKeepsCursorAndSelectionInside) {
    Stage stage;
    auto& edit = stage.Place<ZEdit>({200, 24}, "ABCDEF");
    const Counter edits(edit.notifyEvent);
    edit.SetText("abcdef");
    edit.SelectAll();
    edit.SetMaxLength(4);
    EXPECT_EQ(Describe(edit), "ABCD|");
    edit.ReplaceText("abcd");
    EXPECT_EQ(Describe(edit), "abcd|");
    edit.LoadState(Markup(R"(<e text="x"/>)"));
    EXPECT_EQ(Describe(edit), "x|");
    DeliverPosted();
    EXPECT_EQ(edits.count, 0);
}

TEST_F(EditTest, AMaskedTextIsNeitherSavedNorLoadedNorCopied) {
    Stage stage;
    auto& edit = stage.Place<ZEdit>({200, 24});
    edit.LoadFromXml(Markup(R"(<e text="key" showchar="*"/>)"));
    edit.LoadState(Markup(R"(<e text="other"/>)"));
    EXPECT_EQ(edit.GetDisplayText(), "***");
    ZXMLItem state;
    edit.SaveState(state);
    EXPECT_FALSE(state.HasAttribute("text"));
    edit.SelectAll();
    EXPECT_FALSE(edit.Copy());
}

// There is no clipboard without a display.
TEST_F(EditTest, AFailingClipboardIsReportedAndLeavesTheText) {
    Stage stage;
    auto& edit = stage.Place<ZEdit>({200, 24}, "text");
    edit.SelectAll();
    for (const int pasteOrCut : {1, 2}) {
        hand.Click(edit, Hand::Right);
        ZMenu* menu = FindShownWindow<ZMenu>();
        ASSERT_TRUE(menu);
        WhenDialogOpens([](ZControl& box) { box.Close(); });
        menu->SetSelectedIndex(pasteOrCut);
        hand.Key(*menu, ZKey::Enter);
        EXPECT_EQ(Describe(edit), "[text]");
    }
}

TEST_F(EditTest, AComboEditTakesTheChosenTextWithoutNotifying) {
    Stage stage;
    auto& combo = stage.Place<ZComboEdit>({200, 24}, "own");
    combo.LoadFromXml(Markup(R"(<c><items><item text="Hz"/><item text="a &lt;b&gt;"/></items></c>)"));
    const Counter edits(combo.notifyEvent);
    hand.Click(GetControl(combo, "Menu"));
    hand.Key(*FindShownWindow<ZMenu>(), ZKey::Escape);
    EXPECT_EQ(combo.GetText(), "own");

    // The press on the button gives the edit the focus, so that the user can go on typing.
    combo.SetText("HZ");
    hand.Click(GetControl(combo, "Menu"));
    hand.Click({*FindShownWindow<ZMenu>(), 5, 5});
    EXPECT_EQ(combo.GetText(), "Hz");
    EXPECT_TRUE(combo.HasFocus());

    hand.Key(combo, ZKey::Down);
    ZMenu* menu = FindShownWindow<ZMenu>();
    ASSERT_TRUE(menu);
    hand.Key(*menu, ZKey::Down);
    hand.Key(*menu, ZKey::Enter);
    EXPECT_EQ(combo.GetText(), "a <b>");
    EXPECT_EQ(edits.count, 0);
}

using EditOnScreenTest = WindowTest;

TEST_F(EditOnScreenTest, TypesCopiesAndCuts) {
    Stage stage;
    auto& edit = stage.Place<ZEdit>({200, 24});
    Inject(edit, "click 1 key a B c shift+Left shift+Left ctrl+c End ctrl+v");
    EXPECT_TRUE(Becomes([&] { return Describe(edit) == "aBcBc|"; }));

    Inject("key Left shift+Home click 3");
    ASSERT_TRUE(Becomes(FindShownWindow<ZMenu>));
    KeepPicture(PhotographScreen(), "edit menu");
    Inject("key Down Down Return");
    EXPECT_TRUE(Becomes([&] { return Describe(edit) == "|c"; }));
    EXPECT_EQ(ZClipboard::GetText(), "aBcB");

    // "Clear" is right below "Cut".
    Inject("type de");
    Inject("click 3");
    ASSERT_TRUE(Becomes(FindShownWindow<ZMenu>));
    Inject("key Down Down Down Return");
    EXPECT_TRUE(Becomes([&] { return Describe(edit) == "|"; }));
    EXPECT_EQ(ZClipboard::GetText(), "dec");
}

// Otherwise the keys that follow would go to the control that had the focus before, and on to the host.
TEST_F(EditOnScreenTest, TheClickThatEndsAMenuPlacesTheCaret) {
    Stage stage;
    auto& edit = stage.Place<ZEdit>({200, 24}, "abc");
    stage.Place<ZEdit>({200, 24}).SetFocus();
    ZMenu menu;
    menu.NewItem("Item", std::nullopt, 0);
    Inject({stage, 10, stage.height - 10});
    menu.Show(&stage);
    Inject(SpotBehind(edit, "ab"), "click 1 key x");
    EXPECT_FALSE(menu.IsOpen());
    EXPECT_EQ(Describe(edit), "abx|c");

    // A right click leaves the selection, as always.
    edit.SelectAll();
    Inject({stage, 10, stage.height - 10});
    menu.Show(&stage);
    Inject(SpotBehind(edit, "ab"), "click 3");
    EXPECT_FALSE(menu.IsOpen());
    EXPECT_EQ(Describe(edit), "[abxc]");
}

// Otherwise a mouse that only moves would select text, and the next click would be lost.
TEST_F(EditOnScreenTest, AQuickClickThatEndsAnotherWindowsMenuIsOver) {
    Stage stage, other;
    auto& edit = other.Place<ZEdit>({200, 24}, "abc");
    other.MoveWindowTo({500, 300});
    Inject({stage, 10, 10});
    ZMenu menu;
    menu.NewItem("Item", std::nullopt, 0);
    WhenDialogOpens([&](ZControl&) { Inject(SpotBehind(edit, "ab"), "mousedown 1"); });
    menu.ShowModal(&stage);
    EXPECT_TRUE(edit.HasCapture());
    TestScreen::Do("mouseup 1");
    EXPECT_TRUE(Becomes([&] { return !edit.HasCapture(); }));
}

TEST_F(EditOnScreenTest, TextGoesToAndComesFromAnotherProgram) {
    const HostWindow other;
    Stage stage;
    auto& edit = stage.Place<ZEdit>({200, 24});
    other.Copy();
    const std::jthread handOver([&] { other.HandOver("grün ♪"); });
    edit.Paste();
    EXPECT_EQ(Describe(edit), u"grün ♪|");

    edit.SetSelection(2, 6);
    edit.Copy();
    auto pasted = std::async(std::launch::async, [&] { return other.Paste(); });
    Becomes([&] { return pasted.wait_for(std::chrono::seconds(0)) == std::future_status::ready; });
    EXPECT_EQ(pasted.get(), "ün ♪");
}

TEST_F(EditOnScreenTest, TheHostMayDestroyItWhileAPasteWaits) {
    const HostWindow other;
    Stage stage;
    const ZControlPointer edit = &stage.Place<ZEdit>({200, 24});
    other.Copy();
    Inject(*edit, "click 3");
    ZMenu* menu = FindShownWindow<ZMenu>();
    ASSERT_TRUE(menu);
    GetHostCalls().Post(nullptr, [&] { delete edit.Get(); });
    const std::jthread handOver([&] { other.HandOver("too late"); });
    menu->SetSelectedIndex(1);
    hand.Key(*menu, ZKey::Enter);
    EXPECT_FALSE(edit);
}

TEST_F(EditOnScreenTest, APasteIsFilteredAndCut) {
    const std::pair<const char*, const char*> cases[] = {
        {"<e/>", "1a  2|"},
        {R"(<e multiline="1"/>)", "1a\r\n2|"},
        {R"(<e filter="int"/>)", "12|"},
        {R"(<e text="xyz" maxlength="3" selectionstart="1" selectionend="3"/>)", "x1a|"},
    };
    Stage stage;
    ZClipboard::SetText("1a\r\n2");
    for (const auto& [markup, expected] : cases) {
        auto& edit = stage.Place<ZEdit>({200, 24});
        edit.LoadFromXml(Markup(markup));
        edit.Paste();
        EXPECT_EQ(Describe(edit), expected) << markup;
    }
}

TEST_F(EditOnScreenTest, AHugePasteLeavesItUsable) {
    Stage stage;
    ZClipboard::SetText(ZString().AppendRepeated('m', 100'000));
    for (const char* markup : {"<e/>", R"(<e multiline="1"/>)", R"(<e multiline="1" wraplines="0"/>)"}) {
        auto& edit = stage.Place<ZEdit>({200, 80});
        edit.LoadFromXml(Markup(markup));
        Inject(edit, "click 1 key ctrl+v a b shift+Left");
        EXPECT_TRUE(Becomes([&] { return Describe(edit).SubString(99'999) == "ma[b]"; })) << markup;
    }
    KeepPicture(stage, "huge paste");
}

}  // namespace
