#include "core/globals.h"

#include <atomic>
#include <chrono>

namespace {

// Ready before any other code of the module runs and never destroyed: threads of the host may still call
// while the process ends.
union ImmortalLock {
    constexpr ImmortalLock() : lock() {}
    ~ImmortalLock() {}
    ZLock lock;
};

constinit ImmortalLock ownLibraryLock;
constinit ImmortalLock multiParameterLock;
constinit std::atomic<ZSynchronizer*> globalLock = &ownLibraryLock.lock;

// Audio threads wait for this lock, so the thread that holds it must inherit their priority.
[[gnu::constructor]] void PrepareMultiParameterLock() {
    multiParameterLock.lock.InheritPriority();
}

}  // namespace

constinit ZLock& ZMultiParameterLock = multiParameterLock.lock;

ZSynchronizer& ZLibraryLock() {
    return *globalLock.load(std::memory_order_acquire);
}

void ZSetLibraryLock(ZSynchronizer& lock) {
    globalLock.store(&lock, std::memory_order_release);
}

ZRandom& ZRandom::Global() {
    static ZRandom random(static_cast<uint32_t>(std::chrono::steady_clock::now().time_since_epoch().count()));
    return random;
}
