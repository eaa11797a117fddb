#include "plugin/effect.h"

#include "tests/support/effect_fixture.h"

namespace {

// Gives its sound at half the level and half way further to the right.
class Panner final : public ZAudioEffectPlugin {
public:
    Panner() {
        Add(level).SetFloat("Level", "level", "", 0, 1, 1, "", &ZParameterTextGain);
        Add(panorama).SetFloat("Panorama", "panorama", "", -1, 1, 0, "");
    }
    void Process(const ZHostTimeInfo&, const float* const* inputs, float* const* outputs,
                 int count) override {
        ApplyGainAndPan(level, panorama, inputs, outputs, count, 0.5, 0.5, add);
    }

    ZPluginParameterInfo level, panorama;
    bool add = false;
};

}  // namespace

// Over a block of four samples, with 8 on the left and 16 on the right.
TEST(Effect, AppliesGainAndPanorama) {
    const struct {
        double from, to, level;
        Samples left, right;
    } cases[] = {
        {0, 0, 1, {2, 2, 2, 2}, {10, 10, 10, 10}},
        {-0.5, -0.5, 1, {4, 4, 4, 4}, {8, 8, 8, 8}},
        {-1, -1, 0, {8, 6, 4, 2}, {4, 3, 2, 1}},
        {-1, 0, 1, {8, 6, 4, 3}, {4, 6, 8, 9}},
        // The panorama stops at the end of its range.
        {-0.5, 1, 1, {4, 3, 2, 1}, {8, 9, 10, 11}},
    };
    for (const auto& [from, to, level, left, right] : cases)
        for (const bool add : {false, true}) {
            EffectFixture<Panner> panner;
            panner.Get().add = add;
            panner.SetAtOnce("panorama", from);
            panner.Set("panorama", to);
            panner.Set("level", level);
            Audio output = panner.Process({Samples(4, 8), Samples(4, 16)}, 4, true);
            for (int i = 0; add && i < 4; ++i) output[0][i] -= 8, output[1][i] -= 16;
            EXPECT_EQ(output, (Audio{left, right})) << from << " to " << to << (add ? ", added" : "");
        }
    EXPECT_EQ(EffectFixture<Panner>(1).Process(Samples(4, 8)), Samples(4, 4));
}
