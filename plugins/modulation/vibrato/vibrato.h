#pragma once

#include "dsp/quiet_switch.h"
#include "plugins/modulation/sweep.h"

// Makes the pitch swing: an LFO sweeps the length of a delay line. Since the delay follows the drawn shape,
// the pitch follows its slope; "realistic" shapes are integrated first, so that the pitch follows the
// drawing.
class ZVibratoAudioEffectPlugin : public ZLFOEffectPlugin {
public:
    ZVibratoAudioEffectPlugin();

    void Prepare(int newChannelCount, int newSampleRate) override;
    void Update() override;
    void OnParameterChange(int index) override;
    void OnSettingsLoaded() override { shapeChanged = true; }
    void Process(const ZHostTimeInfo& time, const float* const* inputs, float* const* outputs,
                 int count) override;
    bool IsSilent() override;
    int GetLatency() override;
    int GetTailSize() override { return lines[0].Count(); }

    // To be called under the lock after points were drawn: automation builds the realistic shape on the audio
    // thread, which must not allocate.
    void MakeRoomForShape() { realisticShape.MakeRoomFor(shape); }

private:
    struct Switches {
        bool operator==(const Switches&) const = default;

        bool isRealistic = false, invertsTremolo = false;
    };
    Switches GetSwitches() const { return {realistic.IsOn(), tremoloInvert.IsOn()}; }

    void ReadLine(ZAudioFilters::Vibrato& line, const float* wave, const float* input, float* output,
                  int start, int count) const;

    ZPluginParameterInfo depth, phaseDifference, tremoloDepth, tremoloPhase, tremoloInvert, realistic;

    ZSweepRange sweep;
    std::array<ZAudioFilters::Vibrato, MaxChannels> lines;
    ZSignalGenerator realisticShape;
    ZRelaxed<bool> shapeChanged = true;  // since the realistic one was made
    ZQuietSwitch<Switches> switches;
    const ZSignalGenerator* activeShape = &shape;
    bool readsSinc = false;
};
