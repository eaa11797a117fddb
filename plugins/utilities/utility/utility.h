#pragma once

#include <optional>

#include "dsp/quiet_switch.h"
#include "dsp/tape_delay.h"
#include "plugin/effect.h"
#include "plugins/utilities/utility/expression.h"

// Small tools for channels, in series: level and panorama, polarity, a DC blocker, a delay, level followers,
// some mathematics, a formula of the user's own, and conversion between left/right and mid/side.
class ZUtilityAudioEffectPlugin : public ZAudioEffectPlugin {
public:
    ZUtilityAudioEffectPlugin();

    void Prepare(int newChannelCount, int newSampleRate) override;
    void OnParameterChange(int index) override;
    void OnSettingsLoaded() override { CompileExpression(); }
    void Update() override;
    void Process(const ZHostTimeInfo& time, const float* const* inputs, float* const* outputs,
                 int count) override;
    int GetTailSize() override;

private:
    // A group of parameters with a switch.
    struct Panel {
        bool IsOn() const { return on; }

        ZPluginParameterInfo row;
        ZRelaxed<bool> on = false;
    };

    static constexpr int MaxDCBlockerStages = 6;
    struct DCBlockerStage {
        float input = 0, output = 0;
    };

    // The variables of a formula: the present and former samples of input and output, the two parameters, the
    // sample rate, and the number of the sample.
    enum Variable { X, X1, X2, X3, X4, Y1, Y2, Y3, Y4, P1, P2, Rate, Index, VariableCount };

    // The memory of a channel.
    struct Channel {
        std::array<DCBlockerStage, MaxDCBlockerStages> dcBlocker;
        ZTapeDelay delay;
        double power = 0;
        double envelope = 0;
        std::array<double, VariableCount> variables{};
    };

    ZPluginParameterInfo& AddPanel(Panel& panel, const ZString& name, const ZString& key, bool joinsGroup,
                                   const ZString& help);
    void CompileExpression();

    int GetDCBlockerStages() const { return dcBlocker.IsOn() ? dcBlockerAttenuation.GetIndex() + 1 : 0; }
    static constexpr int NoCoding = -1;
    int GetCoding() const { return coder.IsOn() ? coderMode.GetIndex() : NoCoding; }
    void ArrangeChannels(float* const* channels, int count);
    void BlockDC(Channel& channel, float* samples, int count) const;
    void FollowPower(Channel& channel, float* samples, int count) const;
    void FollowEnvelope(Channel& channel, float* samples, int count) const;
    void Calculate(float* const* channels, int count);
    void RunExpression(Channel& channel, float* samples, int count) const;
    void CodeMidSide(float* const* channels, int count) const;

    ZPluginParameterInfo basic, volume, gain, panorama, invertLeft, invertRight, swapLeftRight;
    Panel dcBlocker;
    ZPluginParameterInfo dcBlockerQuality, dcBlockerAttenuation;
    Panel delay;
    ZPluginParameterInfo delaySamples, delayTime;
    Panel rms;
    ZPluginParameterInfo rmsLength, rmsHold;
    Panel envelope;
    ZPluginParameterInfo attack, release;
    Panel math;
    ZPluginParameterInfo add, exponential, logarithm, base;
    Panel expression;
    ZPluginParameterInfo formula, parameter1, parameter2;
    Panel coder;
    ZPluginParameterInfo coderMode;

    bool isDelaying = false;
    double powerDecay = 0, powerHold = 0;
    double attackDecay = 0, releaseDecay = 0;
    std::optional<ZExpression> compiled;  // nothing for a formula that cannot be understood
    std::array<Channel, MaxChannels> channels;
    ZQuietSwitch<int> dcBlockerStages, coding;
    ZQuietSwitch<bool> invertsLeft, invertsRight, swaps;
};
