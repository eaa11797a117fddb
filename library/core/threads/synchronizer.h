#pragma once

#include <condition_variable>
#include <mutex>

#include "core/exception.h"
#include "platform/thread.h"

// A lock or semaphore. Time-outs are in milliseconds, -1 = for ever; Acquire answers 0 on success.
class ZSynchronizer {
public:
    virtual ~ZSynchronizer() = default;
    virtual int Acquire(int timeout = -1) = 0;
    virtual void Release() = 0;
};

// The ordinary re-entrant lock. A time-out of 0 tries once; any other waits without limit.
//
// When the system suspends the thread that holds a lock, all threads that wait for it are delayed. Locks that
// the audio thread takes use priority inheritance: their holder is as urgent as the most urgent waiter.
class ZLock : public ZSynchronizer {
public:
    // To be called while no thread holds the lock.
    void InheritPriority() { ZPlatform::InheritPriority(mutex); }

    int Acquire(int timeout = -1) override;
    void Release() override { mutex.unlock(); }

private:
    std::recursive_mutex mutex;
};

// A re-entrant lock that keeps to every time-out, unlike ZLock.
class ZMutex : public ZSynchronizer {
public:
    int Acquire(int timeout = -1) override;
    void Release() override { mutex.unlock(); }

private:
    std::recursive_timed_mutex mutex;
};

class ZSemaphore : public ZSynchronizer {
public:
    int Acquire(int timeout = -1) override;
    void Release() override;

private:
    std::mutex mutex;
    std::condition_variable changed;
    int count = 0;
};

// Holds a lock until the end of the scope; a null pointer holds nothing.
class ZLockGuard {
public:
    explicit ZLockGuard(ZSynchronizer* lock, int timeout = -1);
    explicit ZLockGuard(ZSynchronizer& lock, int timeout = -1) : ZLockGuard(&lock, timeout) {}
    // Takes over a lock that this thread already holds.
    ZLockGuard(ZSynchronizer& lock, std::adopt_lock_t) : held(&lock) {}
    ~ZLockGuard() {
        if (held) held->Release();
    }
    ZLockGuard(const ZLockGuard&) = delete;
    ZLockGuard& operator=(const ZLockGuard&) = delete;

private:
    ZSynchronizer* held;
};
