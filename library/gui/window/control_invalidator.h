#pragma once

#include <atomic>

#include "core/threads/thread.h"

class ZWindowControl;

// Asks for a repaint of a control from any thread, the audio thread included. However often it is asked, the
// control is painted about twenty times a second at most. The control owns it.
class ZControlInvalidator : public ZEventTarget {
public:
    explicit ZControlInvalidator(ZWindowControl* ownControl);
    ~ZControlInvalidator() override;

    void InvalidateAll();
    // There is a control, and a GUI thread that paints it.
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

// Looks after all invalidators while there is a GUI thread, and sleeps as long as none is dirty.
class ZControlInvalidatorThread : public ZThread {
public:
    static ZControlInvalidatorThread& Get();
    // Without a lock, for the audio thread.
    void Ring() {
        if (!bell.exchange(1)) bell.notify_one();
    }
    void End();

private:
    friend class ZControlInvalidator;
    ZControlInvalidatorThread() { SetPriority(Priority::Idle); }
    int Thread() override;

    std::atomic<int> bell = 0;
    ZLock listLock;
    ZList<ZControlInvalidator*> invalidators;
};
