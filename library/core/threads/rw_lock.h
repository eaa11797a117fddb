#pragma once

#include <condition_variable>
#include <mutex>
#include <thread>

#include "core/list.h"
#include "core/object.h"

// A lock that is asked for in one of two ways: to read what it guards, or to change it. Time-outs are in
// milliseconds, -1 = for ever; Acquire answers 0 on success.
class ZSynchronizationObject : public ZObject {
public:
    enum Mode { Read, Write };
    virtual int Acquire(Mode mode, int timeout = -1) = 0;
    virtual void Release(Mode mode) = 0;
};

// Many readers or one writer, re-entrant in every combination: who writes may read, and who reads may go on
// to write as soon as every other reader waits to write too. New readers stand back while a writer waits.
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

// Holds such a lock for a block; a null pointer holds nothing.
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
