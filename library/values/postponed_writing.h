#pragma once

#include <functional>
#include <utility>
#include <vector>

// Saving a long list, such as the points of a drawn curve, takes a thousand times as long as copying it.
// While a thread has one of these, ZStoreContext only copies such lists, and Finish writes them. Whoever
// saves under a lock that others wait for releases it in between:
//
//     ZPostponedWriting lists;
//     {
//         ZLockGuard guard(lock);
//         effect.Store(ZStoreContext::Saving(item));
//     }
//     lists.Finish();
class ZPostponedWriting {
public:
    ZPostponedWriting() : outer(std::exchange(current, this)) {}
    ~ZPostponedWriting() { current = outer; }
    ZPostponedWriting(const ZPostponedWriting&) = delete;
    ZPostponedWriting& operator=(const ZPostponedWriting&) = delete;

    void Finish() {
        current = nullptr;
        for (const auto& write : writes) write();
        writes.clear();
    }

    // At once, when this thread postpones nothing.
    template <typename Write>
    static void Run(Write write) {
        if (current)
            current->writes.emplace_back(std::move(write));
        else
            write();
    }

private:
    static inline thread_local constinit ZPostponedWriting* current = nullptr;
    ZPostponedWriting* outer;
    std::vector<std::function<void()>> writes;
};
