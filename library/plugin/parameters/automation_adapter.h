#pragma once

#include <optional>

#include "core/text/string.h"
#include "core/threads/event.h"
#include "core/threads/relaxed.h"
#include "plugin/parameters/parameter_info.h"

class ZAutomationAdapter;

// What an adapter needs of the plug-in that it belongs to.
class ZAutomationHost {
public:
    // Tells the host about a value that changed in the plug-in; the index counts all host parameters.
    virtual void SendAutomation(int index, double value) = 0;
    // The same for a switch that the host shall see moving: the host gets the opposite value first.
    virtual void SendSwitch(int index, bool isOn) {
        SendAutomation(index, !isOn);
        SendAutomation(index, isOn);
    }
    // Has an open editor show the adapter's values soon. Callable from any thread, the audio thread too.
    virtual void NeedUpdateEditor(ZAutomationAdapter& adapter) = 0;

protected:
    ~ZAutomationHost() = default;
};

// "Group - Name", or whichever of the two is not empty.
ZString ZJoinNames(const ZString& group, const ZString& name);

// A run of consecutive host parameters, served by one object: one record of an effect, a signal generator,
// the bands of an equalizer. The host's values are 0..1; `index` counts within the adapter.
class ZAutomationAdapter : public ZEventTarget {
public:
    enum SetFlags { Follow = 0, ValueOnly = 1 };

    // With ValueOnly, for ramps and random settings, most adapters notify neither the effect nor the editor.
    virtual void SetParameter(int index, double value, int flags) = 0;
    virtual double GetParameter(int index) const = 0;
    // Whether SetParameter takes the processing lock; the plug-in delays the call if that could take long.
    virtual bool TakesProcessingLock() const { return false; }

    virtual ZString GetParameterName(int index) const = 0;
    virtual ZString GetParameterNameWithoutSection(int index) const { return GetParameterName(index); }
    virtual ZString GetParameterSection(int) const { return sectionText; }
    // The name by which controllers, modulators and presets find the parameter again.
    virtual ZString GetParameterID(int index) const;
    virtual ZString GetParameterValueName(int index) const = 0;
    virtual ZString GetParameterValueNameFrom01(int index, double value) const = 0;
    // The inverse of GetParameterValueNameFrom01. Nothing for a text that names no value.
    virtual std::optional<double> ParseParameterValueName(int index, const ZString& text) const;
    virtual ZString GetParameterUnitsName(int) const { return {}; }

    virtual bool IsParameterInterpolated(int) const { return false; }
    // The variable that holds an interpolated parameter's value, for a quick check whether it has moved. Null
    // when the parameter has no such variable.
    virtual const ZRelaxed<double>* GetInterpolatedPlace(int) const { return nullptr; }
    virtual void SetParameterInterpolating(int, bool) {}
    // Whether a ramp writes its steps to a separate value, so that GetParameter keeps answering the target.
    virtual bool HasInterpolatedValue() const { return false; }
    // Hosts interpolate the automation of everything but switches.
    virtual ZPluginParameterInfo::Type GetParameterType(int) const {
        return ZPluginParameterInfo::Type::Double;
    }

    virtual bool IsRandomizable() const { return true; }
    virtual void Randomize(double amount);

    void SendAllAutomation();

    int count = 1;       // of host parameters
    int firstIndex = 0;  // among all host parameters
    ZAutomationHost* plugin = nullptr;
    ZString nameText;
    ZString sectionText;
    int sortKey = 0;
    // Lasts only until its effect changes its parameters, so no host sees it.
    bool temporary = false;
    std::atomic<bool> editorUpdateWanted = false;
};
