#pragma once

#include <condition_variable>
#include <mutex>
#include <thread>

#include "core/list.h"
#include "core/object.h"

// A lock with two modes: to read what it guards, or to change it. Time-outs are in milliseconds, -1 = for
// ever; Acquire answers 0 on success.
class ZSynchronizationObject : public ZObject {
public:
    enum Mode { Read, Write };
    virtual int Acquire(Mode mode, int timeout = -1) = 0;
    virtual void Release(Mode mode) = 0;
};

// A re-entrant readers-writer lock. A writer may also read. A reader may become a writer: it waits until the
// other readers have left or wait to write too. New readers wait while a writer waits.
class ZERWLock : public ZSynchronizationObject {
public:
    int Acquire(Mode mode, int timeout = -1) override;
    void Release(Mode mode) override;

private:
    // How often one thread holds the lock.
    struct Holder {
        std::thread::id thread;
        int reads = 0;
        int writes = 0;
    };
    int FindHolder() const;
    Holder GetHolder() const;
    bool CanRead() const;
    bool CanWrite() const;

    std::mutex mutex;
    std::condition_variable changed;
    ZList<Holder> holders;
    int reads = 0;
    int writes = 0;
    int waitingWriters = 0;
    int readsOfWaitingWriters = 0;
};

// Holds such a lock until the end of the scope; a null pointer holds nothing.
class ZSyncObjectGuard {
public:
    ZSyncObjectGuard(ZSynchronizationObject* lock, ZSynchronizationObject::Mode accessMode, int timeout = -1);
    ~ZSyncObjectGuard() {
        if (held) held->Release(mode);
    }
    ZSyncObjectGuard(const ZSyncObjectGuard&) = delete;
    ZSyncObjectGuard& operator=(const ZSyncObjectGuard&) = delete;

private:
    ZSynchronizationObject* held;
    ZSynchronizationObject::Mode mode;
};
