#include "plugins/dynamics/auto_pitch/auto_pitch.h"

#include <bit>
#include <cmath>
#include <span>

#include "dsp/channels.h"
#include "plugin/audio/wet_dry.h"

namespace {

constexpr int OverlapCount = 4;
constexpr int LargestFrame = 4096;

// About as long as 1024 samples at 44.1 kHz.
int GetFrameSize(int sampleRate) {
    const int wanted = static_cast<int>(sampleRate * 1024.0 / 44100);
    const int above = static_cast<int>(std::bit_ceil(static_cast<unsigned>(std::max(wanted, 2))));
    const int below = above / 2;
    return std::min(above - wanted < wanted - below ? above : below, LargestFrame);
}

}  // namespace

ZAutoPitchAudioEffectPlugin::ZAutoPitchAudioEffectPlugin() {
    using enum ZPluginParameterInfo::Flags;
    Add(autoTune).SetByteFlag("Auto-tune",
                              "<name>Auto-tune panel</name> contains parameters controlling the auto-tuning "
                              "algorithm. Most of them affect the naturalness of the output.",
                              false, "", nullptr);
    Add(depth)
        .SetFloat(
            "Depth", "AutoTuneDepth",
            "<name>Depth</name> defines how accurate the output should be. With 100% every note is exactly "
            "in tune. Lower values only correct what stays out of tune for a while, so that a vibrato and "
            "other expression remain.",
            0, 1, 0.5, "", &ZParameterTextPercents)
        .Without(NeedsUpdate);
    Add(speed)
        .SetFloat(
            "Speed", "AutoTuneSpeed",
            "<name>Speed</name> defines how quickly the plugin adjusts, when a note has been changed. High "
            "values sound like a machine, low ones let a singer slide into the note.",
            0, 1, 0.5, "", &ZParameterTextPercents)
        .Without(NeedsUpdate);
    Add(detune).SetFloat("Detune", "Detune",
                         "<name>Detune</name> defines global pitch change in cents of a semitone.", -100, 100,
                         0, "{+0.1} cents");
    Add(effects).SetByteFlag(
        "Effects",
        "<name>Effects panel</name> contains additional parameters that affect resulting "
        "sound.",
        true, "", nullptr);
    Add(dryWet).SetFloat(
        "Dry/wet", "DryWet",
        "<name>Dry/wet</name> defines amount of the dry & wet signals. In the middle both have "
        "full level, below it the wet signal gets quieter, above it the dry one.",
        0, 2, 2, "", &ZDisplayWetDry);
    Add(width).SetFloat(
        "Width", "Width",
        "<name>Width</name> defines pitch difference between channels. A few cents make the sound "
        "wider. With 0 cents a stereo signal keeps its image exactly.",
        -100, 100, 0, "{+0.1} cents");
    Add(keepFormants)
        .SetFloat("Keep formants", "KeepFormants",
                  "<name>Keep formants</name> makes the vocoder algorithm try to reduce the altering of the "
                  "spectral envelope. A voice then keeps its character, when it is shifted far.",
                  0, 1, 1, "", &ZParameterTextPercents)
        .Without(NeedsUpdate);
    Add(formantShift)
        .SetFloat(
            "Formant shift", "FormantShift",
            "<name>Formant shift</name> lets you manually alter the formant information, which generally "
            "results in no pitch shifting, but creating the mickey-mouse effect for example.",
            -12, 12, 0, "{+0.02} semitones")
        .Without(NeedsUpdate);

    info.specialParameters.Add({.object = &scale, .name = "Scale"});
    info.flags.SetBits(ZPluginInfo::NoScrolling);
}

void ZAutoPitchAudioEffectPlugin::Prepare(int newChannelCount, int newSampleRate) {
    ZAudioEffectPlugin::Prepare(newChannelCount, newSampleRate);
    for (int i = 0; i < channelCount; ++i) processors[i].Prepare(sampleRate);
    corrector.sampleRate = sampleRate;
    corrector.UpdateCoefficients();
    detectedNote = corrector.targetNote = -1;
}

void ZAutoPitchAudioEffectPlugin::FFTProcessor::Prepare(int sampleRate) {
    synthesisWindow = true;
    ZAudioFFTProcessor::Prepare(GetFrameSize(sampleRate), OverlapCount);
    analysis.Initialize(OverlapCount, sampleRate, size);
    spectrum = nullptr;
}

void ZAutoPitchAudioEffectPlugin::FFTProcessor::ProcessFrame(float* newSpectrum) {
    spectrum = newSpectrum;
    analysis.Analyze(spectrum);
}

// The channels spread around the detuned pitch.
void ZAutoPitchAudioEffectPlugin::Update() {
    ZLockGuard guard(lock);
    if (sampleRate <= 0) return;
    for (int i = 0; i < channelCount; ++i) {
        const double cents = detune.Get() + ZSpreadChannel(i, channelCount, width.Get());
        processors[i].shift = std::exp2(cents / 1200);
    }
}

void ZAutoPitchAudioEffectPlugin::ResetScale() {
    scale.AllowAllNotes();
    ZLockGuard guard(lock);
    for (int i = 0; i < channelCount; ++i) processors[i].analysis.ResetPhases();
}

void ZAutoPitchAudioEffectPlugin::UpdateCorrector() {
    if (corrector.speed == speed.Get() && corrector.depth == depth.Get()) return;
    corrector.speed = speed.Get();
    corrector.depth = depth.Get();
    corrector.UpdateCoefficients();
}

// Without a width, mid and side are shifted together, because the stereo image would wander otherwise.
void ZAutoPitchAudioEffectPlugin::UpdateStereoMode() {
    const bool wantsMidSide = channelCount == 2 && width.Get() == 0;
    if (isMidSide == wantsMidSide) return;
    isMidSide = wantsMidSide;
    if (channelCount == 2)
        processors[0].Recode(processors[1], isMidSide ? ZLeftRightToMidSide : ZMidSideToLeftRight);
}

void ZAutoPitchAudioEffectPlugin::Process(const ZHostTimeInfo&, const float* const* inputs,
                                          float* const* outputs, int count) {
    const double mix = dryWet.PrepareRamp(count).start;
    dryLevel = static_cast<float>(ZGetDryLevel(mix));
    wetLevel = static_cast<float>(ZGetWetLevel(mix));
    UpdateCorrector();
    UpdateStereoMode();

    if (isMidSide)
        ZLeftRightToMidSide(outputs[0], outputs[1], inputs[0], inputs[1], count);
    else
        CopyInputToOutput(inputs, outputs, count);
    // Frame by frame, since the channels are shifted together.
    for (int start = 0, length; start < count; start += length) {
        length = std::min(count - start, processors[0].GetMissingCount());
        for (int i = 0; i < channelCount; ++i) processors[i].Process(outputs[i] + start, length);
        if (processors[0].spectrum) ShiftFrames();
    }
    if (isMidSide) ZMidSideToLeftRight(outputs[0], outputs[1], outputs[0], outputs[1], count);
}

void ZAutoPitchAudioEffectPlugin::ShiftFrames() {
    DetectPitch();
    const ZPitchFFTPeak::Formants formants{keepFormants.Get(), std::exp2(-formantShift.Get() / 12)};
    const auto channels = std::span(processors).first(channelCount);
    for (FFTProcessor& channel : channels)
        ZVectorScale(channel.spectrum + 1, channel.GetLatency() - 1, dryLevel);
    if (isMidSide)
        channels[0].analysis.AddShiftedWith(channels[1].analysis, channels[0].spectrum, channels[1].spectrum,
                                            ratio * channels[0].shift, formants, wetLevel);
    else
        for (FFTProcessor& channel : channels)
            channel.analysis.AddShifted(channel.spectrum, ratio * channel.shift, formants, wetLevel);
    for (FFTProcessor& channel : channels) channel.PutBack(std::exchange(channel.spectrum, nullptr));
}

void ZAutoPitchAudioEffectPlugin::DetectPitch() {
    std::array<float, MaxChannels> levels{};
    for (int i = 0; i < channelCount; ++i) levels[i] = processors[i].analysis.GetLargestMagnitude();
    ZPitchFFTPeak& analysis = processors[ZFindHeardChannel(levels)].analysis;
    const int bin = analysis.FindPeakBin();
    const double frequency = bin > 0 ? analysis.GetFrequency(bin) : 0;
    if (frequency >= 50 && frequency <= 2000) detectedNote = ZFrequencyToNote(frequency);
    // A sound above the range is not corrected.
    if (bin > 0 && analysis.HasOnlyTraces()) detectedNote = -1;
    corrector.Step(detectedNote, processors[0].GetHop());
    ratio = std::exp2((corrector.outputNote - corrector.inputNote) / 12);
    tuning = {corrector.inputNote, corrector.outputNote, corrector.targetNote};
}

void ZAutoPitchAudioEffectPlugin::SerializeSettings(ZStoreContext& context) {
    scale.Store(context);
}
