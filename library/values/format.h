#pragma once

#include <optional>

#include "core/content/rect.h"
#include "core/text/string.h"

// How the library shows numbers in audio units, and how it reads such texts back. Each ZFormat… has its
// ZRead…: what the one writes, "silence", "10.0 kHz", "30% left", the other takes back to the shown
// precision; any other text counts as the number that was typed at its start (ZReadTypedNumber). A text that
// names no value gives nothing, so that the caller can keep the present one.

ZString ZFormatPercents(double fraction);  // 0.5 = "50.0%"
std::optional<double> ZReadPercents(const ZString& text);

ZString ZFormatVolume(double gain);  // 0.5 = "-6.02 dB", 0 = "silence"
std::optional<double> ZReadVolume(const ZString& text);
ZString ZFormatDecibels(double gain);  // without the unit

ZString ZFormatFrequency(double hertz);  // "440 Hz", "10.0 kHz"
std::optional<double> ZReadFrequency(const ZString& text);
// Frequencies whose log10 is the value; 0 Hz and less are refused.
ZString ZFormatFrequencyLog(double logarithm);
std::optional<double> ZReadFrequencyLog(const ZString& text);

ZString ZFormatPan(double position);  // -1 to 1: "center", "30% left"
std::optional<double> ZReadPan(const ZString& text);

ZString ZFormatDegrees(double turn);  // 0.25 = "90° (25.0%)"
std::optional<double> ZReadDegrees(const ZString& text);

ZString ZFormatTimeMS(double seconds);  // 0.5 = "500 ms"
std::optional<double> ZReadTimeMS(const ZString& text);

ZString ZFormatShape(double position);  // 5 = "Sine", 5.25 = "75% Sine, 25% Harmonics"
std::optional<double> ZReadShape(const ZString& text);

ZString ZFormatSwitch(double value);  // "On" from 0.5 on, "Off"
std::optional<double> ZReadSwitch(const ZString& text);

// The nearest note, in the library's octaves: 440 Hz is A4. Empty for 0 Hz and less.
ZString ZFormatNote(double hertz);      // "A4 (+39 cents)"
ZString ZFormatNoteName(double hertz);  // "A4"

ZString ZFormatVector(ZVector2DT<int> vector);  // "640,480"
ZVector2DT<int> ZReadVector(const ZString& text);
