#include "plugins/dynamics/analyzer/analyzer.h"
#include "plugins/dynamics/auto_pitch/auto_pitch.h"
#include "plugins/dynamics/compressor/compressor.h"
#include "plugins/dynamics/limiter/limiter.h"
#include "plugins/dynamics/notepad/notepad.h"
#include "plugins/dynamics/stereo_expander/stereo_expander.h"
#include "plugins/dynamics/tuner/tuner.h"
#include "plugins/dynamics/utility/utility.h"
#include "plugins/dynamics/wave_shaper/wave_shaper.h"
#include "tests/support/effect_fixture.h"

// What every effect of this family must do.

namespace {

template <typename Effect>
class Dynamics : public testing::Test {};

using Effects =
    testing::Types<ZNotepadAudioEffectPlugin, ZLimiterAudioEffectPlugin, ZWaveShaperAudioEffectPlugin,
                   ZStereoExpanderAudioEffectPlugin, ZCompressorAudioEffectPlugin, ZUtilityAudioEffectPlugin,
                   ZAnalyzerAudioEffectPlugin, ZAutoPitchAudioEffectPlugin, ZTunerAudioEffectPlugin>;
TYPED_TEST_SUITE(Dynamics, Effects);

}  // namespace

TYPED_TEST(Dynamics, AnyBlocksWithoutAllocation) {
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
TYPED_TEST(Dynamics, RecoversFromInvalidSamples) {
    EffectFixture<TypeParam> effect;
    effect.ChangeAllParameters();
    effect.Prepare(2, 8000);
    effect.Process(Samples{1, NAN, INFINITY, 1});
    effect.Process(MakeNoise(40000));
    for (const float sample : effect.Process(MakeNoise(1000))) ASSERT_TRUE(std::isfinite(sample));
}
