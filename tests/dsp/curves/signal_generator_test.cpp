#include "dsp/curves/signal_generator.h"

#include <gtest/gtest.h>

#include <limits>
#include <memory>
#include <numbers>

#include "tests/support/allocations.h"

namespace {

constexpr double pi = std::numbers::pi;

struct SignalGenerator : testing::Test {
    void ExpectValues(std::initializer_list<std::pair<double, double>> values, double tolerance = 1e-5) {
        generator.UpdateTable();
        for (const auto& [phase, value] : values)
            EXPECT_NEAR(generator.GetValueAt(phase), value, tolerance) << phase;
    }
    void UseShape(ZSignalShape shape) { generator.shape = static_cast<double>(shape); }

    ZSignalGenerator generator;
};

}  // namespace

TEST_F(SignalGenerator, IsASineAtFirst) {
    for (int i = 0; i < 1000; ++i) {
        const double phase = i / 1000.0;
        ASSERT_NEAR(generator.GetValueAt(phase), std::sin(2 * pi * phase), 1e-6);
    }
}

TEST_F(SignalGenerator, WrapsEveryPhase) {
    for (double phase : {0.3, 1.3, -0.7, 1000000.3, -1000000.7, 1e12 + 0.25})
        EXPECT_NEAR(generator.GetValueAt(phase), std::sin(2 * pi * phase), 1e-3) << phase;
    EXPECT_EQ(generator.GetValueAt(1), generator.GetValueAt(0));
    for (double phase : {std::numeric_limits<double>::infinity(), std::numeric_limits<double>::quiet_NaN()}) {
        EXPECT_EQ(generator.GetValueAt(phase), 0);
        EXPECT_EQ(generator.WrapPhase(phase), 0);
    }
    EXPECT_DOUBLE_EQ(generator.WrapPhase(7.25), 0.25);
    generator.tablePeriod = 2;
    generator.cycleCount = 3;
    EXPECT_DOUBLE_EQ(generator.WrapPhase(7.25), 1.25);
}

TEST_F(SignalGenerator, RendersWhatItAnswers) {
    UseShape(ZSignalShape::Disharmonics);
    generator.UpdateTable();
    for (double increment : {0.0001, 0.37, 1.0, -0.21}) {
        for (int count : {0, 1, 3, 4, 1021}) {
            std::array<float, 1022> values;
            values[count] = 7;
            generator.Render(values.data(), -3.3, increment, count);
            for (int i = 0; i < count; ++i)
                ASSERT_NEAR(values[i], generator.GetValueAt(-3.3 + i * increment), 1e-6)
                    << increment << " " << i;
            EXPECT_EQ(values[count], 7);
        }
    }
}

TEST_F(SignalGenerator, HasSixteenShapes) {
    // The values at these parts of the period.
    struct {
        ZSignalShape shape;
        double eighth, quarter, threeQuarters;
    } cases[] = {
        {ZSignalShape::Exponential, 1 / 16.0, 1, -1},
        {ZSignalShape::Triangle, 0.5, 1, -1},
        {ZSignalShape::SinePower8, 1 / 16.0, 1, -1},
        {ZSignalShape::SinePower4, 0.25, 1, -1},
        {ZSignalShape::SineSquare, 0.5, 1, -1},
        {ZSignalShape::Sine, std::sqrt(0.5), 1, -1},
        {ZSignalShape::SineSquareRoot, std::pow(0.5, 0.25), 1, -1},
        {ZSignalShape::Sine4Root, std::pow(0.5, 0.1), 1, -1},
        {ZSignalShape::Rectangle, 1, 1, -1},
        {ZSignalShape::Saw, 0.875, 0.75, 0.25},
        {ZSignalShape::FullSaw, 0.75, 0.5, -0.5},
    };
    for (const auto& test : cases) {
        UseShape(test.shape);
        SCOPED_TRACE(static_cast<int>(test.shape));
        ExpectValues({{0.125, test.eighth}, {0.25, test.quarter}, {0.75, test.threeQuarters}});
    }
    UseShape(ZSignalShape::Noise);
    ExpectValues({{0, 38 / 32767.0}, {1 / 8192.0, 7719 / 32767.0}}, 1e-4);
}

TEST_F(SignalGenerator, BlendsNeighbouringShapes) {
    generator.shape = 4.5;
    ExpectValues({{0.125, (0.5 + std::sqrt(0.5)) / 2}, {0.25, 1}});
    generator.shape = -3;
    ExpectValues({{0.125, 1 / 16.0}});
    EXPECT_EQ(generator.shape, 0);
    generator.shape = 20;
    generator.UpdateTable();
    EXPECT_EQ(generator.shape, 15);
}

TEST_F(SignalGenerator, BlendsStepsAndTheDrawnShape) {
    generator.stepDepth = 1;
    generator.stepCount = 4;
    generator.stepValues = {1, -0.5, 0.5, -1};
    ExpectValues({{0, 1}, {0.24, 1}, {0.26, -0.5}, {0.6, 0.5}, {0.9, -1}});

    generator.stepDepth = 0.5;
    generator.envelopeDepth = 1;
    generator.customShape.points.clear();
    generator.customShape.AddEndPoints(1, 1);
    ExpectValues({{0.1, 1}, {0.3, 0.25}, {0.6, 0.75}, {0.9, 0}});

    generator.stepDepth = 0;
    generator.envelopeDepth = 0.5;
    ExpectValues({{0.25, 1}, {0.5, 0.5}, {0.75, 0}});
}

TEST_F(SignalGenerator, RaisesQuietWavesTenfoldAtMost) {
    generator.envelopeDepth = 1;
    generator.customShape.points.clear();
    generator.customShape.AddEndPoints(0.05, 0.05);
    ExpectValues({{0.3, 0.5}});
}

TEST_F(SignalGenerator, MovesThePeriod) {
    UseShape(ZSignalShape::FullSaw);  // 1 − 2 · phase
    ZSignalGeneratorTransforms& transforms = generator.transforms;
    const auto expectPhase = [&](double phase, double movedTo) {
        ExpectValues({{phase, 1 - 2 * movedTo}}, 1e-3);
        transforms = {};
    };
    transforms.skew = 1;
    expectPhase(0.25, 3 * 0.25 - 6 * 0.0625 + 4 * 0.015625);
    transforms.fullSkew = 0.5;
    expectPhase(0.7, std::pow(0.7, std::sqrt(10)));
    transforms.fullSkew = -0.5;
    expectPhase(0.7, 1 - std::pow(0.3, std::sqrt(10)));
    transforms.halve = 0.5;
    expectPhase(0.75, 0.5);
    transforms.transformEnable = true;
    transforms.transform.points = {{.x = 0, .y = 1}, {.x = 1, .y = 0}};
    expectPhase(0.7, 0.3);
}

TEST_F(SignalGenerator, AddsHarmonics) {
    generator.transforms.harmonic[3] = 0.5;
    generator.transforms.harmonicPhase[3] = 0.5;
    const auto wave = [](double phase) { return std::sin(2 * pi * phase) - 0.5 * std::sin(6 * pi * phase); };
    ExpectValues({{0.25, 1}, {0.1, wave(0.1) / 1.5}, {0.7, wave(0.7) / 1.5}});
}

// Effects use the wave as a position in a delay line, so not even a smooth curve may leave the range.
TEST_F(SignalGenerator, AmplitudeTransformStaysInRange) {
    UseShape(ZSignalShape::Triangle);
    generator.transforms.amplitudeTransformEnable = true;
    generator.transforms.amplitudeTransform.points = {{.x = -1, .y = 1}, {.x = 1, .y = -1}};
    ExpectValues({{0.125, -0.5}, {0.75, 1}});

    using enum ZControlPointType;
    generator.transforms.amplitudeTransform.points = {{.x = -1, .y = -1, .Type = Smooth2},
                                                      {.x = 0, .y = 1, .Type = Smooth2},
                                                      {.x = 0.1, .y = 0.9, .Type = Smooth2},
                                                      {.x = 1, .y = -1}};
    generator.UpdateTable();
    for (int i = 0; i < 8192; ++i) ASSERT_LE(std::abs(generator.GetValueAt(i / 8192.0)), 1);
}

TEST_F(SignalGenerator, SmoothsAcrossItsEnds) {
    UseShape(ZSignalShape::Rectangle);
    generator.smoothness = 1;
    ExpectValues({{0, 0}, {0.5, 0}, {0.25, 1}}, 0.01);
    EXPECT_NEAR(generator.GetValueAt(0.01), -generator.GetValueAt(0.99), 0.01);
    EXPECT_LT(generator.GetValueAt(0.01), 0.8);
}

TEST_F(SignalGenerator, Integrates) {
    for (int round = 0; round < 2; ++round) {  // the second call must not integrate the integral
        generator.IntegrateTable(false);
        for (double phase : {0.1, 0.5, 0.8})
            EXPECT_NEAR(generator.GetValueAt(phase), -std::cos(2 * pi * phase), 1e-3);
    }
    UseShape(ZSignalShape::Saw);
    generator.UpdateTable();
    generator.IntegrateTable(true);
    EXPECT_NEAR(generator.GetValueAt(8191 / 8192.0), generator.GetValueAt(0), 1e-3);
}

TEST_F(SignalGenerator, IsRestored) {
    generator.shape = 3.25;
    generator.smoothness = 0.1;
    generator.envelopeDepth = 0.3;
    generator.customShape.points[1].y = 0.5;
    generator.stepCount = 3;
    generator.stepDepth = 0.4;
    generator.stepValues[2] = 0.25;
    generator.transforms.fullSkew = 0.2;
    generator.transforms.harmonic[8] = -0.5;
    generator.transforms.harmonicPhase[8] = 0.1;
    generator.transforms.transformEnable = true;
    generator.transforms.transform.points[0].c = 0.5;
    generator.UpdateTable();

    ZXMLItem item;
    generator.Store(item);
    EXPECT_EQ(item.FindSubItem("Step")->GetAttributes().Count(), 5);
    EXPECT_EQ(item.FindSubItem("Operations")->GetAttributes().Count(), 4);
    ZSignalGenerator loaded;
    loaded.transforms.skew = 1;
    loaded.transforms.amplitudeTransformEnable = true;
    loaded.Load(item);
    for (int i = 0; i < 100; ++i)
        ASSERT_NEAR(loaded.GetValueAt(i / 100.0), generator.GetValueAt(i / 100.0), 1e-5) << i;
}

TEST_F(SignalGenerator, SurvivesWhatFilesMayHold) {
    ZXMLItem item;
    item.SetAttribute("value", "1e300");
    item.SetAttribute("EnvelopeDepth", "-1e300");
    ZXMLItem* steps = item.AddSubItem("Step");
    steps->SetAttribute("StepItemCount", "1000000");
    steps->SetAttribute("StepDepth", "0.5");
    steps->SetAttribute("Item0", "1e38");
    ZXMLItem* operations = item.AddSubItem("Operations");
    for (const char* name : {"Skew", "FullSkew", "Halve", "Harmonic2", "HarmonicPhase2", "HarmonicPhase3"})
        operations->SetAttribute(name, "-1e300");
    operations->SetAttribute("Harmonic3", "0.5");
    generator.Load(item);
    EXPECT_EQ(generator.stepCount, 32);
    for (int i = 0; i < 8192; ++i) ASSERT_LE(std::abs(generator.GetValueAt(i / 8192.0)), 1.000001) << i;
}

// Many presets store no step values. Turning up the depth of the steps later must not mean silence.
TEST_F(SignalGenerator, KeepsItsStepsWhereNoneAreStored) {
    ZXMLItem item;
    item.AddSubItem("Step")->SetAttribute("StepDepth", "1");
    generator.Load(item);
    for (const auto& [phase, value] : {std::pair(0.05, 1), {0.2, -1}})
        EXPECT_NEAR(generator.GetValueAt(phase), value, 1e-6);
}

TEST_F(SignalGenerator, CopiesAreIndependent) {
    auto original = std::make_unique<ZSignalGenerator>(generator);
    const ZSignalGenerator copy = *original;
    original.reset();
    EXPECT_EQ(copy.GetValueAt(0.25), 1);
}

TEST_F(SignalGenerator, RebuildsWithoutAllocating) {
    generator.envelopeDepth = generator.stepDepth = generator.smoothness = 0.5;
    generator.transforms.transformEnable = generator.transforms.amplitudeTransformEnable = true;
    generator.UpdateTable();
    const size_t before = AllocationCount();
    generator.shape = 2;
    generator.UpdateTable();
    EXPECT_EQ(AllocationCount(), before);
}

TEST_F(SignalGenerator, ATableFromTheWorkshopNeverReplacesANewerOne) {
    // Lets the host move the shape at the moment when the lock is free.
    struct InterruptedLock : ZLock {
        void Release() override {
            ZLock::Release();
            if (interruption) std::exchange(interruption, {})();
        }
        std::function<void()> interruption;
    } lock;
    generator.lock.Use(lock);
    const auto workshop = std::make_unique<ZSignalGenerator>();

    UseShape(ZSignalShape::Triangle);
    generator.UpdateTableIn(*workshop);
    EXPECT_NEAR(generator.GetValueAt(0.125), 0.5, 1e-5);

    lock.interruption = [this] {
        UseShape(ZSignalShape::Rectangle);
        generator.UpdateTable();
    };
    generator.UpdateTableIn(*workshop);
    EXPECT_NEAR(generator.GetValueAt(0.125), 1, 1e-5);
}

TEST_F(SignalGenerator, WithRoomMadeMorePointsCostNoMemory) {
    const auto copy = std::make_unique<ZSignalGenerator>(generator);
    for (int i = 1; i < 100; ++i)
        generator.customShape.points.InsertAt(i, {.x = i / 400.0, .y = i % 2 * 1.0, .SmoothX1 = 0.5});
    generator.envelopeDepth = 1;
    generator.MakeRoomFor(generator);
    copy->MakeRoomFor(generator);

    const size_t before = AllocationCount();
    generator.UpdateTable();
    *copy = generator;
    copy->UpdateTable();
    EXPECT_EQ(AllocationCount(), before);
}
