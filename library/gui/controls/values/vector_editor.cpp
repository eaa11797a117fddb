#include "gui/controls/values/vector_editor.h"

#include "core/text/scanner.h"
#include "gui/controls/markup/attributes.h"
#include "gui/controls/usage.h"
#include "gui/raster/color_model.h"
#include "gui/raster/drawer.h"

namespace {

using Vector = ZVector2DEditor::Vector;

Vector Normalize(Vector vector) {
    const double length = std::hypot(vector.x, vector.y);
    return length == 0 ? vector : Vector{vector.x / length, vector.y / length};
}

}  // namespace

ZVector2DT<double> ParseVector2D(const ZString& text) {
    Vector vector;
    for (const char* pattern : {"{0},{1}", "{0};{1}"}) {
        vector = {};
        if (ZStringScanner(pattern, text).ReadDouble(vector.x).ReadDouble(vector.y).GetCount() == 2) break;
    }
    return vector;
}

ZVector2DEditor::ZVector2DEditor(ZControl* parentControl, const ZString& controlId,
                                 const ZValueRef<Vector>& source)
    : ZControl(parentControl, controlId) {
    reference.own = source.own;
    reference.target = source.target;
    layoutRatioX = layoutRatioY = 0;
    layoutPlacement = ZAlignment::Center;
}

void ZVector2DEditor::SetValue(const ZValueRef<Vector>& source) {
    if (source.assigned && !source.target) {
        if (source.own != GetValue()) Write(source.own);
    } else if (source.target != reference.target) {
        reference.target = source.target;
        Write(GetValue());
    }
}

void ZVector2DEditor::Write(Vector direction) {
    if (!std::isfinite(direction.x) || !std::isfinite(direction.y)) return;
    (reference.target ? *reference.target : reference.own) = Normalize(direction);
    Invalidate();
}

void ZVector2DEditor::SetFromPoint(int windowX, int windowY) {
    const double right = windowX - originX - GetCentre().x;
    const double down = windowY - originY - GetCentre().y;
    Write({right, yUp ? -down : down});
    PostNotify();
}

void ZVector2DEditor::LoadFromXml(const ZXMLItem& item) {
    ZControl::LoadFromXml(item);
    if (const ZString* text = item.FindAttribute("value")) SetValue(ParseVector2D(*text));
}

ZControl::Size ZVector2DEditor::ComputeContentSize() {
    return {ScaleX(64), ScaleY(64)};
}

void ZVector2DEditor::Draw(ZDrawer& drawer) {
    const ZColor color = drawer.GetStateColor(ZStdColor::Shape);
    const ZColor faint = ZFade(color, 120);
    const Point centre = GetCentre();
    const int radius = std::min(bounds.Width(), bounds.Height()) / 2;
    drawer.FillCircle(centre, 3, faint, ZColorOp::Alphablend);
    drawer.Circle(centre, radius, faint, ZColorOp::Alphablend);

    const Vector direction = Normalize(GetValue());
    drawer.MoveTo(centre);
    drawer.LineTo({ZTruncate<int>(centre.x + radius * direction.x),
                   ZTruncate<int>(centre.y + radius * (yUp ? -direction.y : direction.y))},
                  color, ZColorOp::Alphablend);
}

bool ZVector2DEditor::OnEvent(const ZSystemEvent& event) {
    if (event.type != ZSystemEvent::LeftDown && event.type != ZSystemEvent::MouseMove)
        return ZControl::OnEvent(event);
    Invalidate();
    if (pressed & ZModifier::LeftButton) SetFromPoint(event.x, event.y);
    return true;
}

void ZVector2DEditor::DescribeUsage(ZXMLItem& item) {
    ZControl::DescribeUsage(item);
    ZDescribeControl(item, "Vector editor", "Vector editor is a simple control used to specify a 2D vector.");
    ZAddUsageLines(item,
                   {"<control>Click/drag using left mouse button</control> to set the vector direction."});
}

bool ZVector2DEditor::SaveState(ZXMLItem& item) {
    ZControl::SaveState(item);
    item.SetDoubleAttribute("x", GetValue().x);
    item.SetDoubleAttribute("y", GetValue().y);
    return true;
}

void ZVector2DEditor::LoadState(const ZXMLItem& item) {
    ZControl::LoadState(item);
    Vector saved = GetValue();
    ZReadAttribute(item, "x", saved.x);
    ZReadAttribute(item, "y", saved.y);
    SetValue(saved);
}
