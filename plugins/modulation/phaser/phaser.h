#pragma once

#include <array>

#include "plugins/modulation/block_join_smoother.h"
#include "plugins/modulation/lfo_effect.h"

// Turns the phase of each frequency differently and mixes the result with the dry sound, which leaves
// notches; an LFO moves them. What turns the phase is a chain of up to ten all-pass filters with feedback.
class ZPhaserAudioEffectPlugin : public ZLFOEffectPlugin {
public:
    ZPhaserAudioEffectPlugin();

    void Prepare(int newChannelCount, int newSampleRate) override;
    void Update() override;
    void Process(const ZHostTimeInfo& time, const float* const* inputs, float* const* outputs,
                 int count) override;
    void ProcessSilence(int count) override;
    int GetTailSize() override { return 1024; }

private:
    static constexpr int MaxStageCount = 10;
    // Two channels at once.
    using Pair = double __attribute__((vector_size(16)));
    struct AllPassChain {
        void Process(Pair* samples, const Pair* coefficients, int count, int stageCount, double feedback);

        std::array<Pair, MaxStageCount> stages{};
        Pair output{};
    };

    void ReadCoefficients(Pair* coefficients, int lane, double channelPhase, int count) const;

    ZPluginParameterInfo dryWet, minimumFrequency, maximumFrequency, feedback, stages, phaseDifference;

    std::array<AllPassChain, MaxChannels / 2> chains;
    ZBlockJoinSmoother join;
    // Set by Update.
    int stageCount = 0;
    double feedbackGain = 0;
    double lowest = 0, highest = 0;  // frequencies as parts of half the sample rate
};
