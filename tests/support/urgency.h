#pragma once

#include <pthread.h>

#include <fstream>
#include <future>
#include <limits>
#include <optional>

#include "core/threads/synchronizer.h"
#include "tests/support/patience.h"

// The kernel's priority of this thread at the moment, negative while it is real-time.
inline int ReadRank() {
    std::ifstream file("/proc/thread-self/stat");
    // The thread's name may hold blanks.
    file.ignore(std::numeric_limits<std::streamsize>::max(), ')');
    std::string field;
    constexpr int place = 16;
    for (int i = 0; i < place; ++i) file >> field;
    return std::stoi(field);
}

// Whether the thread that holds this lock becomes real-time while a real-time thread waits for it. Empty
// where the user may not have real-time threads.
inline std::optional<bool> InheritsPriority(ZSynchronizer& lock) {
    std::atomic<bool> isRefused = false;
    std::future<void> urgent;  // ends after the guard
    const ZLockGuard guard(lock);
    urgent = std::async(std::launch::async, [&] {
        const sched_param lowest{.sched_priority = 1};
        isRefused = pthread_setschedparam(pthread_self(), SCHED_FIFO, &lowest) != 0;
        if (!isRefused) ZLockGuard waiting(lock);
    });
    const bool isUrgent = Becomes([&] { return isRefused || ReadRank() < 0; });
    return isRefused ? std::nullopt : std::optional(isUrgent);
}
