#include "dsp/channels.h"

#include <gtest/gtest.h>

#include "dsp/smoothed_value.h"

TEST(Channels, MidAndSideGoThereAndBackInPlace) {
    float left[] = {1, 0.5f, -1}, right[] = {0, 0.5f, 1};
    ZLeftRightToMidSide(left, right, left, right, 3);
    EXPECT_EQ(left[0], 0.5f);
    EXPECT_EQ(right[0], 0.5f);
    EXPECT_EQ(right[1], 0);
    EXPECT_EQ(right[2], -1);
    ZMidSideToLeftRight(left, right, left, right, 3);
    EXPECT_EQ(left[0], 1);
    EXPECT_EQ(right[0], 0);
    EXPECT_EQ(left[2], -1);
    EXPECT_EQ(right[2], 1);
}

TEST(SmoothedValue, ReachesItsTargetWithinABlock) {
    ZSmoothedValue value{1, 0};
    double start, step;
    EXPECT_FALSE(value.PrepareRamp(0, &start, &step));  // an empty block moves nothing
    EXPECT_EQ(start, 0);
    EXPECT_TRUE(value.PrepareRamp(4, &start, &step));
    EXPECT_EQ(start, 0);
    EXPECT_EQ(step, 0.25);
    EXPECT_FALSE(value.PrepareRamp(4, &start, &step));
    EXPECT_EQ(start, 1);
    EXPECT_EQ(step, 0);
}
