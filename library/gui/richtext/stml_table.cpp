#include "gui/richtext/stml_table.h"

#include <algorithm>

namespace {

// The total width of a row's percentage cells at which this one gets the wanted width.
int GetWholeOf(const ZSTMLTableCell& cell, int width) {
    const int percent = cell.widthSpecification.value;
    return percent > 0 ? static_cast<int>((int64_t{width} * 100 + percent - 1) / percent) : 0;
}

}  // namespace

int ZSTMLTableCell::LayoutHeight(const ZSTMLContext& context, int heightLeft) {
    const int insets = 2 * GetInset();
    contentHeight = items.LayoutHeight(context, width - insets, heightLeft - insets);
    return contentHeight + insets;
}

ZSTMLItem::Size ZSTMLTableCell::Measure(const ZSTMLContext& context, int availableWidth) {
    const int insets = 2 * GetInset();
    const int64_t inside = std::min<int64_t>(int64_t{availableWidth} - insets, ZSTMLUnlimited);
    const ZSTMLItem::Size size = items.Measure(context, static_cast<int>(inside));
    return {size.x + insets, size.y + insets};
}

int ZSTMLTableCell::GetMinimalWidth(const ZSTMLContext& context) {
    return items.GetMinimalWidth(context) + 2 * GetInset();
}

int ZSTMLTableCell::GetMinimalHeight(const ZSTMLContext& context) {
    return items.GetMinimalHeight(context) + 2 * GetInset();
}

// An autosize cell gets its inset twice, which keeps a bullet or an icon apart from the text beside it.
int ZSTMLTableCell::GetFixedWidth(const ZSTMLContext& context) {
    return (autosize ? Measure(context, ZSTMLUnlimited).x : widthSpecification.GetWidth(context.drawer)) +
           2 * GetInset();
}

void ZSTMLTableCell::Draw(const ZSTMLContext& context, const ZRect& box, bool inverted) {
    const bool contentsInverted = background.Draw(context.drawer, box, inverted);
    ZRect inside = ZSTMLInset(box, GetInset());
    if (valign == ZVerticalObjectLayout::Center)
        inside.top = std::max(inside.top, (box.top + box.bottom) / 2 - (contentHeight - 1) / 2);
    else if (valign == ZVerticalObjectLayout::Bottom)
        inside.top = std::max(inside.top, inside.bottom - (contentHeight - 1));
    items.Draw(context, inside, contentsInverted);
}

// Gives cells without a percentage an equal share of what is free, and stores that in them.
void ZSTMLTableRow::DistributePercent() {
    int count = 0, rest = 100;
    for (const ZSTMLTableCell& cell : cells) {
        if (!cell.IsShare()) continue;
        count += cell.widthSpecification.value == 0;
        rest -= cell.widthSpecification.value;
    }
    for (ZSTMLTableCell& cell : cells) {
        if (!cell.IsShare() || cell.widthSpecification.value != 0) continue;
        cell.widthSpecification.value = rest / count--;
        rest -= cell.widthSpecification.value;
    }
}

int ZSTMLTableRow::ComputeFixedWidths(const ZSTMLContext& context) {
    DistributePercent();
    int sum = 0;
    for (ZSTMLTableCell& cell : cells) {
        if (cell.IsShare()) continue;
        cell.width = cell.GetFixedWidth(context);
        sum += cell.width;
    }
    return sum;
}

int ZSTMLTableRow::ComputeWidths(const ZSTMLContext& context, int width) {
    const int fixed = ComputeFixedWidths(context);
    for (ZSTMLTableCell& cell : cells)
        if (cell.IsShare())
            cell.width = cell.widthSpecification.GetShareOf(int64_t{width} - GetSpacing() - fixed);
    return fixed;
}

int ZSTMLTableRow::LayoutHeight(const ZSTMLContext& context, int width, int heightLeft) {
    ComputeWidths(context, width);
    const int insets = 2 * GetInset();
    int tallest = 0;
    for (ZSTMLTableCell& cell : cells)
        tallest = std::max(tallest, cell.LayoutHeight(context, heightLeft - insets));
    if (!height.IsGiven()) return tallest + insets;
    return std::max(tallest + insets, height.IsPercent()
                                          ? height.GetShareOf(heightLeft)
                                          : std::min(heightLeft, height.GetHeight(context.drawer)));
}

ZSTMLItem::Size ZSTMLTableRow::Measure(const ZSTMLContext& context, int width) {
    if (HasFixedHeight()) return {GetMinimalWidth(context), height.GetHeight(context.drawer)};
    const int fixed = ComputeWidths(context, width);
    int shares = 0, tallest = 0;
    for (ZSTMLTableCell& cell : cells) {
        const Size size = cell.Measure(context, cell.width);
        tallest = std::max(tallest, size.y);
        if (cell.IsShare()) shares = std::max(shares, GetWholeOf(cell, size.x));
    }
    return {GetSpacing() + fixed + shares, tallest + 2 * GetInset()};
}

int ZSTMLTableRow::GetMinimalWidth(const ZSTMLContext& context) {
    const int fixed = ComputeFixedWidths(context);
    int shares = 0;
    for (ZSTMLTableCell& cell : cells)
        if (cell.IsShare()) shares = std::max(shares, GetWholeOf(cell, cell.GetMinimalWidth(context)));
    return GetSpacing() + fixed + shares;
}

int ZSTMLTableRow::GetMinimalHeight(const ZSTMLContext& context) {
    if (HasFixedHeight()) return height.GetHeight(context.drawer);
    int tallest = 0;
    for (ZSTMLTableCell& cell : cells) tallest = std::max(tallest, cell.GetMinimalHeight(context));
    return tallest + 2 * GetInset();
}

void ZSTMLTableRow::Draw(const ZSTMLContext& context, const ZRect& box, bool inverted) {
    const bool contentsInverted = background.Draw(context.drawer, box, inverted);
    const ZRect inside = ZSTMLInset(box, GetInset());
    int x = inside.left;
    for (ZSTMLTableCell& cell : cells) {
        cell.Draw(context, {x, inside.top, x + cell.width - 1, inside.bottom}, contentsInverted);
        x += cell.width + cellSpaces;
    }
}
