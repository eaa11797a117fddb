#pragma once

#include "gui/controls/values/control_value.h"

// Shared by slider and knob: the keys, the prompt for a typed value, and the vertical drag that steps the
// value. During a drag the pointer is hidden and put back after every move, so the screen's edge is no limit.
class ZDraggedValue : public ZControlValue {
public:
    using ZControlValue::ZControlValue;

    bool OnEvent(const ZSystemEvent& event) override;
    ZStdCursor GetCursor(int localX, int localY, ZCursor*& own) override;

    bool textEditEnabled = true;  // Shift+click asks for a typed value

protected:
    // The limit that the event changes: the upper one while Alt is held, if there are two.
    Limit GetLimit(const ZSystemEvent& event) const;
    bool AsksForText(uint8_t modifiers) const { return textEditEnabled && (modifiers & ZModifier::Shift); }
    // The control may be gone afterwards.
    void AskForText(Limit limit);

    void BeginStepping(const ZSystemEvent& event) {
        anchor = ToLocal(event);
        steppedLimit = GetLimit(event);
    }
    void ContinueStepping(const ZSystemEvent& event, int stepsPerPixel);
    void EndStepping() { anchor.reset(); }
    bool IsStepping() const { return anchor.has_value(); }

    // The lines of help for a single value.
    void DescribeSingleValue(ZXMLItem& item) const;

private:
    bool OnValueKey(const ZSystemEvent& event);

    std::optional<Point> anchor;
    Limit steppedLimit = Limit::Lower;
};
