#include "dsp/saturator.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

TEST(SoftSaturator, FollowsTheCurveOfEachShape) {
    const double pi = 3.14159265358979;
    const double atHalf[] = {
        std::sin(pi / 4),
        (0.5970959 - 0.15 * 0.3565235 - 0.15 * 0.2128788) / (1.1941919 - 0.15 * 1.4260943 - 0.15 * 1.7030302),
        0.75,
        0.8,
        std::tanh(pi / 2) / std::tanh(pi),
        0.5 * 3.25 / 1.75,
        std::atan(pi) / std::atan(2 * pi)};
    for (int shape = 0; shape < ZSoftSaturator::ShapeCount; ++shape) {
        ZSoftSaturator saturator;
        saturator.SetShape(shape, 0);
        EXPECT_NEAR(saturator.Shape(0.5), atHalf[shape], 1e-6) << shape;
        EXPECT_EQ(saturator.Shape(-0.5), -saturator.Shape(0.5));
    }
}

TEST(SoftSaturator, IsStraightBelowItsThresholdAndEndsAtFullScale) {
    for (int shape = 0; shape < ZSoftSaturator::ShapeCount; ++shape) {
        for (double threshold : {0.0, 0.5, 1.0}) {
            ZSoftSaturator saturator;
            saturator.SetShape(shape, threshold);
            const double half = saturator.Shape(threshold / 2);
            EXPECT_NEAR(saturator.Shape(threshold / 4), half / 2, 1e-12) << shape;
            EXPECT_NEAR(saturator.Shape(threshold - 1e-9), saturator.Shape(threshold + 1e-9), 1e-8) << shape;
            EXPECT_NEAR(saturator.Shape(1 - 1e-9), 1, 1e-8) << shape;
            for (double loud : {1.0, 2.0, 1e300, std::numeric_limits<double>::infinity()}) {
                EXPECT_EQ(saturator.Shape(loud), 1);
                EXPECT_EQ(saturator.Shape(-loud), -1);
            }
            EXPECT_TRUE(std::isnan(saturator.Shape(std::numeric_limits<double>::quiet_NaN())));
        }
    }
}

TEST(SoftSaturator, AcceptsShapesThatItDoesNotHave) {
    ZSoftSaturator saturator;
    saturator.SetShape(12, 0.5);
    EXPECT_EQ(saturator.Shape(1), 1);
}
