#pragma once

#include "dsp/upsampler.h"
#include "plugin/audio/channel_modes.h"

// Takes one block of audio from the host to the effect and back, through bypass, up-sampling and channel
// modes. Only Prepare and SetLatency allocate.
class ZBlockPath {
public:
    // The effect's side of the path.
    class Target {
    public:
        virtual void ProcessBlock(ZPorts& ports, int count) = 0;
        // Called first while the plug-in is bypassed, to skip the effect for a block. Answers false when the
        // effect has to run on unheard, because it would otherwise resume with old sound.
        virtual bool SkipBlock(int count) = 0;
        // Gets the channel that a channel mode leads past the effect: delayed, but not yet joined with the
        // processed channel.
        virtual void OnPassThroughChannel(float* /*samples*/, int /*count*/) {}

    protected:
        ~Target() = default;
    };
    struct Settings {
        int sampleRate = 44100;  // the host's
        int upsampling = 1;
        bool highQualityUpsampling = true;
        int longestBlock = 1024;
        // For effects that still read input after they have written output: the two must not share memory.
        bool copyInputsInPlace = false;
        // Clips the output when it is up-sampled; negative = no clipping.
        double clipLevel = -1;
    };

    void Prepare(const ZChannelLayout& layout, const Settings& newSettings);
    // The effect's latency, which it knows only when it is prepared. Audio that goes past the effect is
    // delayed by as much as the audio that goes through it.
    void SetLatency(int effectLatency);
    // In the host's samples, including the latency of the up-sampling.
    int GetLatency() const { return latency; }
    int GetLongestBlock() const { return settings.longestBlock; }
    int GetUpsampling() const { return settings.upsampling; }

    // Makes ports that point into the host's arrays, from sample `offset` on. A missing input gets the
    // channel before it, or silence; the output of missing channels is discarded.
    ZPorts Connect(const float* const* inputs, float* const* outputs, int offset);
    // The sound was cut: fades the effect's inputs in from the next sample on. Delays and feedback would
    // repeat a hard edge long after the output has faded in.
    void FadeInputsIn() { missingPart = 1; }
    // With `replacing` off the result is added to what the outputs hold.
    void Process(ZPorts& ports, int count, bool bypassed, bool replacing, Target& target);

private:
    void PassOrProcess(ZPorts& ports, int count, bool bypassed, Target& target);
    void MixPassed(const ZPorts& ports, int count, bool bypassed);
    void RaiseInputs(ZPorts& ports, int count);
    void ProcessUpsampled(ZPorts& ports, int count, Target& target);
    void ProcessWithModes(ZPorts& ports, int count, Target& target);
    bool MustCopyInputs(const ZPorts& ports) const;
    bool IsFinite(const ZPorts& ports, int count) const;
    void CopyInputs(ZPorts& ports, int count);

    Settings settings;
    int busCount = 1;
    int givenInputs = 2;  // how many channels of each bus the host's arrays contain
    int givenOutputs = 2;
    int channelCount = 2;  // of a bus
    int hostChannels = 2;  // how many of these the channel mode uses
    int latency = 0;

    ZChannelModes modes;
    ZList<ZUpsampler> upsamplers;  // hostChannels for every bus
    std::array<ZLatencyDelay, ZChannelLayout::MaxChannels> delays;
    // The bypass cross-fades: `passedPart` is the share of the bypassed sound, Unknown before the first
    // block. An effect that was skipped runs unheard for `unheardSamples` before it fades in.
    static constexpr double Unknown = -1;
    double passedPart = Unknown;
    int unheardSamples = 0;
    double missingPart = 0;  // what is left of the inputs' fade-in, from 1 to 0
    ZChannelBuffers passed;
    ZChannelBuffers inputCopies;
    ZChannelBuffers sums;
    ZList<float> silence;
    ZList<float> lost;
};
