#include "gui/graphs/envelopes/envelope_graph.h"
#include "plugins/dynamics/editor/transfer_plot.h"
#include "products.h"
#include "tests/plugins/dynamics/editor/plot_fixture.h"

using WaveShaperEditor = WindowTest;

TEST_F(WaveShaperEditor, WhatIsDrawnIsHeardAndKept) {
    OpenedEditor editor(ZWaveShaperProduct);
    auto& plot = editor.Get<ZGraphEditor>("shapeeditor");
    editor.SetParameter("Dry/wet", 1);
    Inject(InGraph(plot, 0.5, 0.8), "click 1 click 1");
    EXPECT_NEAR(PlayLevel(editor, 0.25), 0.64, 0.01);

    const std::string state = editor.SaveState();
    OpenedEditor other(ZWaveShaperProduct);
    other.LoadState(state);
    EXPECT_NEAR(SeeCurve(other.Get<ZGraphEditor>(), 0.4), 0.64, 0.015);
    EXPECT_NEAR(PlayLevel(other, -0.25), -0.64, 0.01);
}

using TransferPlot = ControlTest;

TEST_F(TransferPlot, TheHintOfAPointNamesBothLevels) {
    ZEnvelope shape;
    ZWindow window(nullptr, "plot", "Plot");
    auto& plot = window.Add<ZTransferPlot>("plot", ZTransferPlot::Scale::RootOfAmplitude);
    EXPECT_EQ(plot.CreateDrawing(shape, nullptr).pointText({0.5, 0.25}), "In : -12.0 dB\nOut : -24.1 dB");
}
