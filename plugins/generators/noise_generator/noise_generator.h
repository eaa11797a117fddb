#pragma once

#include <array>

#include "plugins/generators/generator.h"

// White or pink noise, random clicks, or a random value that changes now and then.
class ZNoiseGeneratorAudioEffectPlugin : public ZGeneratorEffectPlugin {
public:
    ZNoiseGeneratorAudioEffectPlugin();

    void Prepare(int newChannelCount, int newSampleRate) override;
    void Update() override;
    int GetTailSize() override { return -1; }

private:
    // A linear congruential generator, of which the highest bits are used.
    class Random {
    public:
        void Seed();
        // -1 to 1
        float Next() {
            return static_cast<float>(static_cast<double>(static_cast<int64_t>(Advance())) * 0x1p-63);
        }
        // True for this share of the calls.
        bool Happens(double probability) {
            return probability >= static_cast<double>(Advance() >> 11) * 0x1p-53;
        }

    private:
        uint64_t Advance() { return state = state * 214013 + 2531011; }
        uint64_t state = 0;
    };

    // Parallel low-passes whose sum falls by 3 dB per octave.
    struct PinkFilter {
        float Process(double white);
        std::array<double, 6> poles{};
        double previous = 0;
    };

    void Generate(float* const* outputs, int count) override;

    ZPluginParameterInfo mode, probability;
    Random random;
    std::array<PinkFilter, MaxChannels> pinkFilters;
    std::array<float, MaxChannels> stairs{};
};
