#pragma once

#include "dsp/curves/signal_generator.h"
#include "dsp/filters.h"
#include "dsp/quiet_switch.h"
#include "dsp/tape_delay.h"
#include "plugin/audio/host_sync.h"

// Shifts all frequencies by the same number of hertz, which breaks their harmony (single-sideband
// modulation). Two chains of all-pass filters make two sounds that are a quarter of a period apart;
// multiplied by an oscillator and added, they leave only the sums of the frequencies and not the differences.
// With feedback the sound is shifted again and again.
class ZFrequencyShifterAudioEffectPlugin : public ZAudioEffectPlugin {
public:
    ZFrequencyShifterAudioEffectPlugin();

    void Prepare(int newChannelCount, int newSampleRate) override;
    void Update() override;
    void OnParameterChange(int index) override;
    void Process(const ZHostTimeInfo& time, const float* const* inputs, float* const* outputs,
                 int count) override;
    int GetTailSize() override { return -1; }
    void SerializeSettings(ZStoreContext& context) override;

private:
    using Sections = std::array<ZAudioFilters::BiquadSection, 4>;
    using States = std::array<ZAudioFilters::SectionState, 4>;

    // Removes frequencies that the shift would move out of the spectrum. The filter fades in and out.
    struct Prefilter {
        void Set(ZFilterType type, double corner, double sampleRate);
        void Process(float* sound, int count, bool isOn, double fadeStep);

        static constexpr double Unheard = -1;
        bool isWanted = false;
        double level = Unheard;  // before the first block, then 0 … 1
        Sections sections;
        States states;
    };
    struct Channel {
        // Glides to a phase that moves on by `targetIncrement` for each sample, since a jump would be heard.
        void GlideTo(double target, double targetIncrement, int count, double sampleRate, double fastest);

        double phase = 0;      // of the oscillator, in periods
        double increment = 0;  // for each sample
        double hertz = 0;
        int stillLength = 0;  // samples since `hertz` has changed
        Prefilter highPass, lowPass;
        States leadingStates, laggingStates;
        ZAudioFilters::SectionState returned;
        ZTapeDelay feedback;
    };
    // The parameter ramps and switches of one block.
    struct Ramps {
        Ramp dryWet, feedback;
        int length;
        bool feedsBack, prefilters;
    };

    void UpdateOscillators();
    void GuideOscillators(int count);
    void FollowTempo(const ZHostTimeInfo& time);
    void ProcessPiece(int first, int laneCount, const Ramps& ramps, const float* const* inputs,
                      float* const* outputs, int start, int count);
    void FeedBack(Channel& channel, const Ramps& ramps, float* sound, int start, int count);
    void PutOut(Channel& channel, const Ramps& ramps, float* shifted, const float* input, float* output,
                int start, int count);

    ZPluginParameterInfo dryWet, shift, width, feedback, delay, character, prefiltering;
    ZSignalGenerator shape;
    ZAudioPluginHostSync sync;

    ZQuietSwitch<int> presentCharacter;
    Sections leading, lagging;
    ZAudioFilters::BiquadSection returnedBand;
    double loudness = 1;  // of the shape
    std::array<Channel, MaxChannels> channels;
};
