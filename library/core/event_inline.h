#pragma once

// Bodies of the templates in core/event.h.

#include "core/globals.h"

template <typename Params>
bool ZEvent<Params>::Post(ZEventProcessor& target, Params params) {
    ZLockGuard guard(ZLibraryLock());
    if (!HasHandlers()) return false;
    params.processor = &target;
    posted.Add(params);
    Enqueue(target);
    return true;
}

template <typename Params>
void ZEvent<Params>::DeliverPosted() {
    Params params;
    {
        ZLockGuard guard(ZLibraryLock());
        params = posted.TakeAt(0);
    }
    CallHandlers(&params);
}

template <typename Params>
void ZEvent<Params>::CancelPosted() {
    ZLockGuard guard(ZLibraryLock());
    if (posted.IsEmpty()) return;
    WithdrawPending();
    posted.Clear();
}
