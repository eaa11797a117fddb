#include "core/byte_array.h"

#include <algorithm>
#include <cstring>
#include <new>

#include "core/memory.h"

ZByteArrayRef::Block* ZByteArrayRef::NewBlock(int size) {
    Block* block = new (ZAllocate(sizeof(Block) + static_cast<size_t>(size))) Block{1, size, nullptr};
    block->data = block->Bytes();
    return block;
}

ZByteArrayRef::ZByteArrayRef(int size) : block(NewBlock(std::max(size, 0))) {}

ZByteArrayRef ZByteArrayRef::Borrow(const void* data, int size) {
    ZByteArrayRef result(0);
    result.block->data = static_cast<const uint8_t*>(data);
    result.block->size = size;
    return result;
}

void ZByteArrayRef::Release() noexcept {
    if (block->references.fetch_sub(1, std::memory_order_acq_rel) == 1) ZFree(block);
}

uint8_t* ZByteArrayRef::WritableData() {
    if (!block) return nullptr;
    if (IsShared() || !IsOwned()) Resize(Size());
    return block->Bytes();
}

void ZByteArrayRef::Resize(int size) {
    size = std::max(size, 0);
    if (block && IsOwned() && !IsShared()) {
        if (size == block->size) return;
        block = static_cast<Block*>(ZReallocate(block, sizeof(Block) + static_cast<size_t>(size)));
        block->size = size;
        block->data = block->Bytes();
        return;
    }
    ZByteArrayRef copy(size);
    if (const int kept = std::min(size, Size())) std::memcpy(copy.block->Bytes(), Data(), kept);
    std::swap(block, copy.block);
}
