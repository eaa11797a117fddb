#pragma once

#include "gui/graphs/graph_editor.h"

class ZEnvelope;
class ZEnvelopeGraph;
class ZVerticalLineGraph;

// Shows the output level of an effect over its input level. Both axes run from silence to full scale and are
// labelled in decibels.
class ZTransferPlot : public ZGraphEditor {
public:
    // The unit of the coordinates of its graphs.
    enum class Scale { Amplitude, RootOfAmplitude };

    ZTransferPlot(ZControl* parentControl, const ZString& controlId, Scale scale);

    // A curve for the user to draw, whose hints name both levels of a point.
    ZEnvelopeGraph& CreateDrawing(ZEnvelope& envelope, ZSynchronizer* lock);
    // Vertical lines for the present input levels.
    ZVerticalLineGraph& CreateLevelLines();

    Size ComputeContentSize() override;
};
