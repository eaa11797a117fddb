#pragma once

#include <memory>

#include "core/content/content.h"
#include "core/content/rect.h"
#include "gui/richtext/stml.h"

class ZBaseBitmap;
class ZXMLItem;
enum class ZAlignment : uint8_t;

// Measuring, drawing and loading what a ZContent holds. The drawer supplies the style's fonts, colours, icons
// and spacings. All sizes include the content's borders.

// The size without any wrapping.
ZVector2DT<int> ZComputeContentSize(const ZContent& content, ZDrawer& drawer);
// The least width and the least height; a text that wraps cannot have both at once.
ZVector2DT<int> ZComputeMinimalContentSize(const ZContent& content, ZDrawer& drawer);
int ZComputeContentWidth(const ZContent& content, ZDrawer& drawer, int height);
int ZComputeContentHeight(const ZContent& content, ZDrawer& drawer, int width, int* usedWidth = nullptr);
bool ZCanWrapContent(const ZContent& content);
// A bitmap or a mask; null when there is none.
const ZBaseBitmap* ZGetContentImage(const ZContent& content, ZDrawer& drawer);

// Nothing is drawn outside the rectangle.
void ZDrawContent(const ZContent& content, ZDrawer& drawer, const ZRect& rect);
// Places a box of this size in the rectangle, but Left keeps the whole width, and Top the whole height.
ZRect ZAlignBox(ZAlignment alignment, const ZRect& rect, ZVector2DT<int> size);

// Reads "stml", or "text" with "icon" or "bitmap"; then "font", "alignment", "borderx", "bordery" and
// "spacebetweentextandbitmap".
void ZLoadContent(ZContent& content, const ZXMLItem& element);
// The content and its copies share the ownership of the bitmap.
ZContent ZOwnedBitmapContent(std::shared_ptr<ZBitmap> bitmap, uint8_t imageLayout = 0);

// A content that measures and draws itself, see ZContentData::SetCustomDrawer. Sizes and rectangles are
// without the borders. If it does not wrap, ComputeSize is the only size function that it needs.
class ZContentCustomDrawer : public ZContentPart {
public:
    virtual void Draw(const ZContent& content, ZDrawer& drawer, const ZRect& rect) = 0;
    virtual ZVector2DT<int> ComputeSize(const ZContent& content, ZDrawer& drawer) = 0;

    virtual bool CanWrap(const ZContent&) { return false; }
    virtual int WidthForHeight(const ZContent& content, ZDrawer& drawer, int height);
    virtual int HeightForWidth(const ZContent& content, ZDrawer& drawer, int width, int& usedWidth);
    virtual ZVector2DT<int> MinimalSize(const ZContent& content, ZDrawer& drawer);
};
