#include "plugin/host_messages.h"

#include <cmath>
#include <limits>

namespace {

constexpr double Nothing = std::numeric_limits<double>::quiet_NaN();

// Smaller differences come from rounding in hosts and states.
constexpr double SmallestChange = 1e-6;

// A parameter that has not moved for this long is at rest: blocks of 4096 samples follow each other faster.
constexpr std::chrono::milliseconds TimeToRest{100};

// A host that sends a value back within this time only repeats it. Later, it plays automation.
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

// A value that the host knows is not queued, because the host's own values are ignored while one is queued.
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
    // Queued values belong to the previous settings.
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
        // Ignores a value that the host only repeats. The host is told soon if the parameter has moved.
        if (!IsKnown(slot, value))
            slot.told = Clock::time_point();
        else if (now - slot.told.load() < TimeToRepeat)
            return;
        slot.isLed = false;
        SetParameter(index, value);
        const double taken = GetParameter(index);
        // `taken` is the value as the plug-in has rounded it, unless the parameter was moved meanwhile.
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
        // This movement belongs to no edit, unless an edit of the same parameter by the user is still queued.
        if (IsHeard(slot)) Forget(slot);
        Send(slot, GetParameter(index));
    }
}

void ZHostMessages::TellWaiting() {
    // Does nothing while the host is being told already: it may call back meanwhile, or on another thread.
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
    // Read before the values: one that arrives meanwhile may belong to the next edit.
    const int presentEdit = edit;
    for (int slot = 0; slot <= bypass; ++slot) TellIfNew(slot);
    TellEnds(presentEdit);
    // Last: hosts compare all parameters now. An unreported edit would look like the plug-in's own change.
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
    // Keeps a newer value that has arrived meanwhile.
    slot.waiting.compare_exchange_strong(value, Nothing);
}

void ZHostMessages::Tell(int index, double value) {
    Slot& slot = slots[index];
    // Set before the host is told: a return to the previous value meanwhile must count as new.
    slot.known = value;
    slot.told = Clock::now();
    if (const int newEdit = slot.edit; slot.toldEdit == NoEdit && newEdit != NoEdit) {
        slot.toldEdit = newEdit;
        TellBegin(index);
    }
    if (slot.isSwitching.exchange(false)) TellParameter(index, 1 - value);
    TellParameter(index, value);
    // Another thread of the host has set the parameter meanwhile, but was ignored: tells the host again.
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
