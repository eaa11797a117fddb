#pragma once

#include <array>
#include <cmath>

#include "core/threads/relaxed.h"
#include "dsp/curves/envelope_computer.h"
#include "dsp/object_lock.h"
#include "dsp/spectrum/smoothing_filter.h"
#include "values/shapes.h"

// Changes to a signal generator's wave: a warped phase, added harmonics and mapped values.
struct ZSignalGeneratorTransforms {
    ZSignalGeneratorTransforms();
    void Store(const ZStoreContext& context);

    double skew = 0;      // −1 … 1, towards the start or the end, the same in both halves
    double fullSkew = 0;  // −1 … 1, over the whole period
    double halve = 0;     // −1 … 1, moves the middle of the period
    // Indexed by the number of the harmonic, from 2 on. Phases in periods.
    std::array<double, 9> harmonic{};
    std::array<double, 9> harmonicPhase{};
    bool transformEnable = false;
    bool amplitudeTransformEnable = false;
    ZEnvelope transform;           // phase to phase
    ZEnvelope amplitudeTransform;  // value to value
};

// The wave behind every LFO and oscillator: one period as a table. A built-in shape, the user's drawing and a
// step sequence are blended, transformed, smoothed and scaled to −1 … 1.
//
//     generator.shape = 5.25;
//     generator.UpdateTable();  // after any change of the settings
//     float value = generator.GetValueAt(phase);
//
// Reading takes no lock: while the table is rebuilt it may see a mixture of the old and the new wave.
class ZSignalGenerator {
public:
    static constexpr int TableSize = 8192;
    static constexpr int MaxStepCount = 32;

    ZSignalGenerator();

    void UpdateTable();
    // For automation, which moves the shape, its smoothness and the depths several times in a block:
    // UpdatePostponed, called before the wave is read, rebuilds the table only if one of them has changed.
    void PostponeUpdate() { isUpdatePostponed = true; }
    void UpdatePostponed();
    // Updates the table without holding the lock for long: the new one is computed in `workshop`.
    void UpdateTableIn(ZSignalGenerator& workshop);
    // Reserves memory, so that neither copying `other`, which may be this generator itself, nor UpdateTable
    // allocates later.
    void MakeRoomFor(const ZSignalGenerator& other);

    // The value at a phase in periods; every finite phase is wrapped.
    float GetValueAt(double phase) const {
        const double position = phase * TableSize;
        if (!(std::abs(position) < 1e15)) return GetValueAt(std::isfinite(phase) ? std::fmod(phase, 1) : 0);
        int64_t index = static_cast<int64_t>(position);
        index -= position < static_cast<double>(index);
        const float fraction = static_cast<float>(position - static_cast<double>(index));
        const float* entry = &table[index & (TableSize - 1)];
        return entry[0] * (1 - fraction) + entry[1] * fraction;
    }
    // The values at phase, phase + increment …, at least three times as fast as one by one.
    void Render(float* out, double phase, double increment, int count) const;
    // Keeps a running phase small without a jump.
    double WrapPhase(double phase) const {
        return std::isfinite(phase) ? std::fmod(phase, cycleCount / tablePeriod) : 0;
    }

    // Replaces the wave by its integral, scaled to −1 … 1: a wave of speeds becomes one of positions.
    // `periodic` cross-fades the second half into the mirrored first one, so the wave ends where it starts.
    void IntegrateTable(bool periodic);

    void Store(ZXMLItem& item);
    // Settings that the element lacks keep their values; a drawn shape or transform that it lacks is off.
    void Load(ZXMLItem& item);
    void Store(const ZStoreContext& context) {
        context.IsSaving() ? Store(context.GetItem()) : Load(context.GetItem());
    }

    // The host automates the four atomic settings while other threads read them.
    ZRelaxed<double> shape = static_cast<double>(ZSignalShape::Sine);  // a position among the shapes, 0 … 15
    ZRelaxed<double> smoothness = 0;                                   // 0 … 1
    ZEnvelope customShape;
    ZRelaxed<double> envelopeDepth = 0;  // how far the drawn shape replaces the built-in one, 0 … 1
    std::array<float, MaxStepCount> stepValues;
    int stepCount = 8;
    ZRelaxed<double> stepDepth = 0;  // how far the steps replace both, 0 … 1
    ZSignalGeneratorTransforms transforms;

    // WrapPhase starts again at 0 after cycleCount / tablePeriod periods.
    double tablePeriod = 1;
    int cycleCount = 1;

    ZObjectLock lock;   // guards the settings while the table is rebuilt
    int loadCount = 0;  // tells an editor that the settings it knew were replaced

private:
    using Table = std::array<float, TableSize>;

    using Moved = std::array<double, 4>;
    Moved GetMoved() const { return {shape, smoothness, envelopeDepth, stepDepth}; }

    void StoreSettings(const ZStoreContext& context);
    void BlendShapes();
    void Transform();
    void AddHarmonics();
    void NormalizeTable();
    void SetTable(const Table& wave);

    std::array<float, TableSize + 1> table;  // the last entry repeats the first one, for interpolation
    Moved builtFrom{};
    ZRelaxed<bool> isUpdatePostponed = false;
    bool integrated = false;
    uint32_t updateCount = 0;
    // Work memory of UpdateTable, which may run on the audio thread.
    Table work, source;
    ZSmoothingFilter smoother;
    ZEnvelopeComputer computer;
};
