#pragma once

#include <cstdint>

#include "core/threads/relaxed.h"
#include "core/threads/synchronizer.h"

// The few objects of which each loaded module has exactly one. They exist from load to unload and need no
// start.

// Guards handler lists, posted events and pending lists; taken last of all locks.
ZSynchronizer& ZLibraryLock();
// A program that loads this module and exchanges events with it gives it its own lock, before anything else
// uses the module.
void ZSetLibraryLock(ZSynchronizer& lock);
// Holds that lock for a block.
class ZGlobalLockGuard : public ZLockGuard {
public:
    ZGlobalLockGuard() : ZLockGuard(ZLibraryLock()) {}
};
// Guards targets, learning and switch states of multiparameters and modulators.
extern ZLock& ZMultiParameterLock;

// Frequency of the note C that note numbers are counted from: 440 * 2^(3/12).
inline constexpr double ZReferenceC = 523.2511306011972;

// The library's random generator: integers 0 to 32767, seeded at load. Good for settings and noise, for
// nothing secret.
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
    ZRelaxed<uint32_t> state;  // threads that draw at the same time only mix the sequence
};
