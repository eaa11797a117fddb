#pragma once

#include <span>

#include "dsp/gliding_sections.h"
#include "plugin/effect.h"
#include "plugins/equalizer/equalizer_base.h"

// The filters that the equalizer's settings ask for, with the memory of each channel. Update can change them
// while the sound goes on, without a click: they glide to new frequencies and gains. When filters are added
// or removed, or change their type, the former set runs on for a moment and fades out.
class ZEqualizerProcessor {
    using Section = ZAudioFilters::BiquadSection;
    using Band = ZEqualizerBase::BandPoint;

    // For each band either the filter itself with its harmonics, or its repetitions.
    static constexpr int MaxSections = ZEqualizerBase::BandCount * (1 + Band::HarmonicCount);
    static_assert(Band::MaxOrder <= Band::HarmonicCount);
    static constexpr int MaxPassSections = std::tuple_size_v<decltype(ZAudioFilters::Filter::sections)>;

public:
    // A copy of the filters, from which a curve is drawn without the lock.
    struct Response {
        // In decibels.
        double GetLevel(double hertz) const;

        std::array<Section, MaxSections> sections;
        int sectionCount = 0;
        ZAudioFilters::Filter highPass, lowPass;
    };

    // Clears the memory of all channels.
    void Reset();
    // The mix scales the gain of all bands; 0 switches them off.
    void Update(const ZEqualizerBase& settings, double sampleRate, double mix);
    // In place.
    void Process(float* const* samples, int channelCount, int count);

    int GetSectionCount() const { return designs[present].sectionCount; }
    Response GetResponse() const { return designs[present]; }

private:
    // Identifies a section from one design to the next: its memory moves with its role, wherever that stands
    // in the list.
    struct Role {
        enum Kind { Normal, Solo, Region } kind = Normal;
        int band = 0;
        int number = 0;  // of the harmonic or repetition
        ZFilterType type = ZFilterType::BandPass;
        bool operator==(const Role&) const = default;
    };
    struct Design : Response {
        void Make(const ZEqualizerBase& settings, double sampleRate, double mix);
        std::span<const Role> GetRoles() const { return std::span(roles).first(sectionCount); }
        bool HasFiltersOf(const Design& other) const;

    private:
        Section& AddSection(Role role);
        void AddBand(const Band& band, int index, double sampleRate, double mix);
        void LimitHarmonics(int first);
        void AddSoloBand(const Band& band, int index, double sampleRate, double mix);
        void SetPasses(const ZEqualizerBase& settings, double sampleRate);

        std::array<Role, MaxSections> roles;
    };
    // The memory of all channels.
    struct Memory {
        template <int maxSections>
        using Sections = ZAudioFilters::GlidingSections<maxSections, ZAudioEffectPlugin::MaxChannels>;

        Sections<MaxSections> sections;
        Sections<MaxPassSections> highPass, lowPass;
    };

    void MoveMemory(const Design& before);
    void FadeOut(const Design& before);
    void ProcessSince(int fading, float* const* samples, int channelCount, int count);
    static void Run(const Response& filters, Memory& memory, float* const* samples, int channelCount,
                    int count);

    // The present design and the one before, which the next update overwrites.
    std::array<Design, 2> designs;
    int present = 0;
    Memory memory;
    bool hasPlayed = false;

    // A ring buffer of former sets of filters, each of which is cross-faded into the next one.
    struct Fading {
        Response filters;
        Memory memory;
        int done = 0;
    };
    std::array<Fading, 16> fadings;
    int oldestFading = 0;
    int fadingCount = 0;
    int fadeLength = 0;
};
