#include "plugins/modulation/frequency_shifter/frequency_shifter.h"

#include <cmath>
#include <numbers>
#include <utility>

#include "dsp/fade.h"
#include "dsp/feedback.h"
#include "dsp/pieces.h"
#include "dsp/turns.h"
#include "dsp/vector.h"
#include "values/format.h"
#include "values/store_context.h"

using namespace ZAudioFilters;

namespace {

constexpr double LargestShift = 10000;  // Hz
// Smaller shifts count as 0 (a period takes over 15 minutes): no mouse and few hosts return to 0 exactly.
constexpr double SmallestShift = 0.001;
constexpr double SlowGlide = 0.5;    // Hz
constexpr double LongestDelay = 30;  // seconds, for long notes in a slow song

constexpr const char* Characters[] = {"Clean", "Soft", "Rough", "Ugly"};

// A filter as it is at 44.1 kHz.
struct FilterDesign {
    // Compensates the frequency warping of the bilinear transform: only with the same analog prototype at
    // every sample rate are the leading and the lagging sound a quarter of a period apart.
    void Apply(BiquadSection& section, ZFilterType type, double sampleRate) const {
        constexpr double designRate = 44100, pi = std::numbers::pi;
        const double analog = designRate / sampleRate * std::tan(pi * frequency / designRate);
        section.Set(type, 0, sampleRate / pi * std::atan(analog), sampleRate, q);
    }

    double frequency, q;
};
// The all-pass filters of each character.
struct QuadratureDesign {
    FilterDesign leading[4], lagging[4];
    // Below 1, since the two sounds add up to more where they are not quite a quarter of a period apart.
    double mostFeedback;
};
constexpr QuadratureDesign Designs[] = {
    {{{11629.519168, 0.089854}, {13678.52373, 0.282245}, {10391.091572, 0.365443}, {72.411621, 0.289566}},
     {{14284.124297, 0.186869}, {16529.744963, 0.106929}, {15265.468762, 0.432385}, {222.787805, 0.342432}},
     0.97},
    {{{3653.41648, 0.581283}, {14245.116716, 0.410442}, {90.659485, 0.26767}, {3269.131597, 0.781633}},
     {{5442.672761, 0.558864}, {18588.652068, 0.356319}, {313.151032, 0.308785}, {3217.662235, 0.936966}},
     0.97},
    {{{3586.494248, 0.576997}, {13956.144219, 0.407778}, {88.003961, 0.278659}, {3450.337761, 0.764502}},
     {{5114.922844, 0.549216}, {18717.670741, 0.344937}, {296.397423, 0.332946}, {3492.548474, 0.966604}},
     0.94},
    {{{3841.563842, 0.573919}, {13864.172427, 0.427956}, {202.512405, 0.237361}, {3045.122682, 0.791918}},
     {{4423.872157, 0.555974}, {18558.467804, 0.348683}, {592.129864, 0.440726}, {3797.800371, 0.986079}},
     0.87},
};
static_assert(std::size(Designs) == std::size(Characters));

// Below 50 Hz and above 20 kHz the leading and the lagging sound get in phase, and their sum gets up to 3 dB
// louder. So feedback beyond this gain goes through a band-pass, or a slow shift would make it grow for ever.
constexpr double PlainFeedback = 0.69;
constexpr FilterDesign ReturnedBand = {2167, 0.0229};  // half of the power at 50 Hz and at 20 kHz

// How much louder the shifted sound can get with this wave than with a sine wave.
double GetLoudness(const ZSignalGenerator& shape) {
    float wave[ZPieceSize], quarterLater[ZPieceSize];
    shape.Render(wave, 0, 1.0 / ZPieceSize, ZPieceSize);
    shape.Render(quarterLater, 0.25, 1.0 / ZPieceSize, ZPieceSize);
    float power = 1;
    for (int i = 0; i < ZPieceSize; ++i)
        power = std::max(power, wave[i] * wave[i] + quarterLater[i] * quarterLater[i]);
    // The square root would do if the wave and the sound had nothing in common. But a wave with overtones can
    // be in phase with the sound, and then both add up to more.
    return std::pow(power, 0.7);
}

// The scale is cubic: half-way to either end, the shift is an eighth of the largest one.
constexpr ZParameterText DisplayShift{
    [](const ZPluginParameterInfo&, double value) {
        return ZFormatFrequency(LargestShift * value * value * value);
    },
    [](const ZPluginParameterInfo&, const ZString& text) -> std::optional<double> {
        const std::optional<double> hertz = ZReadFrequency(text);
        if (!hertz) return std::nullopt;
        return std::cbrt(*hertz / LargestShift);
    },
};

}  // namespace

ZFrequencyShifterAudioEffectPlugin::ZFrequencyShifterAudioEffectPlugin() {
    using enum ZPluginParameterInfo::Flags;
    using enum ZPluginParameterInfo::Curve;
    Add(dryWet)
        .SetFloat("Dry/wet", "DryWet",
                  "<name>Dry/wet</name> determines how powerful the effect is, thus this is the ratio "
                  "between dry and wet signals.",
                  0, 1, 1, "", &ZParameterTextPercents)
        .With(BoldLabel)
        .Without(NeedsUpdate);
    Add(shift)
        .SetFloat("Shift", "Shift",
                  "<name>Shift</name> defines the amount each frequency is shifted. The more you move each "
                  "frequency, the more they will lose harmonic relationship and start sounding dirty and "
                  "distorted.",
                  -1, 1, 0, "", &DisplayShift)
        .With(Interpolated | BoldLabel);
    Add(width)
        .SetFloat("Width", "Width",
                  "<name>Width</name> defines how the shift differs between the channels. The first channel "
                  "is shifted by Shift, the second one by Shift * Width, the next one by Shift * Width * "
                  "Width and so on. With a shift of 100 Hz and a width of -100% the left channel is shifted "
                  "by +100 Hz and the right one by -100 Hz.",
                  -2, 2, 1, "", &ZParameterTextPercents)
        .With(Interpolated);
    Add(feedback)
        .SetFloat("Feedback", "FeedBack",
                  "<name>Feedback</name> controls how much of the output signal is sent back with some "
                  "delay. As a result such a signal is shifted once more every time it is fed back. This "
                  "results in sequences with constantly changing spectrum.",
                  0, 0.99, 0, "", &ZParameterTextPercents)
        .Without(NeedsUpdate);
    Add(delay)
        .SetFloat("Delay", "FeedBackDelay",
                  "<name>Delay</name> determines the feedback delay. You can also use synchronization below "
                  "to make the delay adjust to the song's tempo.",
                  0, 1, 0.01, "", &ZParameterTextTimeMS)
        .SetCurve(Square);
    Add(character).SetEnum("Character", "Character",
                           "<name>Character</name> selects the filters that the shifter is built of. It only "
                           "changes the character of the sound.",
                           Characters, 0);
    Add(prefiltering)
        .SetSwitch("Prefiltering", "Prefiltering",
                   "<name>Prefiltering</name> removes the frequencies that the shift would move below 0 Hz "
                   "or above the highest possible frequency. Otherwise they appear as aliasing.",
                   true)
        .Without(NeedsUpdate);
    for (ZPluginParameterInfo* row : sync.GetRows()) Add(*row);
    sync.enable.columns = 2;
    // Only the delay follows the song, and it has no phase.
    sync.phase.SetFloat("Reserved", "Reserved", "Reserved", 0, 0, 0, "").With(HiddenInPanel);

    info.specialParameters.Add({.object = &shape, .name = "Shape"});
    info.flags.SetBits(ZPluginInfo::NoScrolling | ZPluginInfo::NeedsHostTime);
}

void ZFrequencyShifterAudioEffectPlugin::Prepare(int newChannelCount, int newSampleRate) {
    ZAudioEffectPlugin::Prepare(newChannelCount, newSampleRate);
    presentCharacter.Prepare(character.GetIndex(), sampleRate);
    for (int i = 0; i < channelCount; ++i) {
        Channel& channel = channels[i];
        channel.phase = 0;
        channel.leadingStates = channel.laggingStates = {};
        channel.highPass = channel.lowPass = {};
        channel.returned = {};
        channel.feedback.Prepare(static_cast<int>(sampleRate * LongestDelay));
        // Synchronisation uses this length until the host tells a tempo.
        channel.feedback.SetLength(sampleRate / 100);
    }
}

void ZFrequencyShifterAudioEffectPlugin::Update() {
    ZLockGuard guard(lock);
    if (sampleRate <= 0) return;
    const QuadratureDesign& design = Designs[presentCharacter.Get()];
    for (size_t i = 0; i < leading.size(); ++i) {
        design.leading[i].Apply(leading[i], AllPass, sampleRate);
        design.lagging[i].Apply(lagging[i], AllPass, sampleRate);
    }
    ReturnedBand.Apply(returnedBand, BandPass, sampleRate);
    loudness = GetLoudness(shape);
    UpdateOscillators();

    if (!sync.enabled)
        for (int i = 0; i < channelCount; ++i)
            channels[i].feedback.SetLength(static_cast<int>(sampleRate * delay.Get()));
    sync.UpdateRateFactor();
    SetParameterEnabled(delay, !sync.enabled);
}

// An index below 0 means that the shape was drawn or automated.
void ZFrequencyShifterAudioEffectPlugin::OnParameterChange(int index) {
    if (index < 0) info.flags.SetBits(ZPluginInfo::UpdatePending);
}

void ZFrequencyShifterAudioEffectPlugin::UpdateOscillators() {
    double hertz = LargestShift * std::pow(shift.Get(), 3);
    for (int i = 0; i < channelCount; ++i) {
        Channel& channel = channels[i];
        const double periods = hertz / sampleRate;
        channel.increment = periods - std::floor(periods);
        if (std::exchange(channel.hertz, hertz) != hertz) channel.stillLength = 0;
        channel.highPass.isWanted = hertz < -20;
        channel.lowPass.isWanted = hertz > 20;
        if (channel.highPass.isWanted) channel.highPass.Set(HighPass, -hertz, sampleRate);
        if (channel.lowPass.isWanted)
            channel.lowPass.Set(LowPass, std::max(sampleRate / 2 - hertz, 20.0), sampleRate);
        hertz *= width.Get();
    }
}

void ZFrequencyShifterAudioEffectPlugin::Channel::GlideTo(double target, double targetIncrement, int count,
                                                          double sampleRate, double fastest) {
    if (std::abs(ZWrapTurn(target - phase)) < 1e-9) phase = target;
    increment = targetIncrement + ZGetGlide(phase, target, count, sampleRate, fastest);
}

void ZFrequencyShifterAudioEffectPlugin::GuideOscillators(int count) {
    const Channel& first = channels[0];
    // A gliding wave detunes the sound, and one with another phase partly cancels the dry sound or other
    // channels. So the glide to phase 0 is slow only without a dry sound and with one shift for all channels.
    const double glideToRest = dryWet.Get() == 1 && width.Get() == 1 ? SlowGlide : ZFastestGlide;
    for (int i = 0; i < channelCount; ++i) {
        Channel& channel = channels[i];
        // At a shift of 0 the wave glides back to phase 0, because the phase of the sound would stay shifted
        // otherwise. A shift that only passes 0 changes nothing.
        if (std::abs(channel.hertz) < SmallestShift && channel.stillLength >= sampleRate / 10)
            channel.GlideTo(0, 0, count, sampleRate, glideToRest);
        else if (i > 0 && width.Get() == 1)
            // All channels are shifted by the same wave.
            channel.GlideTo(first.phase, first.increment, count, sampleRate, ZFastestGlide);
        channel.stillLength = std::min(channel.stillLength + count, sampleRate);
    }
}

void ZFrequencyShifterAudioEffectPlugin::FollowTempo(const ZHostTimeInfo& time) {
    int length = sync.GetSyncLength(time, sampleRate) / 2;
    if (length < 1) length = channels[0].feedback.GetLength();
    for (int i = 0; i < channelCount; ++i) channels[i].feedback.SetLength(length);
}

void ZFrequencyShifterAudioEffectPlugin::Process(const ZHostTimeInfo& time, const float* const* inputs,
                                                 float* const* outputs, int count) {
    if (presentCharacter.Follow(character.GetIndex())) Update();
    if (sync.enabled) FollowTempo(time);
    GuideOscillators(count);
    Ramps ramps{dryWet.PrepareRamp(count), feedback.PrepareRamp(count)};
    ramps.length = count;
    ramps.feedsBack = ramps.feedback.moving || ramps.feedback.start > 0;
    ramps.prefilters = prefiltering.IsOn();

    // No longer than the feedback's delay, so that no piece needs its own output.
    const int pieceSize =
        ramps.feedsBack ? std::min(ZPieceSize, channels[0].feedback.GetLength()) : ZPieceSize;
    for (int first = 0; first < channelCount; first += 2)
        for (int start = 0; start < count; start += pieceSize)
            ProcessPiece(first, std::min(2, channelCount - first), ramps, inputs, outputs, start,
                         std::min(pieceSize, count - start));
    for (int i = 0; i < channelCount; ++i) channels[i].phase = shape.WrapPhase(channels[i].phase);
    presentCharacter.EndBlock(count);
}

// Processes one channel or two: the filters take little longer for two than for one.
void ZFrequencyShifterAudioEffectPlugin::ProcessPiece(int first, int laneCount, const Ramps& ramps,
                                                      const float* const* inputs, float* const* outputs,
                                                      int start, int count) {
    float leadingSounds[2][ZPieceSize], laggingSounds[2][ZPieceSize];
    for (int lane = 0; lane < laneCount; ++lane) {
        Channel& channel = channels[first + lane];
        float* const sound = leadingSounds[lane];
        std::copy_n(inputs[first + lane] + start, count, sound);
        if (ramps.feedsBack) FeedBack(channel, ramps, sound, start, count);
        for (Prefilter* filter : {&channel.highPass, &channel.lowPass})
            filter->Process(sound, count, ramps.prefilters, 1 / (ZFadeSeconds * sampleRate));
        std::copy_n(sound, count, laggingSounds[lane]);
    }

    Channel &left = channels[first], &right = channels[first + laneCount - 1];
    const auto filter = [&](const Sections& sections, States Channel::*states, float(*sounds)[ZPieceSize]) {
        SectionState* const lanes[] = {(left.*states).data(), (right.*states).data()};
        float* const samples[] = {sounds[0], sounds[1]};
        ProcessChannels(sections.data(), lanes, sections.size(), samples, laneCount, count);
    };
    filter(lagging, &Channel::laggingStates, laggingSounds);
    filter(leading, &Channel::leadingStates, leadingSounds);

    // With a width of 100% both channels are shifted by the same wave.
    const bool isSameWave = left.phase == right.phase && left.increment == right.increment;
    float leadingWave[ZPieceSize], laggingWave[ZPieceSize];
    for (int lane = 0; lane < laneCount; ++lane) {
        Channel& channel = channels[first + lane];
        if (lane == 0 || !isSameWave) {
            shape.Render(laggingWave, channel.phase, channel.increment, count);
            shape.Render(leadingWave, channel.phase + 0.25, channel.increment, count);
        }
        channel.phase += count * channel.increment;

        float* const shifted = leadingSounds[lane];
        ZVectorMultiply(laggingSounds[lane], laggingSounds[lane], laggingWave, count);
        ZVectorMultiply(shifted, shifted, leadingWave, count);
        ZVectorAdd(shifted, laggingSounds[lane], count);
        presentCharacter.FadePiece(shifted, start, count, ramps.length);
        PutOut(channel, ramps, shifted, inputs[first + lane] + start, outputs[first + lane] + start, start,
               count);
    }
}

void ZFrequencyShifterAudioEffectPlugin::Prefilter::Set(ZFilterType type, double corner, double sampleRate) {
    for (BiquadSection& section : sections) section.Set(type, 0, corner, sampleRate, 0.7);
}

void ZFrequencyShifterAudioEffectPlugin::Prefilter::Process(float* sound, int count, bool isOn,
                                                            double fadeStep) {
    const double target = isOn && isWanted ? 1 : 0;
    if (level == Unheard) level = target;
    if (level == 0) {
        if (target == 0) return;
        states = {};
    }
    const bool isFading = level != target;
    float before[ZPieceSize];
    if (isFading) std::copy_n(sound, count, before);
    ProcessSections(sections.data(), states.data(), 4, sound, sound, count);
    if (!isFading) return;
    for (int i = 0; i < count; ++i) {
        level = target > level ? std::min(level + fadeStep, 1.0) : std::max(level - fadeStep, 0.0);
        sound[i] = before[i] + ZFadeIn(level) * (sound[i] - before[i]);
    }
}

void ZFrequencyShifterAudioEffectPlugin::FeedBack(Channel& channel, const Ramps& ramps, float* sound,
                                                  int start, int count) {
    float returned[ZPieceSize], band[ZPieceSize] = {};
    channel.feedback.PeekOldest(returned, count);
    const auto first = static_cast<float>(ramps.feedback.start + start * ramps.feedback.step);
    const auto step = static_cast<float>(ramps.feedback.step);
    const auto plain = static_cast<float>(PlainFeedback / loudness);
    const auto most = static_cast<float>(Designs[presentCharacter.Get()].mostFeedback / loudness);
    if (std::max(first, first + static_cast<float>(count) * step) > plain)
        ProcessSections(&returnedBand, &channel.returned, 1, returned, band, count);
    for (int i = 0; i < count; ++i) {
        const float gain = std::min(first + static_cast<float>(i) * step, most);
        const float plainGain = std::min(gain, plain);
        returned[i] = plainGain * returned[i] + (gain - plainGain) * band[i];
    }
    if (ZVectorMaxAbs(returned, count) > ZStraightFeedback)
        std::transform(returned, returned + count, returned, ZBendFeedback<float>);
    ZVectorAdd(sound, returned, count);
}

void ZFrequencyShifterAudioEffectPlugin::PutOut(Channel& channel, const Ramps& ramps, float* shifted,
                                                const float* input, float* output, int start, int count) {
    for (int i = 0; i < count; ++i) {
        const auto wet = static_cast<float>(ramps.dryWet.start + (start + i) * ramps.dryWet.step);
        output[i] = (1 - wet) * input[i] + wet * shifted[i];
    }
    ZSilenceInvalid(shifted, count);
    channel.feedback.Write(shifted, count);
}

void ZFrequencyShifterAudioEffectPlugin::SerializeSettings(ZStoreContext& context) {
    shape.Store(context.Child("Shape"));
}
