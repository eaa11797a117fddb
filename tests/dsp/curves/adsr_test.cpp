#include "dsp/curves/adsr.h"

#include <gtest/gtest.h>

#include "tests/support/allocations.h"

namespace {

void ExpectValues(ZADSR& adsr, std::initializer_list<std::pair<double, double>> values) {
    for (const auto& [x, value] : values) {
        adsr.curve.Rewind(x);
        EXPECT_NEAR(adsr.curve.GetValue(x), value, 1e-6) << x;
    }
}

}  // namespace

TEST(ADSR, RunsThroughItsStages) {
    ZADSR adsr;
    adsr.sampleRate = 1000;
    adsr.delay = 0.1;
    adsr.attack = 0.2;
    adsr.hold = 0.3;
    adsr.decay = 0.4;
    adsr.release = 0.5;
    adsr.sustain = 0.6;
    adsr.UpdateEnvelope();
    EXPECT_EQ(adsr.decayEnd, 1000);
    EXPECT_EQ(adsr.sustainEnd, 1050);
    EXPECT_EQ(adsr.releaseEnd, 1550);
    ExpectValues(adsr, {{0, 0},
                        {99, 0},
                        {200, 0.5},
                        {300, 1},
                        {600, 1},
                        {800, 0.8},
                        {1000, 0.6},
                        {1050, 0.6},
                        {1300, 0.3},
                        {1550, 0},
                        {1e9, 0}});

    adsr.attackShape = 1;
    adsr.releaseShape = 1;
    adsr.UpdateEnvelope();
    ExpectValues(adsr, {{200, 1 - 1 / 16.0}, {1300, 0.6 * (1 - 1 / 16.0)}});
}

// Ten seconds of silence before an attack of a millisecond.
TEST(ADSR, ShortStagesAreExactAfterLongOnes) {
    ZADSR adsr;
    adsr.delay = 10;
    adsr.attack = 0.001;
    adsr.attackShape = -1;
    adsr.UpdateEnvelope();
    ExpectValues(adsr, {{adsr.delayEnd, 0}, {adsr.delayEnd + 22.05, 1 / 16.0}, {adsr.attackEnd, 1}});
}

TEST(ADSR, DrawnReleaseStartsWhereTheAttackEnds) {
    ZADSR adsr;
    adsr.sampleRate = 1000;
    adsr.attack = 0.1;
    adsr.release = 0.2;
    adsr.customShape = true;
    adsr.attackEnvelope.points.back().y = 0.5;
    adsr.UpdateEnvelope();
    EXPECT_EQ(adsr.holdEnd, adsr.attackEnd);
    ExpectValues(adsr, {{50, 0.25}, {100, 0.5}, {150, 0.5}, {250, 0.25}, {350, 0}});
}

// Both the stages and the drawn curves are stored, whichever are in use.
TEST(ADSR, IsRestored) {
    for (const bool isDrawn : {false, true}) {
        ZADSR saved;
        for (size_t i = 0; i < ZADSR::settings.size(); ++i) saved.*ZADSR::settings[i].value = 0.01 * (i + 1);
        saved.customShape = isDrawn;
        saved.attackEnvelope.points.back().y = 0.5;
        saved.releaseEnvelope.points.back().y = 0.25;
        ZXMLItem item;
        saved.Store(ZStoreContext::Saving(item));
        ZADSR loaded;
        loaded.Store(ZStoreContext::Loading(item));
        for (const ZADSR::Setting& setting : ZADSR::settings)
            EXPECT_EQ(loaded.*setting.value, saved.*setting.value);
        EXPECT_EQ(loaded.customShape, isDrawn);
        EXPECT_EQ(loaded.attackEnvelope.points.back().y, 0.5);
        EXPECT_EQ(loaded.releaseEnvelope.points.back().y, 0.25);
        EXPECT_NEAR(loaded.releaseEnd, (isDrawn ? 0.12 : 0.2) * loaded.sampleRate, 1e-6);
    }
}

TEST(ADSR, LoadsWhatAFileHolds) {
    ZADSR adsr;
    adsr.customShape = true;
    adsr.attackEnvelope.points.back().y = 0.5;
    ZXMLItem item;
    item.SetAttribute("Attack", "-5");
    item.SetAttribute("Sustain", "1e30");
    adsr.Store(ZStoreContext::Loading(item));
    EXPECT_FALSE(adsr.customShape);
    EXPECT_EQ(adsr.attack, 0);
    EXPECT_EQ(adsr.sustain, 1);
    EXPECT_EQ(adsr.attackEnvelope.points.back().y, 0.5);
}

// In a modulator, the ADSR uses the lock of the effect. A copy must not share it.
TEST(ADSR, CopiesHaveLocksOfTheirOwn) {
    ZLock lock;
    ZADSR adsr;
    adsr.lock.Use(lock);
    ZADSR copy = adsr;
    EXPECT_EQ(&adsr.lock.Get(), &lock);
    EXPECT_NE(&copy.lock.Get(), &lock);
    copy = adsr;
    EXPECT_NE(&copy.lock.Get(), &lock);
}

TEST(ADSR, DrawnStagesFollowTheirTimesWithoutAllocation) {
    ZADSR adsr;
    adsr.customShape = true;
    for (int i = 1; i < 20; ++i)
        adsr.releaseEnvelope.points.InsertAt(i, {.x = i / 20.0, .y = i % 2 * 0.5, .SmoothX1 = 0.5});
    adsr.attack = adsr.release = 0;
    adsr.UpdateEnvelope();
    const size_t before = AllocationCount();
    for (const double time : {1.0, 0.0, 0.001, 10.0}) {
        adsr.attack = adsr.release = time;
        adsr.UpdateEnvelope();
    }
    EXPECT_EQ(AllocationCount(), before);
}
