#include "dsp/curves/adsr.h"

#include <algorithm>
#include <cmath>

constexpr std::array<ZADSR::Setting, 10> ZADSR::settings = {{
    {&ZADSR::delay, 0, 10},
    {&ZADSR::attack, 0, 10},
    {&ZADSR::hold, 0, 10},
    {&ZADSR::decay, 0, 10},
    {&ZADSR::release, 0, 10},
    {&ZADSR::sustain, 0, 1},
    {&ZADSR::smoothing, 0, 1},
    {&ZADSR::attackShape, -1, 1},
    {&ZADSR::decayShape, -1, 1},
    {&ZADSR::releaseShape, -1, 1},
}};

namespace {

// Stretches an envelope along x, then moves it.
void Place(ZEnvelope& envelope, double length, double start) {
    envelope.xmin = envelope.xmin * length + start;
    envelope.xmax = envelope.xmax * length + start;
    for (ZEnvelope::Point& point : envelope.points) point.x = point.x * length + start;
}

}  // namespace

ZADSR::ZADSR() {
    attackEnvelope.AddEndPoints(0, 1);
    releaseEnvelope.AddEndPoints(1, 0);
    UpdateEnvelope();
}

void ZADSR::UpdateEnvelope() {
    ZLockGuard guard(lock.Get());
    delayEnd = customShape ? 0 : sampleRate * delay;
    attackEnd = delayEnd + sampleRate * attack;
    holdEnd = attackEnd + (customShape ? 0 : sampleRate * hold);
    decayEnd = holdEnd + (customShape ? 0 : sampleRate * decay);
    sustainEnd = decayEnd + sampleRate * 0.05;
    releaseEnd = sustainEnd + sampleRate * release;

    if (customShape)
        JoinDrawnStages();
    else
        SetStages();
    curve.Build(envelope);
}

void ZADSR::SetStages() {
    envelope.points.clear();
    envelope.xmin = 0;
    envelope.xmax = releaseEnd;
    envelope.ymin = 0;
    envelope.ymax = 1;
    const auto add = [this](double x, double y, double shape, double smoothLeft, double smoothRight) {
        envelope.points.Add(
            {.x = x, .y = y, .flags = 0, .c = shape, .SmoothX1 = smoothLeft, .SmoothX2 = smoothRight});
    };
    add(0, 0, -attackShape, 0, 0);
    if (delayEnd > 0) add(delayEnd, 0, -attackShape, smoothing, smoothing);
    add(attackEnd, 1, decayShape, smoothing, smoothing);
    if (holdEnd > attackEnd) add(holdEnd, 1, decayShape, smoothing, smoothing);
    if (sustain != 1) add(decayEnd, sustain, 0, smoothing, 0);
    add(sustainEnd, sustain, releaseShape, 0, 0);
    add(releaseEnd, 0, 0, 0, 0);
}

void ZADSR::JoinDrawnStages() {
    envelope = attackEnvelope;
    Place(envelope, attackEnd, 0);
    envelope.xmin = 0;
    envelope.xmax = releaseEnd;

    ZEnvelope end = releaseEnvelope;
    Place(end, releaseEnd - sustainEnd, sustainEnd);
    // The release starts where the attack has ended.
    if (!envelope.points.IsEmpty() && !end.points.IsEmpty() && std::abs(end.points[0].y) >= 1e-50) {
        const double scale = envelope.points.back().y / end.points[0].y;
        end.ymin *= scale;
        end.ymax *= scale;
        for (ZEnvelope::Point& point : end.points) point.y *= scale;
    }
    end.RescaleY();
    envelope.AppendCopies(end);
    envelope.Validate();
}

void ZADSR::Store(const ZStoreContext& context) {
    {
        ZLockGuard guard(lock.Get());
        context.Value("Attack", attack);
        context.Value("Release", release);
        context.Value("CustomShape", customShape, false);
        if (customShape) {
            attackEnvelope.Store(context.Child("EnvelopeAttack"));
            releaseEnvelope.Store(context.Child("EnvelopeRelease"));
        } else {
            context.Value("Delay", delay);
            context.Value("Hold", hold);
            context.Value("Decay", decay);
            context.Value("AttackShape", attackShape);
            context.Value("DecayShape", decayShape);
            context.Value("ReleaseShape", releaseShape);
            context.Value("Sustain", sustain);
            context.Value("Smoothing", smoothing);
        }
        for (const Setting& setting : settings)
            this->*setting.value = std::clamp<double>(this->*setting.value, setting.minimum, setting.maximum);
    }
    if (!context.IsSaving()) UpdateEnvelope();
}
