#include "plugins/modulation/autopan/autopan.h"
#include "plugins/modulation/flanger/flanger.h"
#include "plugins/modulation/frequency_shifter/frequency_shifter.h"
#include "plugins/modulation/phaser/phaser.h"
#include "plugins/modulation/ring_modulator/ring_modulator.h"
#include "plugins/modulation/tremolo/tremolo.h"
#include "plugins/modulation/vibrato/vibrato.h"
#include "tests/support/effect_fixture.h"

// What every effect of this family must do.

namespace {

template <typename Effect>
class Modulation : public testing::Test {};

using Effects =
    testing::Types<ZTremoloAudioEffectPlugin, ZAutopanAudioEffectPlugin, ZRingModulatorAudioEffectPlugin,
                   ZPhaserAudioEffectPlugin, ZFlangerAudioEffectPlugin, ZVibratoAudioEffectPlugin,
                   ZFrequencyShifterAudioEffectPlugin>;
TYPED_TEST_SUITE(Modulation, Effects);

}  // namespace

TYPED_TEST(Modulation, AnyBlocksWithoutAllocation) {
    const int channelCount = 5;
    ExpectAnyBlocks([&](int blockSize, bool inPlace) {
        EffectFixture<TypeParam> effect(channelCount, 8000);
        // The first block may begin with a ramp.
        effect.Process(Audio(channelCount, MakeNoise(64)));
        const Audio output = effect.Process(Audio(channelCount, MakeNoise(9000)), blockSize, inPlace);
        effect.Process(Audio(channelCount, Samples()));
        EXPECT_EQ(effect.allocations, 0u);
        return output;
    });
}

TYPED_TEST(Modulation, SwitchesAndNotesDoNotClick) {
    EffectFixture<TypeParam> effect;
    effect.time = {.tempo = 120, .position = 0};
    ClickMeter clicks;
    const auto play = [&] { return clicks.Play(effect.Process(MakeSine(200, 24000), 64)); };
    play();
    for (const auto& [key, value] : {std::pair{"sync", 1.0},
                                     {"synclength__", 11.0},
                                     {"synctype", 1.0},
                                     {"syncphase", 0.7},
                                     {"Mode", 1.0},
                                     {"invert", 1.0},
                                     {"tremolodepth", 0.5},
                                     {"tremoloinvert", 1.0},
                                     {"ClassicMode", 1.0},
                                     {"FeedBack", 0.5},
                                     {"Character", 2.0},
                                     {"enable1", 1.0},
                                     {"modulate", 1.0}}) {
        const auto& rows = effect.Get().info.parameters;
        if (std::ranges::none_of(rows, [&](const auto* row) { return row->key == key; })) continue;
        effect.Set(key, value);
        EXPECT_LT(play(), 0.001) << key;
    }
}

TYPED_TEST(Modulation, ALoopDoesNotClick) {
    EffectFixture<TypeParam> effect;
    const auto& rows = effect.Get().info.parameters;
    if (std::ranges::none_of(rows, [](const auto* row) { return row->key == "sync"; })) return;
    effect.Set("sync", 1);
    // Three and a half periods.
    effect.time = {.tempo = 120, .transport = {.isPlaying = true}};
    ClickMeter clicks;
    for (int pass = 0; pass < 3; ++pass) {
        effect.time.position = 0;
        const float peak = clicks.Play(effect.Process(MakeSine(200, 84000), 64));
        if (pass > 0) EXPECT_LT(peak, 0.001);
    }
}

TYPED_TEST(Modulation, StateSurvives) {
    EffectFixture<TypeParam> effect;
    effect.ChangeAllParameters();
    effect.GetShape().shape = 2.5;
    effect.GetShape().stepDepth = 0.25;
    effect.ExpectStateSurvives();
}

TYPED_TEST(Modulation, ShapeOfFormerVersions) {
    // The frequency shifter has always stored its shape as an element.
    if (std::is_same_v<TypeParam, ZFrequencyShifterAudioEffectPlugin>) return;
    EffectFixture<TypeParam> effect;
    effect.GetShape().envelopeDepth = 0.5;
    effect.Load({{"shape", "3"}, {"Shape0", "3"}});
    EXPECT_EQ(effect.GetShape().shape, 3);
    EXPECT_EQ(effect.GetShape().envelopeDepth, 0);
}
