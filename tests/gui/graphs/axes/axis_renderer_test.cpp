#include "gui/graphs/axes/axis_renderer.h"

#include "gui/controls/renderer.h"
#include "tests/gui/graphs/graph_fixture.h"

namespace {

using enum ZAxisRenderer::Orientation;

struct AxisRenderer : GraphTest {
    ZAxisLayout Lay(const ZAxisRenderer& renderer, int length, ZGraphRange view = {}) const {
        return renderer.Layout(*ZControlDrawerGuard(*editor), {0, 0, length, 15}, Horizontal, view);
    }
    static std::string GetLabels(const ZAxisLayout& layout) {
        std::string labels;
        for (const auto& mark : layout.marks) labels += mark.label.GetText().ToStdString() + "|";
        return labels;
    }
};

}  // namespace

TEST_F(AxisRenderer, EachKindHasItsMarks) {
    const struct {
        ZAxisRenderer renderer;
        const char* labels;
        double lastValue;
    } cases[] = {
        {ZAxisRendererVolumedBValues(-50, 10, 18, false), "-36|-18|0|", 50.0 / 60},
        {ZAxisRendererVolumedBValues(-13, 12, 6), "-12 dB|-6 dB|0 dB|6 dB|12 dB|", 1},
        {ZAxisRendererVolumedB(-121), "silence|", 0},
        {ZAxisRendererVolumedB(-108), "silence|-120 dB|-114 dB|-108 dB|", 1},
        {ZAxisRendererVolumedB(-116), "silence|-120 dB|", std::pow(10, -0.1)},
        {ZAxisRendererVolumedBLinear(-116), "silence|-120 dB|", std::pow(10, -0.2)},
        {ZAxisRendererFrequencyLog(), "20|50|100|200|500|1k|2k|5k|10k|20k|", 1},
        {ZAxisRendererFrequencyLog({2, 3}), "100|200|500|1k|", 1},
    };
    for (const auto& [renderer, labels, lastValue] : cases) {
        const ZAxisLayout layout = Lay(renderer, 3000);
        ASSERT_EQ(GetLabels(layout), labels);
        EXPECT_NEAR(layout.marks.back().pixel, 3000 * lastValue, 1e-6) << labels;
    }
}

TEST_F(AxisRenderer, LabelsThatFindNoRoomBecomeMinorLines) {
    const ZAxisRendererFrequencyLog renderer;
    const ZAxisLayout wide = Lay(renderer, 3000);
    ASSERT_EQ(wide.minorLines.Count(), 18);
    EXPECT_TRUE(
        std::ranges::any_of(wide.minorLines, [](auto line) { return std::abs(line.pixel - 176.09) < 0.01; }));

    const ZAxisLayout narrow = Lay(renderer, 150);
    EXPECT_EQ(narrow.marks.Count() + narrow.minorLines.Count(), 10);
    EXPECT_FALSE(narrow.minorLines.IsEmpty());
    EXPECT_EQ(narrow.marks.front().rect.left, 0);
    EXPECT_EQ(narrow.marks.back().rect.right, 150);
    for (int i = 1; i < narrow.marks.Count(); ++i)
        EXPECT_GT(narrow.marks[i].rect.left, narrow.marks[i - 1].rect.right + 10);
}

TEST_F(AxisRenderer, AnUprightAxisRunsUpwardsThroughItsView) {
    const ZAxisLayout layout = ZAxisRendererVolumedBValues(0, 40, 10).Layout(
        *ZControlDrawerGuard(*editor), {0, 50, 30, 250}, Vertical, {0.25, 0.75});
    ASSERT_EQ(layout.marks.Count(), 5);
    for (int i = 0; i < 5; ++i) EXPECT_DOUBLE_EQ(layout.marks[i].pixel, 350 - 100 * i);
    EXPECT_TRUE(layout.marks[2].rect.Contains({30, 150}));
}
