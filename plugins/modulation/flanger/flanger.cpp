#include "plugins/modulation/flanger/flanger.h"

#include <cmath>

#include "dsp/feedback.h"
#include "dsp/pieces.h"
#include "dsp/vector.h"
#include "plugin/audio/wet_dry.h"
#include "values/store_context.h"

using namespace ZAudioFilters;

namespace {

constexpr double LongestRange = 0.01;  // seconds
constexpr double LongestPreDelay = 0.02;
enum Mode { Default, Tape };
constexpr const char* ModeNames[] = {"Default", "Tape"};

}  // namespace

ZFlangerAudioEffectPlugin::ZFlangerAudioEffectPlugin() {
    using enum ZPluginParameterInfo::Flags;
    using enum ZPluginParameterInfo::Curve;
    Add(mode)
        .SetEnum("Mode", "Mode",
                 "<name>Mode</name> determines the way the flange effect is performed. Default mode works by "
                 "mixing a slightly and variably delayed signal with the original. Tape mode, also known as "
                 "through-zero, delays the input signal appropriately as well. It simulates the original way "
                 "flanging was performed using 2 tapes, slowing one of them down with a finger.",
                 ModeNames, Default)
        .With(BoldLabel);
    Add(depth)
        .SetFloat("Depth", "Depth",
                  "<name>Depth</name> defines how powerful the effect is. Note that it also affects the "
                  "amount of dry signal.",
                  -2, 2, 1, "", &ZDisplayWetDry)
        .With(BoldLabel)
        .Without(NeedsUpdate);
    Add(range)
        .SetFloat("Range", "Range2",
                  "<name>Range</name> defines how far the delay of the flanging signal is swept. The delay "
                  "grows by up to twice this value.",
                  0, LongestRange, 0.0008, "", &ZParameterTextTimeMS)
        .SetCurve(Square)
        .With(BoldLabel);
    Add(rate)
        .SetFloat("Rate", "Rate", "<name>Rate</name> defines speed of the flanger low frequency oscillator.",
                  std::log10(0.01), std::log10(20), std::log10(0.2), "", &ZDisplayLogRate)
        .With(BoldLabel);
    Add(feedback)
        .SetFloat("Feedback", "Feedback",
                  "<name>Feedback</name> determines how much of the signal is returned to the input after "
                  "the delay time.",
                  -1, 1, 0, "", &ZParameterTextPercents)
        .With(BoldLabel)
        .Without(NeedsUpdate);
    AddPhaseDifference(phaseDifference, 0);
    Add(delay)
        .SetFloat("Delay", "Delay", "<name>Delay</name> defines delay applied to the flanging signal.", 0,
                  LongestPreDelay, 0, "", &ZParameterTextTimeMS)
        .With(Interpolated);
    Add(minimumFrequency)
        .SetFloat("Min frequency", "MinFreq",
                  "<name>Min frequency</name> defines minimal flanging signal frequency.", std::log10(20),
                  std::log10(20000), std::log10(40), "", &ZDisplayLogRate)
        .With(Interpolated)
        .Without(Randomizable);
    Add(maximumFrequency)
        .SetFloat("Max frequency", "MaxFreq",
                  "<name>Max frequency</name> defines maximal flanging signal frequency.", std::log10(20),
                  std::log10(20000), std::log10(20000), "", &ZDisplayLogRate)
        .With(Interpolated)
        .Without(Randomizable);
    Add(jetDepth)
        .SetFloat(
            "Jet", "TremoloDepth",
            "<name>Jet</name> defines how powerful the additional tremolo effect is. It affects which part "
            "of the flanging signal is passed.",
            -1, 1, 0, "", &ZParameterTextPercents)
        .Without(NeedsUpdate);
    Add(jetPhase)
        .SetFloat("Jet phase", "TremoloPhase",
                  "<name>Jet phase</name> defines phase offset of the tremolo generator to the flange shape "
                  "generator.",
                  0, 1, 0, "", &ZDisplayDegrees)
        .Without(NeedsUpdate);
    Add(saturation)
        .SetFloat("Saturation", "Saturation",
                  "<name>Saturation</name> defines amount of saturation applied to the flanging signal.", 0,
                  1, 0, "", &ZParameterTextPercents);
    AddShapeAndSync();
    saturator.SetShape(5, 0);
}

void ZFlangerAudioEffectPlugin::Prepare(int newChannelCount, int newSampleRate) {
    ZLFOEffectPlugin::Prepare(newChannelCount, newSampleRate);
    const int longestRange = static_cast<int>(sampleRate * LongestRange) + 1;
    for (int i = 0; i < channelCount; ++i) {
        Channel& channel = channels[i];
        channel.preDelay.Prepare(static_cast<int>(sampleRate * LongestPreDelay));
        channel.swept.Reserve(Vibrato::GetLength(longestRange, Vibrato::SincWidth));
        channel.dryDelay.Prepare(longestRange / 2 + SincLatency);
        channel.swept.Clear();
        channel.filters = {};
        channel.saturated = {};
    }
    sweep.Reset();
    presentMode.Prepare(mode.GetIndex(), sampleRate);
}

void ZFlangerAudioEffectPlugin::Update() {
    ZLockGuard guard(lock);
    if (sampleRate <= 0) return;
    filters[0].Set(LowPass, 0, std::pow(10, maximumFrequency.Get()), sampleRate, 0.7);
    filters[1].Set(HighPass, 0, std::pow(10, minimumFrequency.Get()), sampleRate, 0.7);
    offsetFilter.Set(HighPass6, 0, 5, sampleRate, 0);
    sweep.SetTarget(sampleRate * range.Get());

    readsSinc = IsSincOn();
    for (int i = 0; i < channelCount; ++i) {
        Channel& channel = channels[i];
        channel.preDelay.SetLength(static_cast<int>(sampleRate * delay.Get()));
        channel.swept.SetReach(static_cast<int>(sampleRate * LongestRange) + 1,
                               readsSinc ? Vibrato::SincWidth : Vibrato::CubicWidth);
    }
    UpdateRate();
}

// In the mode "Tape" the dry sound is delayed by a quarter of the whole sweep (`sweep` is half of it).
void ZFlangerAudioEffectPlugin::FollowRange() {
    const bool isTape = presentMode.Get() == Tape;
    delaysDry = isTape || readsSinc;
    // The line also runs while its output is not used, so that it is ready when the mode changes.
    const int tapeDelay = isTape || !delaysDry ? static_cast<int>(sweep.Get() / 2) : 0;
    for (int i = 0; i < channelCount; ++i)
        channels[i].dryDelay.SetLength(tapeDelay + (readsSinc ? SincLatency : 1));
}

void ZFlangerAudioEffectPlugin::Process(const ZHostTimeInfo& time, const float* const* inputs,
                                        float* const* outputs, int count) {
    presentMode.Follow(mode.GetIndex());
    FollowHost(time, count);
    FollowRange();
    // A fast and wide sweep distorts the returned sound until it is full of steep edges, and interpolating
    // between these makes it louder in each round. So the feedback is reduced.
    mostFeedback = static_cast<float>(ZMostFeedback / (1 + sweep.Get() * std::abs(increment)));
    Ramps ramps{depth.PrepareRamp(count),
                feedback.PrepareRamp(count),
                saturation.PrepareRamp(count),
                {jetDepth.PrepareRamp(count), jetPhase.PrepareRamp(count)}};
    for (int first = 0; first < channelCount; first += 2) {
        const int laneCount = std::min(2, channelCount - first);
        Reading readings[2];
        for (int lane = 0; lane < laneCount; ++lane)
            readings[lane] =
                FollowOffset(first + lane, ZGetSweepPhase(first + lane, phaseDifference.Get()), count);
        ZForEachPiece(count, [&](int start, int length) {
            float wet[2][ZPieceSize];
            double offsets[ZPieceSize];
            Filter(first, laneCount, inputs, wet, start, length);
            for (int lane = 0; lane < laneCount; ++lane) {
                const int i = first + lane;
                const Reading here = readings[lane].GetAt(start);
                // Without a phase difference both channels have the same offsets.
                if (lane == 0 || readings[0] != readings[1]) GetOffsets(offsets, here, start, length);
                Sweep(channels[i], ramps, here, offsets, wet[lane], start, length);
                Mix(channels[i].dryDelay, ramps.depth, inputs[i] + start, wet[lane], outputs[i] + start,
                    start, length);
            }
        });
    }
    presentMode.Fade(outputs, channelCount, count);
    sweep.Advance(count);
    Advance(count);
}

// Writes the delayed and filtered sound of one channel or two to `wet`.
void ZFlangerAudioEffectPlugin::Filter(int first, int laneCount, const float* const* inputs,
                                       float (*wet)[ZPieceSize], int start, int count) {
    for (int lane = 0; lane < laneCount; ++lane) {
        std::copy_n(inputs[first + lane] + start, count, wet[lane]);
        channels[first + lane].preDelay.Process(wet[lane], count);
    }
    SectionState* const states[] = {channels[first].filters.data(),
                                    channels[first + laneCount - 1].filters.data()};
    float* const sounds[] = {wet[0], wet[1]};
    ProcessChannels(filters.data(), states, filters.size(), sounds, laneCount, count);
}

void ZFlangerAudioEffectPlugin::GetOffsets(double* offsets, const Reading& reading, int start,
                                           int count) const {
    float wave[ZPieceSize];
    shape.Render(wave, reading.phase, reading.increment, count);
    sweep.GetOffsets(offsets, wave, start, count);
}

void ZFlangerAudioEffectPlugin::Sweep(Channel& channel, const Ramps& ramps, const Reading& reading,
                                      const double* offsets, float* wet, int start, int count) const {
    const auto& amount = ramps.saturation;
    // The offset filter runs on until it has decayed. If it ended with the saturation, that would click.
    if (amount.moving || amount.start > 0 || std::abs(channel.saturated.y1) > 1e-6) {
        float added[ZPieceSize];
        std::copy_n(wet, count, added);
        saturator.Blend(added, count, amount.start + start * amount.step, amount.step, 1);
        ZVectorSubtract(added, wet, count);
        // Even harmonics add a constant offset, which the feedback would accumulate.
        ProcessSections(&offsetFilter, &channel.saturated, 1, added, added, count);
        ZVectorAdd(wet, added, count);
    }
    ZSilenceInvalid(wet, count);
    FeedBack(channel.swept, ramps.feedback, offsets, wet, start, count);
    if (!ramps.jet.IsActive()) return;
    float gains[ZPieceSize];
    ramps.jet.Render(gains, *this, shape, reading, start, count);
    ZVectorMultiply(wet, wet, gains, count);
}

// With feedback each sample that is written depends on the one just read, so this goes sample by sample.
// Flattened, because the calls would take as long as the work.
[[gnu::flatten]] void ZFlangerAudioEffectPlugin::FeedBack(Vibrato& line, const Ramp& feedbackRamp,
                                                          const double* offsets, float* samples, int start,
                                                          int count) const {
    float gains[ZPieceSize];
    for (int i = 0; i < count; ++i)
        gains[i] = static_cast<float>(feedbackRamp.start + (start + i) * feedbackRamp.step);
    ZVectorClamp(gains, count, -mostFeedback, mostFeedback);
    line.Sweep(offsets, count, readsSinc, [&](int i, float swept) {
        const float sum = ZBendFeedback(gains[i] * swept) + samples[i];
        samples[i] = swept;
        return sum;
    });
}

void ZFlangerAudioEffectPlugin::Mix(ZTapeDelay& dryDelay, const Ramp& depthRamp, const float* input,
                                    const float* wet, float* output, int start, int count) const {
    float delayed[ZPieceSize];
    std::copy_n(input, count, delayed);
    dryDelay.Process(delayed, count);
    const float* const dry = delaysDry ? delayed : input;
    if (!depthRamp.moving) {
        ZVectorMix(output, wet, static_cast<float>(ZGetWetLevel(depthRamp.start)), dry,
                   static_cast<float>(ZGetDryLevel(depthRamp.start)), count);
        return;
    }
    for (int i = 0; i < count; ++i) {
        const double depthHere = depthRamp.start + (start + i) * depthRamp.step;
        output[i] = static_cast<float>(ZGetWetLevel(depthHere) * wet[i] + ZGetDryLevel(depthHere) * dry[i]);
    }
}

bool ZFlangerAudioEffectPlugin::IsSilent() {
    return std::all_of(channels.begin(), channels.begin() + channelCount,
                       [](const Channel& channel) { return channel.swept.IsSilent(); });
}

void ZFlangerAudioEffectPlugin::SerializeSettings(ZStoreContext& context) {
    ZLFOEffectPlugin::SerializeSettings(context);
    // The first versions counted the range in 25ths of a second.
    double formerRange = 0;
    if (context.LoadValue("parameterRange", formerRange))
        range.Set(std::clamp(formerRange * 0.04, range.minimum, range.maximum));
}
