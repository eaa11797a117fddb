#include "plugins/equalizer/editor/areas_graph.h"

#include <climits>

#include "gui/graphs/graph_editor.h"
#include "gui/raster/color_model.h"
#include "gui/raster/drawer.h"

namespace {

using Item = ZAreaSettings::Item;

// Where the rows of some areas lie in a plot.
class Rows {
public:
    Rows(const ZAreaSettings& areas, const ZRect& plot, int rowHeight)
        : settings(areas), base(areas.fromTop ? plot.top : plot.bottom), height(rowHeight) {
        for (const Item& item : areas.items) {
            first = std::min(first, item.row);
            end = std::max(end, item.row + item.height);
        }
        if (areas.maximizeRows) height = static_cast<double>(plot.bottom - plot.top) / (end - first);
    }

    std::pair<int, int> GetTopAndBottom(const Item& item) const {
        int row = settings.invertRows ? first + end - item.row - item.height : item.row;
        if (settings.maximizeRows) row -= first;
        return std::minmax({GetEdge(row), GetEdge(row + item.height)});
    }

private:
    int GetEdge(int row) const {
        return base - static_cast<int>(ZRoundHalfUp(row * (settings.fromTop ? -height : height)));
    }

    const ZAreaSettings& settings;
    const int base;
    double height;
    int first = INT_MAX;
    int end = 0;
};

// In the hue of the bar, as light or as dark as it takes to stand out from it.
ZColor GetOutlineColor(ZColor fill, int alpha) {
    constexpr int distance = 180;
    ZHSV hsv = ZGetHSV(fill);
    hsv.value =
        static_cast<uint8_t>(std::clamp(hsv.value + (hsv.value < 128 ? distance : -distance), 0, 255));
    return ZSetHSV({0, 0, 0, alpha}, hsv);
}

void DrawBar(ZDrawer& drawer, const ZRect& bar, const Item& item, int alpha) {
    using namespace ZTextLayoutBits;
    // The bar is mostly transparent, so its name takes the colour that is legible on the background.
    const ZColor ink = ZFade(drawer.GetStateColor(ZStdColor::Text), std::min(alpha * 3 / 2, 255));
    drawer.FillRectangle(bar, ZFade(item.color, alpha), ZColorOp::Alphablend);
    drawer.Rectangle(bar, GetOutlineColor(item.color, alpha), ZColorOp::Alphablend);
    drawer.AlignedTextOut(*drawer.GetFont(static_cast<int>(ZStdFont::Small)),
                          {bar.left + 1, bar.top + 1, bar.right - 1, bar.bottom - 1}, item.name,
                          Centre | VerticalCentre, ink, ZColorOp::Alphablend);
}

}  // namespace

ZGraphRanges ZAreasGraph::GetRanges() const {
    return {.x = ZAxisRendererFrequencyLog::Audible};
}

void ZAreasGraph::Draw(ZGraphEditor& editor, ZDrawer& drawer) {
    ZAreaSettings shown = areas.Get();
    std::erase_if(shown.items, [](const Item& item) { return !item.enabled; });
    if (shown.items.IsEmpty()) return;

    const ZDrawerClipGuard clip(drawer, editor.GetGraphArea());
    const ZGraphMapping columns = GetTransform(editor).x;
    const Rows rows(shown, editor.GetGraphArea(), drawer.ScaleY(shown.rowHeight));
    for (const Item& item : shown.items) {
        const auto [left, right] =
            std::minmax({columns.ToTruncated(item.minimum), columns.ToTruncated(item.maximum)});
        const auto [top, bottom] = rows.GetTopAndBottom(item);
        DrawBar(drawer, {left, top, right, bottom}, item, static_cast<int>(shown.opacity * 255));
    }
}
