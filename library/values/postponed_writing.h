#pragma once

#include <functional>
#include <utility>
#include <vector>

// Saving a long list, such as the points of a drawn curve, takes a thousand times as long as copying it.
// While such an object exists on a thread, ZStoreContext only copies the lists there, and Finish writes them.
// So a lock that other threads wait for can be released in between:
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

    // Keeps the function for Finish, or calls it at once when there is no such object on this thread.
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
