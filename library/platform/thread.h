#pragma once

#include <mutex>

// Functions of the system for threads and locks that the standard library does not offer.
namespace ZPlatform {

// Prepares the calling thread, one of the library's: it is never real-time, whichever thread has started it,
// and runs none of the host's signal handlers but those for crashes. Answers its system id.
int AdoptThread();
// From 19, the least urgent, to -20. A value that the user has no permission for changes nothing.
void SetThreadNice(int thread, int nice);

// Turns on priority inheritance: the holder of the lock is as urgent as the most urgent thread that waits for
// it. To be called while no thread holds it. Where the system does not support this, the lock stays as it is.
void InheritPriority(std::recursive_mutex& lock);

}  // namespace ZPlatform
