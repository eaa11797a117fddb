#pragma once

#include <atomic>

#include "gui/graphs/graph.h"
#include "gui/graphs/spectrum/post_processor.h"
#include "gui/raster/bitmap.h"

// The history of the spectrum, a row of pixels for each analysis, with levels as colours. It fills the plot
// from the top, and then scrolls upwards. It listens to the analyzer for as long as it lives.
class ZSonogramGraph : public ZGraph, private ZSpectralAnalyzer::Listener {
public:
    ZSonogramGraph(ZSpectralAnalyzer& source, ZSpectrumPostProcessor& sharedPostProcessor);
    ~ZSonogramGraph() override;

    bool HasNewRows() const { return heardCount != takenCount; }
    void Draw(ZGraphEditor& editor, ZDrawer& drawer) override;

    ZValueToColor<5> colors;
    int lowestdB = -60;

private:
    // All rows are rendered again when any of this changes.
    struct Look {
        ZSpectrumPostProcessor::Settings postProcessing;
        ZGraphRange view;
        int width = 0;
        int lowestdB = 0;
        ZValueToColor<5> colors;
        bool operator==(const Look&) const = default;
    };

    void OnBlock(ZSpectralAnalyzer&) override;
    void Restart(int rowCount);
    void RenderRow(int row);
    void TakeNewRows();

    ZSpectralAnalyzer& analyzer;
    ZSpectrumPostProcessor& postProcessor;

    // A ring buffer for the rows that the audio thread hands over. Rows that do not fit are dropped.
    static constexpr unsigned MaxPendingRows = 256;
    ZList<ZSpectrum> pending = ZList<ZSpectrum>(MaxPendingRows);
    std::atomic<unsigned> heardCount = 0;
    std::atomic<unsigned> takenCount = 0;

    // Two ring buffers with as many rows as the plot.
    ZList<ZSpectrum> history;
    ZBitmap picture;
    int nextRow = 0;
    bool isFull = false;
    Look look;
};
