#include "plugin/parameters/interpolation.h"

#include <cmath>

namespace {

// Smaller changes cannot be heard and need no ramp.
constexpr double SmallestWay = 1e-5;

}  // namespace

void ZParameterInterpolation::Build(const ZParameterTable& table) {
    using Marks = std::vector<std::atomic<bool>>;
    if (std::ssize(visibleMarks) != table.GetCount()) visibleMarks = Marks(table.GetCount());
    temporaryMarks = Marks(table.GetTotalCount() - table.GetCount());
    ramps.clear();
    looks = std::vector<Look>(table.GetTotalCount());
    for (int index = 0; index < table.GetTotalCount(); ++index) {
        const ZParameterTable::Place place = table.Find(index);
        if (!place.adapter->IsParameterInterpolated(place.index)) continue;
        Look& look = looks[ramps.size()];
        look.place = place.adapter->GetInterpolatedPlace(place.index);
        ramps.push_back({.place = place, .written = &GetWrittenMark(index), .look = &look});
    }
    looks.resize(ramps.size());
    Synchronize();
}

std::atomic<bool>& ZParameterInterpolation::GetWrittenMark(int index) {
    return index < std::ssize(visibleMarks) ? visibleMarks[index]
                                            : temporaryMarks[index - visibleMarks.size()];
}

void ZParameterInterpolation::OnWritten(int index) {
    GetWrittenMark(index).store(true, std::memory_order_release);
}

void ZParameterInterpolation::Synchronize() {
    if (!HasMoved()) return;
    for (Ramp& ramp : ramps) ramp.last = ramp.Get();
}

bool ZParameterInterpolation::Prepare(int samples) {
    if (!HasMoved()) return false;
    bool anyMoves = false;
    for (Ramp& ramp : ramps) {
        *ramp.written = false;
        ramp.target = ramp.Get();
        ramp.moving = std::abs(ramp.target - ramp.last) > SmallestWay;
        anyMoves |= ramp.moving;
    }
    for (Ramp& ramp : ramps) {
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
    for (Ramp& ramp : ramps) {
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
    for (Ramp& ramp : ramps)
        if (ramp.written->exchange(false)) ramp.End();
}

void ZParameterInterpolation::Finish() {
    for (Ramp& ramp : ramps) {
        if (!ramp.moving) continue;
        ramp.last = ramp.target;
        if (!ramp.TakeReplaced()) ramp.SetStep(ramp.target);
        ramp.SetInterpolating(false);
    }
}
