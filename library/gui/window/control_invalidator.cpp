#include "gui/window/control_invalidator.h"

#include "gui/window/windows.h"

ZControlInvalidator::ZControlInvalidator(ZWindowControl* ownControl) : control(ownControl) {
    invalidateEvent.AddHandler(this, &ZControlInvalidator::OnInvalidateHandler);
    ZControlInvalidatorThread& thread = ZControlInvalidatorThread::Get();
    ZLockGuard guard(thread.listLock);
    thread.invalidators.Add(this);
}

ZControlInvalidator::~ZControlInvalidator() {
    ZControlInvalidatorThread& thread = ZControlInvalidatorThread::Get();
    ZLockGuard guard(thread.listLock);
    std::erase(thread.invalidators, this);
}

void ZControlInvalidator::InvalidateAll() {
    if (!IsActive()) return;
    isDirty = true;
    ZControlInvalidatorThread::Get().Ring();
}

bool ZControlInvalidator::IsActive() const {
    return control && ZWindows::Get();
}

void ZControlInvalidator::Process() {
    ZWindows* const windows = ZWindows::Get();
    if (!windows || !isDirty || isPosted.exchange(true)) return;
    if (invalidateEvent.Post(*windows, {}))
        windows->SignalPending();
    else
        isPosted = false;
}

void ZControlInvalidator::OnInvalidateHandler(ZOnNotifyParams&) {
    isPosted = false;
    if (isDirty.exchange(false)) control->Invalidate();
}

ZControlInvalidatorThread& ZControlInvalidatorThread::Get() {
    // Never destroyed: a host may end the process while it runs.
    static auto& thread = *new ZControlInvalidatorThread;
    return thread;
}

int ZControlInvalidatorThread::Thread() {
    constexpr int period = 50;
    while (true) {
        bell.wait(0);
        // Cleared first, or a stop that comes between the two lines would not be heard.
        bell = 0;
        if (IsStopRequested()) return 0;
        {
            ZLockGuard guard(listLock);
            for (ZControlInvalidator* invalidator : invalidators)
                ZBoundary("ZControlInvalidator::Process", [=] { invalidator->Process(); });
        }
        Sleep(period);
    }
}

void ZControlInvalidatorThread::End() {
    RequestStop();
    Ring();
    WaitFor();
}
