#include "plugins/dynamics/wave_shaper/wave_shaper.h"

#include "tests/support/effect_fixture.h"

namespace {

using WaveShaper = EffectFixture<ZWaveShaperAudioEffectPlugin>;

// The drawing goes from (0, 0) through (0.5, 0.2) to (1, 0.8).
void DrawCurve(WaveShaper& shaper) {
    ZEnvelope& shape = shaper.Get().shape;
    shape.points.back().y = 0.8;
    shape.points.InsertAt(1, {.x = 0.5, .y = 0.2});
}
double GetDrawn(double x) {
    return x < 0.5 ? 0.4 * x : x < 1 ? 0.2 + 1.2 * (x - 0.5) : 0.8;
}

}  // namespace

TEST(WaveShaper, ReadsTheDrawingInFourWays) {
    double (*const curves[])(double) = {
        [](double x) { return GetDrawn(x); },
        [](double x) { return std::pow(GetDrawn(std::sqrt(x)), 2); },
        [](double x) { return std::pow(GetDrawn(std::cbrt(x)), 3); },
        [](double x) { return std::log2(GetDrawn(std::exp2(x) - 1) + 1); },
    };
    const Samples levels = {0, 0.9f, 0.04f, 0.5f, 0.2f, 0.7f};
    for (int mode = 0; mode < 4; ++mode) {
        WaveShaper shaper;
        DrawCurve(shaper);
        shaper.Set("shapingmode", mode);
        shaper.Set("gain", 6);
        shaper.Set("outputgain", -12);
        shaper.SetAtOnce("Depth", 0.7);
        Samples negative = levels;
        for (float& level : negative) level = -level;
        const Audio output = shaper.Process(Audio{levels, negative});
        for (size_t i = 0; i < levels.size(); ++i) {
            const double x = levels[i] * std::pow(10, 0.3);
            const double expected = (0.7 * curves[mode](x) + 0.3 * x) * std::pow(10, -0.6);
            EXPECT_NEAR(output[0][i], expected, 1e-6) << "mode " << mode << ", level " << levels[i];
            EXPECT_EQ(output[1][i], -output[0][i]);
        }
    }
}

// Even if the curve does not start at 0: it would turn the faint noise of a pause into a square wave.
TEST(WaveShaper, SilenceRemainsSilence) {
    WaveShaper shaper;
    shaper.Get().shape.points[0].y = 0.5;
    shaper.SetAtOnce("Depth", 1);
    const Samples output = shaper.Process(Samples{0, 1e-4f, 0.01f, -0.01f});
    EXPECT_EQ(output[0], 0);
    EXPECT_LT(output[1], 0.01);
    EXPECT_NEAR(output[2], 0.3025, 1e-6);
    EXPECT_EQ(output[3], -output[2]);
}

TEST(WaveShaper, KeepsTheDrawing) {
    WaveShaper shaper;
    shaper.ChangeAllParameters();
    DrawCurve(shaper);
    shaper.ExpectStateSurvives();
    // Without a drawing, the curve is a straight line.
    shaper.Load({{"parameterDepth", "1"}});
    const Samples noise = MakeNoise(100);
    const Samples output = shaper.Process(noise);
    for (int i = 0; i < 100; ++i) EXPECT_NEAR(output[i], noise[i], 1e-6);
}
