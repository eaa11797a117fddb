#pragma once

#include "dsp/filters.h"
#include "plugin/effect.h"
#include "plugins/equalizer/equalizer_base.h"

// The filters that the equalizer's settings ask for, with the memory of each channel. Update makes them anew
// while the sound goes on: what the channels went through is kept, so that nothing clicks.
class ZEqualizerProcessor {
public:
    // Forgets what the channels went through.
    void Reset();
    // The mix scales the gain of all bands; 0 switches them off.
    void Update(const ZEqualizerBase& settings, double sampleRate, double mix);
    // `in` may be `out`.
    void Process(int channel, const float* in, float* out, int count);

    int GetSectionCount() const { return sectionCount; }

private:
    using Section = ZAudioFilters::BiquadSection;
    using Band = ZEqualizerBase::BandPoint;

    void AddBand(const Band& band, double sampleRate, double mix);
    void AddSoloBand(const Band& band, double sampleRate, double mix);
    void UpdatePasses(const ZEqualizerBase& settings, double sampleRate);

    // Of each band, either the filter itself with its harmonics or its repetitions.
    static constexpr int MaxSections = ZEqualizerBase::BandCount * (1 + Band::HarmonicCount);
    static_assert(Band::MaxOrder <= Band::HarmonicCount);

    std::array<Section, MaxSections> sections;
    int sectionCount = 0;
    bool wasSolo = false;
    // Without sections they are off.
    ZAudioFilters::Filter highPass, lowPass;

    struct ChannelState {
        std::array<ZAudioFilters::SectionState, MaxSections> sections;
        ZAudioFilters::FilterState highPass, lowPass;
    };
    std::array<ChannelState, ZAudioEffectPlugin::MaxChannels> channels;
};
