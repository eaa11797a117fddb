#include "gui/graphs/colors/value_to_color_editor.h"

#include "gui/appearance/color_select_button.h"
#include "gui/controls/content/content_drawing.h"
#include "gui/controls/renderer.h"
#include "tests/gui/graphs/graph_fixture.h"
#include "tests/support/markup.h"

namespace {

struct ColorMapEditor : ControlTest {
    ZColorMap map = {{ZColor{0, 0, 0, 0}, {0, 0, 0, 128}, {0, 0, 255}, {0, 255, 0}, {255, 0, 0}}};
};

}  // namespace

TEST_F(ColorMapEditor, ItShowsTheMapOverDotsAndFollowsItsButtons) {
    ZWindow window(nullptr, "colors", "Colors");
    window.minimalClientWidth = 300;
    auto& editor = window.Add<ZValueToColorEditor>("Colors", map);
    window.SetClientControl(&editor);
    window.ShowWindow();
    KeepPicture(window, "color_map");
    const ZRect strip = editor.GetClientRect();
    const auto getPixel = [&](int x, int y) {
        return Photograph(editor).Row(editor.originY + y)[editor.originX + x];
    };
    const int left = (strip.left + 4) | 1, row = (strip.top + 4) | 1;
    EXPECT_GT(getPixel(left, row).red, 200);
    EXPECT_LT(getPixel(left + 1, row).red, 5);
    EXPECT_GT(getPixel(strip.right - 5, row).red, 245);

    Counter notifications(editor.notifyEvent);
    auto& last = GetControl<ZColorSelectButton>(editor, "4");
    last.SetColor(ZColor(0, 0, 255));
    last.Notify();
    EXPECT_EQ(map.colors[4], ZColor(0, 0, 255));
    EXPECT_EQ(notifications.Take(), 1);
    EXPECT_TRUE(PaintPending(window));
}

TEST_F(ColorMapEditor, APresetChangesTheColorsThatItNames) {
    ZWindow window(nullptr, "colors", "Colors");
    auto& editor = window.Add<ZValueToColorEditor>("Colors", map);
    Markup preset(R"(<preset Color2="FFFFFF"/>)");
    editor.LoadPreset(preset, window);
    ZXMLItem stored;
    editor.StorePreset(stored, 0, window, false);
    EXPECT_EQ(stored.GetAttribute("Color1") + stored.GetAttribute("Color2"), "00000080FFFFFFFF");

    ZContent item;
    ASSERT_TRUE(editor.CreatePresetItem(preset, item, window));
    const auto& picture = dynamic_cast<const ZBitmap&>(*ZGetContentImage(item, *ZControlDrawerGuard(window)));
    ASSERT_EQ(picture.Width(), 200);
    EXPECT_GT(picture.Row(0)[80].blue, 245);
    EXPECT_NEAR(picture.Row(0)[198].red, 127, 4) << "The others are the default ones";
}
