#pragma once

#include <utility>

#include "core/threads/event.h"

// Counts how often an event is delivered.
struct Counter : ZEventTarget {
    template <typename Params>
    explicit Counter(ZEvent<Params>& event) {
        event.AddHandler(this, [this] { ++count; });
    }
    // The number since the last call.
    int Take() { return std::exchange(count, 0); }

    int count = 0;
};
