#include "dsp/gliding_sections.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>
#include <vector>

#include "tests/dsp/noise.h"
#include "tests/support/allocations.h"

using namespace ZAudioFilters;

namespace {

constexpr double rate = 44100;

std::vector<float> MakeTone(double hertz, int count) {
    std::vector<float> tone(count);
    for (int i = 0; i < count; ++i) tone[i] = float(std::sin(2 * std::numbers::pi * hertz / rate * i));
    return tone;
}

// Plays a sound through sections, which tune(sections, start) makes anew for each block.
template <int sectionCount, typename Tune>
std::vector<float> Play(std::vector<float> sound, int blockSize, Tune tune) {
    GlidingSections<sectionCount, 1> memory;
    std::array<BiquadSection, sectionCount> sections;
    for (int start = 0; start < int(sound.size()); start += blockSize) {
        tune(sections, start);
        float* const channels[] = {&sound[start]};
        memory.Process(sections.data(), sectionCount, channels, 1,
                       std::min(blockSize, int(sound.size()) - start));
    }
    return sound;
}

float GetPeak(const std::vector<float>& sound, int from = 0) {
    float peak = 0;
    for (size_t i = from; i < sound.size(); ++i) peak = std::max(peak, std::abs(sound[i]));
    return peak;
}

// The peak above `lowest` hertz, where a low tone has nothing but clicks. Its onset does not count.
float MeasureClicks(std::vector<float> sound, double lowest = 5000) {
    Filter highPass;
    highPass.SetHighPass(lowest, rate, 4);
    FilterState state;
    highPass.Process(state, sound.data(), sound.data(), int(sound.size()));
    return GetPeak(sound, 4800);
}

constexpr FilterType glidingTypes[] = {Peak, LowShelf, HighShelf, LowPass, HighPass, BandPass, Notch};

}  // namespace

TEST(GlidingSections, GetNoLouderHoweverFastTheyMove) {
    for (const std::vector<float>& sound : {MakeNoise(24000), MakeTone(40, 24000)})
        for (const FilterType type : glidingTypes)
            for (const int blockSize : {1, 16, 64, 500}) {
                const auto play = [&](double octaves, double decibels, double quality) {
                    return GetPeak(Play<1>(sound, blockSize, [&](auto& sections, int start) {
                        const double swing = std::sin(start / blockSize);
                        sections[0].Set(type, 6 + decibels * swing, 60 * std::exp2(octaves * swing), rate,
                                        4 * std::exp2(quality * swing));
                    }));
                };
                EXPECT_LT(play(0.9, 0, 0), 16) << "frequency of " << int(type) << ", " << blockSize;
                EXPECT_LT(play(0, 12, 0), 16) << "gain of " << int(type) << ", " << blockSize;
                EXPECT_LT(play(0, 0, 2), 16) << "quality of " << int(type) << ", " << blockSize;
            }
}

// These types have a gain of 0 dB at 0 Hz, however they are tuned.
TEST(GlidingSections, LeaveAConstantOffsetAlone) {
    for (const FilterType type : {Peak, HighShelf, LowPass, Notch})
        for (const int blockSize : {16, 500}) {
            const auto output =
                Play<1>(std::vector<float>(48000, 1), blockSize, [&](auto& sections, int start) {
                    const double way = start < 24000 ? 0 : std::sin(start / 1000);
                    sections[0].Set(type, 20 * way, 500 * std::exp2(way), rate, std::exp2(4 * way));
                });
            for (int i = 20000; i < 48000; ++i) ASSERT_NEAR(output[i], 1, 1e-6) << int(type) << ", " << i;
        }
}

// Neighbours cancel each other, and halfway through all gains change their sign at once.
TEST(GlidingSections, LeapTogether) {
    const auto output = Play<10>(MakeNoise(9600), 64, [](auto& sections, int start) {
        double gain = (start < 4800 ? 20 : -20) + 0.1 * std::sin(start);
        for (BiquadSection& section : sections) section.Set(HighShelf, gain *= -1, 60, rate, 0.7);
    });
    EXPECT_LT(GetPeak(output), 6);
}

TEST(GlidingSections, MoveWithoutAClick) {
    const std::vector<float> tone = MakeTone(100, 48000);
    for (const FilterType type : glidingTypes)
        for (const int blockSize : {16, 480}) {
            const auto play = [&](auto getWay) {
                return MeasureClicks(Play<1>(tone, blockSize, [&](auto& sections, int start) {
                    const double way = getWay(start / rate);
                    sections[0].Set(type, 12 * way, 200 * std::exp2(way / 2), rate, std::exp2(way));
                }));
            };
            const double glide = play([](double time) { return std::sin(2 * std::numbers::pi * time); });
            EXPECT_LT(glide, 1e-5) << int(type) << ", " << blockSize;
            const double leap = play([](double time) { return time < 0.5 ? 0 : 1; });
            EXPECT_LT(leap, 2e-4) << int(type) << ", " << blockSize;
        }
}

// The state that a low tone has left in a filter must not be heard while the frequency rises.
TEST(GlidingSections, RiseWithoutAWhistle) {
    const auto output = Play<1>(MakeTone(110, 9600), 32, [](auto& sections, int start) {
        const double octaves = 5 * std::clamp((start - 4800) / 480.0, 0.0, 1.0);
        sections[0].Set(LowShelf, 12, 110 * std::exp2(octaves), rate, 4);
    });
    EXPECT_LT(MeasureClicks(output, 1000), 0.25);
}

// The state that a tone has left in a filter must not become a thump when the frequency falls far.
TEST(GlidingSections, FallFarWithoutAThump) {
    std::vector<float> sound = MakeTone(1000, 9600);
    std::fill(sound.begin() + 4800, sound.end(), 0.0f);
    const auto output = Play<1>(sound, 32, [](auto& sections, int start) {
        sections[0].Set(HighPass, 0, start < 4800 ? 950 : 20, rate, 10);
    });
    EXPECT_LT(GetPeak(output, 4900), 0.01);
}

// Some time after a movement, the output is that of filters that never moved, in blocks of any size.
TEST(GlidingSections, ArriveAtTheirTuning) {
    const std::vector<float> noise = MakeNoise(48000);
    for (const FilterType type : glidingTypes)
        for (const int blockSize : {1, 100, 483, 5000}) {
            const auto play = [&](bool moves) {
                return Play<2>(noise, blockSize, [&](auto& sections, int start) {
                    const double way = moves && start < 9600 ? std::sin(start) : 0;
                    sections[0].Set(type, 6 + 6 * way, 300, rate, 1);
                    sections[1].Set(Peak, 0, 500, rate, 1 + way / 2);
                });
            };
            const std::vector<float> moved = play(true), rested = play(false);
            for (int i = 38400; i < 48000; ++i)
                ASSERT_NEAR(moved[i], rested[i], 1e-6) << int(type) << blockSize;
        }
}

TEST(GlidingSections, ManyChannelsAndASampleThatIsNoNumber) {
    GlidingSections<1, 3> memory;
    BiquadSection section;
    const size_t allocations = AllocationCount();
    for (int block = 0; block < 20; ++block) {
        section.Set(Peak, block, 1000, rate, 1);
        float sounds[3][64] = {};
        for (float* const sound : sounds) std::fill_n(sound, 64, 0.5f);
        if (block == 10) sounds[1][30] = std::numeric_limits<float>::quiet_NaN();
        float* const channels[] = {sounds[0], sounds[1], sounds[2]};
        memory.Process(&section, 1, channels, 3, 64);
        for (int i = 0; i < 64; ++i) {
            ASSERT_EQ(sounds[0][i], sounds[2][i]);
            if (block > 10) ASSERT_LT(std::abs(sounds[1][i]), 4);
        }
    }
    EXPECT_EQ(AllocationCount(), allocations);
}
