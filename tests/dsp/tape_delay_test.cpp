#include "dsp/tape_delay.h"

#include <gtest/gtest.h>

#include <cmath>
#include <random>
#include <vector>

#include "dsp/delay.h"
#include "tests/support/allocations.h"

namespace {

TEST(TapeDelay, DelaysByItsLength) {
    for (const int length : {1, 5, 100}) {
        ZTapeDelay delay;
        delay.Prepare(100);
        delay.SetLength(length);
        std::vector<float> samples(1000);
        for (int i = 0; i < 1000; ++i) samples[i] = float(i + 1);
        delay.Process(samples.data(), 1000);
        for (int i = 0; i < 1000; ++i) ASSERT_EQ(samples[i], std::max(i + 1 - length, 0)) << length;

        delay.Clear();
        delay.SetLength(100);
        delay.PeekOldest(samples.data(), 100);
        EXPECT_EQ(std::count(samples.begin(), samples.begin() + 100, 0), 100);
    }
}

// The input is a ramp: interpolation hardly errs on it, but each sample that comes early or late shows.
TEST(TapeDelay, SoundsLikeALineThatIsStretchedAtOnce) {
    constexpr int longest = 3000;
    struct Case {
        int shortestLength, largestChange, longestBlock;
        double tolerance;  // in samples
    };
    const Case cases[] = {
        {1500, longest, 4000, 0.3},  // jumps
        {1000, 3, 64, 0.3},          // ramps
        {2500, 1, 2, 30},            // more changes than there is room for marks
    };
    for (const auto& [shortestLength, largestChange, longestBlock, tolerance] : cases) {
        std::mt19937 random(1);
        const auto draw = [&](int low, int high) { return low + int(random() % (high - low + 1)); };
        ZTapeDelay delay;
        delay.Prepare(longest);
        ZAudioFilters::Delay reference;
        std::vector<float> block(longestBlock);
        int length = shortestLength;
        for (int time = 0; time < 30000;) {
            length = std::clamp(length + draw(-largestChange, largestChange), shortestLength, longest);
            const int count = draw(0, longestBlock);
            for (int i = 0; i < count; ++i) block[i] = float(time + i);
            const size_t allocations = AllocationCount();
            delay.SetLength(length);
            delay.Process(block.data(), count);
            ASSERT_EQ(AllocationCount(), allocations);

            reference.SetLength(length);
            for (int i = 0; i < count; ++i, ++time) {
                const float expected = reference.Tick(float(time));
                // Stretching again and again rounds the corner at which the sound begins.
                if (time > 2 * longest)
                    ASSERT_NEAR(block[i], expected, tolerance) << longestBlock << " " << time;
            }
        }
    }
}

TEST(TapeDelay, ShrinksToOneSampleAndGrowsFromIt) {
    ZTapeDelay delay;
    delay.Prepare(10);
    delay.SetLength(3);
    std::vector<float> samples{3, 4, 5};
    delay.Write(samples.data(), 3);
    delay.SetLength(1);
    delay.SetLength(2);
    delay.Process(samples.data(), 3);
    EXPECT_EQ(samples, (std::vector<float>{3, 3, 3}));
    delay.SetLength(3);
    delay.PeekOldest(samples.data(), 3);
    EXPECT_EQ(samples, (std::vector<float>{4, 4.5, 5}));
}

}  // namespace
