#include "dsp/meter_levels.h"

#include <gtest/gtest.h>

#include <cmath>

TEST(MeterLevels, EveryBarFallsSlowlyAndHoldsItsPeakForTwoSeconds) {
    ZMeterLevels levels;
    levels.SetSampleRate(44100);
    for (const int bar : {0, 7}) {
        const float samples[] = {0.1f, -0.5f, 0.2f};
        levels.AddSamples(bar, samples, 3);
        EXPECT_NEAR(levels.GetLevel(bar), 0.5, 1e-9);

        levels.AddPeak(bar, 0.01, 13230);
        EXPECT_NEAR(levels.GetLevel(bar), 0.5 * std::exp(-0.5), 1e-9);
        levels.AddPeak(bar, 0.01, 88199 - 13230);
        EXPECT_EQ(levels.GetHeldPeak(bar), 0.5);
        levels.AddPeak(bar, 0.02, 1);
        EXPECT_EQ(levels.GetHeldPeak(bar), 0.02);
    }
    EXPECT_EQ(levels.GetMaximum(), 0.5);
}

TEST(MeterLevels, TheMaximumIsResetAlsoWhileNothingPlays) {
    ZMeterLevels levels;
    levels.AddPeak(0, 0.5, 1);
    levels.ResetMaximum();
    EXPECT_EQ(levels.GetMaximum(), 0);
    levels.AddPeak(1, 0.25, 1);
    EXPECT_EQ(levels.GetMaximum(), 0.25);
}

TEST(MeterLevels, WhatIsNotFiniteIsNotTaken) {
    ZMeterLevels levels;
    for (const double peak : {double{INFINITY}, double{NAN}, 1e200}) levels.AddPeak(0, peak, 512);
    EXPECT_LT(levels.GetLevel(0), 1e-6);
    EXPECT_EQ(levels.GetHeldPeak(0), 0);
    EXPECT_EQ(levels.GetMaximum(), 0);
}

TEST(MeterLevels, AGainIsShownFromOneDownToZero) {
    ZGainReductionLevels levels;
    levels.AddGain(0, 2, 512);
    levels.AddGain(1, 0, 512);
    EXPECT_NEAR(levels.GetGain(0), 1, 1e-6);
    EXPECT_EQ(levels.GetGain(1), 0);

    levels.Reset();
    EXPECT_EQ(levels.GetHeldGain(1), 1);
    EXPECT_EQ(levels.GetLowestGain(), 0);
}

TEST(MeterLevels, TheChosenChannelsStayAmongThoseThatExist) {
    ZMeterChannels channels;
    channels.count = 12;
    channels.chosen = 4;
    EXPECT_EQ(channels.GetFirstShown(), 4);
    channels.count = 10;
    EXPECT_EQ(channels.GetFirstShown(), 2);
    channels.count = 2;
    EXPECT_EQ(channels.GetFirstShown(), 0);
    EXPECT_EQ(channels.GetShownCount(), 2);
}
