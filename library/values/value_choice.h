#pragma once

#include <optional>

#include "values/value.h"

// A choice among texts: shown and stored as the chosen text, moved as an index from 0. Derived classes supply
// the texts: ZValueList, ZValueEnum.
class ZValueChoice : public ZValue {
public:
    ZString ToString() override { return FormatValue(); }
    void FromString(const ZString& text) override { ParseDisplayText(text); }
    bool ResetToDefault() override;
    void Load(const ZXMLItem& item) override;
    ZString FormatValue() override { return GetItemText(GetIndex()); }
    ZContent GetDisplayTextFrom01(double position) override { return GetItemText(GetIndexAt(position)); }
    bool ParseDisplayText(const ZString& text) override;
    void Clamp() override;
    bool StepBy(int steps, int coarseness) override;
    bool Step(int steps) override { return StepBy(steps, 0); }
    double GetNormalized() override;
    bool SetNormalized(double position) override;
    ZContent GetIndexText(int index) override { return GetItemText(index); }
    // Takes any index; a bad one shows the empty text until the next Clamp.
    bool SetIndex(int index) override;

    virtual int GetIndex() const = 0;

    int defaultIndex = 0;

protected:
    // For the constructors: brings the index into range and makes it the default.
    void TakeDefault();
    virtual void WriteIndex(int index) = 0;
    // Empty for an index outside the choice.
    virtual ZString GetItemText(int index) const = 0;
    // The index of a text; nothing when the choice does not contain it.
    virtual std::optional<int> FindItem(const ZString& text) const = 0;

private:
    int GetIndexAt(double position);
    int Limit(int64_t index);
};
