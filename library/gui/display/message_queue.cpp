#include "gui/display/message_queue.h"

#include <sys/eventfd.h>
#include <unistd.h>

#include <algorithm>

#include "core/exception.h"

ZMessageQueue::ZMessageQueue() : descriptor(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)) {
    if (descriptor < 0) throw ZException("Could not create the message queue.");
}

ZMessageQueue::~ZMessageQueue() {
    close(descriptor);
}

void ZMessageQueue::Post(const ZMessage& message) {
    // Wakes the thread before the lock is released: the message may end the thread, which destroys the queue.
    std::lock_guard guard(mutex);
    messages.push_back(message);
    Wake();
}

void ZMessageQueue::Wake() {
    // Fails only when the counter is full, and then the thread is being woken anyway.
    [[maybe_unused]] const int result = eventfd_write(descriptor, 1);
}

void ZMessageQueue::ClearWake() {
    eventfd_t count;
    [[maybe_unused]] const int result = eventfd_read(descriptor, &count);
}

void ZMessageQueue::PostMove(const ZMessage& message) {
    std::lock_guard guard(mutex);
    if (!messages.empty() && messages.back().number == ZMessage::MouseMove &&
        messages.back().window == message.window)
        messages.back() = message;
    else
        messages.push_back(message);
}

void ZMessageQueue::DropMoves() {
    std::lock_guard guard(mutex);
    std::erase_if(messages, [](const ZMessage& message) { return message.number == ZMessage::MouseMove; });
}

bool ZMessageQueue::Take(ZMessage& message) {
    std::lock_guard guard(mutex);
    if (messages.empty()) return false;
    message = messages.front();
    messages.pop_front();
    return true;
}

void ZMessageQueue::SetTimer(ZSystemWindow* window, intptr_t owner, int period) {
    std::lock_guard guard(mutex);
    std::erase_if(timers, [&](const Timer& timer) { return timer.owner == owner && timer.window == window; });
    if (period <= 0) return;
    const std::chrono::milliseconds time(period);
    const auto due = Clock::now() + time;
    timers.push_back({window, owner, time, window ? JoinBeat(due, time) : due});
    Wake();
}

// Waking up is most of what an idle editor costs, so timers with the same period tick together.
ZMessageQueue::Clock::time_point ZMessageQueue::JoinBeat(Clock::time_point due,
                                                         std::chrono::milliseconds period) const {
    const auto other = std::ranges::find(timers, period, &Timer::period);
    if (other == timers.end()) return due;
    return other->due + (due - other->due + period / 2) / period * period;
}

std::vector<ZMessageQueue::Timer>::iterator ZMessageQueue::FindNextTimer() {
    return std::ranges::min_element(timers, {}, &Timer::due);
}

bool ZMessageQueue::TakeTimer(ZMessage& message) {
    std::lock_guard guard(mutex);
    const auto timer = FindNextTimer();
    const auto now = Clock::now();
    if (timer == timers.end() || timer->due > now) return false;
    timer->due += timer->period;
    if (timer->due <= now) timer->due = now + timer->period;
    message = {timer->window, ZMessage::Timer, timer->owner};
    return true;
}

int ZMessageQueue::GetTimeout() {
    std::lock_guard guard(mutex);
    const auto timer = FindNextTimer();
    if (timer == timers.end()) return -1;
    const auto left = std::chrono::ceil<std::chrono::milliseconds>(timer->due - Clock::now());
    return static_cast<int>(std::max<int64_t>(left.count(), 0));
}

void ZMessageQueue::Forget(const ZSystemWindow* window) {
    std::lock_guard guard(mutex);
    std::erase_if(messages, [=](const ZMessage& message) { return message.window == window; });
    std::erase_if(timers, [=](const Timer& timer) { return timer.window == window; });
}

void ZMessageQueue::ForgetTimer(intptr_t owner) {
    std::lock_guard guard(mutex);
    std::erase_if(timers, [=](const Timer& timer) { return timer.owner == owner; });
}
