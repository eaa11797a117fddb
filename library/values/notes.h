#pragma once

#include <array>
#include <cmath>

#include "core/globals.h"

// Notes are counted in semitones, but not as in MIDI: 60 is the C at 523.25 Hz, 57 the A at 440 Hz. Fractions
// lie in between.
inline double ZFrequencyToNote(double hertz) {
    return 12 * std::log2(hertz / ZReferenceC) + 60;
}
inline double ZNoteToFrequency(double note) {
    return ZReferenceC * std::exp2((note - 60) / 12);
}

// The names of the twelve notes from C on.
inline constexpr std::array ZNoteNames = {"C", "C#", "D", "D#", "E", "F", "F#", "G", "G#", "A", "A#", "B"};
