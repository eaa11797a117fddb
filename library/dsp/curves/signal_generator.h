#pragma once

#include <array>
#include <cmath>

#include "core/threads/relaxed.h"
#include "dsp/curves/envelope_computer.h"
#include "dsp/object_lock.h"
#include "dsp/spectrum/smoothing_filter.h"
#include "values/shapes.h"

// Bends the period of a signal generator, its harmonics and its values.
struct ZSignalGeneratorTransforms {
    ZSignalGeneratorTransforms();
    void Store(const ZStoreContext& context);

    double skew = 0;      // −1 … 1, towards the start or the end, the same in both halves
    double fullSkew = 0;  // −1 … 1, over the whole period
    double halve = 0;     // −1 … 1, moves the middle of the period
    // By their number, from the second on. Phases in periods.
    std::array<double, 9> harmonic{};
    std::array<double, 9> harmonicPhase{};
    bool transformEnable = false;
    bool amplitudeTransformEnable = false;
    ZEnvelope transform;           // phase to phase
    ZEnvelope amplitudeTransform;  // value to value
};

// The wave behind every LFO and oscillator: one period as a table. A shape out of the built-in ones, what the
// user has drawn and a step sequence are blended, transformed, smoothed and scaled to −1 … 1.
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
    // For automation, which moves the shape, its smoothness and the depths several times in a block: the
    // table follows when the wave is about to be read, and only if they are not those that it was built from.
    void PostponeUpdate() { isUpdatePostponed = true; }
    void UpdatePostponed();
    // Updates the table for whoever must not hold the lock for long: the work is done in another generator.
    void UpdateTableIn(ZSignalGenerator& workshop);
    // Afterwards it needs no memory to become a copy of the other one, which may be itself, or for a new
    // table.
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

    // Replaces the wave by its running sum, scaled to −1 … 1: a wave of speed becomes one of position. With
    // `periodic` its end runs back into its start.
    void IntegrateTable(bool periodic);

    void Store(ZXMLItem& item);
    // What the element lacks keeps its value; transforms that it lacks are switched off.
    void Load(ZXMLItem& item);
    // Whichever of the two the context is for.
    void Store(const ZStoreContext& context) {
        context.IsSaving() ? Store(context.GetItem()) : Load(context.GetItem());
    }

    // A host moves these four while others read them.
    ZRelaxed<double> shape = static_cast<double>(ZSignalShape::Sine);  // a position among the shapes, 0 … 15
    ZRelaxed<double> smoothness = 0;                                   // 0 … 1
    ZEnvelope customShape;
    ZRelaxed<double> envelopeDepth = 0;  // how far the drawn shape replaces the built-in one, 0 … 1
    std::array<float, MaxStepCount> stepValues;
    int stepCount = 8;
    ZRelaxed<double> stepDepth = 0;  // how far the steps replace both, 0 … 1
    ZSignalGeneratorTransforms transforms;

    // A running phase starts again after cycleCount / tablePeriod.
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
    // Room for UpdateTable, which may run on the audio thread.
    Table work, source;
    ZSmoothingFilter smoother;
    ZEnvelopeComputer computer;
};
