#pragma once

#include "core/threads/synchronizer.h"

// The lock inside an object that can be copied: the copy gets a lock of its own. Owners that already guard
// the object can put their lock in its place.
class ZObjectLock {
public:
    ZObjectLock() = default;
    ZObjectLock(const ZObjectLock&) : ZObjectLock() {}
    ZObjectLock& operator=(const ZObjectLock&) { return *this; }

    void Use(ZSynchronizer& ownersLock) { used = &ownersLock; }
    ZSynchronizer& Get() { return *used; }

private:
    ZLock own;
    ZSynchronizer* used = &own;
};
