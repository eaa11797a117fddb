// Lists, trees and menus that are empty, tiny or made of nonsense take every input.

#include <random>

#include "gui/controls/markup/xml_loader.h"
#include "gui/lists/elements.h"
#include "gui/lists/menu/menu.h"
#include "tests/support/gui_fixture.h"
#include "tests/support/markup.h"

namespace {

class OddListsTest : public ControlTest {
protected:
    void Maltreat(ZControl& control) {
        constexpr uint8_t keys[] = {ZKey::Enter, ZKey::Space, ZKey::PageUp, ZKey::PageDown,
                                    ZKey::End,   ZKey::Home,  ZKey::Left,   ZKey::Up,
                                    ZKey::Right, ZKey::Down,  'A'};
        const auto anywhere = [&] {
            return Spot(control, Pick(control.width + 6) - 3, Pick(control.height + 6) - 3);
        };
        for (int round = 0; round < 40; ++round) {
            hand.modifiers = static_cast<uint8_t>(Pick(8) << 4);
            hand.Key(control, keys[Pick(std::size(keys))]);
            hand.Drag(anywhere(), anywhere());
            hand.DoubleClick(anywhere());
            hand.Wheel(anywhere(), Pick(7) - 3);
        }
        Photograph(control);
        ZXMLItem state;
        control.SaveState(state);
        control.LoadState(state);
        control.LoadState(
            Markup(R"(<state selected="x"><item id="y"/><selected><item/></selected></state>)"));
    }

private:
    int Pick(int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); }

    std::minstd_rand random;
};

TEST_F(OddListsTest, FromMarkup) {
    ZRegisterListElements();
    const std::string items = R"(<item text="a"><item text="b"/><item/></item><item/><item stml="c d e"/>)";
    const char* const attributes[] = {
        "showroot=0 itemchecks=1 multiselect=1 itemmovable=1",
        "itemheight=0 columncount=3 itemmovable=1",
        "itemheight=0 columncount=0 columnwidth=0 computecolumncount=1 selectonmove=1",
        "itemheight=-7 columncount=-3 minvisiblerows=-1 selected=-9",
        "itemheight=2147483647 columncount=2147483647 minvisiblerows=2147483647 selected=99",
    };
    for (const std::string element : {"listbox", "treecontrol", "menubar"})
        for (const char* const odd : attributes)
            for (const std::string& inside : {items, std::string()})
                for (const ZControl::Size size : {ZControl::Size{1, 1}, {1, 90}, {120, 60}}) {
                    ZWindow window(nullptr, "", "Test");
                    ZXmlLoader::LoadChildren(window, Markup("<w><" + element + " " + odd + ">" + inside +
                                                            "</" + element + "></w>"));
                    ASSERT_EQ(window.children.Count(), 1);
                    ZControl& control = *window.children[0];
                    control.autoSize = window.dragMovable = false;
                    control.SetSize(size);
                    window.ShowWindow();
                    Maltreat(control);
                }
}

TEST_F(OddListsTest, AMenuWithNothingToChooseStaysOpen) {
    ZMenu menu;
    for (int separators = 0; separators < 3; ++separators, menu.AddSeparator()) {
        menu.Show(nullptr);
        Maltreat(menu);
        EXPECT_TRUE(menu.IsOpen());
    }
}

}  // namespace
