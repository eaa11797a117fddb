#pragma once

#include <algorithm>
#include <atomic>
#include <cmath>
#include <vector>

#include "plugin/parameters/parameter_table.h"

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
    // Called under the processing lock, again whenever the temporary parameters have been replaced.
    void Build(const ZParameterTable& table);

    // Whether a ramp begins.
    bool Prepare(int count);
    void Advance(int count);
    void Finish();
    // For a block that is too short to ramp, and after new settings: the effect gets the present values.
    void Synchronize();

    // Reports that a parameter was set directly, so that a ramp does not overwrite it. Callable from any
    // thread; for a temporary parameter, under the processing lock.
    void OnWritten(int index);
    // Switches and modulators have set parameters for the coming piece: the effect gets these without a ramp.
    void AcceptWritten();

private:
    // Most parameters do not move, and asking the adapters of all of them in every block would cost more than
    // many an effect. So their variables are compared directly with what the ramp has read last.
    struct Look {
        bool HasMoved() const { return !place || place->Get() != value; }
        void Renew() {
            if (place) value = place->Get();
        }

        const ZRelaxed<double>* place = nullptr;
        double value = NAN;
    };
    bool HasMoved() const {
        return std::ranges::any_of(looks, [](const Look& look) { return look.HasMoved(); });
    }

    struct Ramp {
        ZParameterTable::Place place;
        double last = 0;  // where the previous block ended
        double target = 0;
        double current = 0;
        double step = 0;
        bool moving = false;
        std::atomic<bool>* written = nullptr;
        Look* look = nullptr;

        double Get() const {
            // Renewed before the value is read, so that a change in between is noticed the next time.
            look->Renew();
            return place.adapter->GetParameter(place.index);
        }
        void SetStep(double value) const {
            place.adapter->SetParameter(place.index, value, ZAutomationAdapter::ValueOnly);
        }
        void SetInterpolating(bool on) const { place.adapter->SetParameterInterpolating(place.index, on); }
        // True if the parameter was set meanwhile, and the next step would overwrite that.
        bool TakeReplaced() { return written->exchange(false) && !place.adapter->HasInterpolatedValue(); }
        // Ends the ramp at the parameter's present value.
        void End() {
            if (moving) SetInterpolating(false);
            moving = false;
            last = Get();
        }
    };
    std::atomic<bool>& GetWrittenMark(int index);

    std::vector<Ramp> ramps;
    std::vector<Look> looks;  // one for each ramp, close together
    // One for each parameter. Hosts set the visible ones at any moment, so these marks are never moved.
    std::vector<std::atomic<bool>> visibleMarks;
    std::vector<std::atomic<bool>> temporaryMarks;
};
