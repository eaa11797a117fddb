#include "dsp/spectrum/block_processor.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

// A processor for spectra of two bins that always hold the same value.
struct Subject {
    Subject(int kind, int frameCount, double framesPerSecond = 10)
        : processor(ZBlockProcessor::Create(kind, 2, frameCount, framesPerSecond)) {}

    float Get() const {
        float out[2];
        processor->Output(out, false);
        EXPECT_EQ(out[0], out[1]);
        return out[0];
    }
    float Feed(float value) {
        const float frame[] = {value, value};
        processor->Process(frame);
        return Get();
    }

    std::unique_ptr<ZBlockProcessor> processor;
};

}  // namespace

TEST(BlockProcessor, AveragesTheLatestFrames) {
    for (int kind : {static_cast<int>(ZBlockProcessor::Average), 7}) {
        Subject subject(kind, 3);
        EXPECT_NEAR(subject.Get(), std::log(1e-10), 1e-5);
        for (const auto& [value, mean] : {std::pair(1, 1.0), {2, 1.5}, {3, 2.0}, {4, 3.0}})
            EXPECT_FLOAT_EQ(subject.Feed(value), mean);
        subject.processor->Reset();
        EXPECT_FLOAT_EQ(subject.Feed(5), 5);
        // A pause counts only for a sonogram, but time goes on.
        EXPECT_FLOAT_EQ(subject.Feed(ZBlockProcessor::Silence), 5);
        float row[2];
        subject.processor->Output(row, true);
        EXPECT_FLOAT_EQ(row[0], (5 + ZBlockProcessor::Silence) / 2);
        EXPECT_FLOAT_EQ(subject.Feed(7), 6);
        EXPECT_FLOAT_EQ(subject.Feed(7), 7);
    }
}

// The sum becomes so large that single precision would no longer notice a frame.
TEST(BlockProcessor, AveragesForHours) {
    Subject subject(ZBlockProcessor::AverageInfinite, 1);
    for (int i = 0; i < 4'000'000; ++i) {
        const float frame[] = {-23, -23};
        subject.processor->Process(frame);
    }
    EXPECT_NEAR(subject.Feed(-23), -23, 1e-5);
}

TEST(BlockProcessor, MaximumFallsByOneEachSecond) {
    Subject falling(ZBlockProcessor::Maximum, 1);
    Subject held(ZBlockProcessor::MaximumInfinite, 1);
    EXPECT_EQ(falling.Get(), -400);
    falling.Feed(0);
    held.Feed(0);
    EXPECT_FLOAT_EQ(falling.Feed(-400), -0.1f);
    for (int i = 0; i < 10; ++i) {
        falling.Feed(-400);
        held.Feed(-400);
    }
    EXPECT_NEAR(falling.Get(), -1.1, 1e-5);
    EXPECT_EQ(held.Get(), 0);
    EXPECT_EQ(falling.Feed(2), 2);
}

TEST(BlockProcessor, GoesOnWhereTheFormerOneStopped) {
    for (int kind = 0; kind < ZBlockProcessor::KindCount; ++kind) {
        Subject former(kind, 3), next(kind, 3);
        former.Feed(3);
        next.processor->TakeHistory(*former.processor);
        EXPECT_EQ(next.Get(), 3) << kind;
    }
    Subject former(ZBlockProcessor::Average, 3), longer(ZBlockProcessor::Average, 4);
    former.Feed(3);
    longer.processor->TakeHistory(*former.processor);
    EXPECT_EQ(longer.Feed(1), 1);
}
