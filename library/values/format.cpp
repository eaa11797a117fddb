#include "values/format.h"

#include <algorithm>

#include "core/text/formatter.h"
#include "core/text/number.h"
#include "core/text/scanner.h"
#include "values/notes.h"
#include "values/rounding.h"
#include "values/shapes.h"

namespace {

constexpr double Nothing = 1e-50;
constexpr const char* Silence = "silence";
constexpr const char* Center = "center";
constexpr const char* On = "On";
constexpr const char* Off = "Off";

bool IsWord(const ZString& text, const char* word) {
    return text.Trim().EqualsNoCase(word);
}
bool HasWord(const ZString& text, const char* word) {
    return text.FindNoCase(word) >= 0;
}

// Numbers are typed in the unit in which they are shown.
std::optional<double> ReadInUnits(const ZString& text, double unit) {
    std::optional<double> value = ZReadTypedNumber(text);
    if (value) *value *= unit;
    return value;
}

int64_t RoundToInteger(double value) {
    return ZTruncate<int64_t>(ZRoundHalfUp(value));
}

ZString FormatGain(double gain, const char* precise, const char* coarse) {
    if (std::abs(gain) < Nothing) return Silence;
    const double decibels = 20 * std::log10(gain);
    return ZFormat(std::abs(decibels) < 10 ? precise : coarse, decibels);
}

ZString FormatNearestNote(double note) {
    // Far below everything audible, so that no octave is negative.
    constexpr int lowestOctave = -100;
    const double nearest = ZRoundHalfUp(note) - 12 * lowestOctave;
    if (!std::isfinite(nearest) || nearest < 0) return {};
    const int semitone = ZTruncate<int>(nearest);
    return ZNoteNames[semitone % 12] + ZString::FromInteger(semitone / 12 + lowestOctave);
}

}  // namespace

ZString ZFormatPercents(double fraction) {
    return ZFormat(std::abs(fraction) < 0.01 ? "{0.2}%" : "{0.1}%", fraction * 100);
}

std::optional<double> ZReadPercents(const ZString& text) {
    return ReadInUnits(text, 0.01);
}

ZString ZFormatVolume(double gain) {
    return FormatGain(gain, "{0;.2} dB", "{0;.1} dB");
}

ZString ZFormatDecibels(double gain) {
    return FormatGain(gain, "{0;.2}", "{0;.1}");
}

std::optional<double> ZReadVolume(const ZString& text) {
    if (IsWord(text, Silence)) return 0;
    const std::optional<double> decibels = ZReadTypedNumber(text);
    if (!decibels) return std::nullopt;
    return std::pow(10, 0.05 * *decibels);
}

ZString ZFormatFrequency(double hertz) {
    const double size = std::abs(hertz);
    if (size < 0.00001) return "0 Hz";
    if (size < 1) return ZFormat("{0;.4} Hz", hertz);
    if (size < 10) return ZFormat("{0;.2} Hz", hertz);
    if (size < 100) return ZFormat("{0;.1} Hz", hertz);
    if (size < 10000) return ZFormat("{0} Hz", RoundToInteger(hertz));
    return ZFormat("{0;.1} kHz", hertz * 0.001);
}

std::optional<double> ZReadFrequency(const ZString& text) {
    return ReadInUnits(text, HasWord(text, "k") ? 1000 : 1);
}

ZString ZFormatFrequencyLog(double logarithm) {
    return ZFormatFrequency(std::pow(10, logarithm));
}

std::optional<double> ZReadFrequencyLog(const ZString& text) {
    const std::optional<double> hertz = ZReadFrequency(text);
    if (!hertz || *hertz <= 0) return std::nullopt;
    return std::log10(*hertz);
}

ZString ZFormatPan(double position) {
    if (std::abs(position) < Nothing) return Center;
    return ZFormat(position < 0 ? "{0}% left" : "{0}% right", ZTruncate<int64_t>(std::abs(position) * 100));
}

std::optional<double> ZReadPan(const ZString& text) {
    if (IsWord(text, Center)) return 0;
    const std::optional<double> percents = ZReadTypedNumber(text);
    if (!percents) return std::nullopt;
    double size = std::abs(*percents) * 0.01;
    // 0.57 * 100 is less than 57 and would be shown as 56.
    if (std::trunc(size * 100) < std::trunc(std::abs(*percents))) size = std::nextafter(size, HUGE_VAL);
    return *percents < 0 || HasWord(text, "l") ? -size : size;
}

ZString ZFormatDegrees(double turn) {
    const ZString sign(u"°");
    if (std::abs(turn) < Nothing) return ZFormat("0{0} (0%)", sign);
    return ZFormat("{0}{1} ({2.1}%)", RoundToInteger(turn * 360), sign, turn * 100);
}

std::optional<double> ZReadDegrees(const ZString& text) {
    const std::optional<double> turn = ReadInUnits(text, 1.0 / 360);
    const int bracket = text.FindChar('(');
    // Degrees or the percentage may also be typed alone.
    if (bracket < 0 && text.FindChar('%') >= 0 && text.FindChar(u'°') < 0) return ZReadPercents(text);
    if (!turn || bracket < 0) return turn;
    // The percentage behind the degrees is the finer of the two, unless the degrees were edited.
    const std::optional<double> fine = ZReadPercents(text.SubString(bracket + 1));
    if (!fine || std::abs(*turn - *fine) * 360 > 0.7) return turn;
    return std::clamp(*turn, *fine - 0.00049, *fine + 0.00049);
}

ZString ZFormatTimeMS(double seconds) {
    const double size = std::abs(seconds);
    const double milliseconds = seconds * 1000;
    if (size < Nothing) return "0 ms";
    if (size < 0.0001) return ZFormat("{0.3} ms", milliseconds);
    if (size < 0.001) return ZFormat("{0.2} ms", milliseconds);
    if (size < 0.01) return ZFormat("{0.1} ms", milliseconds);
    return ZFormat("{0} ms", RoundToInteger(milliseconds));
}

std::optional<double> ZReadTimeMS(const ZString& text) {
    // "0.2 s", but neither "200 ms" nor "200 µs".
    const int second = text.FindNoCase("s");
    const bool inSeconds = second > 0 && text[second - 1] <= '9';
    return ReadInUnits(text, inSeconds ? 1 : 0.001);
}

ZString ZFormatShape(double position) {
    const auto [index, fraction] = ZSplitShape(position);
    // 14.995 lies half-way between two percentages, but its binary fraction just below.
    const int64_t percents = RoundToInteger(fraction * 100 + 1e-9);
    const ZString name = ZEnumNames<ZSignalShape>[index];
    const ZString next = ZEnumNames<ZSignalShape>[index + 1];
    if (percents == 0) return name;
    if (percents == 100) return next;
    return ZFormat("{0}% {1}, {2}% {3}", 100 - percents, name, percents, next);
}

std::optional<double> ZReadShape(const ZString& text) {
    ZString trimmed = text.Trim();
    // Former versions misspelt this name, and hosts may have stored it.
    trimmed.ReplaceNoCase("Exponencial", "Exponential");
    ZSignalShape shape{};
    if (ZEnum<ZSignalShape>::Find(trimmed, shape)) return static_cast<int>(shape);
    const int name = trimmed.FindNoCase("% ") + 2;
    const int comma = trimmed.FindNoCase(", ");
    if (comma > name && ZEnum<ZSignalShape>::Find(trimmed.SubString(name, comma - name), shape)) {
        const double mixed = static_cast<int>(shape) + trimmed.SubString(comma + 2).ToDouble() * 0.01;
        if (ZFormatShape(mixed).EqualsNoCase(trimmed)) return mixed;
    }
    return ZReadTypedNumber(trimmed);
}

ZString ZFormatSwitch(double value) {
    return value >= 0.5 ? On : Off;
}

std::optional<double> ZReadSwitch(const ZString& text) {
    if (IsWord(text, On)) return 1;
    if (IsWord(text, Off)) return 0;
    const std::optional<double> number = ZReadTypedNumber(text);
    if (!number) return std::nullopt;
    return *number >= 0.5;
}

ZString ZFormatNote(double hertz) {
    const double note = ZFrequencyToNote(hertz);
    const ZString name = FormatNearestNote(note);
    if (name.IsEmpty()) return {};
    return ZFormat("{0} ({1+} cents)", name, RoundToInteger((note - ZRoundHalfUp(note)) * 100));
}

ZString ZFormatNoteName(double hertz) {
    return FormatNearestNote(ZFrequencyToNote(hertz));
}

ZString ZFormatVector(ZVector2DT<int> vector) {
    return ZFormat("{0},{1}", vector.x, vector.y);
}

ZVector2DT<int> ZReadVector(const ZString& text) {
    ZVector2DT<int> vector;
    if (ZStringScanner("{0},{1}", text).ReadInt(vector.x).ReadInt(vector.y).GetCount() != 2)
        ZStringScanner("{0};{1}", text).ReadInt(vector.x).ReadInt(vector.y);
    return vector;
}
