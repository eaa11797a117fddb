#pragma once

// What the system knows about a thread and the standard library does not.
namespace ZPlatform {

// Makes the calling thread one of our own: it never is real-time, whichever thread of the host has started
// it, and it handles none of the host's signals. Answers its number.
int AdoptThread();
// From 19, the most patient, to -20. A value that the user has no right to changes nothing.
void SetThreadNice(int thread, int nice);

}  // namespace ZPlatform
