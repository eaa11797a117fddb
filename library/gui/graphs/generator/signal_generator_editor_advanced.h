#pragma once

#include <functional>

#include "dsp/curves/signal_generator.h"
#include "gui/graphs/graph_dialog.h"

class ZEnvelopeEditorControl;

// The window for the transforms of a signal generator. It writes them under the generator's lock; the handler
// of its notifyEvent must update the table.
class ZSignalGeneratorEditorAdvanced : public ZGraphDialog {
public:
    // The function runs under the lock after a curve has changed.
    ZSignalGeneratorEditorAdvanced(ZSignalGenerator& edited, const std::function<void()>& whileLocked);

    void Refresh() override;

private:
    using Transforms = ZSignalGeneratorTransforms;
    struct Curve {
        const char* id;
        const char* title;
        const char* help;
        ZEnvelope Transforms::*envelope;
        bool Transforms::*enable;
    };
    static const std::array<Curve, 2> curves;

    void AddShapePanel(ZControl& panel);
    void AddHarmonicsPanel(ZControl& panel);
    ZEnvelopeEditorControl& AddCurve(ZLayout& row, const Curve& curve);
    template <typename Value, typename GetField>
    ZControl& AddSlider(ZControl& panel, const ZString& sliderId, double minimum, GetField getField);
    template <typename GetField>
    void WriteBack(GetField getField);
    void UpdateTransformGraphs();
    void RestoreData() override;

    ZSignalGenerator& generator;
    Transforms shown;  // what sliders and switches are bound to
    ZControlList sliders;
    std::array<ZEnvelopeEditorControl*, 2> graphs{};
    Transforms backup;
    int loadCount;
};
