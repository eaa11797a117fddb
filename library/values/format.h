#pragma once

#include "core/content/rect.h"
#include "core/text/string.h"

// How the library shows numbers in audio units, and how it reads such texts back. Each ZFormat… has its
// ZRead…: what the one writes, "silence", "10.0 kHz", "30% left", the other takes back to the shown
// precision; any other text counts as the number at its start, 0 when there is none. Readers answer false,
// and leave the value alone, when a text names no value.

ZString ZFormatPercents(double fraction);  // 0.5 = "50.0%"
bool ZReadPercents(const ZString& text, double& fraction);

ZString ZFormatVolume(double gain);  // 0.5 = "-6.02 dB", 0 = "silence"
bool ZReadVolume(const ZString& text, double& gain);
ZString ZFormatDecibels(double gain);  // without the unit

ZString ZFormatFrequency(double hertz);  // "440 Hz", "10.0 kHz"
bool ZReadFrequency(const ZString& text, double& hertz);
// Frequencies whose log10 is the value; 0 Hz and less are refused.
ZString ZFormatFrequencyLog(double logarithm);
bool ZReadFrequencyLog(const ZString& text, double& logarithm);

ZString ZFormatPan(double position);  // -1 to 1: "center", "30% left"
bool ZReadPan(const ZString& text, double& position);

ZString ZFormatDegrees(double turn);  // 0.25 = "90° (25.0%)"
bool ZReadDegrees(const ZString& text, double& turn);

ZString ZFormatTimeMS(double seconds);  // 0.5 = "500 ms"
bool ZReadTimeMS(const ZString& text, double& seconds);

ZString ZFormatShape(double position);  // 5 = "Sine", 5.25 = "75% Sine, 25% Harmonics"
bool ZReadShape(const ZString& text, double& position);

// The nearest note, in the library's octaves: 440 Hz is A4. Empty for 0 Hz and less.
ZString ZFormatNote(double hertz);      // "A4 (+39 cents)"
ZString ZFormatNoteName(double hertz);  // "A4"

ZString ZFormatVector(ZVector2DT<int> vector);  // "640,480"
ZVector2DT<int> ZReadVector(const ZString& text);
