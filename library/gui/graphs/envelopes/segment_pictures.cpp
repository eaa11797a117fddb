#include "gui/graphs/envelopes/segment_pictures.h"

#include <cmath>

#include "dsp/curves/envelope.h"
#include "gui/controls/content/content_drawing.h"
#include "gui/graphs/graph_transform.h"
#include "gui/raster/drawer_to_bitmap.h"

namespace {

using PointF = ZVector2DT<double>;

constexpr int SegmentPictureSize = 64;
constexpr int BoxSize = 58;
constexpr ZGraphTransform Box = {{{}, 3, BoxSize}, {{}, 3 + BoxSize, -BoxSize}};
constexpr PointF FreeHandle = {1, 0.2};

double GetRising(ZControlPointType type, double cx, double c, double x) {
    ZEnvelope envelope;
    envelope.points = {{.cx = cx, .c = c, .Type = type}, {.x = 1, .y = 1}};
    return envelope.GetValue(x);
}

double GetSample(ZControlPointType type, double x) {
    using enum ZControlPointType;
    const int quarter = std::min(static_cast<int>(4 * x), 3);
    switch (type) {
        case Mode1:
            return x * x;
        case Mode2:
            return std::pow(x, 4);
        case Mode3:
            return GetRising(type, 0, 0.9, x);
        case Free1:
            return GetRising(type, 2 * FreeHandle.x - 1, 2 * FreeHandle.y - 1, x);
        case Stairs:
            return quarter / 3.0;
        case Pulses:
            return quarter % 2;
        default:
            // A cubic curve that starts with slope 2 and ends with slope 3.
            return x * (2 + x * (3 * x - 4));
    }
}

void DrawType(ZDrawer& drawer, ZControlPointType type, ZColor color) {
    const bool jumps = type == ZControlPointType::Stairs || type == ZControlPointType::Pulses;
    const auto lineTo = [&](double x, double y) {
        drawer.LineToF({Box.x.ToPixel(x), jumps ? Box.y.ToRounded(y) : Box.y.ToPixel(y)}, color,
                       ZColorOp::Overlay);
    };
    drawer.MoveToF({Box.x.ToPixel(0), Box.y.ToPixel(0)});
    double previous = 0;
    for (int column = 1; column <= BoxSize; ++column) {
        const double x = static_cast<double>(column) / BoxSize, y = GetSample(type, x);
        if (jumps && y != previous) lineTo(x, previous);
        lineTo(x, previous = y);
    }

    const ZSegmentTypeInfo& info = ZGetSegmentTypeInfo(type);
    if (!info.usesC || jumps) return;
    const PointF handle = info.handleOnCurve ? PointF{0.5, GetSample(type, 0.5)} : FreeHandle;
    drawer.FillCircle(Box.ToRounded(handle), 2, color, ZColorOp::Overlay);
}

}  // namespace

ZContent ZGetSegmentTypeContent(ZControlPointType type, ZColor color) {
    const auto picture = std::make_shared<ZBitmap>(SegmentPictureSize, SegmentPictureSize);
    ZDrawerToZBitmap drawer(*picture);
    DrawType(drawer, type, color);

    ZContent content(ZTranslate(ZEnum<ZControlPointType>::GetName(type)), picture.get(),
                     ZContent::Arrangement::ImageAbove);
    content.Edit().textOptions |= ZTextLayoutBits::Centre;
    content.Edit().ownedBitmap = picture;
    return content;
}
