#include "dsp/delay.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <vector>

using ZAudioFilters::Delay;
using ZAudioFilters::Vibrato;

namespace {

std::vector<float> GetContent(Delay& delay) {
    std::vector<float> content(delay.Count());
    for (float& sample : content) sample = delay.Tick(0);
    return content;
}

}  // namespace

TEST(Delay, DelaysByItsLength) {
    Delay delay;
    for (const int length : {1, 5}) {
        delay.SetLength(length);
        delay.Clear();
        for (int i = 1; i < 20; ++i) EXPECT_EQ(delay.Tick(float(i)), std::max(i - length, 0)) << length;
    }
}

TEST(Delay, NewLengthStretchesTheContent) {
    struct Case {
        std::vector<float> before;
        int length;
        std::vector<float> after;
    };
    const Case cases[] = {
        {{1, 4}, 4, {1, 2, 3, 4}}, {{0, 1, 2, 3, 4}, 3, {0, 2, 4}},
        {{7}, 3, {7, 7, 7}},       {{0, 2, 4, 6}, 7, {0, 1, 2, 3, 4, 5, 6}},
        {{3, 4, 5}, 1, {3}},       {{3, 4}, -5, {3}},
        {{1, 2, 3}, 3, {1, 2, 3}},
    };
    for (const auto& [before, length, after] : cases) {
        Delay delay;
        delay.SetLength(int(before.size()));
        delay.Write(100);  // so that the oldest sample is not at index 0 of the ring
        for (const float sample : before) delay.Write(sample);
        delay.SetLength(length);
        EXPECT_EQ(GetContent(delay), after) << before.size() << " to " << length;
    }
}

// Reads between two samples return the sine with exactly their delay, wherever the ring begins.
TEST(Delay, ModulatedReadsAreExactBetweenSamples) {
    struct Case {
        int kernelWidth;
        bool readsSinc;
        double delayAtZero;
        double tolerance;
    };
    const Case cases[] = {{Vibrato::CubicWidth, false, 3, 2e-4}, {Vibrato::SincWidth, true, 20, 2e-5}};
    const auto sine = [](double time) { return std::sin(2 * std::numbers::pi * 0.02 * time); };
    for (const Case& kind : cases) {
        Vibrato line;
        line.SetReach(10, kind.kernelWidth);
        for (int now = 0; now < 200; ++now) {
            for (const double offset : {-20 * std::abs(std::sin(now)), -20.0, 0.0}) {
                if (now < 100) break;
                Vibrato(line).Sweep(&offset, 1, kind.readsSinc, [&](int, float swept) {
                    EXPECT_NEAR(swept, sine(now - kind.delayAtZero + offset), kind.tolerance);
                    return swept;
                });
            }
            line.Write(float(sine(now)));
        }
    }
}

TEST(Delay, SincKernelKeepsTheLevel) {
    const std::vector<float> constant(Delay::SincTapCount, 1.0f);
    for (const double fraction : {0.0, 0.3, 0.9999, 1.0})
        EXPECT_NEAR(ZSincInterpolate(constant.data(), fraction), 1, 4e-5) << fraction;
    std::vector<float> impulse(Delay::SincTapCount);
    impulse[18] = 1;
    EXPECT_EQ(ZSincInterpolate(impulse.data(), 0), 0.8314723729548406f);
}
