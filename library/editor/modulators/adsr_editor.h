#pragma once

#include "dsp/curves/adsr.h"
#include "gui/controls/widgets/panel.h"
#include "gui/graphs/envelopes/envelope_graph.h"
#include "values/value_ref.h"

class ZLayoutSwitch;
class ZSelector;
class ZValue;

// Ten sliders for the stages of an ADSR, and a picture of the result. The pencil in the caption replaces them
// with an attack and a release that are drawn. Every edit rebuilds the envelope under its lock, and then
// notifyEvent tells of it. Refresh shows what the host or a state has changed.
//
//     auto& stages = page.Add<ZADSREditor>("ADSR", &voice.adsr, ZADSREditor::Options{.compact = true});
//     stages.SetCaption("Envelope");
class ZADSREditor : public ZPanel {
public:
    struct Options {
        bool graphOnRight = false;         // rather than below the sliders
        bool compact = false;              // one slider in each row
        int labelWidth = 0;                // the minimum; longer labels get more
        ZControl* buttonHolder = nullptr;  // takes the pencil into its caption, and outlives the editor
    };

    // An ADSR that is given by its address is edited in place.
    ZADSREditor(ZControl* parentControl, const ZString& controlId, const ZValueRef<ZADSR>& edited,
                Options options);
    ZADSREditor(ZControl* parentControl, const ZString& controlId, const ZValueRef<ZADSR>& edited = {})
        : ZADSREditor(parentControl, controlId, edited, {}) {}

    ZADSR& GetADSR() const { return adsr; }
    void Refresh() override;

private:
    enum Part { Preview, Attack, Release };

    void AddPencil();
    void AddStages(const Options& options);
    void AddDrawing();
    ZStatic& AddSlider(ZControl& rows, const char* sliderId, const char* label,
                       std::unique_ptr<ZValue> value);
    ZGraphEditor& AddGraphEditor(ZControl& panel);

    void ShowGraph(Part part);
    void OnStageChange();
    void OnModeChange();

    const std::unique_ptr<ZADSR> own;
    ZADSR& adsr;
    ZEnvelopeGraph graph;  // both panels show it

    const int labelWidth;
    ZControl& buttonHolder;
    ZCaptionButton* pencil = nullptr;
    ZLayoutSwitch& panels;
    ZControl& stagesPanel;
    ZControl& drawingPanel;
    ZSelector* selector = nullptr;
    ZControlList sliders;
};
