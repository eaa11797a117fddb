#pragma once

#include <climits>
#include <memory>
#include <vector>

#include "core/content/color.h"
#include "core/content/rect.h"
#include "core/object.h"
#include "gui/richtext/stml.h"

enum class ZStdColor;
enum class ZStdMetric;

// What every item is measured and drawn with.
struct ZSTMLContext {
    const ZSTML& document;
    ZDrawer& drawer;
    int font;      // of runs that name none
    ZColor color;  // likewise
};

// The width in which nothing wraps.
inline constexpr int ZSTMLUnlimited = INT_MAX;

// A width or a height as the markup gives it.
struct ZSTMLSize {
    enum Kind { Pixels, Percent, Metric };

    bool IsGiven() const { return kind == Metric || value != 0; }
    bool IsPercent() const { return kind == Percent; }
    // For pixels, which follow the style's size factors, and for metrics.
    int GetWidth(ZDrawer& drawer) const;
    int GetHeight(ZDrawer& drawer) const;
    // For percentages.
    int GetShareOf(int64_t extent) const;

    Kind kind = Pixels;
    int value = 0;
    ZStdMetric metric{};
};

// What lies under a paragraph, a row or a cell: one of three fills, the first that is set, and a border.
struct ZSTMLBackground {
    // Answers whether the contents are drawn inverted.
    bool Draw(ZDrawer& drawer, const ZRect& box, bool inverted) const;

    bool invert = false;    // filled with the text colour, without a border
    uint8_t fillAlpha = 0;  // filled with the text colour at this opacity
    ZColor fill{0, 0, 0, 0};
    int border = 0;
    uint8_t borderAlpha = 255;
};

// An element of a document: a paragraph, a row of cells or an object. Items are stacked from top to bottom,
// each as wide as its container.
class ZSTMLItem : public ZObject {
public:
    using Size = ZVector2DT<int>;

    virtual std::unique_ptr<ZSTMLItem> Clone() const = 0;
    // Prepares Draw for this width and answers the height of the box to draw in.
    virtual int LayoutHeight(const ZSTMLContext& context, int width, int heightLeft) = 0;
    // How much of the width is used, and the height that this takes.
    virtual Size Measure(const ZSTMLContext& context, int width) = 0;
    virtual int GetMinimalWidth(const ZSTMLContext& context) = 0;
    virtual int GetMinimalHeight(const ZSTMLContext& context) = 0;
    virtual void Draw(const ZSTMLContext& context, const ZRect& box, bool inverted) = 0;
    virtual bool DependsOnWidth() const { return false; }
};

// The stack of items that makes a document or the contents of a cell. Its operations are those of an item.
class ZSTMLContainer {
public:
    ZSTMLContainer() = default;
    ZSTMLContainer(const ZSTMLContainer& other);
    ZSTMLContainer(ZSTMLContainer&&) = default;

    template <typename Item>
    Item& Add() {
        return static_cast<Item&>(*entries.emplace_back(std::make_unique<Item>()).item);
    }

    // Answers at most heightLeft.
    int LayoutHeight(const ZSTMLContext& context, int width, int heightLeft);
    ZSTMLItem::Size Measure(const ZSTMLContext& context, int width);
    int GetMinimalWidth(const ZSTMLContext& context);
    int GetMinimalHeight(const ZSTMLContext& context);
    // Draws from the top of the box on, even beyond its bottom.
    void Draw(const ZSTMLContext& context, const ZRect& box, bool inverted);
    bool DependsOnWidth() const;

private:
    struct Entry {
        std::unique_ptr<ZSTMLItem> item;
        int height = 0;  // by the last LayoutHeight
    };
    std::vector<Entry> entries;
};

constexpr ZRect ZSTMLInset(const ZRect& rect, int inset) {
    return {rect.left + inset, rect.top + inset, rect.right - inset, rect.bottom - inset};
}

// A colour of the style for rules, borders and fills: faded, and complemented on an inverted ground.
ZColor ZSTMLInk(ZDrawer& drawer, ZStdColor color, uint8_t opacity, bool inverted);
void ZSTMLFillShaded(ZDrawer& drawer, const ZRect& rect, ZColor color);
