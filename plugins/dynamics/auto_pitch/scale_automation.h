#pragma once

#include "dsp/pitch/note_corrector.h"
#include "plugin/parameters/automation_adapter.h"
#include "plugin/parameters/parameter_info.h"

class ZStoreContext;

// The scale that a note corrector keeps to, as twelve switches that a host can automate, from C on. An editor
// toggles notes in the corrector's mask, or takes a ready scale, and then tells the host.
class ZScaleAutomation : public ZAutomationAdapter {
public:
    explicit ZScaleAutomation(ZNoteCorrector& corrector);

    // Tells the host about every note that has changed.
    void SendChanges();
    // Allows only the notes of the chosen scale type on this root note, 0 = C.
    void SetRootNote(int note);
    void AllowAllNotes();
    void Store(const ZStoreContext& context);

    void SetParameter(int index, double value, int flags) override;
    double GetParameter(int index) const override { return mask[index]; }
    ZString GetParameterName(int index) const override { return ZNoteNames[index]; }
    ZString GetParameterValueName(int index) const override;
    ZString GetParameterValueNameFrom01(int index, double value) const override;
    std::optional<double> ParseParameterValueName(int index, const ZString& text) const override;
    ZPluginParameterInfo::Type GetParameterType(int) const override {
        return ZPluginParameterInfo::Type::Switch;
    }

    static const std::array<const char*, 4> TypeNames;
    ZRelaxed<int> type = 0;
    ZRelaxed<int> rootNote = 0;

private:
    std::array<ZRelaxed<bool>, 12>& mask;
    std::array<ZRelaxed<bool>, 12> known;  // the mask as the host knows it
};
