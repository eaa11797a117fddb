#include "plugin/host_messages.h"

#include <cmath>
#include <limits>

namespace {

constexpr double Nothing = std::numeric_limits<double>::quiet_NaN();

}  // namespace

ZHostMessages::ZHostMessages(int parameterCount) : bypass(parameterCount), slots(parameterCount + 1) {
    for (Slot& slot : slots) slot.waiting = slot.known = Nothing;
}

void ZHostMessages::LearnParameters() {
    for (int index = 0; index < bypass; ++index) LearnParameter(index);
}

void ZHostMessages::ForgetAutomation() {
    for (Slot& slot : slots) Forget(slot);
    settingsReplaced = stateChanged = false;
}

void ZHostMessages::Forget(Slot& slot) {
    slot.waiting = Nothing;
    slot.isSwitching = false;
    slot.edit = NoEdit;
}

void ZHostMessages::SendAutomation(int index, double value) {
    if (index < 0 || index >= bypass) return;
    slots[index].edit = edit.load();
    isEditing = true;
    Send(index, value);
}

void ZHostMessages::ShowSwitching(int index) {
    if (index >= 0 && index < bypass) slots[index].isSwitching = true;
}

void ZHostMessages::SendBypassAutomation(bool bypassed) {
    Send(bypass, bypassed);
}

void ZHostMessages::Send(int slot, double value) {
    slots[slot].waiting = value;
    SetWaiting();
}

void ZHostMessages::SetWaiting() {
    isAnyWaiting = true;
    WakeHost();
}

void ZHostMessages::EndEdits() {
    if (!isEditing.exchange(false)) return;
    ++edit;
    SetWaiting();
}

void ZHostMessages::StateChanged() {
    stateChanged = true;
    SetWaiting();
}

void ZHostMessages::SettingsReplaced() {
    // What has not been told was of the settings before.
    for (int index = 0; index < bypass; ++index) Forget(slots[index]);
    settingsReplaced = true;
    StateChanged();
}

void ZHostMessages::ChangeEditorSize(int width, int height) {
    editorSize = static_cast<uint64_t>(width) << 32 | static_cast<uint32_t>(height);
    SetWaiting();
}

void ZHostMessages::PrepareProcessing() {
    latencyChanged = true;
    SetWaiting();
}

bool ZHostMessages::IsHostHeard(int index) const {
    return index < 0 || index > bypass || std::isnan(slots[index].waiting);
}

void ZHostMessages::TellHost() {
    // The host may be calling back, or have two such threads.
    if (isTelling.exchange(true)) return;
    while (isAnyWaiting.exchange(false)) TellAll();
    isTelling = false;
}

void ZHostMessages::TellAll() {
    PrepareHost();
    if (latencyChanged.exchange(false)) TellLatency();
    if (const uint64_t size = editorSize.exchange(0))
        TellEditorSize(static_cast<int>(size >> 32), static_cast<int>(size & UINT32_MAX));
    if (settingsReplaced.exchange(false)) TellSettingsChange();
    // Asked first: a value that comes meanwhile may belong to the next edit.
    const int presentEdit = edit;
    for (int slot = 0; slot <= bypass; ++slot) TellIfNew(slot);
    TellEnds(presentEdit);
    // After the parameters: hosts now compare all of them, and would take a user's edit for a change of ours.
    if (stateChanged.exchange(false)) TellStateChange();
}

void ZHostMessages::TellIfNew(int index) {
    Slot& slot = slots[index];
    double value = slot.waiting;
    if (std::isnan(value)) return;
    if (index == bypass)
        TellBypass(value != 0);
    else if (value != slot.known)
        Tell(index, value);
    // A newer one has come meanwhile, or not.
    slot.waiting.compare_exchange_strong(value, Nothing);
}

void ZHostMessages::Tell(int index, double value) {
    Slot& slot = slots[index];
    if (const int newEdit = slot.edit; slot.toldEdit == NoEdit && newEdit != NoEdit) {
        slot.toldEdit = newEdit;
        TellBegin(index);
    }
    if (slot.isSwitching.exchange(false)) TellParameter(index, 1 - value);
    TellParameter(index, value);
    slot.known = value;
}

void ZHostMessages::TellEnds(int presentEdit) {
    for (int index = 0; index < bypass; ++index) {
        Slot& slot = slots[index];
        if (slot.toldEdit == NoEdit || slot.toldEdit == presentEdit) continue;
        slot.toldEdit = NoEdit;
        TellEnd(index);
    }
}

void ZHostMessages::TellSettingsChange() {
    for (int index = 0; index < bypass; ++index)
        if (const double value = GetParameter(index); value != slots[index].known)
            slots[index].waiting = value;
}
