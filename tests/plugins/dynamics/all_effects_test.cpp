#include "plugins/dynamics/compressor.h"
#include "plugins/dynamics/limiter.h"
#include "plugins/dynamics/notepad.h"
#include "plugins/dynamics/stereo_expander.h"
#include "plugins/dynamics/utility.h"
#include "plugins/dynamics/wave_shaper.h"
#include "tests/support/effect_fixture.h"

// What every effect of this family must do.

namespace {

template <typename Effect>
class Dynamics : public testing::Test {};

using Effects =
    testing::Types<ZNotepadAudioEffectPlugin, ZLimiterAudioEffectPlugin, ZWaveShaperAudioEffectPlugin,
                   ZStereoExpanderAudioEffectPlugin, ZCompressorAudioEffectPlugin, ZUtilityAudioEffectPlugin>;
TYPED_TEST_SUITE(Dynamics, Effects);

}  // namespace

TYPED_TEST(Dynamics, AnyBlocksWithoutAllocation) {
    // Longer than the longest delay.
    constexpr int length = 40000;
    for (const int channelCount : {2, 5}) {
        const auto play = [&](int blockSize, bool inPlace) {
            EffectFixture<TypeParam> effect(channelCount, 8000);
            effect.Process(Audio(channelCount, MakeNoise(64)));
            effect.ChangeAllParameters();
            effect.Get().info.flags.SetBits(ZPluginInfo::UpdatePending);
            effect.Process(Audio(channelCount, MakeNoise(64)));
            Audio input(channelCount, MakeNoise(length));
            std::reverse(input[0].begin(), input[0].end());
            const Audio output = effect.Process(input, blockSize, inPlace);
            effect.Process(Audio(channelCount, Samples()));
            EXPECT_EQ(effect.allocations, 0u);
            return output;
        };
        const Audio expected = play(8192, false);
        for (const auto& [blockSize, inPlace] : {std::pair{1, true}, {37, false}, {4096, true}}) {
            const Audio output = play(blockSize, inPlace);
            for (int channel = 0; channel < channelCount; ++channel)
                for (int i = 0; i < length; ++i)
                    ASSERT_NEAR(output[channel][i], expected[channel][i], 1e-4)
                        << "blocks of " << blockSize << ", channel " << channel << ", sample " << i;
        }
    }
}

// Samples that are no numbers pass, but are not kept.
TYPED_TEST(Dynamics, RecoversFromInvalidSamples) {
    EffectFixture<TypeParam> effect;
    effect.ChangeAllParameters();
    effect.Prepare(2, 8000);
    effect.Process(Samples{1, NAN, INFINITY, 1});
    effect.Process(MakeNoise(40000));
    for (const float sample : effect.Process(MakeNoise(1000))) ASSERT_TRUE(std::isfinite(sample));
}
