#include "values/format.h"

#include <algorithm>

#include "core/text/formatter.h"
#include "core/text/scanner.h"
#include "values/notes.h"
#include "values/rounding.h"
#include "values/shapes.h"

namespace {

constexpr double Nothing = 1e-50;
constexpr const char* Silence = "silence";
constexpr const char* Center = "center";

bool IsWord(const ZString& text, const char* word) {
    return text.Trim().EqualsNoCase(word);
}
bool HasWord(const ZString& text, const char* word) {
    return text.FindNoCase(word) >= 0;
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

bool ZReadPercents(const ZString& text, double& fraction) {
    fraction = text.ToDouble() * 0.01;
    return true;
}

ZString ZFormatVolume(double gain) {
    return FormatGain(gain, "{0;.2} dB", "{0;.1} dB");
}

ZString ZFormatDecibels(double gain) {
    return FormatGain(gain, "{0;.2}", "{0;.1}");
}

bool ZReadVolume(const ZString& text, double& gain) {
    gain = IsWord(text, Silence) ? 0 : std::pow(10, 0.05 * text.ToDouble());
    return true;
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

bool ZReadFrequency(const ZString& text, double& hertz) {
    hertz = text.ToDouble() * (HasWord(text, "kHz") ? 1000 : 1);
    return true;
}

ZString ZFormatFrequencyLog(double logarithm) {
    return ZFormatFrequency(std::pow(10, logarithm));
}

bool ZReadFrequencyLog(const ZString& text, double& logarithm) {
    double hertz = 0;
    ZReadFrequency(text, hertz);
    if (hertz <= 0) return false;
    logarithm = std::log10(hertz);
    return true;
}

ZString ZFormatPan(double position) {
    if (std::abs(position) < Nothing) return Center;
    return ZFormat(position < 0 ? "{0}% left" : "{0}% right", ZTruncate<int64_t>(std::abs(position) * 100));
}

bool ZReadPan(const ZString& text, double& position) {
    const double percents = text.ToDouble();
    double size = std::abs(percents) * 0.01;
    // 0.57 * 100 is less than 57 and would be shown as 56.
    if (std::trunc(size * 100) < std::trunc(std::abs(percents))) size = std::nextafter(size, HUGE_VAL);
    position = percents < 0 || HasWord(text, "left") ? -size : size;
    return true;
}

ZString ZFormatDegrees(double turn) {
    const ZString sign(u"°");
    if (std::abs(turn) < Nothing) return ZFormat("0{0} (0%)", sign);
    return ZFormat("{0}{1} ({2.1}%)", RoundToInteger(turn * 360), sign, turn * 100);
}

bool ZReadDegrees(const ZString& text, double& turn) {
    turn = text.ToDouble() / 360;
    // The percentage behind the degrees is the finer of the two, unless the degrees were edited.
    const int bracket = text.FindChar('(');
    if (bracket >= 0) {
        const double fine = text.SubString(bracket + 1).ToDouble() * 0.01;
        if (std::abs(turn - fine) * 360 <= 0.7) turn = std::clamp(turn, fine - 0.00049, fine + 0.00049);
    }
    return true;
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

bool ZReadTimeMS(const ZString& text, double& seconds) {
    seconds = text.ToDouble() * 0.001;
    return true;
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

bool ZReadShape(const ZString& text, double& position) {
    const ZString trimmed = text.Trim();
    if (trimmed.IsEmpty()) return false;

    ZSignalShape shape{};
    if (ZEnum<ZSignalShape>::Find(trimmed, shape)) {
        position = static_cast<int>(shape);
        return true;
    }
    const int name = trimmed.FindNoCase("% ") + 2;
    const int comma = trimmed.FindNoCase(", ");
    if (comma > name && ZEnum<ZSignalShape>::Find(trimmed.SubString(name, comma - name), shape)) {
        const double mixed = static_cast<int>(shape) + trimmed.SubString(comma + 2).ToDouble() * 0.01;
        if (ZFormatShape(mixed).EqualsNoCase(trimmed)) {
            position = mixed;
            return true;
        }
    }
    position = trimmed.ToDouble();
    return true;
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
