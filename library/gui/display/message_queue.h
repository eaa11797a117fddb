#pragma once

#include <chrono>
#include <deque>
#include <mutex>
#include <vector>

#include "gui/display/message.h"

// The messages that wait for the GUI thread, in the order of their coming, and the timers that will make
// more. Any thread may post and set timers.
class ZMessageQueue {
public:
    ZMessageQueue();
    ~ZMessageQueue();
    ZMessageQueue(const ZMessageQueue&) = delete;
    ZMessageQueue& operator=(const ZMessageQueue&) = delete;

    void Post(const ZMessage& message);
    // Ends the wait of the GUI thread, or its next one.
    void Wake();
    // Ticks until the period is set to 0 or less. A window's first tick may be half a period early or late.
    void SetTimer(ZSystemWindow* window, intptr_t owner, int period);

    // Of a row of moves only the last one counts.
    void PostMove(const ZMessage& message);
    void DropMoves();
    bool Take(ZMessage& message);
    // A timer that is late by several periods ticks once.
    bool TakeTimer(ZMessage& message);
    // Nothing reaches the window, or the owner of a timer, any more.
    void Forget(const ZSystemWindow* window);
    void ForgetTimer(intptr_t owner);

    // Becomes readable by Wake; -1 when the system gave none.
    int GetDescriptor() const { return descriptor; }
    void ClearWake();
    // In milliseconds until the next timer, -1 = none.
    int GetTimeout();

private:
    using Clock = std::chrono::steady_clock;
    struct Timer {
        ZSystemWindow* window;
        intptr_t owner;
        std::chrono::milliseconds period;
        Clock::time_point due;
    };
    Clock::time_point JoinBeat(Clock::time_point due, std::chrono::milliseconds period) const;
    std::vector<Timer>::iterator FindNextTimer();

    std::mutex mutex;
    std::deque<ZMessage> messages;
    std::vector<Timer> timers;
    int descriptor;
};
