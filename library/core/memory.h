#pragma once

#include <cstddef>

// Plain blocks of memory. Exhausted memory throws "Out of memory." and never gives a null pointer.
void* ZAllocate(size_t size);
void ZFree(void* block);
// Size 0 frees the block; a null block allocates.
void* ZReallocate(void* block, size_t size);
