#pragma once

#include <span>

#include "dsp/filters.h"
#include "plugin/effect.h"
#include "plugins/equalizer/equalizer_base.h"

// The filters that the equalizer's settings ask for, with the memory of each channel. Update makes them anew
// while the sound goes on: what the channels went through is kept, so that nothing clicks.
class ZEqualizerProcessor {
    using Section = ZAudioFilters::BiquadSection;
    using Band = ZEqualizerBase::BandPoint;

    // For each band either the filter itself with its harmonics, or its repetitions.
    static constexpr int MaxSections = ZEqualizerBase::BandCount * (1 + Band::HarmonicCount);
    static_assert(Band::MaxOrder <= Band::HarmonicCount);

public:
    // A copy of the filters, from which a curve is drawn without the lock.
    struct Response {
        // In decibels.
        double GetLevel(double hertz) const;

        std::array<Section, MaxSections> sections;
        int sectionCount = 0;
        ZAudioFilters::Filter highPass, lowPass;
    };

    // Forgets what the channels went through.
    void Reset();
    // The mix scales the gain of all bands; 0 switches them off.
    void Update(const ZEqualizerBase& settings, double sampleRate, double mix);
    // In place.
    void Process(float* const* samples, int channelCount, int count);

    int GetSectionCount() const { return sectionCount; }
    Response GetResponse() const { return {sections, sectionCount, highPass, lowPass}; }

private:
    // What a section is for. Its memory goes with that, wherever it stands in the list.
    struct Role {
        enum Kind { Normal, Solo, Region } kind = Normal;
        int band = 0;
        int number = 0;  // of the harmonic or repetition
        bool operator==(const Role&) const = default;
    };

    Section& AddSection(Role role);
    void AddBand(const Band& band, int index, double sampleRate, double mix);
    void AddSoloBand(const Band& band, int index, double sampleRate, double mix);
    void MoveMemory(std::span<const Role> formerRoles);
    void UpdatePasses(const ZEqualizerBase& settings, double sampleRate);

    std::array<Section, MaxSections> sections;
    std::array<Role, MaxSections> roles;
    int sectionCount = 0;
    // Without sections they are off.
    ZAudioFilters::Filter highPass, lowPass;

    struct ChannelState {
        std::array<ZAudioFilters::SectionState, MaxSections> sections;
        ZAudioFilters::FilterState highPass, lowPass;
    };
    std::array<ChannelState, ZAudioEffectPlugin::MaxChannels> channels;
};
