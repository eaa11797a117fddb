#pragma once

#include <array>

#include "dsp/complex.h"
#include "dsp/vector.h"
#include "values/enums.h"

// Recursive filters made of second-order sections. A BiquadSection holds the coefficients, a SectionState the
// memory of one channel. New coefficients go on with the old memory, so a filter can change while it plays;
// only a very different one starts anew. Filters that move fast, or jump, go through GlidingSections.
//
//     ZAudioFilters::Filter filter;
//     filter.SetLowPass(8000, sampleRate, 2);
//     filter.Process(states[channel], in, out, count);
namespace ZAudioFilters {

using FilterType = ZFilterType;
using enum ZFilterType;
// Types that users cannot choose, so ZFilterType does not list them.
inline constexpr auto AllPass = static_cast<FilterType>(9);
inline constexpr auto AllPass6 = static_cast<FilterType>(10);  // first order

// The memory of one section and one channel: its latest inputs and outputs.
struct SectionState {
    double x1 = 0, x2 = 0, y1 = 0, y2 = 0;
    // The type and frequency of the section in the latest block (see CanContinue).
    FilterType type = Peak;
    double cosW = 0;
    // The memory while the section glides to another tuning (see gliding_sections.h).
    double ringing = 0, slope = 0;

    void Add(double x, double y) {
        x2 = x1;
        x1 = x;
        y2 = y1;
        y1 = y;
    }
    void Free() { *this = {}; }
};

// The memory of ten sections and one channel.
struct FilterState : std::array<SectionState, 10> {
    void Free() { fill({}); }
};

// y = b0·x + b1·x1 + b2·x2 + na1·y1 + na2·y2
struct BiquadSection {
    // Designs the section. The gain (in decibels) matters only to peaks and shelves; the first-order types
    // ignore Q as well. A frequency that is impossible at this sample rate is kept, but the nearest possible
    // one is used.
    void Set(FilterType newType, double newGainDb, double newFrequency, double newSampleRate, double newQ);
    // Designs again for another linear amplitude, 10^(gain / 40), with everything else as it is. Not for the
    // first-order types.
    void ComputeCoefficients(double amplitude);

    // The frequency response at f, for delay = e^(−2πi · f / sampleRate).
    ZComplex GetResponse(const ZComplex& delay) const;

    // Whether the section can go on with the memory of a former one of this type and frequency. Near 0 Hz and
    // near half the sample rate, the memory of a very different section would start a huge oscillation.
    bool CanContinue(FilterType formerType, double formerCosW) const {
        return type == formerType && 4 * (1 - cosW) >= 1 - formerCosW && 4 * (1 + cosW) >= 1 + formerCosW;
    }
    bool SoundsLike(const BiquadSection& other) const {
        return b0 == other.b0 && b1 == other.b1 && b2 == other.b2 && na1 == other.na1 && na2 == other.na2;
    }
    // To be called before each block that goes through Process below: clears a memory that a very different
    // design has left behind.
    void Adopt(SectionState& state) const;
    // One sample.
    double Process(SectionState& state, double x) const {
        const double y =
            b0 * x + b1 * state.x1 + b2 * state.x2 + na2 * state.y2 + ZAntiDenormal + na1 * state.y1;
        state.Add(x, y);
        return y;
    }

    FilterType type = Peak;
    double gainDb = 0;
    double frequency = 0;
    double sampleRate = 0;
    double q = 0;

    double cosW = 0;
    double alpha = 0;

    double b0 = 1, b1 = 0, b2 = 0, na1 = 0, na2 = 0;
};

// Runs a block through sections in series; `in` may be `out`. Without sections nothing is written. Several
// sections in one call take far less time than the same ones in several calls.
void ProcessSections(const BiquadSection* sections, SectionState* states, int sectionCount, const float* in,
                     float* out, int count);

// Processes two channels in place, which takes less time than one after the other.
void ProcessStereoSections(const BiquadSection* sections, std::array<SectionState*, 2> states,
                           int sectionCount, float* const* channels, int count);
// The same for any number of channels; states[i] is the memory of channel i.
void ProcessChannels(const BiquadSection* sections, SectionState* const* states, int sectionCount,
                     float* const* channels, int channelCount, int count);

// Up to ten sections in series.
struct Filter {
    // A Butterworth filter out of 1 … 10 sections of one type.
    void SetCascade(FilterType type, double frequency, double sampleRate, int order);
    // 12 dB per octave and order; order 0 gives 6 dB per octave.
    void SetLowPass(double frequency, double sampleRate, int order);
    void SetHighPass(double frequency, double sampleRate, int order);

    void Process(FilterState& state, const float* in, float* out, int samples) const {
        ProcessSections(sections.data(), state.data(), count, in, out, samples);
    }

    std::array<BiquadSection, 10> sections;
    int count = 0;  // of sections in use
};

}  // namespace ZAudioFilters
