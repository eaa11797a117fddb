#include "gui/graphs/curves/line_graph.h"

#include "gui/graphs/graph_editor.h"
#include "gui/raster/color_model.h"
#include "gui/raster/drawer.h"

void ZLineGraphVertical::Draw(ZGraphEditor& editor, ZDrawer& drawer) {
    if (!value) return;
    const ZRect& area = editor.GetGraphArea();
    const ZDrawerClipGuard clip(drawer, editor.GetFrameRect());
    const ZColor lineColor = ZFade(GetColor(drawer), 120);
    const int column = GetTransform(editor).x.ToRounded(ranges.x.Clamp(value->Get()));
    drawer.DrawVerticalLine(column, area.top, area.bottom, lineColor, ZColorOp::Alphablend);
    if (wide)
        for (const int beside : {column - 1, column + 1})
            drawer.DrawVerticalLine(beside, area.top, area.bottom, ZFade(lineColor, 128),
                                    ZColorOp::Alphablend);
    if (dragging) editor.SetHint(editor.FormatX(value->Get()));
}

bool ZLineGraphVertical::HitTest(const ZGraphEditor& editor, int pixel) const {
    return value && std::abs(GetTransform(editor).x.ToTruncated(ranges.x.Clamp(value->Get())) - pixel) < 4;
}

bool ZLineGraphVertical::OnEvent(ZGraphEditor& editor, const ZSystemEvent& event) {
    if (event.type == ZSystemEvent::LeftDown && HitTest(editor, event.x)) {
        dragging = true;
    } else if (event.type == ZSystemEvent::LeftUp && dragging) {
        dragging = false;
    } else if (event.type == ZSystemEvent::MouseMove && dragging && value) {
        value->Set(ranges.x.Clamp(GetTransform(editor).x.ToValue(event.x)));
        Post(changeEvent);
    } else {
        return false;
    }
    Invalidate();
    return true;
}

std::optional<ZStdCursor> ZLineGraphVertical::GetCursor(ZGraphEditor& editor, Point mouse, uint8_t) {
    if (dragging || HitTest(editor, mouse.x)) return ZStdCursor::ArrowLR;
    return {};
}

ZLineGraphVerticalLogFrequency::ZLineGraphVerticalLogFrequency() {
    ranges.x = ZAxisRendererFrequencyLog::Audible;
}
