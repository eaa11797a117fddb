#pragma once

#include <memory>

class ZControl;

// The part of ZControlPointer that is the same for all classes of controls.
class ZControlLink {
protected:
    explicit ZControlLink(ZControl* control);
    ZControl* GetControl() const { return target ? *target : nullptr; }

private:
    std::shared_ptr<ZControl*> target;
};

// A pointer that becomes null when its control is destroyed. While a dialog, a menu or the clipboard waits,
// the host may load a state or close the editor, so check such a pointer after every wait:
//
//     const ZControlPointer alive(this);
//     if (!ZAskYesNoQuestion(question, this) || !alive) return;
template <typename Control = ZControl>
class ZControlPointer : private ZControlLink {
public:
    ZControlPointer(Control* control = nullptr) : ZControlLink(control) {}

    Control* Get() const { return static_cast<Control*>(GetControl()); }
    operator Control*() const { return Get(); }
    Control* operator->() const { return Get(); }
};
