#pragma once

#include "gui/controls/values/value_handle.h"
#include "gui/controls/widgets/control_content.h"

// The base of sliders, knobs and switchers. It shows a value, or two that make an interval, and keeps no
// number of its own. What the user changes goes into the value, and then notifyEvent is posted. Call Refresh
// after other code has changed the value's variable.
class ZControlValue : public ZControlContent {
public:
    // Which of the two values an edit is meant for.
    enum class Limit { Lower, Upper };

    ZControlValue(ZControl* parentControl, const ZString& controlId, ZValueHandle shownValue = {},
                  ZValueHandle upperValue = {});

    // Null where the control has no such value.
    ZValue* GetValue() const { return value.Get(); }
    ZValue* GetMaxValue() const { return maxValue.Get(); }
    void SetValue(ZValueHandle newValue);
    // The value has choices that a menu could list.
    bool HasValueList() const;

    // Edit as the user does, with a notification when something has changed. Limits that cross are swapped:
    // the answer is which one the edited limit is now, so that a drag can go on with it.
    Limit StepValue(int steps, Limit limit = Limit::Lower);
    Limit SetValueNormalized(double position, Limit limit = Limit::Lower);
    void ResetValues();

    void Refresh() override;
    void UpdatePlacement() override;
    void LoadFromXml(const ZXMLItem& item) override;
    bool SaveState(ZXMLItem& item) override;
    void LoadState(const ZXMLItem& item) override;
    bool HasOwnUsageHelp() const override { return true; }

    // The style may keep the right end of a slider for the text, where a click asks for a typed value.
    bool editZone = false;

protected:
    const ZValueHandle& GetHandle(Limit limit) const { return limit == Limit::Upper ? maxValue : value; }
    // Call this after the user has changed a value. Answers which limit that value is now.
    Limit OnEdited(Limit limit = Limit::Lower);

    ZValueHandle value;
    ZValueHandle maxValue;

private:
    // Swaps the two values if the lower one is larger, else answers false.
    bool OrderLimits();
};
