#include "plugins/dynamics/auto_pitch/auto_pitch.h"
#include "plugins/dynamics/compressor/compressor.h"
#include "plugins/dynamics/limiter/limiter.h"
#include "plugins/dynamics/stereo_expander/stereo_expander.h"
#include "plugins/dynamics/wave_shaper/wave_shaper.h"
#include "tests/support/effect_rules.h"

using Dynamics =
    testing::Types<ZLimiterAudioEffectPlugin, ZWaveShaperAudioEffectPlugin, ZStereoExpanderAudioEffectPlugin,
                   ZCompressorAudioEffectPlugin, ZAutoPitchAudioEffectPlugin>;
INSTANTIATE_TYPED_TEST_SUITE_P(Dynamics, EffectRules, Dynamics);
