#include "plugins/dynamics/auto_pitch/scale_automation.h"

#include "values/format.h"
#include "values/store_context.h"

const std::array<const char*, 4> ZScaleAutomation::TypeNames = {"Chromatic", "Major", "Minor", "Pentatonic"};

namespace {

// A digit for each semitone from the root note on: 1 where the scale has a note.
constexpr const char* Scales[] = {"111111111111", "101011010101", "101101011010", "101010010100"};

}  // namespace

ZScaleAutomation::ZScaleAutomation(ZNoteCorrector& corrector) : mask(corrector.mask), known(corrector.mask) {
    count = static_cast<int>(mask.size());
}

void ZScaleAutomation::SendChanges() {
    for (int i = 0; i < count; ++i) {
        const bool isAllowed = mask[i];
        if (known[i] == isAllowed) continue;
        known[i] = isAllowed;
        // Some hosts only record a switch that they see moving.
        if (plugin) plugin->SendSwitch(firstIndex + i, isAllowed);
    }
}

void ZScaleAutomation::SetRootNote(int note) {
    rootNote = note;
    for (int i = 0; i < count; ++i) mask[i] = Scales[type][(i - note + count) % count] == '1';
    SendChanges();
}

void ZScaleAutomation::AllowAllNotes() {
    for (auto& isAllowed : mask) isAllowed = true;
    SendChanges();
}

void ZScaleAutomation::Store(const ZStoreContext& context) {
    ZString scale;
    for (const bool isAllowed : mask) scale += isAllowed ? "1" : "0";
    context.Value("Scale", scale);
    context.Within(0, std::size(Scales) - 1).AlwaysValue("ScaleType", type, 0);
    context.Within(0, count - 1).AlwaysValue("ScaleNote", rootNote, 0);
    if (context.IsSaving()) return;

    if (scale.Length() == count)
        for (int i = 0; i < count; ++i) mask[i] = scale[i] == '1';
    known = mask;
}

void ZScaleAutomation::SetParameter(int index, double value, int flags) {
    mask[index] = value > 0.5;
    known[index] = mask[index];
    if (!(flags & ValueOnly) && plugin) plugin->NeedUpdateEditor(*this);
}

ZString ZScaleAutomation::GetParameterValueName(int index) const {
    return ZFormatSwitch(mask[index]);
}

ZString ZScaleAutomation::GetParameterValueNameFrom01(int, double value) const {
    return ZFormatSwitch(value > 0.5);
}

std::optional<double> ZScaleAutomation::ParseParameterValueName(int, const ZString& text) const {
    return ZReadSwitch(text);
}
