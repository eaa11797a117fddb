#include "gui/inputs/window_menu.h"

#include "gui/controls/layouts/layouts.h"
#include "gui/controls/widgets/button.h"
#include "tests/gui/controls/values/stage.h"

namespace {

struct WindowMenuTest : DesktopTest {};
INSTANTIATE_TEST_SUITE_P(, WindowMenuTest, testing::Bool());

TEST_P(WindowMenuTest, ItsControlsWorkAndAPressOutsideClosesIt) {
    Stage stage;
    ASSERT_TRUE(TakesKeyboard(stage));
    ZWindowMenu menu("menu");
    auto& button = menu.AddLayout<ZLayoutTop>().Add<ZButton>("button", "Button");
    const Counter clicks(button.clickEvent);
    menu.MoveWindowTo({50, 50});
    WhenDialogOpens([&](ZControl&) {
        Inject(button, "click 1");
        EXPECT_TRUE(Becomes([&] { return clicks.count == 1; }));
        Inject("mousemove 950 650 click 1");
    });
    EXPECT_EQ(menu.ShowModal(&stage), static_cast<int>(ZModalValue::Cancel));
}

// Desktops keep menus above the windows that they manage.
TEST_P(WindowMenuTest, ADialogOverItLiesInFrontAndTakesKeys) {
    Stage stage;
    ASSERT_TRUE(TakesKeyboard(stage));
    ZWindowMenu menu("menu");
    auto& cover = menu.AddLayout<ZLayoutTop>().Add<ZButton>("cover", "Cover");
    cover.minimalClientWidth = 900;
    cover.minimalClientHeight = 600;
    menu.MoveWindowTo({0, 0});
    ZWindow dialog(nullptr, "", "Dialog");
    auto& button = dialog.AddLayout<ZLayoutTop>().Add<ZButton>("button", "Button");
    const Counter clicks(button.clickEvent);
    WhenDialogOpens([&](ZControl&) {
        WhenDialogOpens([&](ZControl&) {
            Inject(button, "click 1");
            EXPECT_TRUE(Becomes([&] { return clicks.count == 1; }));
            Inject("key Escape");
        });
        EXPECT_EQ(dialog.ShowModal(&menu), static_cast<int>(ZModalValue::Cancel));
        Inject("key Escape");
    });
    EXPECT_EQ(menu.ShowModal(&stage), static_cast<int>(ZModalValue::Cancel));
}

}  // namespace
