#include "plugins/dynamics/wave_shaper/wave_shaper.h"

#include "dsp/pieces.h"
#include "plugins/dynamics/stored_settings.h"

namespace {

enum Mode { Linear, Squared, Cubic, Logarithmic };
constexpr const char* ModeNames[] = {"Linear", "Squared", "Cubic", "Logarithmic"};

ZEnvelope MakeStraightLine() {
    ZEnvelope line;
    line.AddEndPoints(0, 1);
    return line;
}

// A curve that begins above 0 would turn silence into an offset, and the noise of a pause into a square wave.
void FadeInFromSilence(const float* samples, float* levels, int count) {
    constexpr float Quietest = 0.001f;
    for (int i = 0; i < count; ++i) levels[i] *= std::min(std::abs(samples[i]) / Quietest, 1.0f);
}

}  // namespace

ZWaveShaperAudioEffectPlugin::ZWaveShaperAudioEffectPlugin() : shape(MakeStraightLine()) {
    using enum ZPluginParameterInfo::Flags;
    Add(depth)
        .SetFloat("Dry/wet", "Depth",
                  "<name>Dry/wet</name> defines how powerful the effect is, thus this is the ratio between "
                  "dry and wet signals.",
                  0, 1, 0.5, "", &ZParameterTextPercents)
        .Without(NeedsUpdate);
    Add(inputGain)
        .SetFloat("Input gain", "gain",
                  "<name>Input gain</name> defines power modification applied to the incoming signal.", -24,
                  24, 0, "{+0.2} dB")
        .Without(Randomizable);
    Add(outputGain)
        .SetFloat("Output gain", "outputgain",
                  "<name>Output gain</name> defines power modification applied to the output signal.", -24,
                  24, 0, "{+0.2} dB")
        .Without(Randomizable);
    Add(mode)
        .SetEnum("Mode", "shapingmode",
                 "<name>Mode</name> defines the way the waveshaping graph is understood. The modes cannot be "
                 "compared in sound, but the first ones need less CPU than the later ones. Also "
                 "the units on the waveshaping graph are correct for squared mode only.",
                 ModeNames, Squared)
        .SetSortKey(1);
    info.flags.SetBits(ZPluginInfo::NoScrolling);
}

void ZWaveShaperAudioEffectPlugin::Update() {
    ZLockGuard guard(lock);
    curve.Build(shape);
    liftsSilence = curve.GetValue(0) > 0;
}

void ZWaveShaperAudioEffectPlugin::Process(const ZHostTimeInfo&, const float* const* inputs,
                                           float* const* outputs, int count) {
    switch (mode.GetIndex()) {
        case Linear:
            return Shape(
                inputs, outputs, count, [](float level) { return level; }, [](float y) { return y; });
        case Squared:
            return Shape(
                inputs, outputs, count, [](float level) { return std::sqrt(level); },
                [](float y) { return y * y; });
        case Cubic:
            return Shape(
                inputs, outputs, count, [](float level) { return std::cbrt(level); },
                [](float y) { return y * y * y; });
        default:
            return Shape(
                inputs, outputs, count, [](double level) { return std::exp2(level) - 1; },
                [](double y) { return std::log2(y + 1); });
    }
}

template <typename ToCurve, typename FromCurve>
void ZWaveShaperAudioEffectPlugin::Shape(const float* const* inputs, float* const* outputs, int count,
                                         ToCurve toCurve, FromCurve fromCurve) {
    const auto wet = depth.PrepareRamp(count);
    const Ramp gainIn = ComputeGainRamp(inputGain, count);
    const Ramp gainOut = ComputeGainRamp(outputGain, count);
    for (int channel = 0; channel < channelCount; ++channel)
        ZForEachPiece(count, [&](int start, int length) {
            float* const output = outputs[channel] + start;
            float dry[ZPieceSize], levels[ZPieceSize];
            std::copy_n(inputs[channel] + start, length, dry);
            ZApplyRamp(gainIn, dry, start, length);
            for (int i = 0; i < length; ++i) levels[i] = static_cast<float>(toCurve(std::abs(dry[i])));
            curve.Map(levels, length);
            if (liftsSilence) FadeInFromSilence(dry, levels, length);
            for (int i = 0; i < length; ++i)
                output[i] = static_cast<float>(std::copysign(fromCurve(levels[i]), dry[i])) - dry[i];
            ZApplyRamp(wet, output, start, length);
            ZVectorAdd(output, dry, length);
            ZApplyRamp(gainOut, output, start, length);
        });
}

void ZWaveShaperAudioEffectPlugin::SerializeSettings(ZStoreContext& context) {
    ZStoreDrawnCurve(context, shape, MakeStraightLine());
}
