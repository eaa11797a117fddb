#include "plugins/equalizer/equalizer.h"

ZEqualizerAudioEffectPlugin::ZEqualizerAudioEffectPlugin() {
    using enum ZPluginParameterInfo::Flags;
    Add(depth)
        .SetFloat("Dry/wet", "depth",
                  "<name>Dry/wet</name> defines ratio between dry and wet signals. Only peak and shelf "
                  "filters are affected correctly, other filters are left at 100% unless the ratio is set "
                  "to 0%, in which case all filters are bypassed. Gain and saturation always remain.",
                  0, 1, 1, "", &ZParameterTextPercents)
        .With(BoldLabel);
    Add(gain)
        .SetFloat("Gain", "gain", "<name>Gain</name> defines output gain applied after the equalization.",
                  -24, 24, 0, "{+0.2} dB")
        .Without(NeedsUpdate | Randomizable);
    Add(saturation)
        .SetFloat("Soft saturation", "SoftSaturation",
                  "<name>Soft saturation</name> defines amount of saturation simulating analog equalizers.",
                  0, 1, 0, "", &ZParameterTextPercents);

    info.specialParameters.Add({.object = &automation, .name = "Bands"});
    info.flags.SetBits(ZPluginInfo::NoScrolling);

    analyzer.settings.enabled = false;
    analyzer.settings.alpha = 0.5;
    analyzer.settings.processors.front().overrideColor = true;
    analyzer.settings.processors.front().color = {76, 141, 255};
}

void ZEqualizerAudioEffectPlugin::Prepare(int newChannelCount, int newSampleRate) {
    ZAudioEffectPlugin::Prepare(newChannelCount, newSampleRate);
    filters.Reset();
    analyzer.lock = lock;
    analyzer.ApplySettings(sampleRate, true);
}

void ZEqualizerAudioEffectPlugin::Update() {
    ZLockGuard guard(lock);
    if (sampleRate <= 0) return;
    filters.Update(equalizer, sampleRate, depth.Get());
}

ZEqualizerProcessor::Response ZEqualizerAudioEffectPlugin::GetResponse() {
    ZLockGuard guard(lock);
    UpdateIfNeeded();
    return filters.GetResponse();
}

void ZEqualizerAudioEffectPlugin::Process(const ZHostTimeInfo&, const float* const* inputs,
                                          float* const* outputs, int count) {
    const bool analyzeInput = analyzer.settings.pre;
    if (analyzeInput) analyzer.Process(inputs, count, channelCount);
    CopyInputToOutput(inputs, outputs, count);
    filters.Process(outputs, channelCount, count);
    ApplyGain(gain, outputs, count);
    Saturate(outputs, count);
    if (!analyzeInput) analyzer.Process(outputs, count, channelCount);
}

void ZEqualizerAudioEffectPlugin::Saturate(float* const* channels, int count) {
    const auto amount = saturation.PrepareRamp(count);
    if (!amount.moving && amount.start < 1e-20) return;
    for (int channel = 0; channel < channelCount; ++channel)
        saturator.Blend(channels[channel], count, amount.start, amount.step, 0.8);
}

void ZEqualizerAudioEffectPlugin::ProcessSilence(int count) {
    analyzer.FeedSilence(count);
}

void ZEqualizerAudioEffectPlugin::SerializeSettings(ZStoreContext& context) {
    equalizer.Store(context);
    analyzer.StoreSettings(context.Child("Analyzer"));
    if (!context.IsSaving()) automation.Synchronize();
}

void ZEqualizerAudioEffectPlugin::OnSettingsLoaded() {
    analyzer.ApplySettings(sampleRate, true);
}

void ZEqualizerAudioEffectPlugin::Randomize(double amount) {
    equalizer.RandomizeBands(amount);
    automation.Synchronize();
    ZAudioEffectPlugin::Randomize(amount);
}
