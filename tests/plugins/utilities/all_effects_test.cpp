#include "plugins/utilities/analyzer/analyzer.h"
#include "plugins/utilities/notepad/notepad.h"
#include "plugins/utilities/tuner/tuner.h"
#include "plugins/utilities/utility/utility.h"
#include "tests/support/effect_rules.h"

using Utilities = testing::Types<ZNotepadAudioEffectPlugin, ZUtilityAudioEffectPlugin,
                                 ZAnalyzerAudioEffectPlugin, ZTunerAudioEffectPlugin>;
INSTANTIATE_TYPED_TEST_SUITE_P(Utilities, EffectRules, Utilities);
