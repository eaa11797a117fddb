#pragma once

#include "dsp/spectrum/fft_processor.h"
#include "plugin/effect.h"
#include "plugins/dynamics/auto_pitch/peak_shifter.h"
#include "plugins/dynamics/auto_pitch/scale_automation.h"

// Corrects the pitch of a voice to the notes of a scale. The pitch is found in one channel, usually the mid
// channel of a stereo sound. All channels are then shifted by the same ratio, and detuned on request.
class ZAutoPitchAudioEffectPlugin : public ZAudioEffectPlugin {
public:
    ZAutoPitchAudioEffectPlugin();

    void Prepare(int newChannelCount, int newSampleRate) override;
    void Update() override;
    void Process(const ZHostTimeInfo& time, const float* const* inputs, float* const* outputs,
                 int count) override;
    bool IsSilent() override { return false; }
    int GetLatency() override { return processors[0].GetLatency(); }
    int GetTailSize() override { return 4096; }
    void SerializeSettings(ZStoreContext& context) override;

    // What an editor shows and edits. The lock guards the tuning.
    struct Tuning {
        double inputNote = 48;
        double outputNote = 48;
        int targetNote = 48;  // -1 = none

        bool operator==(const Tuning&) const = default;
    };
    Tuning tuning;
    ZNoteCorrector corrector;
    ZScaleAutomation scale{corrector};
    // Allows all notes and resets the phases of the shifted sound.
    void ResetScale();

private:
    class FFTProcessor : public ZAudioFFTProcessor {
    public:
        void Prepare(int sampleRate);
        using ZAudioFFTProcessor::GetHop;
        using ZAudioFFTProcessor::PutBack;

        double shift = 1;  // of this channel alone, as a ratio
        ZPitchFFTPeak analysis;
        float* spectrum = nullptr;  // of the frame that is complete

    private:
        void ProcessFrame(float* newSpectrum) override;
    };

    void UpdateCorrector();
    void UpdateStereoMode();
    void DetectPitch();
    void ShiftFrames();

    ZPluginParameterInfo autoTune, depth, speed, detune, effects, dryWet, width, keepFormants, formantShift;

    bool isMidSide = false;  // the first two processors hold mid and side
    float dryLevel = 0, wetLevel = 0;
    double detectedNote = -1;  // -1 = none yet
    double ratio = 1;          // of the correction
    std::array<FFTProcessor, MaxChannels> processors;
};
