#pragma once

#include "plugin/parameters/automation_adapter.h"

class ZADSR;
class ZPlugin;
class ZSignalGenerator;

// Shows the host several settings of an object that the user draws in an editor. Every change is made under
// the effect's lock and rebuilds the object.
class ZParameterSpecialBase : public ZAutomationAdapter {
public:
    ZParameterSpecialBase(ZPlugin& owner, const ZString& objectName, int parameterCount)
        : effect(owner), name(objectName) {
        count = parameterCount;
    }

    bool TakesProcessingLock() const override { return true; }

protected:
    void OnChanged();

    ZPlugin& effect;
    ZString name;
};

// The shape of an LFO or oscillator, how far the drawn shape and the steps replace it, and its smoothness.
class ZParameterSignalGenerator : public ZParameterSpecialBase {
public:
    ZParameterSignalGenerator(ZPlugin& owner, const ZString& objectName, ZSignalGenerator& edited);

    void SetParameter(int index, double position, int flags) override;
    double GetParameter(int index) const override;
    ZString GetParameterName(int index) const override;
    ZString GetParameterValueName(int index) const override;
    ZString GetParameterValueNameFrom01(int index, double position) const override;
    std::optional<double> ParseParameterValueName(int index, const ZString& text) const override;
    bool IsParameterInterpolated(int) const override { return true; }
    const ZRelaxed<double>* GetInterpolatedPlace(int index) const override;
    void Randomize(double amount) override;

private:
    ZSignalGenerator& generator;
};

// The stages of an envelope, and one parameter that does nothing and keeps its place in stored automation.
class ZParameterADSR : public ZParameterSpecialBase {
public:
    ZParameterADSR(ZPlugin& owner, const ZString& objectName, ZADSR& edited);

    void SetParameter(int index, double position, int flags) override;
    double GetParameter(int index) const override;
    ZString GetParameterName(int index) const override;
    ZString GetParameterValueName(int index) const override;
    ZString GetParameterValueNameFrom01(int index, double position) const override;
    std::optional<double> ParseParameterValueName(int index, const ZString& text) const override;
    void Randomize(double amount) override;

private:
    ZADSR& envelope;
    ZRelaxed<double> reserved = 0.5;
};
