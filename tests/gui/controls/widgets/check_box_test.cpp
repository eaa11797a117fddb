#include "gui/controls/widgets/check_box.h"

#include "gui/controls/layouts/layout_strips.h"
#include "tests/gui/controls/control/probe.h"
#include "tests/gui/controls/markup/markup.h"

namespace {

using CheckBoxTest = ControlTest;
using enum ZCheckBoxState;

TEST_F(CheckBoxTest, TogglesOnThePressAndOnEnter) {
    ZWindow window(nullptr, "", "");
    ZRelaxed<bool> isOn = true;
    auto& box = window.AddLayout<ZLayoutTop>().Add<ZCheckBox>("box", "Box", &isOn);
    window.ShowWindow();
    const Counter changes(box.notifyEvent);

    const Spot mark(box, 3, box.height / 2);
    hand.Press(mark);
    EXPECT_FALSE(isOn);
    hand.Release(mark);
    hand.Key(box, ZKey::Enter);
    EXPECT_TRUE(isOn);
    box.SetCheck(false);
    DeliverPosted();
    EXPECT_FALSE(isOn);
    EXPECT_EQ(changes.count, 2);

    ZCheckBoxState state = Off;
    box.SetState(&state);
    LoadMarkup(box, "<checkbox threestate='1'/>");
    for (const ZCheckBoxState next : {On, Grayed, Off}) {
        hand.Click(box);
        EXPECT_EQ(state, next);
        EXPECT_FALSE(isOn);
    }
}

TEST_F(CheckBoxTest, AGroupKeepsOneBoxSet) {
    ZControl root(nullptr);
    auto group = std::make_unique<ZCheckBoxGroup>();
    ZCheckBox first(&root, "", "", true), second(&root, "", "", true);
    auto* third = &root.Add<ZCheckBox>("");
    for (ZCheckBox* box : {&first, &second, third}) group->Add(*box);
    EXPECT_FALSE(second.IsChecked());

    for (int click = 0; click < 2; ++click) {
        third->Toggle();
        EXPECT_EQ(group->GetCurrentIndex(), 2);
    }
    delete third;
    EXPECT_EQ(group->GetCurrent(), nullptr);
    second.SetCheck(true);
    EXPECT_EQ(group->GetCurrent(), &second);

    group.reset();
    first.Toggle();
    EXPECT_TRUE(first.IsChecked() && second.IsChecked());
}

TEST_F(CheckBoxTest, LoadsAnyState) {
    const std::pair<std::string, ZCheckBoxState> cases[] = {
        {"check='0'", Off}, {"check='2'", Grayed}, {"check='5'", On}, {"check='-1'", On}, {"", On}};
    for (const auto& [attribute, expected] : cases) {
        ZCheckBox box(nullptr, "box");
        LoadMarkup(box, "<checkbox default='1'/>");
        box.LoadState(*ParseMarkup("<state " + attribute + "/>"));
        EXPECT_EQ(box.GetState(), expected) << attribute;

        ZXMLItem saved;
        EXPECT_TRUE(box.SaveState(saved));
        EXPECT_EQ(saved.GetAttribute("check").ToInt64(), static_cast<int>(expected));
    }
}

}  // namespace
