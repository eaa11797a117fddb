#pragma once

#include <cstddef>

// Counts what the calling thread has allocated so far, by `new` or `malloc`, here or in any loaded library.
// Code that must not allocate shows it by the same count before and after.
size_t AllocationCount();
