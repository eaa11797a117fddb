#include "benchmarks/unit.h"
#include "plugins/dynamics/analyzer/analyzer.h"
#include "plugins/dynamics/auto_pitch/auto_pitch.h"
#include "plugins/dynamics/compressor/compressor.h"
#include "plugins/dynamics/limiter/limiter.h"
#include "plugins/dynamics/notepad/notepad.h"
#include "plugins/dynamics/stereo_expander/stereo_expander.h"
#include "plugins/dynamics/tuner/tuner.h"
#include "plugins/dynamics/utility/utility.h"
#include "plugins/dynamics/wave_shaper/wave_shaper.h"
#include "plugins/equalizer/equalizer.h"
#include "plugins/generators/noise_generator/noise_generator.h"
#include "plugins/generators/oscillator/oscillator.h"
#include "plugins/modulation/autopan/autopan.h"
#include "plugins/modulation/flanger/flanger.h"
#include "plugins/modulation/frequency_shifter/frequency_shifter.h"
#include "plugins/modulation/phaser/phaser.h"
#include "plugins/modulation/ring_modulator/ring_modulator.h"
#include "plugins/modulation/tremolo/tremolo.h"
#include "plugins/modulation/vibrato/vibrato.h"

// The time of each effect with its parameters at rest, beside the host parameters that differ from the
// default.

namespace {

struct Effect {
    const char* name;
    ZEffectFactory create;
    void (*setUp)(ZAudioEffectPlugin& effect) = nullptr;
    bool sinc = false;
};

void Set(ZAudioEffectPlugin& effect, const char* key, double value) {
    for (ZPluginParameterInfo* parameter : effect.info.parameters)
        if (parameter->key == key) parameter->Set(value);
}

void SetUpEqualizer(ZAudioEffectPlugin& effect) {
    auto* bands = std::get<ZAutomationAdapter*>(effect.info.specialParameters[0].object);
    constexpr int settings = ZEqualizerBandAutomation::SettingCount;
    for (int band = 0; band < ZEqualizerBase::BandCount; ++band) {
        bands->SetParameter(band * settings, 1, 0);
        bands->SetParameter(band * settings + 2, 0.6, 0);
    }
}

const Effect effects[] = {
    {"Equalizer", ZEffectInterface<ZEqualizerAudioEffectPlugin>, SetUpEqualizer},
    {"Oscillator", ZEffectInterface<ZOscillatorAudioEffectPlugin>},
    {"Noise generator", ZEffectInterface<ZNoiseGeneratorAudioEffectPlugin>},
    {"Noise generator, pink", ZEffectInterface<ZNoiseGeneratorAudioEffectPlugin>,
     [](ZAudioEffectPlugin& effect) { Set(effect, "Mode", 1); }},
    {"Tremolo", ZEffectInterface<ZTremoloAudioEffectPlugin>},
    {"Auto-pan", ZEffectInterface<ZAutopanAudioEffectPlugin>},
    {"Ring modulator", ZEffectInterface<ZRingModulatorAudioEffectPlugin>},
    {"Phaser", ZEffectInterface<ZPhaserAudioEffectPlugin>},
    {"Flanger", ZEffectInterface<ZFlangerAudioEffectPlugin>},
    {"Flanger, sinc", ZEffectInterface<ZFlangerAudioEffectPlugin>, nullptr, true},
    {"Vibrato", ZEffectInterface<ZVibratoAudioEffectPlugin>},
    {"Vibrato, sinc", ZEffectInterface<ZVibratoAudioEffectPlugin>, nullptr, true},
    {"Frequency shifter", ZEffectInterface<ZFrequencyShifterAudioEffectPlugin>,
     [](ZAudioEffectPlugin& effect) {
         Set(effect, "Shift", 0.3);
         Set(effect, "FeedBack", 0.5);
     }},
    {"Compressor", ZEffectInterface<ZCompressorAudioEffectPlugin>},
    {"Limiter", ZEffectInterface<ZLimiterAudioEffectPlugin>},
    {"Wave shaper", ZEffectInterface<ZWaveShaperAudioEffectPlugin>},
    {"Stereo expander", ZEffectInterface<ZStereoExpanderAudioEffectPlugin>},
    {"Utility", ZEffectInterface<ZUtilityAudioEffectPlugin>},
    {"Notepad", ZEffectInterface<ZNotepadAudioEffectPlugin>},
    {"Analyzer", ZEffectInterface<ZAnalyzerAudioEffectPlugin>},
    {"Analyzer, shown", ZEffectInterface<ZAnalyzerAudioEffectPlugin>,
     [](ZAudioEffectPlugin& effect) {
         static_cast<ZAnalyzerAudioEffectPlugin&>(effect).analyzer.shown = true;
     }},
    {"Auto-pitch", ZEffectInterface<ZAutoPitchAudioEffectPlugin>},
    {"Tuner", ZEffectInterface<ZTunerAudioEffectPlugin>},
};

void BenchmarkEffect(benchmark::State& state, const Effect& row) {
    auto* effect =
        reinterpret_cast<ZAudioEffectPlugin*>(row.create(nullptr, ZPluginMessage::GetEffect, nullptr));
    const ZRelaxed<bool> sinc = row.sinc;
    effect->sinc = &sinc;
    if (row.setUp) row.setUp(*effect);
    const ZPluginMessageArguments prepare{{2, unit::sampleRate}};
    row.create(effect, ZPluginMessage::Prepare, &prepare);

    std::array<float, unit::blockSize> left, right, outLeft, outRight;
    for (int i = 0; i < unit::blockSize; ++i) left[i] = right[i] = float(i * 7919 % 1000) / 1000 - 0.5f;
    const float* const inputs[] = {left.data(), right.data()};
    float* const outputs[] = {outLeft.data(), outRight.data()};
    const ZHostTimeInfo time;
    BenchmarkBlocks(state, [&] {
        effect->UpdateIfNeeded();
        effect->Process(time, inputs, outputs, unit::blockSize);
    });
    row.create(effect, ZPluginMessage::Close, nullptr);
}

const bool registered = [] {
    for (const Effect& row : effects)
        benchmark::RegisterBenchmark(row.name, BenchmarkEffect, row)->MinTime(0.1);
    return true;
}();

}  // namespace
