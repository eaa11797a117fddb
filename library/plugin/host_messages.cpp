#include "plugin/host_messages.h"

#include <cmath>
#include <limits>

namespace {

constexpr double Nothing = std::numeric_limits<double>::quiet_NaN();

}  // namespace

ZHostMessages::ZHostMessages(int parameterCount) : bypass(parameterCount), values(parameterCount + 1) {
    ZHostMessages::ForgetAutomation();
}

void ZHostMessages::ForgetAutomation() {
    for (std::atomic<double>& value : values) value = Nothing;
}

void ZHostMessages::SendAutomation(int index, double value) {
    if (index >= 0 && index < bypass) Send(index, value);
}

void ZHostMessages::Send(int slot, double value) {
    values[slot] = value;
    SetWaiting();
}

void ZHostMessages::SetWaiting() {
    isAnyWaiting = true;
    WakeHost();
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
    return index < 0 || index > bypass || std::isnan(values[index]);
}

void ZHostMessages::TellHost() {
    // The host may be calling back, or have two such threads.
    if (isTelling.exchange(true)) return;
    while (isAnyWaiting.exchange(false)) {
        if (latencyChanged.exchange(false)) TellLatency();
        if (const uint64_t size = editorSize.exchange(0))
            TellEditorSize(static_cast<int>(size >> 32), static_cast<int>(size & UINT32_MAX));
        for (int slot = 0; slot <= bypass; ++slot) Tell(slot);
    }
    isTelling = false;
}

void ZHostMessages::Tell(int slot) {
    double value = values[slot];
    if (std::isnan(value)) return;
    if (slot == bypass)
        TellBypass(value != 0);
    else
        TellParameter(slot, value);
    // A newer one has come meanwhile, or not.
    values[slot].compare_exchange_strong(value, Nothing);
}
