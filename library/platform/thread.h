#pragma once

#include <mutex>

// What the system knows about threads and their locks, and the standard library does not.
namespace ZPlatform {

// Makes the calling thread one of our own: it never is real-time, whichever thread of the host has started
// it, and it handles none of the host's signals. Answers its number.
int AdoptThread();
// From 19, the most patient, to -20. A value that the user has no right to changes nothing.
void SetThreadNice(int thread, int nice);

// Whoever holds the lock is as urgent as the most urgent thread that waits for it. To be called while nobody
// holds it; where the system cannot do that, the lock stays as it is.
void InheritPriority(std::recursive_mutex& lock);

}  // namespace ZPlatform
