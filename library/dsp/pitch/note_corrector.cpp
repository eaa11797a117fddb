#include "dsp/pitch/note_corrector.h"

#include <algorithm>
#include <cmath>

#include "values/rounding.h"

ZNoteCorrector::ZNoteCorrector() {
    mask.fill(true);
}

void ZNoteCorrector::UpdateCoefficients() {
    progressPerSample = 1 / (std::pow(1 - speed, 4) * sampleRate + 1);
    deviationSamples = std::pow(1 - depth, 4) * sampleRate;
}

int ZNoteCorrector::FindNearestNote(double note) const {
    int nearest = static_cast<int>(ZRoundHalfUp(note));
    if (nearest < 0) return -1;
    // Searches outwards from the nearest note, alternately on both sides, first towards the exact pitch.
    int direction = nearest < note ? -1 : 1;
    for (int distance = 0; distance < 12; ++distance) {
        nearest += distance * direction;
        if (mask[(nearest + 12) % 12]) return nearest;
        direction = -direction;
    }
    return -1;
}

void ZNoteCorrector::Step(double note, int samples) {
    inputNote = outputNote = note;
    const int target = FindNearestNote(note);
    if (target < 0) {
        targetNote = -1;
        return;
    }
    if (target != targetNote) progress = deviation = 0;
    targetNote = target;

    const double weight = deviationSamples > 0 ? std::exp(-samples / deviationSamples) : 0;
    deviation = weight * deviation + (1 - weight) * (note - target);
    outputNote = note - progress * deviation;
    progress = std::min(progress + samples * progressPerSample, 1.0);
}
