#include "plugins/dynamics/editor/transfer_plot.h"

#include "core/text/formatter.h"
#include "gui/graphs/curves/vertical_line_graph.h"
#include "gui/graphs/envelopes/envelope_graph.h"
#include "values/format.h"

ZTransferPlot::ZTransferPlot(ZControl* parentControl, const ZString& controlId, Scale scale)
    : ZGraphEditor(parentControl, controlId) {
    if (scale == Scale::Amplitude) {
        xAxis.renderer = std::make_shared<ZAxisRendererVolumedBLinear>();
        xAxis.formatter = ZFormatVolume;
    } else {
        xAxis.renderer = std::make_shared<ZAxisRendererVolumedB>();
        xAxis.formatter = [](double root) { return ZFormatVolume(root * root); };
    }
    yAxis.renderer = xAxis.renderer;
    yAxis.formatter = xAxis.formatter;
}

ZEnvelopeGraph& ZTransferPlot::CreateDrawing(ZEnvelope& envelope, ZSynchronizer* lock) {
    auto& drawing = CreateGraph<ZEnvelopeGraph>(&envelope, lock);
    drawing.pointText = [this](PointF point) {
        return ZFormat(ZTranslate("In : {0}\nOut : {1}"), FormatX(point.x), FormatY(point.y));
    };
    return drawing;
}

ZVerticalLineGraph& ZTransferPlot::CreateLevelLines() {
    auto& lines = CreateGraph<ZVerticalLineGraph>();
    lines.overlay = true;
    return lines;
}

// Enough to work in: the graphs get at least 160 pixels from bottom to top.
ZControl::Size ZTransferPlot::ComputeContentSize() {
    const Size least = ZGraphEditor::ComputeContentSize();
    return {least.x, least.y + ScaleY(134)};
}
