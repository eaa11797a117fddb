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

}  // namespace
