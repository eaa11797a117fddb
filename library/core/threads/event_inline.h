#pragma once

// Bodies of the templates in core/threads/event.h.

#include "core/globals.h"

template <typename Params>
bool ZEvent<Params>::Post(ZEventProcessor& target, Params params) {
    ZGlobalLockGuard guard;
    if (!HasHandlers()) return false;
    params.processor = &target;
    posted.Add(std::move(params));
    Enqueue(target);
    return true;
}

template <typename Params>
void ZEvent<Params>::Forward(Params& params) {
    if (params.processor)
        Post(*params.processor, params);
    else
        Fire(params);
}

template <typename Params>
std::shared_ptr<void> ZEvent<Params>::TakePosted() {
    return std::make_shared<Params>(posted.TakeAt(0));
}

template <typename Params>
void ZEvent<Params>::CancelPosted() {
    ZGlobalLockGuard guard;
    if (posted.IsEmpty()) return;
    WithdrawPending();
    posted.Clear();
}
