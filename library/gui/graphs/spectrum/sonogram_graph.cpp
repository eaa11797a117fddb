#include "gui/graphs/spectrum/sonogram_graph.h"

#include "gui/graphs/graph_editor.h"
#include "gui/graphs/spectrum/spectrum_levels.h"
#include "gui/raster/drawer.h"

ZSonogramGraph::ZSonogramGraph(ZSpectralAnalyzer& source, ZSpectrumPostProcessor& sharedPostProcessor)
    : analyzer(source), postProcessor(sharedPostProcessor) {
    analyzer.AddListener(*this);
}

ZSonogramGraph::~ZSonogramGraph() {
    analyzer.RemoveListener(*this);
}

void ZSonogramGraph::OnBlock(ZSpectralAnalyzer&) {
    if (heardCount - takenCount == MaxPendingRows) return;
    analyzer.GetSpectrum(0, ZBlockProcessor::Average, analyzer.settings.deharmonize,
                         pending[heardCount % MaxPendingRows], true);
    ++heardCount;
}

void ZSonogramGraph::Draw(ZGraphEditor& editor, ZDrawer& drawer) {
    const ZRect& area = editor.GetGraphArea();
    if (area.Height() != history.Count()) Restart(area.Height());
    const Look wanted = {postProcessor.GetSettings(), editor.GetView().x, area.Width(), lowestdB, colors};
    if (std::exchange(look, wanted) != wanted) {
        picture.SetSize(area.Width(), area.Height());
        for (int row = 0; row < history.Count(); ++row) RenderRow(row);
    }
    TakeNewRows();

    const int oldest = isFull ? nextRow : 0;
    const int seam = area.bottom + 1 - oldest;
    const auto alpha = ZTruncate<uint8_t>(opacity * 255);
    drawer.BitBlt({area.left, area.top, area.right, seam - 1}, picture, 0, oldest, alpha,
                  ZColorOp::Alphablend);
    drawer.BitBlt({area.left, seam, area.right, area.bottom}, picture, 0, 0, alpha, ZColorOp::Alphablend);
}

void ZSonogramGraph::Restart(int rowCount) {
    history.assign(rowCount, {});
    nextRow = 0;
    isFull = false;
    look = {};
    takenCount = heardCount.load();
}

void ZSonogramGraph::TakeNewRows() {
    for (const unsigned last = heardCount; takenCount != last; ++takenCount) {
        history[nextRow] = pending[takenCount % MaxPendingRows];
        RenderRow(nextRow);
        nextRow = (nextRow + 1) % history.Count();
        isFull |= nextRow == 0;
    }
}

void ZSonogramGraph::RenderRow(int row) {
    ZSpectrum spectrum = history[row];
    postProcessor.Process(spectrum);
    const ZSpectrumLevels levels(spectrum, look.lowestdB);
    const ZGraphMapping columns = {look.view, 0, look.width - 1};
    ZColor* const pixels = picture.Row(row);
    for (int x = 0; x < look.width; ++x)
        pixels[x] = look.colors.GetColor(levels.Read(columns.ToValue(x), columns));
}
