#include "core/threads/event.h"

#include <chrono>
#include <optional>
#include <thread>

#include "core/globals.h"

// The state of one delivery, on the stack of the thread that calls the handlers. All running deliveries of
// the module form a list, so that they learn of a destroyed event, and Disconnect finds handlers that run on
// other threads. The list and its entries change under the library lock.
class ZEventBase::Walk {
public:
    explicit Walk(ZEventBase& walked) {
        ZGlobalLockGuard guard;
        event = &walked;
        lastId = walked.lastId;
        outer = newest;
        newest = this;
    }
    ~Walk() {
        ZGlobalLockGuard guard;
        Walk** link = &newest;
        while (*link != this) link = &(*link)->outer;
        *link = outer;
    }
    Walk(const Walk&) = delete;
    Walk& operator=(const Walk&) = delete;

    // Answers whether there was a handler.
    bool Run(void* params) {
        Handler handler;
        bool called = false;
        while (FindNext(handler)) {
            if (!handler.Accepts(params)) continue;
            called = true;
            handler.call(handler, params);
        }
        return called;
    }

    static void ForgetEvent(const ZEventBase* gone) {
        for (Walk* walk = newest; walk; walk = walk->outer)
            if (walk->event == gone) walk->event = nullptr;
    }

    static bool IsCalledElsewhere(const ZEventTarget* target) {
        ZGlobalLockGuard guard;
        for (const Walk* walk = newest; walk; walk = walk->outer)
            if (walk->target == target && walk->thread != std::this_thread::get_id()) return true;
        return false;
    }

private:
    bool FindNext(Handler& handler) {
        ZGlobalLockGuard guard;
        target = nullptr;
        if (!event) return false;
        const auto next = std::ranges::upper_bound(event->handlers, handler.id, {}, &Handler::id);
        if (next == event->handlers.end() || next->id > lastId) return false;
        handler = *next;
        target = handler.target;
        return true;
    }

    static constinit inline Walk* newest = nullptr;

    const ZEventBase* event;  // null when it was destroyed
    int64_t lastId;
    const ZEventTarget* target = nullptr;  // whose handler is running
    const std::thread::id thread = std::this_thread::get_id();
    Walk* outer;
};

void ZEventTarget::Disconnect() {
    {
        ZGlobalLockGuard guard;
        while (!events.IsEmpty()) events[0]->RemoveHandlers(this);
    }
    while (ZEventBase::Walk::IsCalledElsewhere(this))
        std::this_thread::sleep_for(std::chrono::microseconds(100));
}

ZEventBase::~ZEventBase() {
    ZGlobalLockGuard guard;
    Walk::ForgetEvent(this);
    while (!handlers.IsEmpty()) RemoveHandlers(handlers[0].target);
}

bool ZEventBase::HasHandlers() const {
    ZGlobalLockGuard guard;
    return !handlers.IsEmpty();
}

void ZEventBase::Register(Handler handler) {
    ZGlobalLockGuard guard;
    handler.id = ++lastId;
    handlers.Add(handler);
    ZList<ZEventBase*>& events = handler.target->events;
    if (std::ranges::find(events, this) == events.end()) events.Add(this);
}

void ZEventBase::RemoveHandlers(ZEventTarget* target) {
    ZGlobalLockGuard guard;
    if (std::erase_if(handlers, [target](const Handler& handler) { return handler.target == target; }))
        std::erase(target->events, this);
}

bool ZEventBase::HasHandlerFor(void* params) const {
    ZGlobalLockGuard guard;
    return std::ranges::any_of(handlers,
                               [params](const Handler& handler) { return handler.Accepts(params); });
}

bool ZEventBase::CallHandlers(void* params) {
    return Walk(*this).Run(params);
}

void ZEventBase::Enqueue(ZEventProcessor& newProcessor) {
    int count = 1;
    if (processor && processor != &newProcessor) {
        // Records that wait in another processor move to the new one, so that WithdrawPending finds all of
        // them there.
        count += static_cast<int>(std::erase(processor->pending, this));
    }
    processor = &newProcessor;
    processor->pending.insert(processor->pending.end(), static_cast<size_t>(count), this);
}

void ZEventBase::WithdrawPending() {
    std::erase(processor->pending, this);
    processor = nullptr;
}

ZEventProcessor::~ZEventProcessor() {
    ZGlobalLockGuard guard;
    while (!pending.IsEmpty()) pending[0]->CancelPosted();
}

void ZEventProcessor::ExecutePending() {
    while (true) {
        std::shared_ptr<void> params;
        std::optional<ZEventBase::Walk> walk;
        {
            // The event may be destroyed as soon as the lock is released; ForgetEvent then tells the walk.
            ZGlobalLockGuard guard;
            if (pending.IsEmpty()) return;
            ZEventBase* event = pending.TakeAt(0);
            // After its last record the event forgets this processor, which may be destroyed first.
            if (std::ranges::find(pending, event) == pending.end()) event->processor = nullptr;
            params = event->TakePosted();
            walk.emplace(*event);
        }
        walk->Run(params.get());
    }
}
