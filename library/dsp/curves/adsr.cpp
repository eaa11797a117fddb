#include "dsp/curves/adsr.h"

#include <algorithm>
#include <cmath>

constexpr std::array<ZADSR::Setting, 10> ZADSR::settings = {{
    {&ZADSR::delay, 0, LongestStage},
    {&ZADSR::attack, 0, LongestStage},
    {&ZADSR::hold, 0, LongestStage},
    {&ZADSR::decay, 0, LongestStage},
    {&ZADSR::release, 0, LongestStage},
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

    ZEnvelope& end = placedRelease = releaseEnvelope;
    Place(end, releaseEnd - sustainEnd, sustainEnd);
    // The drawn release is scaled so that it starts at the level at which the drawn attack ends.
    if (!envelope.points.IsEmpty() && !end.points.IsEmpty() && std::abs(end.points[0].y) >= 1e-50) {
        const double scale = envelope.points.back().y / end.points[0].y;
        end.ymin *= scale;
        end.ymax *= scale;
        for (ZEnvelope::Point& point : end.points) point.y *= scale;
    }
    end.RescaleY();
    envelope.AppendCopies(end);
    // Reserves memory for all points: with other times, those that Validate removes now may fit again.
    curve.Reserve(envelope.points.Count());
    envelope.Validate();
}

// Stores both the stages and the drawings, since the user may return to those that are not in use.
void ZADSR::Store(const ZStoreContext& context) {
    {
        ZLockGuard guard(lock.Get());
        context.Within(0, LongestStage).Value("Attack", attack);
        context.Within(0, LongestStage).Value("Release", release);
        context.Within(0, LongestStage).Value("Delay", delay);
        context.Within(0, LongestStage).Value("Hold", hold);
        context.Within(0, LongestStage).Value("Decay", decay);
        context.Within(-1, 1).Value("AttackShape", attackShape);
        context.Within(-1, 1).Value("DecayShape", decayShape);
        context.Within(-1, 1).Value("ReleaseShape", releaseShape);
        context.Within(0, 1).Value("Sustain", sustain);
        context.Within(0, 1).Value("Smoothing", smoothing);
        context.Value("CustomShape", customShape, false);
        if (context.HasChild("EnvelopeAttack")) attackEnvelope.Store(context.Child("EnvelopeAttack"));
        if (context.HasChild("EnvelopeRelease")) releaseEnvelope.Store(context.Child("EnvelopeRelease"));
    }
    if (!context.IsSaving()) UpdateEnvelope();
}
