#include "plugins/modulation/phaser/phaser.h"

#include <utility>

#include "dsp/fade.h"
#include "dsp/feedback.h"
#include "dsp/pieces.h"
#include "dsp/vector.h"

ZPhaserAudioEffectPlugin::ZPhaserAudioEffectPlugin() {
    using enum ZPluginParameterInfo::Flags;
    Add(dryWet)
        .SetFloat("Dry/wet", "Depth",
                  "<name>Dry/wet</name> defines how powerful the effect is, thus this is the ratio between "
                  "dry and wet signals.",
                  0, 1, 0.4, "", &ZParameterTextPercents)
        .With(BoldLabel)
        .Without(NeedsUpdate);
    Add(minimumFrequency)
        .SetFloat("Min frequency", "MinFreq",
                  "<name>Min frequency</name> defines the lower end of the sweep.", std::log10(100),
                  std::log10(10000), std::log10(400), "", &ZDisplayLogRate);
    Add(maximumFrequency)
        .SetFloat("Max frequency", "MaxFreq",
                  "<name>Max frequency</name> defines the upper end of the sweep.", std::log10(100),
                  std::log10(10000), std::log10(1600), "", &ZDisplayLogRate);
    Add(rate)
        .SetFloat("Rate", "rate",
                  "<name>Rate</name> defines rate of the phaser low-frequency oscillator, which walks "
                  "between minimal and maximal frequency.",
                  std::log10(0.1), std::log10(10), std::log10(2), "", &ZDisplayLogRate)
        .With(BoldLabel);
    Add(feedback).SetFloat("Feedback", "feedback",
                           "<name>Feedback</name> defines feedback of the phased signal.", 0, 1, 0.7, "",
                           &ZParameterTextGainSquared);
    Add(stages).SetInt(
        "Mode", "delays",
        "<name>Mode</name> defines number of phaser delays, which changes the sound character.", 1,
        MaxStageCount, 6, "");
    AddPhaseDifference(phaseDifference, 0.5);
    AddShapeAndSync();
}

void ZPhaserAudioEffectPlugin::Prepare(int newChannelCount, int newSampleRate) {
    ZLFOEffectPlugin::Prepare(newChannelCount, newSampleRate);
    fadeLength = static_cast<int>(sampleRate * ZFadeSeconds);
    Restart();
}

void ZPhaserAudioEffectPlugin::Restart() {
    present.chains = {};
    hasPlayed = false;
    faded = fadeLength;
}

void ZPhaserAudioEffectPlugin::Update() {
    ZLockGuard guard(lock);
    if (sampleRate <= 0) return;
    wanted = {.stageCount = stages.GetIndex(),
              .feedback = std::min<double>(feedback.Get() * feedback.Get(), ZMostFeedback),
              .lowest = 2 * std::pow(10, minimumFrequency.Get()) / sampleRate,
              .highest = 2 * std::pow(10, maximumFrequency.Get()) / sampleRate};
    UpdateRate();
}

void ZPhaserAudioEffectPlugin::Process(const ZHostTimeInfo& time, const float* const* inputs,
                                       float* const* outputs, int count) {
    FollowHost(time, count);
    const auto mix = dryWet.PrepareRamp(count);
    std::array<Reading, MaxChannels> readings;
    for (int channel = 0; channel < channelCount; ++channel)
        readings[channel] = FollowOffset(channel, channel * phaseDifference.Get(), count);

    ZForEachPiece(count, [&](int start, int length) {
        FollowSettings();
        for (int first = 0; first < channelCount; first += 2) {
            // The last channel may have no partner, and then takes both places.
            const int second = std::min(first + 1, channelCount - 1);
            float waves[2][ZPieceSize];
            for (int channel = first; channel <= second; ++channel) {
                const Reading here = readings[channel].GetAt(start);
                shape.Render(waves[channel - first], here.phase, here.increment, length);
            }
            const float *left = inputs[first] + start, *right = inputs[second] + start;
            Pair samples[ZPieceSize];
            for (int i = 0; i < length; ++i) samples[i] = Pair{left[i], right[i]} + ZAntiDenormal;
            ProcessPair(first / 2, samples, waves[0], waves[second - first], length);
            for (int channel = first; channel <= second; ++channel) {
                const float* input = inputs[channel] + start;
                float* output = outputs[channel] + start;
                for (int i = 0; i < length; ++i) {
                    const double wet = mix.start + (start + i) * mix.step;
                    const double dry = input[i] + ZAntiDenormal;
                    output[i] = static_cast<float>(dry + wet * (samples[i][channel - first] - dry));
                }
            }
        }
        faded = std::min(faded + length, fadeLength);
    });
    hasPlayed = true;
    Advance(count);
}

// One fade after the other: new settings wait until the present one has ended.
void ZPhaserAudioEffectPlugin::FollowSettings() {
    if (faded < fadeLength || wanted == present.settings) return;
    if (hasPlayed) {
        former = present;
        faded = 0;
    }
    for (AllPassChain& chain : present.chains)
        for (int stage = present.settings.stageCount; stage < wanted.stageCount; ++stage)
            chain.stages[stage] = Pair{};
    present.settings = wanted;
}

void ZPhaserAudioEffectPlugin::ProcessPair(int pair, Pair* samples, const float* leftWave,
                                           const float* rightWave, int count) {
    if (faded == fadeLength) return present.Process(pair, samples, leftWave, rightWave, count);
    Pair fading[ZPieceSize];
    std::copy_n(samples, count, fading);
    former.Process(pair, fading, leftWave, rightWave, count);
    present.Process(pair, samples, leftWave, rightWave, count);
    for (int i = 0; i < count; ++i) {
        const double level = ZFadeIn(static_cast<double>(faded + i) / fadeLength);
        samples[i] = fading[i] + level * (samples[i] - fading[i]);
    }
}

// With feedback each sample waits for all filters of the one before it, so this path is kept short.
void ZPhaserAudioEffectPlugin::Filters::Process(int pair, Pair* samples, const float* leftWave,
                                                const float* rightWave, int count) {
    const auto [stageCount, feedback, lowest, highest] = settings;
    // All-pass filters that are tuned down put out more energy than they got. With much feedback steep sweeps
    // alone would keep the sound going, so the filters' memory is scaled down to the energy that it had.
    const bool keepsEnergy = feedback > 0.85;
    auto& [stages, returned, latestWidth] = chains[pair];
    Pair back = returned, width = latestWidth;  // local copies, since members would be stored in every step
    for (int i = 0; i < count; ++i) {
        const Pair wave = {leftWave[i], rightWave[i]};
        const Pair corner = lowest + (wave + 1) * 0.5 * (highest - lowest);
        const Pair coefficient = (1 - corner) / (1 + corner), squared = coefficient * coefficient;
        if (keepsEnergy) {
            const Pair change = (1 - squared) / width;
            const Pair gain = {std::sqrt(std::min(change[0], 1.0)), std::sqrt(std::min(change[1], 1.0))};
            for (Pair& stage : stages) stage *= gain;
        }
        width = 1 - squared;
        Pair sample = samples[i] + back;
        int stage = 0;
        // The second of two filters does not wait for the first: its output is computed from their input.
        for (; stage + 2 <= stageCount; stage += 2) {
            const Pair first = stages[stage];
            const Pair turned = first - coefficient * sample;
            const Pair turnedTwice = (stages[stage + 1] - coefficient * first) + squared * sample;
            stages[stage] = sample + coefficient * turned;
            stages[stage + 1] = turned + coefficient * turnedTwice;
            sample = turnedTwice;
        }
        if (stage < stageCount) {
            const Pair turned = stages[stage] - coefficient * sample;
            stages[stage] = sample + coefficient * turned;
            sample = turned;
        }
        samples[i] = sample;
        back = sample * feedback;
        // The next sample would wait for ZBendFeedback, but not for a branch that is hardly ever taken.
        const auto isLoud = (back > ZStraightFeedback) | (back < -ZStraightFeedback);
        if (isLoud[0] | isLoud[1]) [[unlikely]]
            back = Pair{ZBendFeedback(back[0]), ZBendFeedback(back[1])};
    }
    returned = back;
    latestWidth = width;
    // The feedback would keep NaN or infinity for ever.
    if (!std::isfinite(back[0] + back[1])) chains[pair] = {};
}

void ZPhaserAudioEffectPlugin::ProcessSilence(int count) {
    ZLFOEffectPlugin::ProcessSilence(count);
    Restart();
}
