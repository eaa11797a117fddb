#pragma once

#include "gui/controls/control.h"
#include "values/value_ref.h"

// The base of the selector and the tab set: a few items of which one is selected, by a click or by the Left
// and Right keys. The index is stored in the control or in a variable elsewhere. Call Refresh after another
// thread has changed that.
class ZItemPicker : public ZControl {
public:
    virtual int GetItemCount() const = 0;
    // Always the index of an item, or 0 when there is none, even if the variable is out of range.
    int GetSelected() const { return Limit(selection.Get()); }
    // An index selects that item. The address of a variable binds the selection to it, and {} to the control
    // again. Bind after adding the items, since the variable is brought into their range.
    void SetSelected(const ZValueRef<int>& source, bool notify = false);
    // -1 where there is none.
    int GetItemAt(Point point) const;
    virtual ZRect GetItemRect(int index) const = 0;

    bool OnEvent(const ZSystemEvent& event) override;
    bool SaveState(ZXMLItem& item) override;
    void LoadState(const ZXMLItem& item) override;

protected:
    ZItemPicker(ZControl* parentControl, const ZString& controlId);

    // SetSelected has changed the index, or has bound it to another variable.
    virtual void OnSelected() = 0;
    int GetHovered() const { return hovered; }

    ZValueRef<int> selection;

private:
    int Limit(int index) const { return std::clamp(index, 0, std::max(GetItemCount() - 1, 0)); }
    void SetHovered(int index);
    bool OnArrowKey(const ZSystemEvent& event);

    int hovered = -1;
};
