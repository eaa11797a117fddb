#pragma once

#include "core/text/string_list.h"
#include "dsp/pitch/pitch_detector.h"
#include "plugin/effect.h"

// Names the note that is played, and says how far it is out of tune. The sound passes unchanged.
class ZTunerAudioEffectPlugin : public ZAudioEffectPlugin {
public:
    ZTunerAudioEffectPlugin();

    void Prepare(int newChannelCount, int newSampleRate) override;
    void Process(const ZHostTimeInfo& time, const float* const* inputs, float* const* outputs,
                 int count) override;
    void ProcessUpdate() override;

    // What an editor shows. The latest note stays until another one is heard.
    struct Reading {
        ZString note;  // empty = none yet
        int cents = 0;
        double frequency = 0;
    };
    Reading reading;
    ZStringList latestNotes;  // the oldest one first

private:
    ZPitchDetectorFFT detector;
    std::array<float, MaxChannels> levels{};
};
