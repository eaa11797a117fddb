#include "gui/richtext/stml_objects.h"

#include <algorithm>
#include <cmath>

#include "gui/raster/bitmap.h"
#include "gui/raster/drawer.h"

namespace {

// The columns or the rows of a box.
struct Stretch {
    int first;
    int last;
};

// An object is never smaller than its natural size, but it is cut to its box.
template <typename Layout>
Stretch Place(Stretch box, int natural, const ZSTMLSize& size, int fixedSize, Layout layout) {
    const int available = box.last - box.first + 1;
    const int wanted = size.IsPercent() ? size.GetShareOf(available) : fixedSize;
    const int extent = std::max(natural, wanted);
    if (extent >= available) return box;
    const int firsts[] = {box.first, std::max(box.first, (box.first + box.last - extent) / 2),
                          box.last - extent + 1};
    const int first = firsts[static_cast<int>(layout)];
    return {first, first + extent - 1};
}

}  // namespace

// A height in percent only counts in drawing.
int ZSTMLObject::LayoutHeight(const ZSTMLContext& context, int, int) {
    return std::max(GetNaturalSize(context).y, height.IsPercent() ? 0 : height.GetHeight(context.drawer));
}

void ZSTMLObject::Draw(const ZSTMLContext& context, const ZRect& box, bool inverted) {
    const Size natural = GetNaturalSize(context);
    const Stretch x = Place({box.left, box.right}, natural.x, width, width.GetWidth(context.drawer), align);
    const Stretch y =
        Place({box.top, box.bottom}, natural.y, height, height.GetHeight(context.drawer), valign);
    DrawContent(context, {x.first, y.first, x.last, y.last}, inverted);
}

void ZSTMLLine::DrawContent(const ZSTMLContext& context, const ZRect& box, bool inverted) const {
    const int top = (box.top + box.bottom - size) / 2;
    context.drawer.FillRectangle({box.left + hspace, top, box.right - hspace, top + size - 1},
                                 ZSTMLInk(context.drawer, color, alpha, inverted), ZColorOp::Alphablend);
}

void ZSTMLRectangle::DrawContent(const ZSTMLContext& context, const ZRect& box, bool) const {
    const bool hasBorder = borderColor.alpha != 0;
    if (hasBorder) context.drawer.Rectangle(box, borderColor, ZColorOp::Alphablend);
    context.drawer.FillRectangle(ZSTMLInset(box, hasBorder ? 1 : 0), color, ZColorOp::Alphablend);
}

// Without a range, everything stands at the left.
int ZSTMLIndicator::GetColumn(const ZRect& box, double position) const {
    if (maximum <= minimum) return box.left;
    const double offset =
        (box.right - box.left) * (std::clamp(position, minimum, maximum) - minimum) / (maximum - minimum);
    return box.left + (std::isfinite(offset) ? static_cast<int>(offset) : 0);
}

void ZSTMLIndicator::DrawContent(const ZSTMLContext& context, const ZRect& box, bool) const {
    ZDrawer& drawer = context.drawer;
    const int mark = GetColumn(box, middle), end = GetColumn(box, value);
    if (maximum > minimum)
        ZSTMLFillShaded(drawer, {std::min(mark, end), box.top + 1, std::max(mark, end), box.bottom - 1},
                        color);
    drawer.Rectangle(ZSTMLInset(box, 1), borderColor, ZColorOp::Alphablend);
    drawer.FillRectangle({mark - 1, box.top + 2, mark + 1, box.bottom - 2}, borderColor,
                         ZColorOp::Alphablend);
}

const ZBitmap* ZSTMLImage::GetBitmap(const ZSTMLContext& context) const {
    if (const auto* key = std::get_if<int>(&source)) return context.document.FindImage(*key, context.drawer);
    if (const auto* icon = std::get_if<ZStdIcon>(&source)) return context.drawer.GetIcon(*icon);
    if (const auto* picture = std::get_if<ZStdBitmap>(&source)) return context.drawer.GetBitmap(*picture);
    return nullptr;
}

ZSTMLItem::Size ZSTMLImage::GetNaturalSize(const ZSTMLContext& context) const {
    const ZBitmap* bitmap = GetBitmap(context);
    return bitmap ? Size{bitmap->Width(), bitmap->Height()} : Size{};
}

void ZSTMLImage::DrawContent(const ZSTMLContext& context, const ZRect& box, bool) const {
    const ZBitmap* bitmap = GetBitmap(context);
    if (!bitmap) return;
    const auto opacity = static_cast<uint8_t>(context.drawer.GetOpacity());
    const ZRect whole{0, 0, bitmap->Width() - 1, bitmap->Height() - 1};
    // Stretching rounds down when it mixes pixels, and so darkens even a picture that keeps its size.
    if (box.Width() == whole.Width() && box.Height() == whole.Height())
        context.drawer.BitBlt(box, *bitmap, 0, 0, opacity, ZColorOp::Alphablend);
    else
        context.drawer.StretchBlt(box, *bitmap, whole, opacity, ZColorOp::Alphablend);
}
