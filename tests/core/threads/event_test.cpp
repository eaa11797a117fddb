#include "core/threads/event.h"

#include <gtest/gtest.h>

#include <atomic>
#include <functional>
#include <string>
#include <thread>

#include "core/content/keyboard_shortcut.h"
#include "core/globals.h"
#include "tests/support/allocations.h"

namespace {

using ItemParams = ZOnItemParams<int>;
using ItemEvent = ZEvent<ItemParams>;

// Logs each call, then runs the test's action.
class Listener : public ZEventTarget {
public:
    Listener(std::string& targetLog, char listenerName, std::function<void()> then = {})
        : log(targetLog), name(listenerName), action(std::move(then)) {}
    void OnItem(ItemParams& params) {
        log += name + std::to_string(params.item) + " ";
        if (action) action();
    }
    void OnKey(ZOnKeyboardShortcutParams& params) { log += name + std::to_string(params.value) + " "; }

private:
    std::string& log;
    char name;
    std::function<void()> action;
};

ItemParams Item(int item) {
    return {nullptr, nullptr, item};
}

}  // namespace

TEST(Event, CallsHandlersInOrderWithoutAllocating) {
    std::atomic<int> sum = 0;
    struct Counter : ZEventTarget {
        std::atomic<int>* sum;
        void OnItem(ItemParams& params) { *sum = *sum * 10 + params.item++; }
    } first, second;
    first.sum = second.sum = &sum;
    ItemEvent event;
    EXPECT_FALSE(event.Fire(Item(1)));
    event.AddHandler(&first, &Counter::OnItem);
    event.AddHandler(&second, &Counter::OnItem);
    event.AddHandler(&first, &Counter::OnItem);

    const size_t before = AllocationCount();
    EXPECT_TRUE(event.Fire(Item(1)));
    EXPECT_EQ(AllocationCount(), before);
    EXPECT_EQ(sum, 123);

    event.RemoveHandlers(&first);
    event.Fire(Item(4));
    EXPECT_EQ(sum, 1234);
}

TEST(Event, WhoeverGoesAwayDuringACallIsNotCalled) {
    std::string log;
    auto event = std::make_unique<ItemEvent>();
    auto last = std::make_unique<Listener>(log, 'c');
    Listener added(log, 'd');
    Listener first(log, 'a', [&] {
        event->RemoveHandlers(&first);
        last.reset();
        event->AddHandler(&added, &Listener::OnItem);
    });
    Listener second(log, 'b');
    event->AddHandler(&first, &Listener::OnItem);
    event->AddHandler(&second, &Listener::OnItem);
    event->AddHandler(last.get(), &Listener::OnItem);

    event->Fire(Item(1));
    EXPECT_EQ(log, "a1 b1 ");
    event->Fire(Item(2));
    EXPECT_EQ(log, "a1 b1 b2 d2 ");

    Listener destroyer(log, 'x', [&] { event.reset(); });
    event = std::make_unique<ItemEvent>();
    event->AddHandler(&destroyer, &Listener::OnItem);
    event->AddHandler(&second, &Listener::OnItem);
    event->Fire(Item(3));
    EXPECT_EQ(log, "a1 b1 b2 d2 x3 ");
}

TEST(Event, PostedRecordsWaitForTheProcessor) {
    std::string log;
    ZEventProcessor processor;
    ItemEvent one, other;
    EXPECT_FALSE(one.Post(processor, Item(0)));

    Listener listener(log, 'a');
    auto gone = std::make_unique<Listener>(log, 'b');
    one.AddHandler(&listener, &Listener::OnItem);
    other.AddHandler(&listener, &Listener::OnItem);
    other.AddHandler(gone.get(), &Listener::OnItem);
    EXPECT_TRUE(one.Post(processor, Item(1)));
    EXPECT_TRUE(other.Post(processor, Item(2)));
    EXPECT_TRUE(one.Post(processor, Item(3)));
    gone.reset();
    EXPECT_EQ(log, "");
    processor.ExecutePending();
    EXPECT_EQ(log, "a1 a2 a3 ");

    one.Post(processor, Item(4));
    other.Post(processor, Item(5));
    one.CancelPosted();
    one.CancelPosted();
    processor.ExecutePending();
    EXPECT_EQ(log, "a1 a2 a3 a5 ");
}

TEST(Event, DiesBeforeItsPostedRecordsOrItsProcessor) {
    std::string log;
    auto event = std::make_unique<ItemEvent>();
    ZEventProcessor processor;
    Listener listener(log, 'a', [&] { event.reset(); });
    event->AddHandler(&listener, &Listener::OnItem);
    auto oldProcessor = std::make_unique<ZEventProcessor>();
    event->Post(*oldProcessor, Item(1));
    event->Post(processor, Item(2));
    oldProcessor->ExecutePending();
    EXPECT_EQ(log, "");
    oldProcessor.reset();
    processor.ExecutePending();
    EXPECT_EQ(log, "a1 ");

    event = std::make_unique<ItemEvent>();
    event->AddHandler(&listener, &Listener::OnItem);
    auto shortLived = std::make_unique<ZEventProcessor>();
    event->Post(*shortLived, Item(3));
    shortLived.reset();
    event->Post(processor, Item(4));
    processor.ExecutePending();
    EXPECT_EQ(log, "a1 a4 ");
}

// A module gets a new processor with each start of its GUI thread.
TEST(Event, OutlivesTheProcessorThatHasDeliveredIt) {
    std::string log;
    ItemEvent event;
    Listener listener(log, 'a');
    event.AddHandler(&listener, &Listener::OnItem);
    auto first = std::make_unique<ZEventProcessor>();
    event.Post(*first, Item(1));
    first->ExecutePending();
    first.reset();

    ZEventProcessor second;
    event.Post(second, Item(2));
    second.ExecutePending();
    EXPECT_EQ(log, "a1 a2 ");
}

TEST(Event, ForwardsInTheSameWay) {
    std::string log;
    ZEventProcessor processor;
    ItemEvent source, relay;
    Listener listener(log, 'a');
    source.AddHandler(&relay, &ItemEvent::Forward);
    relay.AddHandler(&listener, &Listener::OnItem);
    source.Fire(Item(1));
    EXPECT_EQ(log, "a1 ");
    source.Post(processor, Item(2));
    EXPECT_EQ(log, "a1 ");
    processor.ExecutePending();
    EXPECT_EQ(log, "a1 a2 ");
}

TEST(Event, TargetsComeAndGoWhileAnotherThreadFires) {
    class Worker : public ZEventTarget {
    public:
        ~Worker() override { Disconnect(); }
        void OnItem(ItemParams& params) { values.push_back(params.item); }
        std::vector<int> values;
    };
    ItemEvent event;
    Worker resident;
    event.AddHandler(&resident, &Worker::OnItem);
    std::atomic<bool> stop = false;
    std::thread firing([&] {
        while (!stop) event.Fire(Item(1));
    });
    for (int i = 0; i < 300; ++i) {
        Worker visitor;
        event.AddHandler(&visitor, &Worker::OnItem);
        std::this_thread::yield();
    }
    stop = true;
    firing.join();
    event.Fire(Item(2));
    EXPECT_EQ(resident.values.back(), 2);
}

TEST(Event, EventsComeAndGoWhileAnotherThreadDelivers) {
    struct Counter : ZEventTarget {
        int count = 0;
        void OnItem(ItemParams&) { ++count; }
    } counter;
    ZEventProcessor processor;
    std::atomic<bool> stop = false;
    std::thread delivering([&] {
        while (!stop) processor.ExecutePending();
    });
    for (int i = 0; i < 300; ++i) {
        ItemEvent event;
        event.AddHandler(&counter, &Counter::OnItem);
        event.Post(processor, Item(i));
        event.Post(processor, Item(i));
        std::this_thread::yield();
    }
    stop = true;
    delivering.join();
    EXPECT_LE(counter.count, 600);

    ItemEvent event;
    event.AddHandler(&counter, &Counter::OnItem);
    const int before = counter.count;
    event.Post(processor, Item(0));
    processor.ExecutePending();
    EXPECT_EQ(counter.count, before + 1);
}

TEST(KeyboardShortcut, HandsOverBothOfItsValues) {
    struct Target : ZEventTarget {
        void OnKey(ZOnKeyboardShortcutParams& params) { values = {params.value, params.secondValue}; }
        std::pair<int, int> values;
    } target;
    ZEventProcessor processor;
    ZOnKeyboardShortcut event;
    event.AddHandler({.key = 65, .value = 1, .secondValue = -2}, &target, &Target::OnKey);
    event.Post(processor, {.key = 65});
    processor.ExecutePending();
    EXPECT_EQ(target.values, std::pair(1, -2));
}

TEST(KeyboardShortcut, CallsTheHandlersThatFit) {
    std::string log;
    ZEventProcessor processor;
    ZOnKeyboardShortcut event;
    Listener listener(log, 'k');
    event.AddHandler({.key = 65, .modifiers = 0x08, .value = 1}, &listener, &Listener::OnKey);
    event.AddHandler({.key = 65, .modifiers = 0x08, .atLeast = true, .value = 2}, &listener,
                     &Listener::OnKey);
    event.AddHandler({.key = 66, .beforeChildren = true, .value = 3}, &listener, &Listener::OnKey);

    const struct {
        int key;
        uint8_t modifiers;
        bool beforeChildren;
        const char* called;
    } cases[] = {
        {65, 0x09, false, "k1 k2 "}, {65, 0x18, false, "k2 "}, {65, 0, false, ""},
        {65, 0x08, true, ""},        {66, 0, true, "k3 "},     {66, 0x40, true, ""},
    };
    for (const auto& [key, modifiers, beforeChildren, called] : cases) {
        log.clear();
        ZOnKeyboardShortcutParams params;
        params.key = key;
        params.modifiers = modifiers;
        params.beforeChildren = beforeChildren;
        EXPECT_EQ(event.Post(processor, params), *called != 0);
        processor.ExecutePending();
        EXPECT_EQ(log, called);
        EXPECT_EQ(beforeChildren ? event.HasShortcutBeforeChildren(key, modifiers)
                                 : event.HasShortcutAfterChildren(key, modifiers),
                  *called != 0);
    }
}
