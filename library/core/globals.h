#pragma once

#include <cstdint>

#include "core/threads/relaxed.h"
#include "core/threads/synchronizer.h"

// The few objects of which each loaded module has exactly one. They exist from load to unload and need no
// initialisation.

// Guards handler lists, posted events and pending lists; taken last of all locks.
ZSynchronizer& ZLibraryLock();
// Replaces the module's own lock by that of the program which has loaded it, so that both can exchange
// events. To be called before anything else uses the module.
void ZSetLibraryLock(ZSynchronizer& lock);
// Holds ZLibraryLock until the end of the scope.
class ZGlobalLockGuard : public ZLockGuard {
public:
    ZGlobalLockGuard() : ZLockGuard(ZLibraryLock()) {}
};
// Guards targets, learning and switch states of multiparameters and modulators.
extern ZLock& ZMultiParameterLock;

// Frequency of the note C that note numbers are counted from: 440 * 2^(3/12).
inline constexpr double ZReferenceC = 523.2511306011972;

// The library's random generator: integers 0 to 32767, seeded from the clock at the first use. Not fit for
// cryptography.
class ZRandom {
public:
    explicit constexpr ZRandom(uint32_t seed) : state(seed) {}
    int Next() {
        const uint32_t next = state * 214013u + 2531011u;
        state = next;
        return static_cast<int>((next >> 16) & 0x7FFF);
    }
    // 0 to 1, both included.
    double NextUnit() { return Next() / 32767.0; }
    static ZRandom& Global();

private:
    ZRelaxed<uint32_t> state;  // threads may share it, but can then get the same number
};
