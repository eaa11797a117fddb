#include "plugins/utilities/tuner/tuner.h"

#include "dsp/channels.h"
#include "dsp/pitch/note_corrector.h"
#include "values/rounding.h"

namespace {

constexpr int LatestNoteCount = 20;
constexpr int LargestDeviation = 25;  // cents by which an intended note may be off
constexpr double LowestNote = 25;     // Hz, below the lowest string of a bass

}  // namespace

ZTunerAudioEffectPlugin::ZTunerAudioEffectPlugin() {
    info.flags.SetBits(ZPluginInfo::NoScrolling);
    detector.minFrequency = LowestNote;
}

void ZTunerAudioEffectPlugin::Prepare(int newChannelCount, int newSampleRate) {
    ZAudioEffectPlugin::Prepare(newChannelCount, newSampleRate);
    detector.SetSampleRate(sampleRate);
    levels.fill(0);
}

void ZTunerAudioEffectPlugin::Process(const ZHostTimeInfo&, const float* const* inputs, float* const* outputs,
                                      int count) {
    CopyInputToOutput(inputs, outputs, count);
    // Over a second a few samples are enough to estimate the level of a channel. With an odd step they do not
    // all fall on the zero crossings of a tone.
    const float kept = std::max(0.0f, 1 - static_cast<float>(count) / sampleRate);
    for (int channel = 0; channel < channelCount; ++channel) {
        levels[channel] *= kept;
        for (int i = 0; i < count; i += 37)
            levels[channel] = std::max(levels[channel], std::abs(inputs[channel][i]));
    }
    detector.Feed(inputs[ZFindHeardChannel(levels)], count);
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
