#include "plugins/modulation/autopan/autopan.h"

#include "tests/support/effect_fixture.h"

namespace {

using Autopan = EffectFixture<ZAutopanAudioEffectPlugin>;

}  // namespace

TEST(Autopan, MovesOneSideToTheOther) {
    struct Case {
        double phase;  // 0.25 = right, 0.75 = left
        double depth;
        double panLaw;
        float left, right;  // the outputs for inputs of 0.5 and 0.25
    };
    const Case cases[] = {
        {0.0, 1, 0, 0.5f, 0.25f},    {0.25, 0, 0, 0.5f, 0.25f},
        {0.75, 1, 6, 0.75f, 0},      {0.25, 1, 6, 0, 0.75f},
        {0.75, 1, 0, 0.375891f, 0},  {0.75, 0.5, 6, 0.625f, 0.125f},
        {0.25, 0.4, 6, 0.3f, 0.45f}, {0.25, 0.5, 12, 0.374408f, 0.748816f},
    };
    for (const auto& [phase, depth, panLaw, left, right] : cases) {
        Autopan autopan(3);
        autopan.time = {.tempo = 0, .position = 0};  // the oscillator stands still
        autopan.SetAtOnce("sync", 1);
        autopan.SetAtOnce("syncphase", phase);
        autopan.SetAtOnce("depth", depth);
        autopan.SetAtOnce("panlaw2", panLaw);
        const Audio output = autopan.Process({Samples(100, 0.5f), Samples(100, 0.25f), Samples(100, 0.7f)});
        EXPECT_NEAR(output[0][99], left, 1e-5) << phase << ' ' << depth << ' ' << panLaw;
        EXPECT_NEAR(output[1][99], right, 1e-5) << phase << ' ' << depth << ' ' << panLaw;
        EXPECT_EQ(output[2][99], 0.7f);
    }
}

TEST(Autopan, RunsAtItsRate) {
    Autopan autopan;
    autopan.SetAtOnce("depth", 1);
    autopan.SetAtOnce("rate", 1);  // 10 Hz
    const Audio output = autopan.Process({Samples(48000, 0.5f), Samples(48000, 0)}, 480);
    // What goes to the right is the upper half of a sine.
    EXPECT_NEAR(std::abs(MeasureTone(output[1], 10)), 0.25, 0.001);
    EXPECT_NEAR(std::abs(MeasureTone(output[1], 20)), 0.5 * 2 / (3 * std::numbers::pi), 0.001);
}

TEST(Autopan, PanLawOfFormerVersions) {
    Autopan autopan;
    autopan.Load({{"parameterpanlaw", "-2"}});
    EXPECT_EQ(autopan.GetParameter("panlaw2").Get(), 4);
    autopan.Load({{"parameterpanlaw", "11"}});
    EXPECT_EQ(autopan.GetParameter("panlaw2").Get(), 12);
}
