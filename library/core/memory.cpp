#include "core/memory.h"

#include <cstdlib>

#include "core/exception.h"

namespace {
void* RequireBlock(void* block) {
    if (!block) throw ZException(ZTranslate("Out of memory."));
    return block;
}
}  // namespace

void* ZAllocate(size_t size) {
    // The C library may answer null for an empty block.
    return RequireBlock(std::malloc(size ? size : 1));
}

void ZFree(void* block) {
    if (!block) throw ZException("NULL cannot be released.");
    std::free(block);
}

void* ZReallocate(void* block, size_t size) {
    if (size) return RequireBlock(std::realloc(block, size));
    if (block) ZFree(block);
    return nullptr;
}
