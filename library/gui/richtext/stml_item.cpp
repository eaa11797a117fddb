#include "gui/richtext/stml_item.h"

#include <algorithm>

#include "gui/raster/color_model.h"
#include "gui/raster/drawer.h"
#include "values/enums.h"

int ZSTMLSize::GetWidth(ZDrawer& drawer) const {
    return kind == Metric ? drawer.GetMetric(metric) : drawer.ScaleX(value);
}

int ZSTMLSize::GetHeight(ZDrawer& drawer) const {
    return kind == Metric ? drawer.GetMetric(metric) : drawer.ScaleY(value);
}

int ZSTMLSize::GetShareOf(int64_t extent) const {
    return static_cast<int>(std::clamp<int64_t>(extent * value / 100, 0, ZSTMLUnlimited));
}

ZColor ZSTMLInk(ZDrawer& drawer, ZStdColor color, uint8_t opacity, bool inverted) {
    const ZColor ink = ZFade(drawer.GetStateColor(color), opacity);
    return inverted ? ZComplement(ink) : ink;
}

void ZSTMLFillShaded(ZDrawer& drawer, const ZRect& rect, ZColor color) {
    constexpr int shade = 16, vertical = 2;
    drawer.FillRectangleGradientMirrored(rect, color, ZShade(color, shade), vertical, ZColorOp::Alphablend);
}

bool ZSTMLBackground::Draw(ZDrawer& drawer, const ZRect& box, bool inverted) const {
    const auto ink = [&](uint8_t opacity) { return ZSTMLInk(drawer, ZStdColor::Text, opacity, inverted); };
    if (invert) {
        ZSTMLFillShaded(drawer, box, ink(255));
        return !inverted;
    }
    ZRect inside = box;
    for (int ring = 0; ring < border; ++ring, inside = ZSTMLInset(inside, 1))
        drawer.Rectangle(inside, ink(borderAlpha), ZColorOp::Alphablend);
    if (fillAlpha != 0) {
        ZSTMLFillShaded(drawer, inside, ink(fillAlpha));
    } else if (fill.alpha != 0) {
        ZSTMLFillShaded(drawer, inside, inverted ? ZInvertBrightness(fill) : fill);
        return false;
    }
    return inverted;
}

ZSTMLContainer::ZSTMLContainer(const ZSTMLContainer& other) {
    for (const Entry& entry : other.entries) entries.push_back({entry.item->Clone(), entry.height});
}

int ZSTMLContainer::LayoutHeight(const ZSTMLContext& context, int width, int heightLeft) {
    int sum = 0;
    for (Entry& entry : entries) {
        entry.height = entry.item->LayoutHeight(context, width, heightLeft - sum);
        sum += entry.height;
    }
    return std::min(sum, heightLeft);
}

ZSTMLItem::Size ZSTMLContainer::Measure(const ZSTMLContext& context, int width) {
    ZSTMLItem::Size total;
    for (const Entry& entry : entries) {
        const ZSTMLItem::Size size = entry.item->Measure(context, width);
        total = {std::max(total.x, size.x), total.y + size.y};
    }
    return total;
}

int ZSTMLContainer::GetMinimalWidth(const ZSTMLContext& context) {
    int widest = 0;
    for (const Entry& entry : entries) widest = std::max(widest, entry.item->GetMinimalWidth(context));
    return widest;
}

int ZSTMLContainer::GetMinimalHeight(const ZSTMLContext& context) {
    int sum = 0;
    for (const Entry& entry : entries) sum += entry.item->GetMinimalHeight(context);
    return sum;
}

void ZSTMLContainer::Draw(const ZSTMLContext& context, const ZRect& box, bool inverted) {
    int top = box.top;
    for (const Entry& entry : entries) {
        entry.item->Draw(context, {box.left, top, box.right, top + entry.height - 1}, inverted);
        top += entry.height;
    }
}

bool ZSTMLContainer::DependsOnWidth() const {
    return std::ranges::any_of(entries, [](const Entry& entry) { return entry.item->DependsOnWidth(); });
}
