#pragma once

#include <chrono>
#include <thread>

// Tests wait for conditions, never for a time. Only a test that fails waits this long, which allows for a
// machine that is busy with other things.
constexpr std::chrono::seconds Patience{60};

// Polls the condition. False when it has not come true in that time.
template <typename Condition>
bool Becomes(Condition condition) {
    const auto end = std::chrono::steady_clock::now() + Patience;
    while (!condition()) {
        if (std::chrono::steady_clock::now() > end) return false;
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return true;
}
