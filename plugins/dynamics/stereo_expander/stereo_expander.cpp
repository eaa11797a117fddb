#include "plugins/dynamics/stereo_expander/stereo_expander.h"

#include <cmath>
#include <utility>

#include "dsp/fade.h"
#include "dsp/pieces.h"
#include "values/store_context.h"

namespace {

constexpr double LongestDelay = 0.01;  // seconds

}  // namespace

ZStereoExpanderAudioEffectPlugin::ZStereoExpanderAudioEffectPlugin() {
    using enum ZPluginParameterInfo::Flags;
    const double lowest = std::log10(20), highest = std::log10(20000);
    Add(depth)
        .SetFloat("Depth", "depth", "<name>Depth</name> defines how powerful the stereo excitement is.", -1,
                  1, 0.3, "", &ZParameterTextPercents)
        .Without(NeedsUpdate);
    Add(highPassFrequency)
        .SetFloat("High pass frequency", "highpassfrequency",
                  "<name>High pass frequency</name> defines the lower edge of the expansion passband.",
                  lowest, highest, 2, "", &ZDisplayLogRate);
    Add(lowPassFrequency)
        .SetFloat("Low pass frequency", "lowpassfrequency",
                  "<name>Low pass frequency</name> defines the upper edge of the expansion passband.", lowest,
                  highest, 4, "", &ZDisplayLogRate);
    Add(resonance).SetFloat("Resonance", "resonancereal", "<name>Resonance</name> defines filter resonance.",
                            0, 1, 0, "", &ZParameterTextPercents);
    Add(delay).SetFloat("Delay", "delay",
                        "<name>Delay</name> determines expansion delay time. Note that this preserves the "
                        "monophonic content.",
                        0, LongestDelay, 0.002, "", &ZParameterTextTimeMS);
    Add(delayDepth)
        .SetFloat("Delay depth", "delaydepth",
                  "<name>Delay depth</name> defines how powerful the delay-based stereo excitement is.", 0, 1,
                  0, "", &ZParameterTextPercents)
        .Without(NeedsUpdate);
    info.flags.SetBits(ZPluginInfo::NoScrolling);
}

void ZStereoExpanderAudioEffectPlugin::Prepare(int newChannelCount, int newSampleRate) {
    ZAudioEffectPlugin::Prepare(newChannelCount, newSampleRate);
    delayLine.Reserve(static_cast<int>(sampleRate * LongestDelay));
    delayLine.Clear();
    hasPlayed = false;
}

void ZStereoExpanderAudioEffectPlugin::Update() {
    ZLockGuard guard(lock);
    if (sampleRate <= 0) return;
    // The defaults stand for no filter at all. Hosts may give them back rounded, or without the last small
    // step of a ramp.
    const auto isAtDefault = [](const ZPluginParameterInfo& edge) {
        return std::abs(edge.Get() - edge.defaultValue) < 5e-6;
    };
    isBandLimited = !isAtDefault(highPassFrequency) || !isAtDefault(lowPassFrequency);
    // At the defaults the filters are heard for a moment longer, but without resonance.
    const double resounding = isBandLimited ? resonance.Get() : 0;
    // The resonance reduces the damping, which is 1 / Q.
    using enum ZFilterType;
    band[0].Set(LowPass, 0, std::pow(10, lowPassFrequency.Get()), sampleRate, 1 / (1.4 - 1.3 * resounding));
    band[1].Set(HighPass, 0, std::pow(10, highPassFrequency.Get()), sampleRate,
                1 / (1.4 - 1.38 * resounding));
    LimitResonance();
    delayLine.SetLength(static_cast<int>(sampleRate * delay.Get()));
}

// Where the two filters meet, their resonances multiply.
void ZStereoExpanderAudioEffectPlugin::LimitResonance() {
    constexpr double Most = 20;
    double loudest = Most;
    for (const auto& edge : band) {
        const ZComplex delay = {edge.cosW, -std::sqrt(1 - edge.cosW * edge.cosW)};
        loudest = std::max(loudest, std::abs(band[0].GetResponse(delay) * band[1].GetResponse(delay)));
    }
    wantedBandLevel = Most / loudest;
}

void ZStereoExpanderAudioEffectPlugin::Process(const ZHostTimeInfo&, const float* const* inputs,
                                               float* const* outputs, int count) {
    if (channelCount != 2) return CopyInputToOutput(inputs, outputs, count);
    const auto depthRamp = depth.PrepareRamp(count);
    const auto delayRamp = delayDepth.PrepareRamp(count);
    Ramp levelRamp, mixRamp;
    // The first block begins with the present settings, without a fade.
    const bool isFirst = !std::exchange(hasPlayed, true);
    if (isFirst) {
        bandMix.last = isBandLimited;
        restLength = sampleRate;
    }
    // Filters that are switched on begin with an empty memory.
    if (isFirst || bandMix.last == 0) {
        bandMemory = {};
        bandLevel.last = wantedBandLevel;
    }
    // A slider may only be passing its default, so the filters stay for 100 ms.
    const double wantedMix = isBandLimited || restLength < sampleRate / 10;
    restLength = isBandLimited ? 0 : std::min(restLength + count, sampleRate);
    const double way = std::min(1.0, count / (2 * ZFadeSeconds * sampleRate));
    bandMix.target = std::clamp(wantedMix, bandMix.last - way, bandMix.last + way);
    // The level rises slowly, because the stronger resonance from before has to die away first.
    bandLevel.target = std::min(wantedBandLevel, std::lerp(bandLevel.last, wantedBandLevel, way));
    const bool mixes = bandMix.PrepareRamp(count, &mixRamp.start, &mixRamp.step);
    bandLevel.PrepareRamp(count, &levelRamp.start, &levelRamp.step);
    ZForEachPiece(count, [&](int start, int length) {
        float difference[ZPieceSize], delayed[ZPieceSize];
        for (int i = 0; i < length; ++i) difference[i] = inputs[0][start + i] - inputs[1][start + i];
        if (mixes || bandMix.last > 0) {
            float whole[ZPieceSize];
            std::copy_n(difference, length, whole);
            float* const sound = difference;
            bandMemory.Process(band.data(), 2, &sound, 1, length);
            ZApplyRamp(levelRamp, difference, start, length);
            if (mixes)
                for (int i = 0; i < length; ++i)
                    difference[i] = static_cast<float>(
                        std::lerp(whole[i], difference[i], mixRamp.start + (start + i) * mixRamp.step));
        }
        for (int i = 0; i < length; ++i) delayed[i] = delayLine.Tick(difference[i]);

        ZApplyRamp(depthRamp, difference, start, length);
        ZApplyRamp(delayRamp, delayed, start, length);
        ZVectorAdd(difference, delayed, length);
        for (int i = 0; i < length; ++i) {
            outputs[0][start + i] = inputs[0][start + i] + difference[i];
            outputs[1][start + i] = inputs[1][start + i] - difference[i];
        }
    });
}

bool ZStereoExpanderAudioEffectPlugin::IsSilent() {
    return delayLine.IsSilent();
}

void ZStereoExpanderAudioEffectPlugin::SerializeSettings(ZStoreContext& context) {
    // Former versions stored the damping.
    double damping = 0;
    if (context.LoadValue("parameterresonance", damping)) resonance.Set(std::clamp(1 - damping, 0.0, 1.0));
}
