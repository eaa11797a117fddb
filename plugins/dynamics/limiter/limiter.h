#pragma once

#include <optional>

#include "dsp/saturator.h"
#include "plugin/effect.h"

// Bends what is louder than a threshold softly towards full scale. Each sample is treated by itself, without
// look-ahead or memory. After that, overtones can be added.
class ZLimiterAudioEffectPlugin : public ZAudioEffectPlugin {
public:
    ZLimiterAudioEffectPlugin();

    // Enables the rows at once: after a change by the host, Update waits for the next block.
    void OnParameterChange(int) override { EnableSaturationRows(); }
    void Prepare(int newChannelCount, int newSampleRate) override {
        ZAudioEffectPlugin::Prepare(newChannelCount, newSampleRate);
        harmonics.reset();
    }
    void Update() override;
    void Process(const ZHostTimeInfo& time, const float* const* inputs, float* const* outputs,
                 int count) override;
    void ProcessSilence(int) override { inputLevel = 0; }
    void SerializeSettings(ZStoreContext& context) override;

    // What an editor shows: the curve of the present settings, and the input level.
    std::function<double(double level)> CopyCurve() const;
    ZRelaxed<double> inputLevel = 0;

private:
    bool IsSaturating() const;
    void EnableSaturationRows();
    void FollowInput(const float* const* inputs, int count);
    void Saturate(const Ramp& wet, const float* const* inputs, float* const* outputs, int count);

    // The drive, and the factors of x, x² … x⁵.
    using Harmonics = std::array<double, 6>;
    static constexpr Harmonics NoHarmonics = {1};
    Harmonics GetHarmonics(double amount) const;
    void AddHarmonics(const Harmonics& wanted, float* const* channels, int count);

    ZPluginParameterInfo gain, outputGain, depth, threshold, evenHarmonics, mode;
    ZPluginParameterInfo harmonicsGroup, harmonicsGain, second, third, fourth, fifth;
    ZRelaxed<bool> harmonicsOn = false;
    std::optional<Harmonics> harmonics;  // at the end of the latest block
    ZSoftSaturator saturator;
};
