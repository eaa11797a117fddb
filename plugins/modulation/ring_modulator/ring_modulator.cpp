#include "plugins/modulation/ring_modulator/ring_modulator.h"

#include "dsp/pieces.h"
#include "dsp/vector.h"
#include "plugins/modulation/stored_shape.h"

ZRingModulatorAudioEffectPlugin::ZRingModulatorAudioEffectPlugin() {
    Add(modulate).SetSwitch(
        "Modulate oscillators", "modulate",
        "When <name>Modulate oscillators</name> is enabled, source signal is modulated by a signal composed "
        "of all enabled oscillators. Otherwise each oscillator modifies the signal separately.",
        false);
    AddOscillator(0);
    AddOscillator(1);
}

void ZRingModulatorAudioEffectPlugin::AddOscillator(int index) {
    using enum ZPluginParameterInfo::Flags;
    Oscillator& oscillator = oscillators[index];
    const ZString name = ZFormat("Oscillator {0}", index + 1);
    const auto key = [index](const char* text) { return text + ZString::FromInteger(index); };

    Add(oscillator.group)
        .SetByteFlag(
            name,
            "<name>" + name + " panel</name> provides parameters of an oscillator used by ring modulator.",
            index > 0, "", nullptr);
    Add(oscillator.enable)
        .SetSwitch("Enable", key("enable"),
                   "<name>Enable checkbox</name> enables or disables the oscillator.", index == 0)
        .Without(NeedsUpdate);
    Add(oscillator.depth)
        .SetFloat("Depth", key("depth"),
                  "<name>Depth</name> defines how powerful the oscillator is, thus this is the ratio between "
                  "dry and wet signals.",
                  0, 1, 1, "", &ZParameterTextPercents)
        .Without(NeedsUpdate);
    Add(oscillator.frequency)
        .SetFloat("Frequency", key("frequency"),
                  "<name>Frequency</name> defines frequency of the oscillator.", std::log10(100),
                  std::log10(10000), std::log10(1000), "", &ZDisplayLogRate);
    Add(oscillator.phase)
        .SetFloat("Phase", key("phase"),
                  "<name>Phase</name> defines phase difference between channels, so this is quite a cool way "
                  "to accomplish some kind of stereo expansion.",
                  0, 1, 0.1, "", &ZDisplayDegrees)
        .With(Interpolated)
        .Without(NeedsUpdate);
    info.specialParameters.Add({.object = &oscillator.shape, .name = name + " shape"});
}

void ZRingModulatorAudioEffectPlugin::Prepare(int newChannelCount, int newSampleRate) {
    ZAudioEffectPlugin::Prepare(newChannelCount, newSampleRate);
    switches.Prepare(GetSwitches(), sampleRate);
    for (Oscillator& oscillator : oscillators) oscillator.runningPhase = 0;
}

ZRingModulatorAudioEffectPlugin::Switches ZRingModulatorAudioEffectPlugin::GetSwitches() const {
    return {modulate.IsOn(), {oscillators[0].enable.IsOn(), oscillators[1].enable.IsOn()}};
}

void ZRingModulatorAudioEffectPlugin::Update() {
    ZLockGuard guard(lock);
    if (sampleRate <= 0) return;
    for (Oscillator& oscillator : oscillators)
        oscillator.increment = std::pow(10, oscillator.frequency.Get()) / sampleRate;
}

void ZRingModulatorAudioEffectPlugin::Process(const ZHostTimeInfo&, const float* const* inputs,
                                              float* const* outputs, int count) {
    CopyInputToOutput(inputs, outputs, count);
    switches.Follow(GetSwitches());
    const auto& [modulatesTogether, enabled] = switches.Get();
    if (modulatesTogether && enabled[0] && enabled[1])
        Modulate(oscillators, outputs, count);
    else
        for (size_t i = 0; i < oscillators.size(); ++i)
            if (enabled[i]) Modulate({&oscillators[i], 1}, outputs, count);
    switches.Fade(outputs, channelCount, count);
    // Advances both, even one that is off: at equal frequencies the phase between them shapes the sound.
    for (Oscillator& oscillator : oscillators) oscillator.Advance(count);
}

void ZRingModulatorAudioEffectPlugin::Modulate(std::span<Oscillator> sources, float* const* channels,
                                               int count) {
    double depth = 0, step = 0;
    std::array<Ramp, 2> differences;  // from one channel to the next
    for (size_t i = 0; i < sources.size(); ++i) {
        const auto ramp = sources[i].depth.PrepareRamp(count);
        depth += ramp.start / static_cast<double>(sources.size());
        step += ramp.step / static_cast<double>(sources.size());
        differences[i] = sources[i].phase.PrepareRamp(count);
    }

    for (int channel = 0; channel < channelCount; ++channel)
        ZForEachPiece(count, [&](int start, int length) {
            float waves[ZPieceSize] = {};
            for (size_t i = 0; i < sources.size(); ++i) {
                float wave[ZPieceSize];
                const Oscillator& source = sources[i];
                const double phase = source.runningPhase + channel * differences[i].start;
                const double increment = source.increment + channel * differences[i].step;
                source.shape.Render(wave, phase + start * increment, increment, length);
                ZVectorAdd(waves, wave, length);
            }
            float* samples = channels[channel] + start;
            const auto depthHere = static_cast<float>(depth + start * step);
            const auto stepHere = static_cast<float>(step);
#pragma GCC ivdep
            for (int i = 0; i < length; ++i) {
                const float gain = 1 + (depthHere + static_cast<float>(i) * stepHere) * (waves[i] - 1);
                samples[i] = (samples[i] + static_cast<float>(ZAntiDenormal)) * gain;
            }
        });
}

void ZRingModulatorAudioEffectPlugin::ProcessSilence(int count) {
    for (Oscillator& oscillator : oscillators) oscillator.Advance(count);
}

void ZRingModulatorAudioEffectPlugin::SerializeSettings(ZStoreContext& context) {
    for (int i = 0; i < 2; ++i) ZStoreShape(context, oscillators[i].shape, "Shape" + ZString::FromInteger(i));
}
