#include "core/library_end.h"

#include "core/globals.h"
#include "core/list.h"

namespace {
// Never destroyed: a host may close its last plug-in while the process ends.
ZList<void (*)()>& GetReleases() {
    static auto& releases = *new ZList<void (*)()>;
    return releases;
}
}  // namespace

void ZAtLibraryEnd(void (*release)()) {
    ZGlobalLockGuard guard;
    GetReleases().Add(release);
}

void ZRunLibraryEnd() {
    while (true) {
        void (*release)() = nullptr;
        {
            ZGlobalLockGuard guard;
            auto& releases = GetReleases();
            if (releases.IsEmpty()) return;
            release = releases.TakeAt(releases.Count() - 1);
        }
        release();
    }
}
