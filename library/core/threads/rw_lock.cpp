#include "core/threads/rw_lock.h"

#include <chrono>

int ZERWLock::FindHolder() const {
    const auto self = std::ranges::find(holders, std::this_thread::get_id(), &Holder::thread);
    return self == holders.end() ? -1 : static_cast<int>(self - holders.begin());
}

ZERWLock::Holder ZERWLock::GetHolder() const {
    const int index = FindHolder();
    return index < 0 ? Holder{std::this_thread::get_id()} : holders[index];
}

bool ZERWLock::CanRead() const {
    return (writes == 0 && waitingWriters == 0) || FindHolder() >= 0;
}

bool ZERWLock::CanWrite() const {
    return (writes == 0 && reads == readsOfWaitingWriters) || GetHolder().writes > 0;
}

int ZERWLock::Acquire(Mode mode, int timeout) {
    std::unique_lock guard(mutex);
    const int ownReads = GetHolder().reads;
    if (mode == Write) {
        ++waitingWriters;
        readsOfWaitingWriters += ownReads;
        // Readers that wait to write may proceed once all readers wait to write: this may be the last one.
        changed.notify_all();
    }

    const auto isFree = [this, mode] { return mode == Write ? CanWrite() : CanRead(); };
    bool acquired = true;
    if (timeout < 0)
        changed.wait(guard, isFree);
    else
        acquired = changed.wait_for(guard, std::chrono::milliseconds(timeout), isFree);

    if (mode == Write) {
        --waitingWriters;
        readsOfWaitingWriters -= ownReads;
    }
    if (!acquired) {
        // New readers may have waited only because of this writer.
        changed.notify_all();
        return 1;
    }

    int index = FindHolder();
    if (index < 0) index = holders.Add(GetHolder()) - 1;
    ++(mode == Write ? writes : reads);
    ++(mode == Write ? holders[index].writes : holders[index].reads);
    return 0;
}

void ZERWLock::Release(Mode mode) {
    std::lock_guard guard(mutex);
    const int index = FindHolder();
    Holder& holder = holders[index];
    --(mode == Write ? writes : reads);
    --(mode == Write ? holder.writes : holder.reads);
    if (holder.reads == 0 && holder.writes == 0) holders.RemoveAt(index);
    changed.notify_all();
}

ZSyncObjectGuard::ZSyncObjectGuard(ZSynchronizationObject* lock, ZSynchronizationObject::Mode accessMode,
                                   int timeout)
    : held(lock), mode(accessMode) {
    if (held && held->Acquire(mode, timeout) != 0)
        throw ZException("Could not acquire emulated synchronization object.");
}
