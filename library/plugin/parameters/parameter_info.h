#pragma once

#include <functional>
#include <optional>
#include <span>

#include "core/content/content.h"
#include "core/text/string.h"
#include "core/threads/relaxed.h"

class ZPluginParameterInfo;
class ZXMLItem;

// How a parameter's value is shown as a text, and how that text is read back. One constant object for each
// display.
struct ZParameterText {
    ZString (*show)(const ZPluginParameterInfo& parameter, double value);
    // Nothing when the text names no value.
    std::optional<double> (*read)(const ZPluginParameterInfo& parameter, const ZString& text);
    // For levels: the linear gain that a value stands for. A level without a display is in decibels.
    double (*gain)(double value) = [](double value) { return value; };
};

// One parameter of an effect: a row of the table at the top of the effect's source.
//
//     Add(depth)
//         .SetFloat("Depth", "depth", "<name>Depth</name> defines …", 0, 1, 0.4, "", &ZParameterTextPercents)
//         .Without(NeedsUpdate);
//
// The host, the editor and the state work on `value`; the audio thread reads Get(), or ramps with
// PrepareRamp.
class ZPluginParameterInfo {
public:
    enum class Type { None, Double, Integer, Enumeration, Switch, Group, Button, Text };
    enum class Curve { Linear, Square, FourthPower };
    enum Flags : unsigned {
        HostParameter = 0x01,
        BoldLabel = 0x02,
        HiddenInPanel = 0x04,
        Interpolated = 0x08,   // host changes are spread over a block
        Interpolating = 0x10,  // such a change is running: Get answers interpolatedValue
        NeedsUpdate = 0x20,    // a change runs the effect's Update before the next block
        Randomizable = 0x40,
        JoinsGroup = 0x80,  // a group whose panel belongs to the previous one
        Framed = 0x100,
        Enabled = 0x400,
        EndsGroup = 0x800,
        Collapsible = 0x1000,
        DefaultFlags = HostParameter | NeedsUpdate | Randomizable | Framed | Enabled,
    };

    // The key names the value in the stored settings and never changes; the name is shown.
    ZPluginParameterInfo& SetFloat(const ZString& name, const ZString& key, const ZString& help,
                                   double minimum, double maximum, double defaultValue, const ZString& format,
                                   const ZParameterText* text = nullptr);
    ZPluginParameterInfo& SetInt(const ZString& name, const ZString& key, const ZString& help, int minimum,
                                 int maximum, int defaultValue, const ZString& format,
                                 const ZParameterText* text = nullptr);
    ZPluginParameterInfo& SetEnum(const ZString& name, const ZString& key, const ZString& help,
                                  std::span<const char* const> names, int defaultValue);
    ZPluginParameterInfo& SetSwitch(const ZString& name, const ZString& key, const ZString& help,
                                    bool defaultValue);
    // Opens a group of the rows that follow. With a switch the group can be turned on and off, also by the
    // host.
    ZPluginParameterInfo& SetByteFlag(const ZString& name, const ZString& help, bool joinsGroup,
                                      const ZString& key, ZRelaxed<bool>* groupSwitch);
    ZPluginParameterInfo& SetText(const ZString& name, const ZString& key, const ZString& help);
    // Has no value, and no host sees it. The action gets the record's index, on the GUI thread.
    ZPluginParameterInfo& SetButton(const ZString& name, const ZString& help,
                                    std::function<void(int index)> action);

    ZPluginParameterInfo& With(unsigned bits) {
        flags.SetBits(bits);
        return *this;
    }
    ZPluginParameterInfo& Without(unsigned bits) {
        flags.ClearBits(bits);
        return *this;
    }
    ZPluginParameterInfo& SetCurve(Curve newCurve) {
        curve = newCurve;
        return *this;
    }
    ZPluginParameterInfo& SetSortKey(int newSortKey) {
        sortKey = newSortKey;
        return *this;
    }
    bool Has(unsigned bits) const { return (flags & bits) != 0; }

    // The value for processing. While a change by the host is ramped, this is the present step of the ramp.
    double Get() const { return Has(Interpolating) ? interpolatedValue : value; }
    int GetIndex() const { return static_cast<int>(Get()); }
    bool IsOn() const { return groupSwitch ? groupSwitch->Get() : Get() != 0; }
    // The value over a block of the audio thread, as a line from where the previous block ended: sample i
    // gets start + i · step.
    struct Ramp {
        double start;
        double step;
        bool moving;
    };
    Ramp PrepareRamp(int count);

    // Whether the parameter can be set to a number; a group only can when it has a switch.
    bool IsNumber() const { return type != Type::Text && (type != Type::Group || groupSwitch); }
    // Sets the value at once, also during the ramp of a host change.
    void Set(double newValue);
    // The attribute is "parameter" + key. Enumerations append "Enum", and store the name of their entry. When
    // the attribute is missing, Load sets the default.
    void Store(ZXMLItem& item) const;
    void Load(ZXMLItem& item);
    // Moves the value by up to this part of its range; switches only from 0.5 on.
    void Randomize(double amount);
    // What the record shows for a value.
    ZString GetText(double shownValue) const;
    // The text of an enumeration's entry, and its index; -1 when there is none.
    ZString GetEntry(int index) const;
    int FindEntry(const ZString& entry) const;

    // Each block reads these fields of every parameter, so they share one cache line.
    alignas(32) ZRelaxed<unsigned> flags = DefaultFlags;
    ZRelaxed<double> value = 0;
    ZRelaxed<double> interpolatedValue = 0;
    double processingValue = 0;  // where the previous block ended; the audio thread's own

    Type type = Type::None;
    ZString name;
    ZString key;
    ZString help;
    ZString group;   // put before the identifier, normally empty
    ZString format;  // of a number, as in core/text/formatter.h
    const ZParameterText* text = nullptr;
    const void* textContext = nullptr;  // for the text's own use
    // Hosts see the parameters in this order, then in the order of the rows, and saved projects know each by
    // its number. So a row that is added to a released product needs a key above all others of that product:
    // then it gets the last number, wherever it stands in the table.
    int sortKey = 0;
    Curve curve = Curve::Linear;

    // Also for integers, enumeration entries and switches.
    double minimum = 0;
    double maximum = 0;
    double defaultValue = 0;

    std::span<const char* const> names;
    ZRelaxed<bool>* groupSwitch = nullptr;
    int columns = 1;   // of a group
    ZContent picture;  // beside the controls of a group
    std::function<void(int index)> action;
    ZString textValue;

private:
    ZPluginParameterInfo& Describe(Type newType, const ZString& newName, const ZString& newKey,
                                   const ZString& newHelp);
    ZPluginParameterInfo& SetRange(double newMinimum, double newMaximum, double newDefault);
};

// The displays that effects share.
extern const ZParameterText ZParameterTextPercents;     // 0.4 = "40.0%"
extern const ZParameterText ZParameterTextTimeMS;       // seconds, shown in milliseconds
extern const ZParameterText ZParameterTextGain;         // linear gain, shown in decibels
extern const ZParameterText ZParameterTextGainSquared;  // root of the gain
extern const ZParameterText ZDisplayFrequency;          // hertz
extern const ZParameterText ZDisplayDegrees;            // parts of a cycle
extern const ZParameterText ZDisplayPanorama;           // -1 (left) to 1 (right)
extern const ZParameterText ZDisplayLogRate;            // log10 of hertz
