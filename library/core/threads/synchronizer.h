#pragma once

#include <condition_variable>
#include <mutex>

#include "core/exception.h"
#include "platform/thread.h"

// What can be acquired with a time-out (in milliseconds, -1 = for ever) and released. Acquire answers 0 on
// success.
class ZSynchronizer {
public:
    virtual ~ZSynchronizer() = default;
    virtual int Acquire(int timeout = -1) = 0;
    virtual void Release() = 0;
};

// The ordinary re-entrant lock. A time-out of 0 tries once; any other waits without limit.
//
// A thread that holds it may be put aside for other programs, and everybody who waits is put aside with it.
// Locks that the audio thread takes inherit priority, so that their holder is as urgent as whoever waits.
class ZLock : public ZSynchronizer {
public:
    // To be called while nobody holds it.
    void InheritPriority() { ZPlatform::InheritPriority(mutex); }

    int Acquire(int timeout = -1) override;
    void Release() override { mutex.unlock(); }

private:
    std::recursive_mutex mutex;
};

// A re-entrant lock whose time-outs count.
class ZMutex : public ZSynchronizer {
public:
    int Acquire(int timeout = -1) override;
    void Release() override { mutex.unlock(); }

private:
    std::recursive_timed_mutex mutex;
};

// A counter of wake-ups.
class ZSemaphore : public ZSynchronizer {
public:
    int Acquire(int timeout = -1) override;
    void Release() override;

private:
    std::mutex mutex;
    std::condition_variable changed;
    int count = 0;
};

// Holds a lock for a block; a null pointer holds nothing.
class ZLockGuard {
public:
    explicit ZLockGuard(ZSynchronizer* lock, int timeout = -1);
    explicit ZLockGuard(ZSynchronizer& lock, int timeout = -1) : ZLockGuard(&lock, timeout) {}
    // Takes over what this thread holds already.
    ZLockGuard(ZSynchronizer& lock, std::adopt_lock_t) : held(&lock) {}
    ~ZLockGuard() {
        if (held) held->Release();
    }
    ZLockGuard(const ZLockGuard&) = delete;
    ZLockGuard& operator=(const ZLockGuard&) = delete;

private:
    ZSynchronizer* held;
};
