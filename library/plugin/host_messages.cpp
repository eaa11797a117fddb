#include "plugin/host_messages.h"

#include <cmath>
#include <limits>

namespace {

constexpr double Nothing = std::numeric_limits<double>::quiet_NaN();

// Hosts and states round.
constexpr double SmallestChange = 1e-6;

// What has not moved for so long rests: long blocks follow each other faster.
constexpr std::chrono::milliseconds TimeToRest{100};

// So long a host may take to repeat in a block what it was told. Later, it plays automation.
constexpr std::chrono::milliseconds TimeToRepeat{300};

}  // namespace

ZHostMessages::ZHostMessages(int parameterCount) : bypass(parameterCount), slots(parameterCount + 1) {
    for (Slot& slot : slots) slot.waiting = slot.known = Nothing;
}

void ZHostMessages::LearnParameters() {
    for (int index = 0; index < bypass; ++index) slots[index].known = GetParameter(index);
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
    Send(slots[index], value);
}

void ZHostMessages::ParameterLed(int index) {
    if (index < 0 || index >= bypass) return;
    lastLed = Clock::now();
    slots[index].isLed = true;
    isAnyLed = true;
}

void ZHostMessages::ShowSwitching(int index) {
    if (index >= 0 && index < bypass) slots[index].isSwitching = true;
}

void ZHostMessages::SendBypassAutomation(bool bypassed) {
    Send(slots[bypass], bypassed);
}

// What is no news must not wait, for it would keep the host's own values out.
void ZHostMessages::Send(Slot& slot, double value) {
    slot.waiting = IsKnown(slot, value) ? Nothing : value;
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

void ZHostMessages::TakeParameter(int index, double value, Clock::time_point now) {
    if (index < 0 || index >= bypass) return;
    Slot& slot = slots[index];
    if (IsHeard(slot)) {
        // What it repeats is no news. If something has moved the parameter since, it hears of that next.
        if (!IsKnown(slot, value))
            slot.told = Clock::time_point();
        else if (now - slot.told.load() < TimeToRepeat)
            return;
        slot.isLed = false;
        SetParameter(index, value);
        const double taken = GetParameter(index);
        // Unless it has been led elsewhere meanwhile.
        slot.known = slot.isLed ? value : taken;
    } else if (teller.load() != std::this_thread::get_id()) {
        slot.known = value;
    }
}

bool ZHostMessages::IsHeard(const Slot& slot) {
    return std::isnan(slot.waiting);
}

bool ZHostMessages::IsKnown(const Slot& slot, double value) {
    return std::abs(value - slot.known) <= SmallestChange;
}

void ZHostMessages::TellHost(Clock::time_point now) {
    if (!isEditing && now - lastLed.load() > TimeToRest) SendLed();
    TellWaiting();
}

void ZHostMessages::TellHostEverything() {
    SendLed();
    TellWaiting();
}

void ZHostMessages::SendLed() {
    if (!isAnyLed.exchange(false)) return;
    for (int index = 0; index < bypass; ++index) {
        Slot& slot = slots[index];
        if (!slot.isLed.exchange(false)) continue;
        // Unless a hand has moved it too, this is no edit.
        if (IsHeard(slot)) Forget(slot);
        Send(slot, GetParameter(index));
    }
}

void ZHostMessages::TellWaiting() {
    // The host may be calling back, or have two such threads.
    std::thread::id nobody;
    if (!teller.compare_exchange_strong(nobody, std::this_thread::get_id())) return;
    while (isAnyWaiting.exchange(false)) TellAll();
    if (!hasOpenEdit) OnAllTold();
    teller = std::thread::id();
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
    else if (!IsKnown(slot, value))
        Tell(index, value);
    // A newer one has come meanwhile, or not.
    slot.waiting.compare_exchange_strong(value, Nothing);
}

void ZHostMessages::Tell(int index, double value) {
    Slot& slot = slots[index];
    // First: a hand that goes back to where it came from while the host is told brings news.
    slot.known = value;
    slot.told = Clock::now();
    if (const int newEdit = slot.edit; slot.toldEdit == NoEdit && newEdit != NoEdit) {
        slot.toldEdit = newEdit;
        TellBegin(index);
    }
    if (slot.isSwitching.exchange(false)) TellParameter(index, 1 - value);
    TellParameter(index, value);
    // Another thread of the host has set it meanwhile, in vain.
    if (!IsKnown(slot, value)) ParameterLed(index);
}

void ZHostMessages::TellEnds(int presentEdit) {
    hasOpenEdit = false;
    for (int index = 0; index < bypass; ++index) {
        Slot& slot = slots[index];
        if (slot.toldEdit == presentEdit) hasOpenEdit = true;
        if (slot.toldEdit == NoEdit || slot.toldEdit == presentEdit) continue;
        slot.toldEdit = NoEdit;
        TellEnd(index);
    }
}

void ZHostMessages::TellSettingsChange() {
    for (int index = 0; index < bypass; ++index)
        if (const double value = GetParameter(index); !IsKnown(slots[index], value))
            slots[index].waiting = value;
}
