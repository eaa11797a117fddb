#pragma once

#include <array>

#include "core/threads/relaxed.h"
#include "values/notes.h"

// Pulls a note towards the nearest one that is allowed. The speed says how soon the correction sets in after
// a change of the note, the depth how much of the deviation is corrected: a low depth corrects only the slow
// part, so that a vibrato stays.
class ZNoteCorrector {
public:
    ZNoteCorrector();

    // To be called after a change of the speed, the depth or the sample rate.
    void UpdateCoefficients();

    // -1 when there is none.
    int FindNearestNote(double note) const;
    // Advances by a number of samples during which the input note sounds.
    void Step(double note, int samples);

    double speed = 0.5;  // 0 … 1
    double depth = 0.5;  // 0 … 1
    double sampleRate = 0;
    std::array<ZRelaxed<bool>, 12> mask;  // of the notes that are allowed, from C on

    // The notes of the latest step.
    double inputNote = -1;
    double outputNote = -1;
    int targetNote = -1;  // -1 = none

private:
    double progress = 0;  // 0 … 1, how far the correction has set in
    double progressPerSample = 0;
    double deviation = 0;         // the slow part, in semitones
    double deviationSamples = 0;  // time constant
};
