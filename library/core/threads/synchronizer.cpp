#include "core/threads/synchronizer.h"

#include <chrono>

int ZLock::Acquire(int timeout) {
    if (timeout == 0) return mutex.try_lock() ? 0 : 1;
    mutex.lock();
    return 0;
}

int ZMutex::Acquire(int timeout) {
    if (timeout == 0) return mutex.try_lock() ? 0 : 1;
    if (timeout > 0) return mutex.try_lock_for(std::chrono::milliseconds(timeout)) ? 0 : 1;
    mutex.lock();
    return 0;
}

int ZSemaphore::Acquire(int timeout) {
    std::unique_lock guard(mutex);
    const auto isSet = [this] { return count > 0; };
    if (timeout < 0)
        changed.wait(guard, isSet);
    else if (!changed.wait_for(guard, std::chrono::milliseconds(timeout), isSet))
        return 1;
    --count;
    return 0;
}

void ZSemaphore::Release() {
    // Notified under the lock: the thread that wakes up may destroy the semaphore.
    std::lock_guard guard(mutex);
    ++count;
    changed.notify_one();
}

ZLockGuard::ZLockGuard(ZSynchronizer* lock, int timeout) : held(lock) {
    if (held && held->Acquire(timeout) != 0) throw ZException("Could not acquire mutex.");
}
