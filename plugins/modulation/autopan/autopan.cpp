#include "plugins/modulation/autopan/autopan.h"

#include "dsp/pieces.h"
#include "dsp/vector.h"
#include "values/store_context.h"

namespace {

// With this law (in decibels) the sound at one side is the plain sum of both channels.
constexpr double NeutralPanLaw = 6;

// Positions are −1 (left) … 1 (right). The side that the sound moves to keeps its own and gets what the other
// side loses.
void Pan(float* left, float* right, const float* positions, int count, float sideGain, float step) {
#pragma GCC ivdep
    for (int i = 0; i < count; ++i) {
        const float toRight = std::max(positions[i], 0.0f);
        const float toLeft = toRight - positions[i];
        const float gain = 1 + (sideGain - 1 + static_cast<float>(i) * step) * (toLeft + toRight);
        const float a = left[i] + static_cast<float>(ZAntiDenormal);
        const float b = right[i] + static_cast<float>(ZAntiDenormal);
        left[i] = gain * (a * (1 - toRight) + b * toLeft);
        right[i] = gain * (a * toRight + b * (1 - toLeft));
    }
}

}  // namespace

ZAutopanAudioEffectPlugin::ZAutopanAudioEffectPlugin() {
    using enum ZPluginParameterInfo::Flags;
    Add(depth)
        .SetFloat("Depth", "depth",
                  "<name>Depth</name> determines how powerful the effect is, thus this is the ratio between "
                  "dry and wet signals.",
                  0, 1, 0.4, "", &ZParameterTextPercents)
        .Without(NeedsUpdate);
    Add(rate).SetFloat("Rate", "rate",
                       "<name>Rate</name> determines speed of the autopan low frequency oscillator.",
                       std::log10(0.01), std::log10(20), std::log10(4), "", &ZDisplayLogRate);
    Add(panLaw)
        .SetFloat(
            "Pan law", "panlaw2",
            "<name>Pan law</name> defines how the panner compensates loss of gain when the signal is panned. "
            "0dB means no compensation. 6dB means 0dB in center and 6dB in extreme left or extreme right.",
            -12, 12, NeutralPanLaw, "{+0.2} dB")
        .With(Interpolated)
        .Without(NeedsUpdate);
    AddShapeAndSync();
}

void ZAutopanAudioEffectPlugin::Process(const ZHostTimeInfo& time, const float* const* inputs,
                                        float* const* outputs, int count) {
    FollowHost(time, count);
    CopyInputToOutput(inputs, outputs, count);
    if (channelCount < 2) return;

    const Ramp law = panLaw.PrepareRamp(count);
    const auto getSideGain = [&law](int i) {
        return static_cast<float>(std::pow(10, (law.start + i * law.step - NeutralPanLaw) / 20));
    };
    const float firstGain = getSideGain(0);
    const float gainStep = law.moving ? (getSideGain(count) - firstGain) / static_cast<float>(count) : 0;
    const auto ramp = depth.PrepareRamp(count);
    ZForEachPiece(count, [&](int start, int length) {
        float positions[ZPieceSize];
        RenderLevels(positions, shape, {phase + start * increment, increment}, start, length);
        ZApplyRamp(ramp, positions, start, length);
        Pan(outputs[0] + start, outputs[1] + start, positions, length,
            firstGain + static_cast<float>(start) * gainStep, gainStep);
    });
    Advance(count);
}

void ZAutopanAudioEffectPlugin::SerializeSettings(ZStoreContext& context) {
    ZLFOEffectPlugin::SerializeSettings(context);
    // Former versions stored the pan law relative to NeutralPanLaw.
    double formerLaw = 0;
    if (context.LoadValue("parameterpanlaw", formerLaw))
        panLaw.Set(std::clamp(formerLaw + NeutralPanLaw, panLaw.minimum, panLaw.maximum));
}
