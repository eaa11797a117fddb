#pragma once

#include "gui/graphs/graph_editor.h"

class ZEnvelope;
class ZEnvelopeGraph;
class ZVerticalLineGraph;

// Shows how loud a sound leaves an effect over how loud it enters. Both axes run from silence to full scale
// and are labelled in decibels.
class ZTransferPlot : public ZGraphEditor {
public:
    // What the coordinates of its graphs are.
    enum class Scale { Amplitude, RootOfAmplitude };

    ZTransferPlot(ZControl* parentControl, const ZString& controlId, Scale scale);

    // A curve for the user to draw, whose hints name both levels of a point.
    ZEnvelopeGraph& CreateDrawing(ZEnvelope& envelope, ZSynchronizer* lock);
    // Lines for the levels that enter now.
    ZVerticalLineGraph& CreateLevelLines();

    Size ComputeContentSize() override;
};
