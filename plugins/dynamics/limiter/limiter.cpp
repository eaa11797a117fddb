#include "plugins/dynamics/limiter/limiter.h"

#include "dsp/decay.h"
#include "dsp/vector.h"
#include "plugins/dynamics/stored_settings.h"

namespace {

// The shapes of the saturator, and one entry that switches it off.
constexpr const char* Modes[] = {"Soft 1", "Soft 2", "Soft 3", "Soft 4",
                                 "Clip 1", "Clip 2", "Clip 3", "Disabled"};
constexpr int Disabled = ZSoftSaturator::ShapeCount;

}  // namespace

ZLimiterAudioEffectPlugin::ZLimiterAudioEffectPlugin() {
    using enum ZPluginParameterInfo::Flags;
    Add(gain)
        .SetFloat("Gain", "gain", "<name>Gain</name> defines input gain.", -24, 24, 0, "{+0.2} dB")
        .Without(Randomizable);
    Add(outputGain)
        .SetFloat("Output gain", "OutputGain", "<name>Output gain</name> defines gain applied to the output.",
                  -24, 24, 0, "{+0.2} dB")
        .Without(Randomizable | NeedsUpdate);
    Add(depth)
        .SetFloat("Dry/wet", "depth",
                  "<name>Dry/wet</name> defines how much of the saturation and of the harmonics is heard. "
                  "With 0% only the gains remain, and what exceeds 0dB after the input gain is cut off.",
                  0, 1, 1, "", &ZParameterTextPercents)
        .With(BoldLabel)
        .Without(NeedsUpdate);
    Add(threshold)
        .SetFloat("Threshold", "threshold",
                  "<name>Threshold</name> determines the minimal signal level at which the saturation "
                  "starts. By lowering the threshold you increase loudness and also distortion.",
                  1e-40, 1, 0.8, "", &ZParameterTextGainSquared)
        .With(BoldLabel | Interpolated);
    Add(evenHarmonics)
        .SetFloat(
            "Even harmonics", "evenharmonics",
            "<name>Even harmonics</name> defines amount of even harmonics added by the saturation, which "
            "make it sound more analog. The louder the signal above the threshold, the more of them there "
            "are. The <name>Harmonics panel</name> provides harmonics that do not depend on the saturation.",
            0, 5, 0.5, "", &ZParameterTextPercents)
        .Without(NeedsUpdate);
    Add(mode).SetEnum("Mode", "mode",
                      "<name>Mode</name> defines limiting shape. In disabled mode neither the saturation "
                      "nor the input gain has an effect. The harmonics processor and the output gain remain.",
                      Modes, 0);

    constexpr int HarmonicsKey = 6;
    Add(harmonicsGroup)
        .SetByteFlag(
            "Harmonics",
            "<name>Harmonics panel</name> generates additional harmonics after the saturation. Odd harmonics "
            "are typical for transistors and digital shapers, even harmonics for tubes and tapes.",
            false, "Harmonics", &harmonicsOn)
        .SetSortKey(HarmonicsKey);
    Add(harmonicsGain)
        .SetFloat("Gain", "HGain",
                  "<name>Gain</name> defines level of the signal driving the harmonics generator. Higher "
                  "values produce more harmonics.",
                  -24, 24, 0, "{+0.2} dB")
        .Without(Randomizable)
        .SetSortKey(HarmonicsKey);
    const auto addHarmonic = [&](ZPluginParameterInfo& harmonic, const ZString& name, const ZString& key,
                                 const ZString& source) {
        Add(harmonic)
            .SetFloat(name, key,
                      "<name>" + name + "</name> controls amount of " + name + " harmonic typical for " +
                          source + ".",
                      -1, 1, 0, "", &ZParameterTextPercents)
            .SetSortKey(HarmonicsKey);
    };
    addHarmonic(second, "2nd", "H2", "tubes");
    addHarmonic(third, "3rd", "H3", "transistors");
    addHarmonic(fourth, "4th", "H4", "tubes");
    addHarmonic(fifth, "5th", "H5", "transistors");

    info.flags.SetBits(ZPluginInfo::NoScrolling | ZPluginInfo::SplitAreas | ZPluginInfo::RightAreaDocked);
}

bool ZLimiterAudioEffectPlugin::IsSaturating() const {
    return mode.GetIndex() != Disabled;
}

void ZLimiterAudioEffectPlugin::EnableSaturationRows() {
    SetParameterEnabled(threshold, IsSaturating());
    SetParameterEnabled(evenHarmonics, IsSaturating());
}

void ZLimiterAudioEffectPlugin::Update() {
    EnableSaturationRows();
    ZLockGuard guard(lock);
    saturator.SetShape(mode.GetIndex(), threshold.Get() * threshold.Get());
}

std::function<double(double)> ZLimiterAudioEffectPlugin::CopyCurve() const {
    if (!IsSaturating()) return [](double level) { return level; };
    ZSoftSaturator shaped;
    shaped.SetShape(mode.GetIndex(), threshold.value * threshold.value);
    return [shaped](double level) { return shaped.Shape(level); };
}

void ZLimiterAudioEffectPlugin::Process(const ZHostTimeInfo&, const float* const* inputs,
                                        float* const* outputs, int count) {
    FollowInput(inputs, count);
    const auto wet = depth.PrepareRamp(count);
    if (IsSaturating())
        Saturate(wet, inputs, outputs, count);
    else
        CopyInputToOutput(inputs, outputs, count);
    AddHarmonics(GetHarmonics(wet.start + count * wet.step), outputs, count);
    ApplyGain(outputGain, outputs, count);
}

void ZLimiterAudioEffectPlugin::FollowInput(const float* const* inputs, int count) {
    if (!info.displayState->enabled) return;
    float peak = 0;
    for (int channel = 0; channel < channelCount; ++channel)
        peak = std::max(peak, ZVectorMaxAbs(inputs[channel], count));
    // An infinite peak would never fall.
    if (!std::isfinite(peak)) return;
    // The level falls with time, not with each block, since a short block holds only a part of a low wave.
    const double fallen = inputLevel * ZGetDecay(0.1, static_cast<double>(sampleRate) / count);
    inputLevel = std::max(peak * std::pow(10, 0.05 * gain.Get()), fallen);
}

void ZLimiterAudioEffectPlugin::Saturate(const Ramp& wet, const float* const* inputs, float* const* outputs,
                                         int count) {
    const Ramp inputGain = ComputeGainRamp(gain, count);
    const auto even = evenHarmonics.PrepareRamp(count);
    const double highestGain = std::max(inputGain.start, inputGain.start + count * inputGain.step);
    for (int channel = 0; channel < channelCount; ++channel) {
        const float* const input = inputs[channel];
        float* const output = outputs[channel];
        const auto saturate = [&](auto getBend) {
#pragma GCC ivdep
            for (int i = 0; i < count; ++i) {
                const double dry = input[i] * (inputGain.start + i * inputGain.step);
                const double added = getBend(dry, even.start + i * even.step);
                output[i] = static_cast<float>(dry + (wet.start + i * wet.step) * added);
            }
        };
        if (saturator.IsLinear(highestGain * ZVectorMaxAbs(input, count)))
            saturate([this](double x, double amount) { return saturator.GetLinearBend(x, amount); });
        else
            saturate([this](double x, double amount) { return saturator.GetBend(x, amount); });
        ZVectorClamp(output, count, -1, 1);
    }
}

// Chebyshev polynomials turn a sine at full scale into its overtones alone. Here they are summed up to a
// single polynomial, in which silence remains silence.
ZLimiterAudioEffectPlugin::Harmonics ZLimiterAudioEffectPlugin::GetHarmonics(double amount) const {
    if (!harmonicsOn) return NoHarmonics;
    const double h2 = second.Get() * amount, h3 = third.Get() * amount;
    const double h4 = fourth.Get() * amount, h5 = fifth.Get() * amount;
    const double drive = std::pow(10, 0.05 * harmonicsGain.Get());
    return {drive, 5 * h5 - 3 * h3, 2 * h2 - 8 * h4, 4 * h3 - 20 * h5, 8 * h4, 16 * h5};
}

// The polynomial would grow without end, so sounds beyond full scale have the overtones of full scale.
void ZLimiterAudioEffectPlugin::AddHarmonics(const Harmonics& wanted, float* const* channels, int count) {
    const Harmonics from = std::exchange(harmonics, wanted).value_or(wanted);
    const auto add = [&](auto getFactor) {
        for (int channel = 0; channel < channelCount; ++channel) {
            float* const samples = channels[channel];
            for (int i = 0; i < count; ++i) {
                const auto c = [&](int power) { return getFactor(power, i); };
                const float driven = samples[i] * c(0), x = std::clamp(driven, -1.0f, 1.0f);
                samples[i] = driven + x * (c(1) + x * (c(2) + x * (c(3) + x * (c(4) + x * c(5)))));
            }
        }
    };
    if (from != wanted) {
        Harmonics step{};
        for (size_t i = 0; i < step.size(); ++i) step[i] = (wanted[i] - from[i]) / count;
        add([&](int power, int i) { return static_cast<float>(from[power] + i * step[power]); });
    } else if (wanted != NoHarmonics) {
        std::array<float, 6> factors;
        std::ranges::copy(wanted, factors.begin());
        add([&](int power, int) { return factors[power]; });
    }
}

void ZLimiterAudioEffectPlugin::SerializeSettings(ZStoreContext& context) {
    ZStoreFullGain(context, gain);
}
