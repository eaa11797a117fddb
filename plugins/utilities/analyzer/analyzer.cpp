#include "plugins/utilities/analyzer/analyzer.h"

ZAnalyzerAudioEffectPlugin::ZAnalyzerAudioEffectPlugin() {
    using enum ZPluginParameterInfo::Flags;
    Add(basicSettings).SetByteFlag("Basic settings", "", false, "", nullptr).With(Collapsible);
    Add(averageLength)
        .SetFloat("Average length", "average",
                  "<name>Average length</name> makes the analyzer show mean values over a specified period "
                  "of time. Long averages make the curve calm and show the balance of a whole passage, short "
                  "ones follow every sound.",
                  0, 5, 0.1, "", &ZParameterTextTimeMS);
    Add(smoothness)
        .SetFloat(
            "Smoothness", "smooth",
            "<name>Smoothness</name> makes the analyzer smooth out the curve, so it contains fewer bumps. "
            "It approximates the energy in each frequency and the resulting graph may be easier to "
            "understand.",
            0, 0.2, 0.01, "", &ZParameterTextPercents);
    info.flags.SetBits(ZPluginInfo::NoScrolling);
}

void ZAnalyzerAudioEffectPlugin::Prepare(int newChannelCount, int newSampleRate) {
    ZAudioEffectPlugin::Prepare(newChannelCount, newSampleRate);
    analyzer.lock = lock;
    Update();
    ProcessUpdate();
    meterChannels.count = channelCount;
    peaks.SetSampleRate(sampleRate);
    peaks.Reset();
    loudness.Prepare(channelCount, sampleRate);
}

// May run on the audio thread, which must not allocate: ProcessUpdate applies the settings.
void ZAnalyzerAudioEffectPlugin::Update() {
    ZLockGuard guard(lock);
    analyzer.settings.averageLength = averageLength.Get();
    analyzer.settings.smoothness = smoothness.Get();
    settingsChanged = true;
}

void ZAnalyzerAudioEffectPlugin::ProcessUpdate() {
    if (!settingsChanged) return;
    int rate = 0;
    {
        // The host may be preparing the effect on a thread of its own.
        ZLockGuard guard(lock);
        settingsChanged = false;
        rate = sampleRate;
    }
    analyzer.ApplySettings(rate, true);
}

void ZAnalyzerAudioEffectPlugin::Process(const ZHostTimeInfo&, const float* const* inputs,
                                         float* const* outputs, int count) {
    CopyInputToOutput(inputs, outputs, count);
    if (info.displayState->enabled) analyzer.Process(inputs, count, channelCount);
    if (!analyzer.shown) return;
    for (int channel = 0; channel < channelCount; ++channel) {
        peaks.AddSamples(channel, inputs[channel], count);
        loudness.Feed(channel, inputs[channel], count);
    }
}

void ZAnalyzerAudioEffectPlugin::ProcessSilence(int count) {
    analyzer.FeedSilence(count);
    if (!analyzer.shown) return;
    for (int channel = 0; channel < channelCount; ++channel) {
        peaks.AddPeak(channel, 0, count);
        loudness.FeedSilence(channel, count);
    }
}

void ZAnalyzerAudioEffectPlugin::SerializeSettings(ZStoreContext& context) {
    analyzer.StoreSettings(context);
}
