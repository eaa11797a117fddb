#pragma once

#include "tests/support/effect_fixture.h"

// What every effect must do, for families that instantiate this suite with their effects.

template <typename Effect>
class EffectRules : public testing::Test {};

TYPED_TEST_SUITE_P(EffectRules);

TYPED_TEST_P(EffectRules, AnyBlocksWithoutAllocation) {
    for (const int channelCount : {2, 5})
        ExpectAnyBlocks([&](int blockSize, bool inPlace) {
            EffectFixture<TypeParam> effect(channelCount, 8000);
            effect.Process(Audio(channelCount, MakeNoise(64)));
            effect.ChangeAllParameters();
            effect.Get().info.flags.SetBits(ZPluginInfo::UpdatePending);
            effect.Process(Audio(channelCount, MakeNoise(100)));  // as long as a fade
            // Longer than the longest delay.
            Audio input(channelCount, MakeNoise(40000));
            std::reverse(input[0].begin(), input[0].end());
            const Audio output = effect.Process(input, blockSize, inPlace);
            effect.Process(Audio(channelCount, Samples()));
            EXPECT_EQ(effect.allocations, 0u);
            return output;
        });
}

// NaN and infinity may pass through an effect, but must not stay in it.
TYPED_TEST_P(EffectRules, RecoversFromInvalidSamples) {
    EffectFixture<TypeParam> effect;
    effect.ChangeAllParameters();
    effect.Prepare(2, 8000);
    effect.Process(Samples{1, NAN, INFINITY, 1});
    effect.Process(MakeNoise(40000));
    for (const float sample : effect.Process(MakeNoise(1000))) ASSERT_TRUE(std::isfinite(sample));
}

REGISTER_TYPED_TEST_SUITE_P(EffectRules, AnyBlocksWithoutAllocation, RecoversFromInvalidSamples);
