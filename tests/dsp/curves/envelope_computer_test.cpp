#include "dsp/curves/envelope_computer.h"

#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <limits>

#include "tests/support/allocations.h"

using Point = ZEnvelope::Point;
using enum ZControlPointType;

namespace {

ZEnvelope MakeEnvelope(std::initializer_list<Point> points) {
    ZEnvelope envelope;
    envelope.points = points;
    return envelope;
}

// To the right of x, or to its left if the distance is negative.
double Slope(ZEnvelopeComputer& computer, double x, double distance) {
    const double left = std::min(x, x + distance);
    computer.Rewind(left);
    const double value = computer.GetValue(left);
    return (computer.GetValue(left + std::abs(distance)) - value) / std::abs(distance);
}

}  // namespace

// A segment from (1, 2) to (3, 6), read at a quarter of its length. Far from 0 the curve must be the same.
TEST(EnvelopeComputer, FollowsTheFormulaOfEachType) {
    const double p = std::exp(0.9);
    const double bend = std::pow(1 - std::pow(0.25, p), 1 / p);
    // The control point of the curve lies at 0.75, 0.6: 0.25 = 1.5 t − 0.5 t².
    const double t = 1.5 - std::sqrt(1.75);
    struct {
        ZControlPointType type;
        double cx, c;
        double fraction;
    } cases[] = {
        {Mode1, 0, 0, 0.25},
        {Mode1, 0, 1, 0.0625},
        {Mode1, 0, -1, 0.4375},
        {Mode2, 0, 0.5, 0.5 * 0.00390625 + 0.5 * 0.25},
        {Mode2, 0, -0.5, -0.5 * 0.31640625 + 0.5 * 0.25 + 0.5},
        {Mode3, 0, 0, 0.25},
        {Mode3, 0, 0.3, 1 - bend},
        {Free1, 0, 0, 0.25},
        {Free1, 0.5, 0.2, 1.2 * t - 0.2 * t * t},
        {Free1, 0, 1, 0.4375},
        {Stairs, 0, 0, 0},
        {Stairs, 0, 0.5, 0.25},
        {Stairs, 0, 0.3, 1 / 6.0},
        {Pulses, 0, 0, 0},
        {Pulses, 0, 0.2, 0},
        {Pulses, 0, -0.2, 1},
        {Mode1, 0, 50, 0.0625},  // out of range, as a file may hold it
    };
    for (const auto& test : cases) {
        for (double offset : {0.0, 1e6}) {
            ZEnvelopeComputer computer(
                MakeEnvelope({{.x = offset + 1, .y = 2, .cx = test.cx, .c = test.c, .Type = test.type},
                              {.x = offset + 3, .y = 6}}));
            EXPECT_NEAR(computer.GetValue(offset + 1.5), 2 + 4 * test.fraction, 1e-9)
                << static_cast<int>(test.type) << " " << test.c;
        }
    }
}

TEST(EnvelopeComputer, GoesOnBeyondItsPoints) {
    const double infinity = std::numeric_limits<double>::infinity();
    ZEnvelopeComputer computer(MakeEnvelope({{.x = 0.25, .y = 0.3}, {.x = 0.75, .y = 0.8}}));
    EXPECT_EQ(computer.GetValue(-infinity), 0.3);
    EXPECT_EQ(computer.GetValue(0.1), 0.3);
    EXPECT_EQ(computer.GetValue(0.9), 0.8);
    EXPECT_EQ(computer.GetValue(infinity), 0.8);
    computer.Rewind(0.5);
    EXPECT_NEAR(computer.GetValue(0.5), 0.55, 1e-12);

    EXPECT_EQ(MakeEnvelope({{.x = 0.5, .y = 0.3}}).GetValue(0.1), 0.3);
    EXPECT_EQ((ZEnvelope{.ymin = -1, .ymax = 2}.GetValue(0.1)), 0.5);
    EXPECT_EQ(ZEnvelopeComputer().GetValue(1), 0);
}

TEST(EnvelopeComputer, JumpsWherePointsMeet) {
    ZEnvelopeComputer computer(
        MakeEnvelope({{.x = 0, .y = 0}, {.x = 0.5, .y = 0}, {.x = 0.5 + 1e-10, .y = 1}, {.x = 1, .y = 1}}));
    EXPECT_EQ(computer.GetValue(0.4999), 0);
    EXPECT_EQ(computer.GetValue(0.5001), 1);
}

TEST(EnvelopeComputer, RendersWhatItAnswers) {
    ZEnvelope envelope;
    for (int i = 0; i <= 16; ++i) {
        envelope.points.Add({.x = 0.1 + i / 20.0,
                             .y = (i * 5 % 8) / 8.0,
                             .cx = (i % 5 - 2) / 2.0,
                             .c = (i % 7 - 3) / 3.0,
                             .SmoothX1 = i % 3 ? 0.0 : 0.5,
                             .Type = static_cast<ZControlPointType>(i % 8)});
    }
    ZEnvelopeComputer single(envelope);
    ZEnvelopeComputer blocks(envelope);
    constexpr int count = 5000;
    constexpr double step = 1.0 / count;
    std::array<float, count> floats;
    std::array<double, count> doubles;
    for (int done = 0, length = 0; done < count; done += length, length = length * 3 / 2 + 1) {
        length = std::min(length, count - done);
        blocks.Rewind(done * step);
        blocks.Render(floats.data() + done, done * step, step, length);
        blocks.Rewind(done * step);
        blocks.RenderDouble(doubles.data() + done, done * step, step, length);
    }
    for (int i = 0; i < count; ++i) {
        const double value = single.GetValue(i * step);
        ASSERT_NEAR(floats[i], value, 2e-6) << i;
        ASSERT_NEAR(doubles[i], value, 1e-7) << i;
    }
}

TEST(EnvelopeComputer, MapsIntoTheGraph) {
    for (const auto type : {Smooth1, Smooth2}) {
        ZEnvelopeComputer computer(MakeEnvelope(
            {{.x = 0, .y = 0, .Type = type}, {.x = 0.5, .y = 0.4}, {.x = 0.51, .y = 0.9}, {.x = 1, .y = 1}}));
        std::array<float, 500> values;
        for (int i = 0; i < 500; ++i) values[i] = i / 1000.0f;
        EXPECT_LT(computer.GetValue(0.4), 0);
        computer.Map(values.data(), 500);
        for (const float value : values) ASSERT_GE(value, 0);
        EXPECT_EQ(values[400], 0);
    }
}

TEST(EnvelopeComputer, ChangesSegmentsAtTheRightSample) {
    ZEnvelopeComputer computer(MakeEnvelope({{.x = 0.25, .y = 1, .Type = Pulses}, {.x = 0.75, .y = 0}}));
    std::array<float, 8192> values;
    computer.Render(values.data(), 0, 1.0 / 8192, 8192);
    EXPECT_EQ(values[4095], 1);
    EXPECT_EQ(values[4096], 0);  // the second half of the one pulse
    EXPECT_EQ(values[8191], 0);

    computer.Rewind(0.3);
    computer.Render(values.data(), 0.3, 0, 8192);
    EXPECT_EQ(values[8191], 1);
}

TEST(EnvelopeComputer, PulsesAtARoundedPointDoNotDependOnTheirDecimals) {
    const auto countEdges = [](double high, double low, double smoothing) {
        ZEnvelopeComputer computer(MakeEnvelope(
            {{.x = 0, .y = high, .c = -0.5, .Type = Pulses},
             {.x = 0.5, .y = low, .c = -0.5, .SmoothX1 = smoothing, .SmoothX2 = smoothing, .Type = Pulses},
             {.x = 1, .y = high}}));
        std::array<float, 1024> values;
        computer.Render(values.data(), 0, 1.0 / 1024, 1024);
        int edges = 0;
        for (size_t i = 1; i < values.size(); ++i) edges += values[i] != values[i - 1];
        return edges;
    };
    for (const double smoothing : {0.1, 0.2, 0.3, 0.4, 0.5})
        EXPECT_EQ(countEdges(0.03, 0.01, smoothing), countEdges(0.5, 0.25, smoothing)) << smoothing;
}

TEST(EnvelopeComputer, SmoothSegmentsContinueTheirNeighbours) {
    ZEnvelopeComputer computer(MakeEnvelope({{.x = 0, .y = 0, .c = 0.5, .Type = Mode1},
                                             {.x = 0.3, .y = 0.4, .Type = Smooth1},
                                             {.x = 0.6, .y = 0.3, .c = 0.5, .Type = Mode2},
                                             {.x = 1, .y = 1}}));
    for (double x : {0.3, 0.6}) EXPECT_NEAR(Slope(computer, x, -1e-6), Slope(computer, x, 1e-6), 1e-4) << x;

    // A valley is level; a peak has the mean slope of both sides.
    ZEnvelopeComputer averaged(MakeEnvelope({{.x = 0, .y = 0.5, .Type = Smooth2},
                                             {.x = 0.2, .y = 0, .Type = Smooth2},
                                             {.x = 0.6, .y = 1, .Type = Smooth2},
                                             {.x = 1, .y = 0.6}}));
    for (const auto& [x, slope] : {std::pair(0.2, 0.0), {0.6, 0.75}}) {
        EXPECT_NEAR(Slope(averaged, x, -1e-6), slope, 1e-4);
        EXPECT_NEAR(Slope(averaged, x, 1e-6), slope, 1e-4);
    }
}

// A smooth segment must not overshoot beside a vertical one: a wave shaper would make that audible.
TEST(EnvelopeComputer, StaysNearItsPointsBesideVerticalCurves) {
    for (const ZEnvelope& envelope : {
             MakeEnvelope({{.c = 0.7, .Type = Mode3}, {.x = 0.5, .y = 0.6, .Type = Smooth1}, {.x = 1}}),
             MakeEnvelope(
                 {{.cx = 1, .c = -1, .Type = Free1}, {.x = 0.5, .y = 0.6, .Type = Smooth1}, {.x = 1}}),
             MakeEnvelope({{}, {.x = 0.5}, {.x = 0.5 + 1e-10, .y = 0.6, .Type = Smooth2}, {.x = 1}}),
         }) {
        ZEnvelopeComputer computer(envelope);
        for (int i = 0; i <= 100; ++i) ASSERT_LT(std::abs(computer.GetValue(i / 100.0)), 2);
    }
}

TEST(EnvelopeComputer, RoundsCorners) {
    for (auto type : {ZControlPointSmoothingType::Mode1, ZControlPointSmoothingType::Mode2}) {
        ZEnvelope envelope = MakeEnvelope({{.x = 0, .y = 0}, {.x = 0.5, .y = 1}, {.x = 1, .y = 0}});
        envelope.points[1].SmoothX1 = 0.4;
        envelope.points[1].SmoothingType = type;
        ZEnvelopeComputer computer(envelope);
        EXPECT_NEAR(computer.GetValue(0.4), 0.8, 1e-9);
        EXPECT_NEAR(computer.GetValue(0.5), 0.9, 1e-9);
        EXPECT_NEAR(computer.GetValue(0.6), 0.8, 1e-9);
        EXPECT_NEAR(computer.GetValue(0.7), 0.6, 1e-9);
        for (double x : {0.4, 0.6}) EXPECT_NEAR(Slope(computer, x, -1e-6), Slope(computer, x, 1e-6), 1e-3);
    }
}

TEST(EnvelopeComputer, StoredSmoothingCannotDisorderIt) {
    ZEnvelope envelope =
        MakeEnvelope({{.x = 0, .y = 0}, {.x = 0.5, .y = 1}, {.x = 0.6, .y = 0}, {.x = 1, .y = 1}});
    for (Point& point : envelope.points) point.SmoothX1 = 1e6;
    ZEnvelopeComputer computer(envelope);
    std::array<float, 1000> values;
    computer.Render(values.data(), 0, 0.001, values.size());
    for (int i = 1; i < 1000; ++i) ASSERT_LT(std::abs(values[i] - values[i - 1]), 0.02) << i;
}

TEST(EnvelopeComputer, BuildingAgainAllocatesNothing) {
    ZEnvelope envelope =
        MakeEnvelope({{.x = 0, .y = 0}, {.x = 0.5, .y = 1, .SmoothX1 = 1}, {.x = 1, .y = 0}});
    ZEnvelopeComputer computer(envelope);
    std::array<float, 512> values;
    const size_t before = AllocationCount();
    computer.Build(envelope);
    computer.Render(values.data(), 0, 0.001, values.size());
    EXPECT_EQ(AllocationCount(), before);
}

TEST(EnvelopeComputer, RefusesUnknownTypes) {
    const ZEnvelope envelope = MakeEnvelope({{.y = 1, .Type = static_cast<ZControlPointType>(8)}, {.x = 1}});
    EXPECT_THROW(ZEnvelopeComputer{envelope}, ZException);
}

TEST(EnvelopeComputer, KnowsFromWhereItStaysZero) {
    const struct {
        std::initializer_list<Point> points;
        double zeroFrom;
    } cases[] = {
        {{{.x = 0, .y = 1}, {.x = 0.5, .y = 0}, {.x = 1, .y = 0}}, 0.5},
        {{{.x = 0, .y = 0}, {.x = 1, .y = 1}}, 1.7e308},
        {{{.x = 0.25, .y = 0}, {.x = 1, .y = 0}}, 0.25},
        // A pulse between vertical steps.
        {{{0, 0}, {0.5, 0}, {0.5, 1}, {0.75, 1}, {0.75, 0}, {1, 0}}, 0.75},
    };
    for (const auto& [points, zeroFrom] : cases)
        EXPECT_EQ(ZEnvelopeComputer(MakeEnvelope(points)).GetZeroFrom(), zeroFrom);

    ZEnvelope rounded = MakeEnvelope(cases[0].points);
    rounded.points[1].SmoothX1 = rounded.points[1].SmoothX2 = 0.5;
    EXPECT_GT(rounded.GetSmoothingEnds(1).right, 0.5);
    EXPECT_EQ(ZEnvelopeComputer(rounded).GetZeroFrom(), rounded.GetSmoothingEnds(1).right);
}
