#pragma once

#include <atomic>

#include "core/thread.h"

class ZWindowControl;

// Asks for a repaint of a control from any thread, the audio thread included. However often it is asked, the control
// is painted about twenty times a second at most. The control owns it.
class ZControlInvalidator : public ZEventTarget {
public:
    explicit ZControlInvalidator(ZWindowControl* ownControl);
    ~ZControlInvalidator() override;

    void InvalidateAll() {
        if (IsActive()) isDirty = true;
    }
    // There is a control, and somebody who paints it.
    bool IsActive() const;

private:
    friend class ZControlInvalidatorThread;
    void Process();
    void OnInvalidateHandler(ZOnNotifyParams& params);

    ZWindowControl* control;
    std::atomic<bool> isDirty = false;
    std::atomic<bool> isPosted = false;
    ZEvent<ZOnNotifyParams> invalidateEvent;
};

// Looks after all of them while there is a GUI thread.
class ZControlInvalidatorThread : public ZThread {
public:
    static ZControlInvalidatorThread& Get();

private:
    friend class ZControlInvalidator;
    ZControlInvalidatorThread() { SetPriority(Priority::Idle); }
    int Thread() override;

    ZLock listLock;
    ZList<ZControlInvalidator*> invalidators;
};
