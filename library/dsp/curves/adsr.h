#pragma once

#include <array>

#include "core/threads/relaxed.h"
#include "dsp/curves/envelope_computer.h"
#include "dsp/object_lock.h"

// The loudness of a note over time: delay, attack, hold and decay, a sustain that lasts as long as the note,
// and release. In place of these stages a user can draw the attack and the release.
//
// After any change call UpdateEnvelope: it turns the settings into a curve over samples, which `curve`
// evaluates, and sets the ends of the stages. The lock guards the drawings and the curve.
struct ZADSR {
    static constexpr double LongestStage = 10;  // seconds

    ZADSR();

    void UpdateEnvelope();
    void Store(const ZStoreContext& context);

    // The host automates these while other threads read them. All times in seconds.
    ZRelaxed<double> delay = 0;
    ZRelaxed<double> attack = 0.01;
    ZRelaxed<double> hold = 0;
    ZRelaxed<double> decay = 0.01;
    ZRelaxed<double> release = 0.05;
    ZRelaxed<double> sustain = 0.5;
    ZRelaxed<double> smoothing = 0;
    ZRelaxed<double> attackShape = 0;  // −1 … 1
    ZRelaxed<double> decayShape = 0;
    ZRelaxed<double> releaseShape = 0;

    // The settings that a host can automate, in the order of the host parameters.
    struct Setting {
        ZRelaxed<double> ZADSR::*value;
        double minimum;
        double maximum;
    };
    static const std::array<Setting, 10> settings;

    double sampleRate = 44100;
    ZRelaxed<bool> customShape = false;
    ZEnvelope attackEnvelope;
    ZEnvelope releaseEnvelope;

    // In samples, set by UpdateEnvelope. The sustain takes 50 ms of the curve; a held note stays at decayEnd.
    double delayEnd = 0;
    double attackEnd = 0;
    double holdEnd = 0;
    double decayEnd = 0;
    double sustainEnd = 0;
    double releaseEnd = 0;

    ZEnvelope envelope;
    ZEnvelopeComputer curve;
    ZObjectLock lock;

private:
    void SetStages();
    void JoinDrawnStages();

    ZEnvelope placedRelease;  // work memory of UpdateEnvelope, which may run on the audio thread
};
