#pragma once

#include <array>

#include "dsp/filters.h"

namespace ZAudioFilters {

// One section that glides from one tuning to the next, for all channels. Its latest inputs and outputs cannot
// serve as its memory meanwhile: for another tuning they may be the start of a far louder oscillation, and a
// filter that is tuned up and down would get louder for ever. So while it moves, the section is a
// state-variable filter. Its two states are the ringing, and the slope of that in proportion to the section's
// frequency: no change of the tuning makes them larger.
class Glide {
public:
    bool RestsAt(const BiquadSection& next) const { return rest <= 0 && next.SoundsLike(section); }
    // To be called before a block for which RestsAt is false. Answers whether the section glides, so that the
    // block has to go through Glide::Process.
    bool Follow(const BiquadSection& next, SectionState* const* states, int channelCount);
    // In place.
    void Process(SectionState* const* states, float* const* channels, int channelCount, int count);

private:
    // Two channels side by side in one register.
    using Pair = double __attribute__((vector_size(16)));
    // The coefficients of the state-variable filter, in the order in which Run names them.
    using Loop = std::array<Pair, 6>;

    struct Tuning {
        static Tuning Get(const BiquadSection& section);
        Tuning Approach(const Tuning& target, double part) const;
        Loop GetLoop() const;
        // How much steeper the ringing gets when the input rises.
        double GetPush() const { return damping * (centre - high); }

        double speed, damping;
        double low, centre, high;  // gains at 0 Hz, at the resonance, and at half the sample rate
    };
    void Begin(const BiquadSection& former, SectionState& state);
    void Run(const Loop& from, const Loop& to, double slowing, std::array<SectionState*, 2> states,
             std::array<float*, 2> samples, int count) const;

    BiquadSection section;
    Tuning present = {};
    int rest = 0;  // samples until the glide has ended and settled
};

// Sections in series for several channels. They may be tuned anew before any block, and then glide to the new
// tuning within a few milliseconds, however small the blocks are.
//
//     ZAudioFilters::GlidingSections<10, 2> memory;
//     memory.Process(filter.sections.data(), filter.count, channels, 2, count);
template <int maxSections, int maxChannels>
class GlidingSections {
public:
    // In place.
    void Process(const BiquadSection* sections, int sectionCount, float* const* channels, int channelCount,
                 int count) {
        std::array<SectionState*, maxChannels> memory;
        const auto getMemory = [&](int section) {
            for (int i = 0; i < channelCount; ++i) memory[i] = &states[i][section];
            return memory.data();
        };
        // Neighbouring sections that do not glide are processed in one call, which takes less time.
        int first = 0;
        const auto processResting = [&](int end) {
            if (first < end)
                ProcessChannels(sections + first, getMemory(first), end - first, channels, channelCount,
                                count);
            first = end + 1;
        };
        for (int i = 0; i < sectionCount; ++i) {
            if (glides[i].RestsAt(sections[i]) || !glides[i].Follow(sections[i], getMemory(i), channelCount))
                continue;
            processResting(i);
            glides[i].Process(getMemory(i), channels, channelCount, count);
        }
        processResting(sectionCount);
    }

    // Continues a section with the state of a section of `former`.
    void Take(int section, const GlidingSections& former, int formerSection) {
        glides[section] = former.glides[formerSection];
        for (int i = 0; i < maxChannels; ++i) states[i][section] = former.states[i][formerSection];
    }
    void Free(int section) {
        glides[section] = {};
        for (auto& channel : states) channel[section].Free();
    }

private:
    std::array<Glide, maxSections> glides;
    std::array<std::array<SectionState, maxSections>, maxChannels> states;
};

}  // namespace ZAudioFilters
