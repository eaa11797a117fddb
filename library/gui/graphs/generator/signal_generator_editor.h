#pragma once

#include <functional>

#include "dsp/curves/signal_generator.h"
#include "gui/controls/control.h"
#include "values/value_ref.h"

class ZValue;

// Shows one period of a signal generator's wave below the sliders and buttons that shape it. Every edit goes
// into the generator under its lock and gives it a new table; then notifyEvent is posted. Refresh shows what
// the host or a state has changed.
//
//     auto& shape = panel.Add<ZSignalGeneratorEditor>("signaleditor", &effect.shape);
//     shape.notifyEvent.AddHandler(this, &Editor::OnShapeChanged);
class ZSignalGeneratorEditor : public ZControl {
public:
    // A generator given by its address is edited in place. The compact form has two rows instead of four.
    ZSignalGeneratorEditor(ZControl* parentControl, const ZString& controlId,
                           const ZValueRef<ZSignalGenerator>& edited = {}, bool compact = false);

    ZSignalGenerator& GetGenerator() const { return generator; }

    void LoadFromXml(const ZXMLItem& item) override;
    Size ComputeContentSize() override { return {1, ScaleY(92)}; }
    uint8_t GetAdaptDirections() override { return BothDirections; }
    void Draw(ZDrawer& drawer) override;
    void Refresh() override;
    void DescribeUsage(ZXMLItem& item) override;
    bool HasOwnUsageHelp() const override { return true; }
    bool SaveState(ZXMLItem& item) override;
    void LoadState(const ZXMLItem& item) override;

    // Runs under the lock whenever a drawn curve has changed. If the audio thread copies the generator, call
    // MakeRoomFor on that copy here, so that copying allocates no memory.
    std::function<void()> whileLocked;

private:
    ZControl& AddSlider(ZControl& rows, const ZString& sliderId, const ZString& label,
                        std::unique_ptr<ZValue> value);
    std::function<void()> GetRoomMaker();
    void UpdateTable();
    void OnEdited();
    void ShowTypeMenu();
    void EditCustomShape();
    void EditStepSequence();
    void ShowAdvanced();
    void RunDialog(ZControl& editor);

    std::shared_ptr<ZSignalGenerator> own;
    ZSignalGenerator& generator;
    std::unique_ptr<ZSignalGenerator> workshop;  // computes new tables without holding the lock
    ZControlList sliders;
    ZControlPointer<> dialog;
};
