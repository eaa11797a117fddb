#pragma once

#include "gui/controls/values/control_value.h"

class ZMenu;

// Shows one of a value's choices. Two buttons step through them, and a click lists them all in a menu.
//
//     panel.Add<ZSwitcher>("Mode", std::make_unique<ZValueEnum<ZRangeMode>>(&target.rangeMode));
class ZSwitcher : public ZControlValue {
public:
    explicit ZSwitcher(ZControl* parentControl, const ZString& controlId = {}, ZValueHandle shownValue = {});
    ~ZSwitcher() override;

    void ShowValueMenu();

    uint8_t GetAdaptDirections() override { return Horizontal; }
    bool OnEvent(const ZSystemEvent& event) override;
    ZStdCursor GetCursor(int localX, int localY, ZCursor*& own) override;
    void DescribeUsage(ZXMLItem& item) override;

    bool valueMenuEnabled = true;

private:
    void AddStepButton(const ZString& buttonId, ZStdIcon icon, int steps);
    void StepBy(int steps);
    bool OnValueKey(const ZSystemEvent& event);
    void OnMenuChoice();

    std::unique_ptr<ZMenu> valueMenu;
    std::weak_ptr<ZValue> listedValue;  // the value whose choices the menu holds
};
