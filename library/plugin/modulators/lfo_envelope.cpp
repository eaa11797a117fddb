#include "plugin/modulators/lfo_envelope.h"

#include "dsp/decay.h"
#include "dsp/vector.h"
#include "values/store_context.h"

ZLFOEnvelope::ZLFOEnvelope() {
    using enum ZPluginParameterInfo::Curve;
    AddModulation("Envelope", 10);
    thresholdOn.SetFloat("Envelope threshold on", "ThresholdOn", {}, 0, 1, 0.5, {}, &ZParameterTextGain)
        .SetCurve(Square);
    thresholdOff.SetFloat("Envelope threshold off", "ThresholdOff", {}, 0, 1, 0.25, {}, &ZParameterTextGain)
        .SetCurve(Square);
    rmsLength.SetFloat("Envelope RMS length", "RMSLength", {}, 0, 0.1, 0.01, {}, &ZParameterTextTimeMS)
        .SetCurve(Square);
    Add(thresholdOn, 5);
    Add(thresholdOff, 5);
    Add(rmsLength, 5, 0.5);
    AddProjection("Envelope", 5);

    adsr.smoothing = adsr.attackShape = adsr.decayShape = adsr.releaseShape = 0.5;
    adsr.UpdateEnvelope();
}

void ZLFOEnvelope::Prepare(double rate) {
    ZLFOSource::Prepare(rate);
    adsr.sampleRate = rate;
    adsr.UpdateEnvelope();
    time = sustainLeft = Idle;
    ForgetNotes();
    energy = 0;
}

double ZLFOEnvelope::Process(const ZModulatorInput& input, bool sideChain) {
    if (mode == ZLFOEnvelopeMode::Audio) FollowLoudness(input, sideChain);

    const double level = GetCurve(time);
    if (time < adsr.decayEnd)
        time = std::min(time + input.count, adsr.decayEnd);
    else if (time >= adsr.sustainEnd)
        time += input.count;
    else if (sustainLeft >= 1)
        sustainLeft -= input.count;
    else
        time = adsr.sustainEnd;
    return std::clamp(level, 0.0, 1.0);
}

void ZLFOEnvelope::FollowLoudness(const ZModulatorInput& input, bool sideChain) {
    const double smoothing = ZGetDecay(rmsLength.value, sampleRate);
    const double on = thresholdOn.value, off = thresholdOff.value;
    bool open = gate > 0;
    int changedAt = 0;
    for (int i = 0; i < input.count; ++i) {
        double now = 0;
        for (const float* channel : input.GetChannels(sideChain))
            now += static_cast<double>(channel[i]) * channel[i];
        energy = now + smoothing * (energy - now) + ZAntiDenormal;
        if (open ? energy >= off : energy <= on) continue;
        open = !open;
        changedAt = i;
    }
    if (open == (gate > 0)) return;
    gate = open;
    open ? Start(changedAt) : Release(changedAt);
}

void ZLFOEnvelope::ProcessNote(int channel, int note, bool on, bool isPlayed) {
    const auto count = [on](int& notes) { notes = std::max(notes + (on ? 1 : -1), 0); };
    // A keyboard that was transposed ends its notes as others: then it is unknown which keys are held.
    if (!on && held[channel][note] == 0) held = {};
    const bool isOld = held[channel][note] > 0 && counted[channel][note] == 0;
    count(held[channel][note]);
    if (!isPlayed || mode != ZLFOEnvelopeMode::MIDI) return;
    count(counted[channel][note]);
    if (on) {
        if (gate++ == 0) Start(0);
    } else if (gate > 0 && !isOld) {
        if (--gate == 0) Release(0);
    }
}

void ZLFOEnvelope::SetMode(ZLFOEnvelopeMode newMode) {
    if (newMode != mode) CloseGate();
    mode = newMode;
}

void ZLFOEnvelope::CloseGate() {
    if (gate > 0) Release(0);
    ForgetNotes();
}

void ZLFOEnvelope::ForgetNotes() {
    gate = 0;
    counted = {};
}

void ZLFOEnvelope::Start(int offset) {
    sustainLeft = Idle;
    // An envelope that still rises goes on; one that falls rises again from where it is.
    if (time >= adsr.releaseEnd)
        time = offset;
    else if (time >= adsr.holdEnd)
        time = FindAttack(GetCurve(time));
}

// Everything up to the sustain is played in any case.
void ZLFOEnvelope::Release(int offset) {
    if (time < adsr.releaseEnd) sustainLeft = offset - std::max(0.0, adsr.decayEnd - time);
}

double ZLFOEnvelope::GetCurve(double at) {
    adsr.curve.Rewind(at);
    return adsr.curve.GetValue(at);
}

double ZLFOEnvelope::FindAttack(double level) {
    double low = adsr.delayEnd, high = adsr.attackEnd;
    for (int step = 0; step < 20; ++step) {
        const double middle = (low + high) / 2;
        (GetCurve(middle) >= level ? high : low) = middle;
    }
    return (low + high) / 2;
}

void ZLFOEnvelope::Store(const ZStoreContext& context) {
    ZLFOSource::Store(context);
    ZLFOEnvelopeMode stored = mode;
    context.AlwaysValue("Threshold", stored, ZLFOEnvelopeMode::MIDI);
    SetMode(stored);
}
