#pragma once

#include <vector>

#include "gui/richtext/stml_item.h"
#include "values/enums.h"

// A stack of items inside a padding and a border. Its row decides how wide it is.
class ZSTMLTableCell {
public:
    int LayoutHeight(const ZSTMLContext& context, int heightLeft);
    ZSTMLItem::Size Measure(const ZSTMLContext& context, int availableWidth);
    int GetMinimalWidth(const ZSTMLContext& context);
    int GetMinimalHeight(const ZSTMLContext& context);
    void Draw(const ZSTMLContext& context, const ZRect& box, bool inverted);

    // Whether it takes a percentage of what the other cells leave.
    bool IsShare() const { return !autosize && widthSpecification.IsPercent(); }
    int GetFixedWidth(const ZSTMLContext& context);

    ZSTMLContainer items;
    ZSTMLSize widthSpecification{ZSTMLSize::Percent, 0};  // 0 % = an equal share of the free percentage
    bool autosize = false;                                // as wide as its contents
    int padding = 2;
    ZVerticalObjectLayout valign = ZVerticalObjectLayout::Top;
    ZSTMLBackground background;
    int width = 0;  // as the row last computed it

private:
    int GetInset() const { return padding + background.border; }

    int contentHeight = 0;
};

// Cells side by side. A table is a stack of rows that know nothing of each other.
class ZSTMLTableRow : public ZSTMLItem {
public:
    std::unique_ptr<ZSTMLItem> Clone() const override { return std::make_unique<ZSTMLTableRow>(*this); }
    int LayoutHeight(const ZSTMLContext& context, int width, int heightLeft) override;
    Size Measure(const ZSTMLContext& context, int width) override;
    int GetMinimalWidth(const ZSTMLContext& context) override;
    int GetMinimalHeight(const ZSTMLContext& context) override;
    void Draw(const ZSTMLContext& context, const ZRect& box, bool inverted) override;

    std::vector<ZSTMLTableCell> cells;
    ZSTMLSize height;
    int padding = 0;
    int cellSpaces = 0;
    ZSTMLBackground background;

private:
    int GetInset() const { return padding + background.border; }
    // The part of the row's width that is not for cells.
    int GetSpacing() const { return cellSpaces * (static_cast<int>(cells.size()) - 1) + 2 * GetInset(); }
    bool HasFixedHeight() const { return height.IsGiven() && !height.IsPercent(); }
    void DistributePercent();
    // Answers their sum.
    int ComputeFixedWidths(const ZSTMLContext& context);
    int ComputeWidths(const ZSTMLContext& context, int width);
};
