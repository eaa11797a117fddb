#pragma once

#include <array>
#include <cstdint>

#include "core/threads/relaxed.h"
#include "dsp/filters.h"

// Measures the loudness of up to eight channels together, as ITU-R BS.1770 defines it: the power of the
// K-weighted sound, averaged over a while. There is no gate, so pauses count. The audio thread feeds the
// meter; any thread may read the loudness.
class ZLoudnessMeterITU1770 {
public:
    enum Measure { Momentary, ShortTerm, Integrated };  // over 0.4 s, 3 s, and since the integration began
    static constexpr int MaxChannels = 8;

    void Prepare(int newChannelCount, double sampleRate);
    void Feed(int channel, const float* samples, int count);
    void FeedSilence(int channel, int count);
    // Must not be called while the meter is being fed.
    void RestartIntegration();

    // In LU: 0 is the usual loudness of a programme, -23 LUFS.
    double GetLoudness(Measure measure) const;

private:
    // The windows move in steps of 10 ms.
    static constexpr int StepsPerSecond = 100;
    static constexpr int StepCount = 3 * StepsPerSecond;

    struct Channel {
        std::array<ZAudioFilters::SectionState, 2> states;
        std::array<ZRelaxed<double>, StepCount> energies;  // sums of squares, one for each step
        ZRelaxed<int> step = 0;                            // the present one
        double energy = 0;                                 // of the present step so far
        int fill = 0;                                      // samples in it
        ZRelaxed<double> integratedEnergy = 0;
        ZRelaxed<int64_t> integratedCount = 0;
    };
    void Add(Channel& channel, double energy, int count);
    double GetPower(const Channel& channel, Measure measure) const;

    ZRelaxed<int> channelCount = 0;
    ZRelaxed<int> stepLength = 1;
    std::array<ZAudioFilters::BiquadSection, 2> weighting;
    std::array<Channel, MaxChannels> channels;
};
