#include "gui/graphs/graph.h"

#include "gui/graphs/graph_editor.h"
#include "gui/raster/drawer.h"

ZColor ZGraphColor::Get(ZDrawer& drawer) const {
    return own.alpha ? own : drawer.GetStateColor(standard);
}

ZGraph::~ZGraph() {
    for (ZGraphEditor* editor : editors) editor->RemoveGraph(*this);
}

ZColor ZGraph::GetColor(ZDrawer& drawer) const {
    ZColor result = color.Get(drawer);
    result.alpha = std::max<uint8_t>(ZTruncate<uint8_t>(result.alpha * opacity), 1);
    return result;
}

ZGraphTransform ZGraph::GetTransform(const ZGraphEditor& editor) const {
    return editor.GetTransform(GetRanges());
}

void ZGraph::Invalidate() {
    for (ZGraphEditor* editor : editors) editor->InvalidateGraph(*this);
}
