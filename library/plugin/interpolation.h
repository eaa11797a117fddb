#pragma once

#include <atomic>
#include <memory>

#include "plugin/parameter_table.h"

// Spreads what the host changed since the last block over the present one, so that no parameter jumps:
//
//     bool moving = interpolation.Prepare(count);
//     // process a piece
//     if (moving) interpolation.Advance(pieceLength);  // process the next one …
//     if (moving) interpolation.Finish();
//
// Only parameters that take part (IsParameterInterpolated) are touched.
class ZParameterInterpolation {
public:
    void Build(const ZParameterTable& table);

    // Whether a ramp begins.
    bool Prepare(int count);
    void Advance(int count);
    void Finish();
    // The block is too short to ramp, or the settings are new: the effect hears the values as they are.
    void Synchronize();

    // Somebody sets this parameter at once. Callable from any thread.
    void OnWritten(int index);

private:
    struct Ramp {
        ZParameterTable::Place place;
        double last = 0;  // where the previous block ended
        double target = 0;
        double current = 0;
        double step = 0;
        bool moving = false;
        std::atomic<bool> written = false;

        double Get() const { return place.adapter->GetParameter(place.index); }
        void SetStep(double value) const {
            place.adapter->SetParameter(place.index, value, ZAutomationAdapter::ValueOnly);
        }
        // Without a value for the steps they would overwrite what somebody wrote.
        bool IsReplaced() const { return written && !place.adapter->HasInterpolatedValue(); }
    };
    Ramp* begin() { return ramps.get(); }
    Ramp* end() { return ramps.get() + count; }

    std::unique_ptr<Ramp[]> ramps;
    int count = 0;
    ZList<int> rampOfParameter;  // -1 where there is none
};
