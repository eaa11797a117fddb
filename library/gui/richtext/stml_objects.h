#pragma once

#include <variant>

#include "gui/richtext/stml_item.h"
#include "values/enums.h"

// Something drawn that is no text. It has a natural size, which a width and a height may enlarge, and aligns
// itself in the box that it is given.
class ZSTMLObject : public ZSTMLItem {
public:
    int LayoutHeight(const ZSTMLContext& context, int availableWidth, int heightLeft) override;
    Size Measure(const ZSTMLContext& context, int) override { return GetNaturalSize(context); }
    int GetMinimalWidth(const ZSTMLContext& context) override { return GetNaturalSize(context).x; }
    int GetMinimalHeight(const ZSTMLContext& context) override { return GetNaturalSize(context).y; }
    void Draw(const ZSTMLContext& context, const ZRect& box, bool inverted) override;
    virtual Size GetNaturalSize(const ZSTMLContext&) const { return {1, 1}; }

    ZSTMLSize width;
    ZSTMLSize height;
    ZHorizontalObjectLayout align = ZHorizontalObjectLayout::Left;
    ZVerticalObjectLayout valign = ZVerticalObjectLayout::Center;

private:
    virtual void DrawContent(const ZSTMLContext& context, const ZRect& box, bool inverted) const = 0;
};

// A horizontal rule.
class ZSTMLLine : public ZSTMLObject {
public:
    ZSTMLLine() { width = {ZSTMLSize::Percent, 100}; }
    std::unique_ptr<ZSTMLItem> Clone() const override { return std::make_unique<ZSTMLLine>(*this); }
    Size GetNaturalSize(const ZSTMLContext&) const override { return {2 * hspace + 1, size + 2 * vspace}; }

    int size = 1;
    ZStdColor color = ZStdColor::Shape;
    uint8_t alpha = 200;
    int hspace = 6;
    int vspace = 6;

private:
    void DrawContent(const ZSTMLContext& context, const ZRect& box, bool inverted) const override;
};

class ZSTMLRectangle : public ZSTMLObject {
public:
    std::unique_ptr<ZSTMLItem> Clone() const override { return std::make_unique<ZSTMLRectangle>(*this); }

    ZColor color{255, 0, 0};
    ZColor borderColor{0, 0, 0, 0};

private:
    void DrawContent(const ZSTMLContext& context, const ZRect& box, bool inverted) const override;
};

// A bar from a mark at the middle value to the value, in either direction.
class ZSTMLIndicator : public ZSTMLObject {
public:
    std::unique_ptr<ZSTMLItem> Clone() const override { return std::make_unique<ZSTMLIndicator>(*this); }

    ZColor color{255, 0, 0};
    ZColor borderColor{0, 0, 0};
    double value = 0;
    double minimum = 0;
    double maximum = 1;
    double middle = 0;

private:
    void DrawContent(const ZSTMLContext& context, const ZRect& box, bool inverted) const override;
    int GetColumn(const ZRect& box, double position) const;
};

// An icon or a message picture of the style, or what the document's owner added under a key.
class ZSTMLImage : public ZSTMLObject {
public:
    std::unique_ptr<ZSTMLItem> Clone() const override { return std::make_unique<ZSTMLImage>(*this); }
    Size GetNaturalSize(const ZSTMLContext& context) const override;

    std::variant<std::monostate, int, ZStdIcon, ZStdBitmap> source;

private:
    void DrawContent(const ZSTMLContext& context, const ZRect& box, bool inverted) const override;
    const ZBitmap* GetBitmap(const ZSTMLContext& context) const;
};
