#pragma once

#include "dsp/upsampler.h"
#include "plugin/audio/channel_modes.h"

// The way of one block of audio from the host to the effect and back: bypass, up-sampling, channel modes. All
// room for it is reserved by Prepare.
class ZBlockPath {
public:
    // Where the path leads to.
    class Target {
    public:
        virtual void ProcessBlock(ZPorts& ports, int count) = 0;
        // Asked first while the plug-in is bypassed: lets the effect rest for a block. Answers false when it
        // has to run on unheard, or it would come back with the sound of then.
        virtual bool SkipBlock(int count) = 0;
        // What a channel mode leads past the effect, as late as the rest and before the two are joined.
        virtual void OnPassThroughChannel(float* /*samples*/, int /*count*/) {}

    protected:
        ~Target() = default;
    };
    struct Settings {
        int sampleRate = 44100;  // the host's
        int upsampling = 1;
        bool highQualityUpsampling = true;
        int longestBlock = 1024;
        // Effects that read their input after they have written output.
        bool copyInputsInPlace = false;
        // Of the up-sampled output; negative for none.
        double clipLevel = -1;
    };

    void Prepare(const ZChannelLayout& layout, const Settings& newSettings);
    // The effect's latency, which it knows only when it is prepared. Audio that goes past the effect is
    // delayed by as much as the audio that goes through it.
    void SetLatency(int effectLatency);
    // In samples of the host, with that of the up-sampling.
    int GetLatency() const { return latency; }
    // How long an effect runs until it sounds as if it had always run: its latency, and what its delay lines
    // need to fill.
    int GetStartLength() const { return latency + settings.sampleRate / 50; }
    int GetLongestBlock() const { return settings.longestBlock; }
    int GetUpsampling() const { return settings.upsampling; }

    // The host's arrays as ports, from a sample on. Missing inputs are those beside them, or silence; what
    // comes out of missing outputs is lost.
    ZPorts Connect(const float* const* inputs, float* const* outputs, int offset);
    // The sound was cut: the effect hears it come up from the next sample on. Delays and feedback would
    // repeat a hard edge long after everything else has faded in.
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
    int givenInputs = 2;  // by the host, of each bus
    int givenOutputs = 2;
    int channelCount = 2;  // of a bus
    int hostChannels = 2;  // of these, what the channel mode takes
    int latency = 0;

    ZChannelModes modes;
    ZList<ZUpsampler> upsamplers;  // hostChannels for every bus
    std::array<ZLatencyDelay, ZChannelLayout::MaxChannels> delays;
    // Switching the bypass fades: how much is heard of what goes past the effect, and how many samples an
    // effect that has rested still runs unheard before it comes back. Nothing fades into the first block.
    static constexpr double Unknown = -1;
    double passedPart = Unknown;
    int unheardSamples = 0;
    double missingPart = 0;  // how far the inputs still have to come up
    ZChannelBuffers passed;
    ZChannelBuffers inputCopies;
    ZChannelBuffers sums;
    ZList<float> silence;
    ZList<float> lost;
};
