#include "dsp/filters.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <numbers>
#include <vector>

#include "tests/dsp/noise.h"
#include "tests/support/allocations.h"

using namespace ZAudioFilters;

namespace {

constexpr double sampleRate = 48000;

// The level in decibels at which the sections let a frequency through, from their impulse response.
double MeasureLevel(const std::vector<BiquadSection>& sections, double frequency) {
    std::vector<float> impulse(1 << 15);
    impulse[0] = 1;
    std::vector<SectionState> states(sections.size());
    ProcessSections(sections.data(), states.data(), int(sections.size()), impulse.data(), impulse.data(),
                    int(impulse.size()));
    std::complex<double> sum = 0;
    const double w = 2 * std::numbers::pi * frequency / sampleRate;
    for (size_t i = 0; i < impulse.size(); ++i) sum += double(impulse[i]) * std::polar(1.0, -w * double(i));
    return 20 * std::log10(std::abs(sum));
}

std::vector<BiquadSection> GetSections(const Filter& filter) {
    return {filter.sections.begin(), filter.sections.begin() + filter.count};
}

}  // namespace

TEST(Filters, SectionsLetThroughWhatTheirTypeSays) {
    struct Case {
        FilterType type;
        double gain, q;
        double low, centre, high;  // levels at 20 Hz, 1 kHz and 20 kHz
    };
    const Case cases[] = {
        {Peak, 12, 2, 0, 12, 0},
        {Peak, -12, 2, 0, -12, 0},
        {LowShelf, 6, 0.7071, 6, 3, 0},
        {HighShelf, 6, 0.7071, 0, 3, 6},
        {LowPass, 0, 0.7071, 0, -3.01, -70.22},
        {LowPass, 0, 4, 0, 12.04, -70.22},
        {HighPass, 0, 0.7071, -67.97, -3.01, 0},
        {LowPass6, 0, 0, 0, -3.00, -23.39},
        {HighPass6, 0, 0, -33.98, -3.00, 0},
        {BandPass, 0, 1, -33.98, 0, -35.11},
        {AllPass, 0, 1, 0, 0, 0},
        {AllPass6, 0, 0, 0, 0, 0},
    };
    for (const Case& test : cases) {
        BiquadSection section;
        section.Set(test.type, test.gain, 1000, sampleRate, test.q);
        const double expected[] = {test.low, test.centre, test.high};
        const double frequencies[] = {20, 1000, 20000};
        for (int i = 0; i < 3; ++i) {
            const double level = MeasureLevel({section}, frequencies[i]);
            EXPECT_NEAR(level, expected[i], 0.05) << int(test.type) << " at " << frequencies[i];
            const auto delay = std::polar(1.0, -2 * std::numbers::pi * frequencies[i] / sampleRate);
            EXPECT_NEAR(20 * std::log10(std::abs(section.GetResponse(delay))), level, 0.01);
        }
    }
    BiquadSection notch;
    notch.Set(Notch, 0, 1000, sampleRate, 1);
    EXPECT_LT(MeasureLevel({notch}, 1000), -60);
    EXPECT_NEAR(MeasureLevel({notch}, 20), 0, 0.01);
}

TEST(Filters, CascadesAreButterworthFilters) {
    for (int order = 1; order <= 10; ++order) {
        Filter filter;
        filter.SetLowPass(1000, sampleRate, order);
        EXPECT_EQ(filter.count, order);
        EXPECT_NEAR(MeasureLevel(GetSections(filter), 1000), -3.01, 0.01) << order;
        EXPECT_NEAR(MeasureLevel(GetSections(filter), 500), 0, 0.3) << order;
        filter.SetHighPass(1000, sampleRate, order);
        EXPECT_NEAR(MeasureLevel(GetSections(filter), 1000), -3.01, 0.01) << order;
    }
    Filter filter;
    filter.SetLowPass(1000, sampleRate, 2);
    EXPECT_NEAR(filter.sections[0].q, 1.306563, 1e-6);
    EXPECT_NEAR(filter.sections[1].q, 0.541196, 1e-6);
    filter.SetHighPass(1000, sampleRate, 0);
    EXPECT_EQ(filter.count, 1);
    EXPECT_EQ(filter.sections[0].type, HighPass6);
}

// The output must not depend on how many sections run together, nor on the size of the blocks.
TEST(Filters, BlocksOfAnyLengthContinueEachOther) {
    const std::vector<float> noise = MakeNoise(300);
    for (int sectionCount = 1; sectionCount <= 23; ++sectionCount) {
        std::vector<BiquadSection> sections(sectionCount);
        for (int i = 0; i < sectionCount; ++i)
            sections[i].Set(Peak, i % 2 ? 6 : -5, 300 * (i + 1), sampleRate, 1);

        std::vector<SectionState> states(sectionCount);
        std::vector<float> expected(noise.size());
        for (size_t i = 0; i < noise.size(); ++i) {
            double sample = noise[i];
            for (int s = 0; s < sectionCount; ++s) sample = sections[s].Process(states[s], sample);
            expected[i] = float(sample);
        }

        for (int blockSize : {1, 2, 5, 11, 64, 300}) {
            std::vector<float> out = noise;
            states.assign(sectionCount, {});
            const size_t allocations = AllocationCount();
            for (int i = 0; i < 300; i += blockSize) {
                const int count = std::min(blockSize, 300 - i);
                ProcessSections(sections.data(), states.data(), sectionCount, &out[i], &out[i], count);
                ProcessSections(sections.data(), states.data(), sectionCount, &out[i], &out[i], 0);
            }
            EXPECT_EQ(AllocationCount(), allocations);
            for (int i = 0; i < 300; ++i) {
                ASSERT_NEAR(out[i], expected[i], 1e-5)
                    << sectionCount << " sections, blocks of " << blockSize;
            }
        }
    }
}

TEST(Filters, ANewDesignKeepsTheMemory) {
    BiquadSection section;
    section.Set(LowPass, 0, 100, sampleRate, 0.7);
    SectionState state;
    std::vector<float> data(20000, 1);
    ProcessSections(&section, &state, 1, data.data(), data.data(), 20000);
    section.Set(LowPass, 0, 120, sampleRate, 0.7);
    float next = 1;
    ProcessSections(&section, &state, 1, &next, &next, 1);
    EXPECT_NEAR(next, 1, 1e-4);
}

// With the state of the previous filter, the new one would begin with huge oscillations.
TEST(Filters, AQuiteDifferentDesignStartsAnew) {
    const struct {
        FilterType type;
        double frequency;
    } designs[] = {{Peak, 15000},    {HighPass, 30}, {Notch, 50},
                   {LowPass, 23970}, {LowPass, 40},  {HighPass6, 40}};
    std::vector<float> noise = MakeNoise(4000), out(noise.size());
    for (const auto& former : designs)
        for (const auto& next : designs) {
            SectionState state;
            for (const auto& [type, frequency] : {former, next}) {
                BiquadSection section;
                section.Set(type, 6, frequency, sampleRate, 0.7);
                ProcessSections(&section, &state, 1, noise.data(), out.data(), int(noise.size()));
            }
            for (const float sample : out)
                ASSERT_LT(std::abs(sample), 3) << int(former.type) << " at " << former.frequency << " to "
                                               << int(next.type) << " at " << next.frequency;
        }
}

TEST(Filters, AreStableWhereNoFilterIsPossible) {
    for (FilterType type : {Peak, LowShelf, HighShelf, LowPass, HighPass, LowPass6, HighPass6, BandPass,
                            Notch, AllPass, AllPass6}) {
        for (double frequency : {-5.0, 0.0, 24000.0, 30000.0}) {
            BiquadSection section;
            section.Set(type, 6, frequency, sampleRate, 1);
            EXPECT_EQ(section.frequency, frequency);
            SectionState state;
            std::vector<float> data = MakeNoise(100000);
            ProcessSections(&section, &state, 1, data.data(), data.data(), int(data.size()));
            for (float sample : data) ASSERT_LT(std::abs(sample), 10) << int(type) << " at " << frequency;
        }
    }
}

TEST(Filters, RecoverFromASampleThatIsNoNumber) {
    Filter filter;
    filter.SetLowPass(1000, sampleRate, 3);
    FilterState state;
    float data[64] = {std::numeric_limits<float>::quiet_NaN()};
    filter.Process(state, data, data, 64);
    std::fill_n(data, 64, 0.5f);
    filter.Process(state, data, data, 64);
    for (float sample : data) EXPECT_LT(std::abs(sample), 1);
}

TEST(Filters, RefuseWhatCannotBeDesigned) {
    BiquadSection section;
    section.Set(LowPass6, 0, 1000, sampleRate, 1);
    EXPECT_THROW(section.ComputeCoefficients(1), ZException);
    ZComplex number(1, 2);
    number /= ZComplex(3, 4);
    EXPECT_NEAR(number.real(), 0.44, 1e-12);
    EXPECT_NEAR(number.imag(), 0.08, 1e-12);
    EXPECT_THROW(number /= ZComplex(0, 0), ZException);
}
