#pragma once

#include <array>
#include <span>

#include "dsp/curves/signal_generator.h"
#include "dsp/quiet_switch.h"
#include "plugin/effect.h"

// Multiplies the sound by the drawn waves of two oscillators, one after the other or by their sum.
class ZRingModulatorAudioEffectPlugin : public ZAudioEffectPlugin {
public:
    ZRingModulatorAudioEffectPlugin();

    void Prepare(int newChannelCount, int newSampleRate) override;
    void Update() override;
    void Process(const ZHostTimeInfo& time, const float* const* inputs, float* const* outputs,
                 int count) override;
    void ProcessSilence(int count) override;
    void SerializeSettings(ZStoreContext& context) override;

private:
    struct Oscillator {
        void Advance(int count) { runningPhase = shape.WrapPhase(runningPhase + count * increment); }

        ZPluginParameterInfo group, enable, depth, frequency;
        ZPluginParameterInfo phase;  // from one channel to the next
        ZSignalGenerator shape;
        double runningPhase = 0;  // in periods
        double increment = 0;
    };

    struct Switches {
        bool operator==(const Switches&) const = default;

        bool modulate = false;
        std::array<bool, 2> enabled{};
    };

    void AddOscillator(int index);
    Switches GetSwitches() const;
    // Multiplies the channels by the sum of these oscillators.
    void Modulate(std::span<Oscillator> sources, float* const* channels, int count);

    ZPluginParameterInfo modulate;
    std::array<Oscillator, 2> oscillators;
    ZQuietSwitch<Switches> switches;
};
