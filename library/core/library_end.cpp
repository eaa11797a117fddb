#include "core/library_end.h"

#include "core/globals.h"
#include "core/list.h"

namespace {
ZList<void (*)()> releases;
}

void ZAtLibraryEnd(void (*release)()) {
    ZLockGuard guard(ZLibraryLock());
    releases.Add(release);
}

void ZRunLibraryEnd() {
    while (true) {
        void (*release)() = nullptr;
        {
            ZLockGuard guard(ZLibraryLock());
            if (releases.IsEmpty()) return;
            release = releases.TakeAt(releases.Count() - 1);
        }
        release();
    }
}
