#pragma once

#include <atomic>
#include <cstdint>
#include <utility>

// A handle to a shared, reference-counted block of bytes. Copies share the block; writing through a shared
// handle first makes a private copy. A block can also borrow bytes, which their owner must keep alive.
class ZByteArrayRef {
public:
    ZByteArrayRef() = default;
    // The bytes are not initialised.
    explicit ZByteArrayRef(int size);
    ZByteArrayRef(const ZByteArrayRef& other) noexcept : block(other.block) {
        if (block) block->references.fetch_add(1, std::memory_order_relaxed);
    }
    ZByteArrayRef(ZByteArrayRef&& other) noexcept : block(std::exchange(other.block, nullptr)) {}
    ZByteArrayRef& operator=(ZByteArrayRef other) noexcept {
        std::swap(block, other.block);
        return *this;
    }
    ~ZByteArrayRef() {
        if (block) Release();
    }
    static ZByteArrayRef Borrow(const void* data, int size);

    const uint8_t* Data() const { return block ? block->data : nullptr; }
    int Size() const { return block ? block->size : 0; }
    bool IsOwned() const { return !block || block->data == block->Bytes(); }
    bool IsShared() const { return block && block->references.load(std::memory_order_acquire) > 1; }

    uint8_t* WritableData();
    // Keeps the first bytes; borrowed memory is copied into an owned block first.
    void Resize(int size);

private:
    // Owned bytes lie directly behind this header, in the same allocation.
    struct alignas(16) Block {
        std::atomic<int> references;
        int size;
        const uint8_t* data;
        uint8_t* Bytes() { return reinterpret_cast<uint8_t*>(this + 1); }
    };
    static Block* NewBlock(int size);
    void Release() noexcept;

    Block* block = nullptr;
};
