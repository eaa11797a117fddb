#pragma once

#include <functional>

#include "plugin/parameters/automation_adapter.h"
#include "plugin/parameters/parameter_info.h"

class ZPlugin;

// Shows one record to the host as a number from 0 to 1, with its name and its texts.
class ZParameterMainBase : public ZAutomationAdapter {
public:
    ZParameterMainBase(ZPluginParameterInfo& parameter, const ZString& section);

    void SetParameter(int index, double position, int flags) override;
    double GetParameter(int index) const override;
    ZPluginParameterInfo::Type GetParameterType(int index) const override;

    // "Gain (Band 1)"
    ZString GetParameterName(int index) const override;
    ZString GetParameterNameWithoutSection(int index) const override;
    ZString GetParameterSection(int index) const override;
    ZString GetParameterID(int index) const override;
    ZString GetParameterValueName(int index) const override;
    ZString GetParameterValueNameFrom01(int index, double position) const override;
    std::optional<double> ParseParameterValueName(int index, const ZString& text) const override;

    bool IsParameterInterpolated(int index) const override;
    const ZRelaxed<double>* GetInterpolatedPlace(int) const override { return &info.value; }
    void SetParameterInterpolating(int index, bool on) override;
    bool HasInterpolatedValue() const override { return true; }
    bool IsRandomizable() const override;

protected:
    // Called after every change, with the flags of SetParameter.
    virtual void OnChanged(int flags) = 0;

    ZPluginParameterInfo& info;

private:
    using Type = ZPluginParameterInfo::Type;
    bool IsSwitch() const { return info.type == Type::Switch || info.type == Type::Group; }
    double GetPosition(double value) const;
    double GetValueAt(double position) const;
    std::optional<double> ReadValue(const ZString& text) const;
};

// A record of an effect. The effect is told of each change, except with ValueOnly.
class ZParameterBase : public ZParameterMainBase {
public:
    ZParameterBase(ZPlugin& owner, int index, const ZString& section);

protected:
    void OnChanged(int flags) override;

private:
    ZPlugin& effect;
    int recordIndex;
};

// A record of the shell itself. The callback moves other parameters, under the processing lock.
class ZParameterBaseCustom : public ZParameterMainBase {
public:
    ZParameterBaseCustom(ZPluginParameterInfo& parameter, const ZString& section,
                         std::function<void()> changeCallback = {});

    bool TakesProcessingLock() const override { return changed != nullptr; }

protected:
    void OnChanged(int flags) override;

private:
    std::function<void()> changed;
};
