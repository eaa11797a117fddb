#include "plugins/dynamics/tuner/tuner.h"

#include "dsp/channels.h"
#include "dsp/pitch/note_corrector.h"
#include "values/rounding.h"

namespace {

constexpr int LatestNoteCount = 20;
constexpr int LargestDeviation = 25;  // cents, of a note that was meant

}  // namespace

ZTunerAudioEffectPlugin::ZTunerAudioEffectPlugin() {
    info.flags.SetBits(ZPluginInfo::NoScrolling);
}

void ZTunerAudioEffectPlugin::Prepare(int newChannelCount, int newSampleRate) {
    ZAudioEffectPlugin::Prepare(newChannelCount, newSampleRate);
    detector.SetSampleRate(sampleRate);
}

void ZTunerAudioEffectPlugin::Process(const ZHostTimeInfo&, const float* const* inputs, float* const* outputs,
                                      int count) {
    CopyInputToOutput(inputs, outputs, count);
    std::array<float, MaxChannels> peaks{};
    for (int channel = 0; channel < channelCount; ++channel)
        peaks[channel] = ZVectorMaxAbs(inputs[channel], count);
    detector.Feed(inputs[ZFindHeardChannel(peaks)], count);
}

void ZTunerAudioEffectPlugin::ProcessUpdate() {
    const double frequency = detector.pitch;
    if (frequency <= 0) return;
    const double position = ZFrequencyToNote(frequency);
    const double note = ZRoundHalfUp(position);
    const int cents = static_cast<int>(ZRoundHalfUp((position - note) * 100));
    reading = {ZNoteNames[static_cast<int>(note) % 12], cents, frequency};

    if (!latestNotes.IsEmpty()) {
        const bool isMeant = std::abs(cents) <= LargestDeviation;
        if (!isMeant || latestNotes.back() == reading.note) return;
    }
    if (latestNotes.Count() == LatestNoteCount) latestNotes.RemoveAt(0);
    latestNotes.Add(reading.note);
}
