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

    // Adds a move, or replaces the last message in the queue if that is a move in the same window.
    void PostMove(const ZMessage& message);
    void DropMoves();
    bool Take(ZMessage& message);
    // A timer that is late by several periods ticks once.
    bool TakeTimer(ZMessage& message);
    // Drops the waiting messages and the timers of a window, or the timers of one owner.
    void Forget(const ZSystemWindow* window);
    void ForgetTimer(intptr_t owner);

    // For poll: Wake makes the descriptor readable.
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
