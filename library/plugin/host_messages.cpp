#include "plugin/host_messages.h"

#include <cmath>
#include <limits>

static constexpr double Nothing = std::numeric_limits<double>::quiet_NaN();

ZHostMessages::ZHostMessages(int parameterCount) : bypass(parameterCount), values(parameterCount + 1) {
    for (std::atomic<double>& value : values) value = Nothing;
}

void ZHostMessages::SendAutomation(int index, double value) {
    if (index >= 0 && index < bypass) Send(index, value);
}

void ZHostMessages::Send(int slot, double value) {
    values[slot] = value;
    isAnyWaiting = true;
}

void ZHostMessages::PrepareProcessing() {
    latencyChanged = true;
    isAnyWaiting = true;
}

bool ZHostMessages::IsHostHeard(int index) const {
    return index < 0 || index > bypass || std::isnan(values[index]);
}

void ZHostMessages::TellHost() {
    // The host may be calling back, or have two such threads.
    if (isTelling.exchange(true)) return;
    while (isAnyWaiting.exchange(false)) {
        if (latencyChanged.exchange(false)) TellLatency();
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
