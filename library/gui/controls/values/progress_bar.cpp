#include "gui/controls/values/progress_bar.h"

#include "core/text/formatter.h"
#include "gui/controls/content/content_drawing.h"
#include "gui/controls/markup/attributes.h"
#include "gui/controls/usage.h"
#include "values/rounding.h"

namespace {

int ToPercent(double fraction) {
    return ZTruncate<int>(ZRoundHalfUp(fraction * 100));
}

}  // namespace

ZProgressBar::ZProgressBar(ZControl* parentControl, const ZString& controlId, double from, double to)
    : ZControl(parentControl, controlId), minimum(from), maximum(to), position(from) {
    controlType = ZControlType::ProgressBar;
    layoutRatioY = 0;
    tabStop = false;
    passive = true;
    ApplyDefaultSize();
}

double ZProgressBar::ToFraction(double number) const {
    return minimum == maximum ? 1 : (number - minimum) / (maximum - minimum);
}

void ZProgressBar::SetPosition(double newPosition) {
    if (newPosition == position) return;
    const double before = GetProgress();
    position = newPosition;
    const double after = GetProgress();
    if (ToPercent(before) != ToPercent(after)) return Invalidate();

    // The text is unchanged, so only the end of the bar is repainted.
    const int first = ZTruncate<int>((GetWidth() - 1) * std::min(before, after));
    const int last = ZTruncate<int>((GetWidth() - 1) * std::max(before, after));
    InvalidateRect({first, 0, last, GetHeight() - 1});
}

void ZProgressBar::LoadFromXml(const ZXMLItem& item) {
    ZControl::LoadFromXml(item);
    ZReadAttribute(item, "mmin", minimum);
    ZReadAttribute(item, "mmax", maximum);
    ZReadAttribute(item, "value", position);
}

void ZProgressBar::Draw(ZDrawer& drawer) {
    using namespace ZTextLayoutBits;
    const ZString text = ZFormat("{0}%", ToPercent(GetProgress()));
    ZDrawContent(ZContent(text, SingleLine | Centre | VerticalCentre), drawer, bounds);
}

void ZProgressBar::DescribeUsage(ZXMLItem& item) {
    ZControl::DescribeUsage(item);
    ZDescribeControl(item, "Progress-bar",
                     "Progress bar shows the state of a time-consuming operation. The operation finishes "
                     "when the percentage reaches 100%.");
}
