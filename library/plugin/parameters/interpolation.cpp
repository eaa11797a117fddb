#include "plugin/parameters/interpolation.h"

#include <cmath>

namespace {

// Smaller ways cannot be heard and are made at once.
constexpr double SmallestWay = 1e-5;

}  // namespace

void ZParameterInterpolation::Build(const ZParameterTable& table) {
    rampOfParameter.assign(table.GetCount(), -1);
    count = 0;
    for (int index = 0; index < table.GetCount(); ++index) {
        const auto [adapter, local] = table.Find(index);
        if (adapter->IsParameterInterpolated(local)) rampOfParameter[index] = count++;
    }
    ramps = std::make_unique<Ramp[]>(count);
    for (int index = 0; index < table.GetCount(); ++index)
        if (rampOfParameter[index] >= 0) ramps[rampOfParameter[index]].place = table.Find(index);
    Synchronize();
}

void ZParameterInterpolation::OnWritten(int index) {
    if (rampOfParameter[index] >= 0) ramps[rampOfParameter[index]].written = true;
}

void ZParameterInterpolation::Synchronize() {
    for (Ramp& ramp : *this) ramp.last = ramp.Get();
}

bool ZParameterInterpolation::Prepare(int samples) {
    bool anyMoves = false;
    for (Ramp& ramp : *this) {
        ramp.written = false;
        ramp.target = ramp.Get();
        ramp.moving = std::abs(ramp.target - ramp.last) > SmallestWay;
        anyMoves |= ramp.moving;
    }
    for (Ramp& ramp : *this) {
        if (!ramp.moving) {
            ramp.last = ramp.target;
            continue;
        }
        ramp.step = (ramp.target - ramp.last) / samples;
        ramp.current = ramp.last;
        ramp.SetInterpolating(true);
        ramp.SetStep(ramp.current);
    }
    return anyMoves;
}

void ZParameterInterpolation::Advance(int samples) {
    for (Ramp& ramp : *this) {
        if (!ramp.moving) continue;
        if (ramp.TakeReplaced()) {
            ramp.End();
            continue;
        }
        ramp.current += samples * ramp.step;
        ramp.SetStep(ramp.current);
    }
}

void ZParameterInterpolation::AcceptWritten() {
    for (Ramp& ramp : *this)
        if (ramp.written.exchange(false)) ramp.End();
}

void ZParameterInterpolation::Finish() {
    for (Ramp& ramp : *this) {
        if (!ramp.moving) continue;
        ramp.last = ramp.target;
        if (!ramp.TakeReplaced()) ramp.SetStep(ramp.target);
        ramp.SetInterpolating(false);
    }
}
