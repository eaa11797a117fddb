#include "dsp/spectrum/windows.h"

#include <gtest/gtest.h>

#include <cmath>

using enum ZSignalWindowType;

TEST(SignalWindow, FollowsTheFormulaOfEachType) {
    struct Case {
        ZSignalWindowType type;
        double first, second, middle;  // of nine values
    };
    const Case cases[] = {
        {Rectangular, 1, 1, 1},     {Hamming, 0.07672, 0.211929, 1}, {Hann, 0, 0.146447, 1},
        {Blackman, 0, 0.066447, 1}, {Cosine, 0, 0.382683, 1},        {Lanczos, 0.841471, 0.908852, 1},
        {Bartlett, 0, 0.25, 1},     {Gauss, 0.043937, 0.172422, 1},
    };
    for (const Case& test : cases) {
        ZSignalWindow window;
        window.Compute(9, test.type, false);
        EXPECT_NEAR(window.values[0], test.first, 1e-5) << int(test.type);
        EXPECT_NEAR(window.values[1], test.second, 1e-5) << int(test.type);
        EXPECT_NEAR(window.values[4], test.middle, 1e-5) << int(test.type);
        for (int i = 0; i < 4; ++i) EXPECT_NEAR(window.values[i], window.values[8 - i], 1e-6);
    }
}

TEST(SignalWindow, KaiserFollowsItsAttenuation) {
    ZSignalWindow window;
    window.kaiserAttenuation = 60;
    window.Compute(64, Kaiser, false);
    EXPECT_NEAR(window.values[0], 1 / std::cyl_bessel_i(0, 5.65326), 1e-6);
    EXPECT_NEAR(window.values[16],
                std::cyl_bessel_i(0, 5.65326 * std::sqrt(0.75)) / std::cyl_bessel_i(0, 5.65326), 1e-6);
    EXPECT_EQ(window.values[32], 1);

    window.kaiserAttenuation = 19;
    window.Compute(64, Kaiser, false);
    EXPECT_EQ(window.values[0], 1);
}

TEST(SignalWindow, KnowsItsSumsAndComplementsItsHalves) {
    ZSignalWindow window;
    window.Compute(1024, Hann, false);
    EXPECT_NEAR(window.sum, 511.5, 1e-2);
    EXPECT_NEAR(window.sumOfSquares, 383.625, 1e-2);

    window.Compute(1024, Hann, true);
    for (int i = 0; i < 512; ++i) EXPECT_FLOAT_EQ(window.values[i] + window.values[i + 512], 1);
    EXPECT_NEAR(window.sum, 512, 1e-2);
}

TEST(SignalWindow, RefusesUnknownTypes) {
    ZSignalWindow window;
    EXPECT_THROW(window.Compute(16, static_cast<ZSignalWindowType>(9), false), ZException);
}
