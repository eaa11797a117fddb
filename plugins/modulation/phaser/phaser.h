#pragma once

#include <array>

#include "plugins/modulation/lfo_effect.h"

// Shifts the phase of each frequency differently, by a chain of up to ten all-pass filters with feedback, and
// mixes the result with the dry sound. That leaves notches, which an LFO moves.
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
        std::array<Pair, MaxStageCount> stages{};
        Pair returned{};
        Pair latestWidth = {1, 1};  // 1 − coefficient²
    };
    struct Settings {
        bool operator==(const Settings&) const = default;

        int stageCount = 0;
        double feedback = 0;
        double lowest = 0, highest = 0;  // frequencies as parts of half the sample rate
    };
    struct Filters {
        void Process(int pair, Pair* samples, const float* leftWave, const float* rightWave, int count);

        Settings settings;
        std::array<AllPassChain, MaxChannels / 2> chains{};
    };

    void Restart();
    void FollowSettings();
    void ProcessPair(int pair, Pair* samples, const float* leftWave, const float* rightWave, int count);

    ZPluginParameterInfo dryWet, minimumFrequency, maximumFrequency, feedback, stages, phaseDifference;

    Settings wanted;
    Filters present;
    // The filters with the previous settings, which run on for a moment and fade out.
    Filters former;
    int faded = 0, fadeLength = 0;  // in samples
    bool hasPlayed = false;
};
