#include "plugins/modulation/phaser/phaser.h"

#include "dsp/pieces.h"
#include "dsp/vector.h"

// The loops over the samples are worth the compiler's full effort.
#pragma GCC optimize("O3")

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
                  "<name>Min frequency</name> defines minimal phaser oscillator frequency.", std::log10(100),
                  std::log10(10000), std::log10(400), "", &ZDisplayLogRate);
    Add(maximumFrequency)
        .SetFloat("Max frequency", "MaxFreq",
                  "<name>Max frequency</name> defines maximal phaser oscillator frequency.", std::log10(100),
                  std::log10(10000), std::log10(1600), "", &ZDisplayLogRate);
    Add(rate)
        .SetFloat("Rate", "rate",
                  "<name>Rate</name> defines rate of the phaser low-frequency oscillator, that walks between "
                  "minimal and maximal frequency.",
                  std::log10(0.1), std::log10(10), std::log10(2), "", &ZDisplayLogRate)
        .With(BoldLabel);
    Add(feedback).SetFloat("Feedback", "feedback", "<name>Feedback</name> defines phase signal feedback.", 0,
                           1, 0.7, "", &ZParameterTextGainSquared);
    Add(stages).SetInt("Mode", "delays",
                       "<name>Mode</name> defines number of phaser delays which changes the sound character.",
                       1, MaxStageCount, 6, "");
    AddPhaseDifference(phaseDifference, 0.5);
    AddShapeAndSync();
}

void ZPhaserAudioEffectPlugin::Prepare(int newChannelCount, int newSampleRate) {
    ZAudioEffectPlugin::Prepare(newChannelCount, newSampleRate);
    chains = {};
    join.Clear();
}

void ZPhaserAudioEffectPlugin::Update() {
    ZLockGuard guard(lock);
    if (sampleRate <= 0) return;
    lowest = 2 * std::pow(10, minimumFrequency.Get()) / sampleRate;
    highest = 2 * std::pow(10, maximumFrequency.Get()) / sampleRate;
    feedbackGain = feedback.Get() * feedback.Get();

    const int newCount = stages.GetIndex();
    for (AllPassChain& chain : chains)
        for (int stage = stageCount; stage < newCount; ++stage) chain.stages[stage] = Pair{};
    stageCount = newCount;

    join.Request();
    UpdateRate();
}

void ZPhaserAudioEffectPlugin::Process(const ZHostTimeInfo& time, const float* const* inputs,
                                       float* const* outputs, int count) {
    FollowHost(time);
    const auto mix = dryWet.PrepareRamp(count);

    for (int first = 0; first < channelCount; first += 2) {
        const int laneCount = std::min(2, channelCount - first);
        ZForEachPiece(count, [&](int start, int length) {
            // The last channel may be alone.
            Pair samples[ZPieceSize] = {}, coefficients[ZPieceSize] = {};
            for (int lane = 0; lane < laneCount; ++lane) {
                const int channel = first + lane;
                const double channelPhase = phase + channel * phaseDifference.Get() + start * increment;
                ReadCoefficients(coefficients, lane, channelPhase, length);
                const float* input = inputs[channel] + start;
                for (int i = 0; i < length; ++i) samples[i][lane] = input[i] + ZAntiDenormal;
            }
            chains[first / 2].Process(samples, coefficients, length, stageCount, feedbackGain);
            for (int lane = 0; lane < laneCount; ++lane) {
                const float* input = inputs[first + lane] + start;
                float* output = outputs[first + lane] + start;
                for (int i = 0; i < length; ++i) {
                    const double wet = mix.start + (start + i) * mix.step;
                    const double dry = input[i] + ZAntiDenormal;
                    output[i] = static_cast<float>(dry + wet * (samples[i][lane] - dry));
                }
            }
        });
    }
    Advance(count);
    join.Apply(outputs, channelCount, count);
}

void ZPhaserAudioEffectPlugin::ReadCoefficients(Pair* coefficients, int lane, double channelPhase,
                                                int count) const {
    float wave[ZPieceSize];
    shape.Render(wave, channelPhase, increment, count);
    for (int i = 0; i < count; ++i) {
        const double corner = lowest + (wave[i] + 1) * 0.5 * (highest - lowest);
        coefficients[i][lane] = (1 - corner) / (1 + corner);
    }
}

// With feedback each sample waits for all filters of the one before it, so this path is kept short.
void ZPhaserAudioEffectPlugin::AllPassChain::Process(Pair* samples, const Pair* coefficients, int count,
                                                     int stageCount, double feedback) {
    constexpr Pair Loudest = {100, 100};
    Pair latest = output;  // the member would go through memory
    for (int i = 0; i < count; ++i) {
        const Pair coefficient = coefficients[i], squared = coefficient * coefficient;
        Pair sample = samples[i] + latest * feedback;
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
        // With full feedback, steep sweeps would make the sound louder without end. The next sample would
        // wait for a minimum and a maximum, but not for a branch that is hardly ever taken.
        const auto isTooLoud = (sample > Loudest) | (sample < -Loudest);
        if (isTooLoud[0] | isTooLoud[1]) [[unlikely]] {
            sample = sample > Loudest ? Loudest : sample;
            sample = sample < -Loudest ? -Loudest : sample;
        }
        samples[i] = latest = sample;
    }
    output = latest;
    // The feedback would keep a sample that is no number for ever.
    if (!std::isfinite(output[0] + output[1])) *this = {};
}

void ZPhaserAudioEffectPlugin::ProcessSilence(int count) {
    Advance(count);
    chains = {};
    join.Clear();
}
