#include "gui/controls/widgets/control_content.h"

#include "gui/controls/content/content_drawing.h"
#include "gui/controls/renderer.h"
#include "gui/raster/color_model.h"

void ZControlContent::SetContent(const ZContent& newContent) {
    ReplaceContent(newContent);
    Invalidate();
}

void ZControlContent::ReplaceContent(const ZContent& newContent) {
    content = newContent;
    OnContentChanged(content);
}

void ZControlContent::LoadFromXml(const ZXMLItem& item) {
    ZControl::LoadFromXml(item);
    ZLoadContent(content, item);
}

ZControl::Size ZControlContent::ComputeContentSize() {
    const ZControlDrawerGuard drawer(*this);
    const ZContent face = GetShownContent();
    return plastic ? ZComputeMinimalContentSize(face, *drawer) : ZComputeContentSize(face, *drawer);
}

int ZControlContent::ComputePlasticSize(bool widthFromHeight, int size) {
    const ZControlDrawerGuard drawer(*this);
    const ZContent face = GetShownContent();
    return widthFromHeight ? ZComputeContentWidth(face, *drawer, size)
                           : ZComputeContentHeight(face, *drawer, size);
}

void ZControlContent::DrawBackground(ZDrawer& drawer) {
    if (!selectedDrawing) return ZControl::DrawBackground(drawer);
    Tint(drawer, ZComplement(drawer.GetStateColor(ZStdColor::Shape)));
}

void ZControlContent::Draw(ZDrawer& drawer) {
    ZDrawContent(GetShownContent(), drawer, GetClientRect());
}

void ZControlContent::Tint(ZDrawer& drawer, ZColor color) const {
    drawer.FillRectangle({0, 0, GetWidth() - 1, GetHeight() - 1}, ZFade(color, drawer.GetOpacity()),
                         ZColorOp::Alphablend);
}
