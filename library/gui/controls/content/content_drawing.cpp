#include "gui/controls/content/content_drawing.h"

#include "gui/controls/markup/attributes.h"
#include "gui/raster/color_model.h"
#include "gui/raster/drawer.h"
#include "gui/raster/text_measuring.h"
#include "values/enums.h"

namespace {

using Size = ZVector2DT<int>;
using Arrangement = ZContentData::Arrangement;

// Measures and draws one kind of content with a drawer. Sizes and rectangles are without the borders.
class Face {
public:
    Face(const ZContent& shown, ZDrawer& surface) : content(shown), data(shown.Data()), drawer(surface) {}
    virtual ~Face() = default;

    virtual Size ComputeSize() = 0;
    virtual Size ComputeMinimalSize() = 0;
    virtual int ComputeWidth(int height) = 0;
    // Answers the used part of the width, and the height that the content then needs.
    virtual Size ComputeSizeForWidth(int width) = 0;
    virtual void Draw(const ZRect& rect) = 0;

protected:
    const ZContent& content;
    const ZContentData& data;
    ZDrawer& drawer;
};

class FunctionFace : public Face {
public:
    using Face::Face;

    Size ComputeSize() override { return {}; }
    Size ComputeMinimalSize() override { return {}; }
    int ComputeWidth(int) override { return 0; }
    Size ComputeSizeForWidth(int) override { return {}; }
    void Draw(const ZRect& rect) override { data.customDrawFunction(content, drawer, rect); }
};

ZContentCustomDrawer* GetCustomDrawer(const ZContentData& data) {
    return dynamic_cast<ZContentCustomDrawer*>(data.customDrawer.get());
}

class CustomFace : public Face {
public:
    using Face::Face;

    Size ComputeSize() override { return custom.ComputeSize(content, drawer); }
    Size ComputeMinimalSize() override { return custom.MinimalSize(content, drawer); }
    int ComputeWidth(int height) override { return custom.WidthForHeight(content, drawer, height); }
    Size ComputeSizeForWidth(int width) override {
        Size size;
        size.y = custom.HeightForWidth(content, drawer, width, size.x);
        return size;
    }
    void Draw(const ZRect& rect) override { custom.Draw(content, drawer, rect); }

private:
    ZContentCustomDrawer& custom = *GetCustomDrawer(data);
};

class DocumentFace : public Face {
public:
    using Face::Face;

    Size ComputeSize() override {
        const int height = document.ComputeMinimalHeight(drawer, data.font);
        return {ComputeWidth(height), height};
    }
    Size ComputeMinimalSize() override {
        return {document.ComputeMinimalWidth(drawer, data.font),
                document.ComputeMinimalHeight(drawer, data.font)};
    }
    int ComputeWidth(int height) override {
        return document.ComputeWidthForHeight(drawer, height, data.font);
    }
    Size ComputeSizeForWidth(int width) override {
        Size size;
        size.y = document.ComputeHeightForWidth(drawer, width, &size.x, data.font);
        return size;
    }
    void Draw(const ZRect& rect) override {
        const ZColor ownColors(0, 0, 0, 0);
        document.Paint(drawer, rect, false, data.font, data.textColorIndex < 0 ? data.textColor : ownColors);
    }

private:
    const ZSTML& document = *ZGetStml(data);
};

// A text, an image, or both.
class PlainFace : public Face {
public:
    using Face::Face;

    // An empty text takes the height of one line, so that a label which is filled later has its space.
    Size ComputeSize() override {
        if (!(data.kind & ZContentData::Text)) return imageSize;
        return WithImage(text.IsEmpty() ? Size{0, font.GetLineHeight()} : ZGetTextExtent(font, text));
    }
    Size ComputeMinimalSize() override {
        if (text.IsEmpty()) return imageSize;
        return WithImage({ZGetMinimalTextWidth(font, text, data.textOptions), ZGetTextExtent(font, text).y});
    }
    int ComputeWidth(int height) override {
        if (text.IsEmpty()) return imageSize.x;
        const int textHeight = isStacked ? height - imageSize.y - space : height;
        return WithImage({ZGetTextWidthForHeight(font, text, textHeight, data.textOptions), 0}).x;
    }
    Size ComputeSizeForWidth(int width) override {
        if (text.IsEmpty()) return imageSize;
        const int textWidth = isStacked ? width : width - imageSize.x - space;
        return WithImage(ZGetTextSizeForWidth(font, text, textWidth, data.textOptions));
    }
    void Draw(const ZRect& rect) override {
        ZRect textRect = rect, imageRect = rect;
        if (image && data.kind & ZContentData::Text) Divide(textRect, imageRect);
        if (!text.IsEmpty()) DrawText(textRect);
        if (image && !image->IsEmpty()) DrawImage(imageRect);
    }

private:
    // A line that does not fit begins at the left: centred, a number would lose its first digits.
    uint8_t GetTextOptions(int width) const {
        using namespace ZTextLayoutBits;
        const bool isCentredLine = data.textOptions & SingleLine && (data.textOptions & Justified) == Centre;
        if (!isCentredLine || ZGetTextExtent(font, text).x <= width) return data.textOptions;
        return data.textOptions & ~Centre;
    }

    int GetSpace() const {
        const ZStdMetric least = isStacked ? ZStdMetric::YSpaceInZContent : ZStdMetric::XSpaceInZContent;
        return std::max(drawer.GetMetric(least), data.imageTextSpace);
    }

    Size WithImage(Size textSize) const {
        if (isStacked) return {std::max(imageSize.x, textSize.x), imageSize.y + space + textSize.y};
        return {imageSize.x + space + textSize.x, std::max(imageSize.y, textSize.y)};
    }

    void Divide(ZRect& textRect, ZRect& imageRect) const {
        switch (data.arrangement) {
            case Arrangement::ImageRight:
                imageRect.left = imageRect.right - imageSize.x + 1;
                textRect.right -= imageSize.x + space;
                break;
            case Arrangement::ImageLeft:
                imageRect.right = imageRect.left + imageSize.x - 1;
                textRect.left += imageSize.x + space;
                break;
            case Arrangement::ImageBelow:
                imageRect.top = imageRect.bottom - imageSize.y + 1;
                textRect.bottom -= imageSize.y + space;
                break;
            case Arrangement::ImageAbove:
                imageRect.bottom = imageRect.top + imageSize.y - 1;
                textRect.top += imageSize.y + space;
                break;
        }
    }

    void DrawText(const ZRect& rect) {
        const ZColor color =
            data.textColorIndex < 0 ? data.textColor : drawer.GetStateColor(ZStdColor{data.textColorIndex});
        drawer.AlignedTextOut(font, rect, text, GetTextOptions(rect.Width()), ZFade(color, data.textAlpha),
                              ZColorOp::Alphablend);
    }

    void DrawImage(const ZRect& rect) {
        const int opacity = data.imageAlpha * (drawer.GetOpacity() + 1) >> 8;
        if (data.imageKind != ZContentData::ImageKind::AlphaMask)
            return DrawBitmap(rect, static_cast<const ZBitmap&>(*image), opacity);

        ZBitmap colored;
        const ZColor color = ZFade(drawer.GetStateColor(ZStdColor{data.imageColorIndex}), opacity);
        static_cast<const ZAlphaMask&>(*image).ToColoredBitmap(colored, color);
        DrawBitmap(rect, colored, 255);
    }

    void DrawBitmap(const ZRect& rect, const ZBitmap& bitmap, int opacity) {
        drawer.DrawBitmapFitted(rect, bitmap, {0, 0, imageSize.x - 1, imageSize.y - 1}, data.imageLayout,
                                static_cast<uint8_t>(opacity), ZColorOp::Alphablend);
    }

    ZFont& font = *drawer.GetFont(data.font);
    const ZString text = data.kind & ZContentData::Text ? content.GetText() : ZString();
    const ZBaseBitmap* const image = ZGetContentImage(content, drawer);
    const Size imageSize = image ? Size{image->Width(), image->Height()} : Size{};
    const bool isStacked =
        data.arrangement == Arrangement::ImageBelow || data.arrangement == Arrangement::ImageAbove;
    const int space = image ? GetSpace() : 0;
};

// Calls the function with a temporary Face for the content's kind.
template <typename Function>
auto WithFace(const ZContent& content, ZDrawer& drawer, Function function) {
    const auto call = [&](Face&& face) { return function(face); };
    const ZContentData& data = content.Data();
    if (data.customDrawFunction) return call(FunctionFace(content, drawer));
    if (GetCustomDrawer(data)) return call(CustomFace(content, drawer));
    if (ZGetStml(data)) return call(DocumentFace(content, drawer));
    return call(PlainFace(content, drawer));
}

// The border on each side: x at the left and at the right, y above and below.
Size GetBorders(const ZContent& content, ZDrawer& drawer) {
    const ZContentData& data = content.Data();
    if (data.kind & ZContentData::ExplicitBorders) return {data.borderX, data.borderY};
    return {drawer.GetMetric(ZStdMetric::XBorderInZContent), drawer.GetMetric(ZStdMetric::YBorderInZContent)};
}

Size WithBorders(Size size, Size borders) {
    return {size.x + 2 * borders.x, size.y + 2 * borders.y};
}

void Align(int& nearEdge, int& farEdge, int size, bool atNearEdge, bool atFarEdge) {
    if (atNearEdge) return;
    const int spare = farEdge - nearEdge + 1 - size;
    nearEdge += atFarEdge ? spare : spare / 2;
    farEdge = nearEdge + size - 1;
}

ZRect PlaceContent(const ZContent& content, ZDrawer& drawer, const ZRect& rect) {
    const ZAlignment alignment{content.Data().alignment};
    if (alignment == ZAlignment::LeftTop) return rect;
    const int height = ZComputeContentHeight(content, drawer, rect.Width());
    const int width = ZComputeContentWidth(content, drawer, height);
    return ZAlignBox(alignment, rect, {std::min(width, rect.Width()), std::min(height, rect.Height())});
}

void LoadTextAndImage(ZContentData& data, const ZXMLItem& element) {
    if (const auto text = ZFindAttribute<ZString>(element, "text")) data.SetText(*text);
    if (const auto icon = ZFindAttribute<ZStdIcon>(element, "icon"))
        data.SetIcon(*icon);
    else if (const auto bitmap = ZFindAttribute<ZStdBitmap>(element, "bitmap"))
        data.SetStdBitmap(*bitmap);
}

}  // namespace

Size ZComputeContentSize(const ZContent& content, ZDrawer& drawer) {
    const Size size = WithFace(content, drawer, [](Face& face) { return face.ComputeSize(); });
    return WithBorders(size, GetBorders(content, drawer));
}

Size ZComputeMinimalContentSize(const ZContent& content, ZDrawer& drawer) {
    const Size size = WithFace(content, drawer, [](Face& face) { return face.ComputeMinimalSize(); });
    return WithBorders(size, GetBorders(content, drawer));
}

int ZComputeContentWidth(const ZContent& content, ZDrawer& drawer, int height) {
    const Size borders = GetBorders(content, drawer);
    const int inner = height - 2 * borders.y;
    return WithFace(content, drawer, [&](Face& face) { return face.ComputeWidth(inner); }) + 2 * borders.x;
}

int ZComputeContentHeight(const ZContent& content, ZDrawer& drawer, int width, int* usedWidth) {
    const Size borders = GetBorders(content, drawer);
    const int inner = width - 2 * borders.x;
    const Size size = WithFace(content, drawer, [&](Face& face) { return face.ComputeSizeForWidth(inner); });
    if (usedWidth) *usedWidth = size.x + 2 * borders.x;
    return size.y + 2 * borders.y;
}

bool ZCanWrapContent(const ZContent& content) {
    const ZContentData& data = content.Data();
    if (data.customDrawFunction) return false;
    if (ZContentCustomDrawer* custom = GetCustomDrawer(data)) return custom->CanWrap(content);
    if (const ZSTML* document = ZGetStml(data)) return document->DependsOnWidth();
    return data.kind & ZContentData::Text && !(data.textOptions & ZTextLayoutBits::SingleLine);
}

const ZBaseBitmap* ZGetContentImage(const ZContent& content, ZDrawer& drawer) {
    const ZContentData& data = content.Data();
    if (!(data.kind & ZContentData::Image)) return nullptr;
    switch (data.imageKind) {
        using enum ZContentData::ImageKind;
        case Bitmap:
            return static_cast<const ZBitmap*>(data.image);
        case AlphaMask:
            return static_cast<const ZAlphaMask*>(data.image);
        case StdIcon:
            return drawer.GetIcon(ZStdIcon{data.imageIndex});
        case StdBitmap:
            return drawer.GetBitmap(ZStdBitmap{data.imageIndex});
        case Callback:
            return data.imageCallback(content);
    }
    return nullptr;
}

void ZDrawContent(const ZContent& content, ZDrawer& drawer, const ZRect& rect) {
    const ZRect box = PlaceContent(content, drawer, rect);
    const Size borders = GetBorders(content, drawer);
    const ZRect inner{box.left + borders.x, box.top + borders.y, box.right - borders.x,
                      box.bottom - borders.y};
    const ZDrawerClipGuard clip(drawer, rect);
    WithFace(content, drawer, [&](Face& face) { face.Draw(inner); });
}

ZRect ZAlignBox(ZAlignment alignment, const ZRect& rect, Size size) {
    const auto has = [&](ZAlignment side) { return static_cast<int>(alignment) & static_cast<int>(side); };
    ZRect box = rect;
    Align(box.left, box.right, size.x, has(ZAlignment::Left), has(ZAlignment::Right));
    Align(box.top, box.bottom, size.y, has(ZAlignment::Top), has(ZAlignment::Bottom));
    return box;
}

void ZLoadContent(ZContent& content, const ZXMLItem& element) {
    ZContentData& data = content.Edit();
    if (const auto markup = ZFindAttribute<ZString>(element, "stml"))
        ZSetStmlText(data, *markup);
    else
        LoadTextAndImage(data, element);
    if (const auto font = ZFindAttribute<ZStdFont>(element, "font")) data.font = static_cast<int>(*font);
    if (const auto alignment = ZFindAttribute<ZAlignment>(element, "alignment"))
        data.alignment = static_cast<uint8_t>(*alignment);

    const auto borderX = ZFindAttribute<int>(element, "borderx");
    const auto borderY = ZFindAttribute<int>(element, "bordery");
    if (borderX || borderY) data.SetBorders(borderX.value_or(0), borderY.value_or(0));
    ZReadAttribute(element, "spacebetweentextandbitmap", data.imageTextSpace);
}

ZContent ZOwnedBitmapContent(std::shared_ptr<ZBitmap> bitmap, uint8_t imageLayout) {
    ZContent content(bitmap.get(), imageLayout);
    content.Edit().ownedBitmap = std::move(bitmap);
    return content;
}

int ZContentCustomDrawer::WidthForHeight(const ZContent& content, ZDrawer& drawer, int) {
    return ComputeSize(content, drawer).x;
}

int ZContentCustomDrawer::HeightForWidth(const ZContent& content, ZDrawer& drawer, int, int& usedWidth) {
    const Size size = ComputeSize(content, drawer);
    usedWidth = size.x;
    return size.y;
}

Size ZContentCustomDrawer::MinimalSize(const ZContent& content, ZDrawer& drawer) {
    return ComputeSize(content, drawer);
}
