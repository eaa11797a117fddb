#pragma once

#include <cstdint>
#include <cstring>
#include <memory>
#include <type_traits>

#include "core/list.h"
#include "core/object.h"

class ZEventBase;
class ZEventProcessor;

// The base of objects that handle events. Its destructor removes the handlers, so none is called after that.
class ZEventTarget : public ZObject {
public:
    ZEventTarget() = default;
    // Handlers belong to one object and are not copied with it.
    ZEventTarget(const ZEventTarget&) : ZEventTarget() {}
    ZEventTarget& operator=(const ZEventTarget&) { return *this; }
    ~ZEventTarget() override { Disconnect(); }

protected:
    // Removes all handlers of this object and waits until none runs on another thread. A class whose handlers
    // are called on other threads does this in its own destructor, before the members that they use are gone.
    void Disconnect();

private:
    friend class ZEventBase;
    ZList<ZEventBase*> events;
};

// What all events share, whatever their parameters: the list of handlers, the queue of posted records and the
// order in which they are delivered. Lists change under the library-wide lock; handlers are called without
// it.
//
// A handler may remove handlers, targets and the event itself: what was removed is not called any more.
// Handlers added meanwhile are called from the next time on.
class ZEventBase : public ZEventTarget {
public:
    ZEventBase() = default;
    ZEventBase(const ZEventBase&) = delete;
    ZEventBase& operator=(const ZEventBase&) = delete;
    ~ZEventBase() override;

    bool HasHandlers() const;
    void RemoveHandlers(ZEventTarget* target);
    // Forgets everything posted and not yet delivered.
    virtual void CancelPosted() = 0;

protected:
    // One registered member function; plain bytes, so that firing copies it without allocating.
    struct Handler {
        ZEventTarget* target = nullptr;
        void (*call)(const Handler&, void* params) = nullptr;
        alignas(void*) unsigned char method[4 * sizeof(void*)] = {};
        int64_t id = 0;
        // Null, or decides by `condition` whether the handler is called, as for shortcuts.
        bool (*accepts)(const Handler&, void* params) = nullptr;
        unsigned char condition[16] = {};

        bool Accepts(void* params) const { return !accepts || accepts(*this, params); }
    };
    void Register(Handler handler);
    bool HasHandlerFor(void* params) const;
    // Answers whether there was a handler.
    bool CallHandlers(void* params);
    // Takes the oldest posted record out of the queue.
    virtual std::shared_ptr<void> TakePosted() = 0;
    void WithdrawPending();
    void Enqueue(ZEventProcessor& newProcessor);

private:
    friend class ZEventTarget;
    friend class ZEventProcessor;
    class Walk;

    ZList<Handler> handlers;  // sorted by id
    int64_t lastId = 0;
    ZEventProcessor* processor = nullptr;  // where all that is posted is queued
};

// The members that every parameter record begins with: the processor (null when the event was fired directly)
// and the sender.
struct ZOnNotifyParams {
    ZEventProcessor* processor = nullptr;
    ZObject* sender = nullptr;
};

template <typename T>
struct ZOnItemParams {
    ZEventProcessor* processor = nullptr;
    ZObject* sender = nullptr;
    T item{};
};

// A typed event. Fire calls the handlers now, on this thread; Post queues the parameters for the thread that
// runs the processor (the GUI thread). After posting, call the processor's SignalPending.
template <typename Params>
class ZEvent : public ZEventBase {
public:
    ~ZEvent() override { CancelPosted(); }

    template <typename Target, typename Class>
    void AddHandler(Target* target, void (Class::*method)(Params&)) {
        Register(MakeHandler(target, method));
    }

    // For handlers that don't look at the parameters.
    template <typename Target, typename Class>
    void AddHandler(Target* target, void (Class::*method)()) {
        AddHandler(target, [target, method] { (target->*method)(); });
    }
    // A lambda, with or without the parameters, that captures a few pointers and numbers. It is removed with
    // the other handlers of the target.
    template <typename Function>
    requires std::is_class_v<Function>
    void AddHandler(ZEventTarget* target, Function function) {
        Handler handler;
        static_assert(std::is_trivially_copyable_v<Function> && sizeof function <= sizeof handler.method);
        handler.target = target;
        new (handler.method) Function(function);
        handler.call = [](const Handler& record, [[maybe_unused]] void* params) {
            const auto& stored = *std::launder(reinterpret_cast<const Function*>(record.method));
            if constexpr (std::is_invocable_v<Function>)
                stored();
            else
                stored(*static_cast<Params*>(params));
        };
        Register(handler);
    }

    bool Fire(Params params) { return CallHandlers(&params); }
    // False, and nothing is queued, when there is no handler.
    bool Post(ZEventProcessor& target, Params params);
    // To be added to another event as a handler: this event then passes on what the other one fires or posts.
    void Forward(Params& params);
    void CancelPosted() override;

protected:
    template <typename Target, typename Class>
    static Handler MakeHandler(Target* target, void (Class::*method)(Params&)) {
        static_assert(std::is_base_of_v<ZEventTarget, Class> && std::is_base_of_v<Class, Target>);
        using Method = void (Class::*)(Params&);
        Handler handler;
        static_assert(sizeof(Method) <= sizeof handler.method);
        handler.target = target;
        std::memcpy(handler.method, &method, sizeof method);
        handler.call = [](const Handler& record, void* params) {
            Method function;
            std::memcpy(&function, record.method, sizeof function);
            (static_cast<Class*>(record.target)->*function)(*static_cast<Params*>(params));
        };
        return handler;
    }
    std::shared_ptr<void> TakePosted() override;

private:
    ZList<Params> posted;
};

// Delivers posted events in the order of posting.
class ZEventProcessor {
public:
    ZEventProcessor() = default;
    ZEventProcessor(const ZEventProcessor&) = delete;
    ZEventProcessor& operator=(const ZEventProcessor&) = delete;
    // Drops the events that are still queued.
    virtual ~ZEventProcessor();
    // Wakes the thread that delivers.
    virtual void SignalPending() {}
    // Runs the queued events on the calling thread.
    void ExecutePending();

private:
    friend class ZEventBase;
    ZList<ZEventBase*> pending;  // once for each posted record
};

#include "core/threads/event_inline.h"
