#pragma once

#include <cstdint>

// A handle to a shared, reference-counted block of bytes. Copies share the block; writing through a shared handle first
// makes a private copy. A block can also point at bytes that somebody else owns and keeps alive.
class ZByteArrayRef {
public:
    ZByteArrayRef();
    explicit ZByteArrayRef(int size);
    ZByteArrayRef(const ZByteArrayRef& other) noexcept;
    ZByteArrayRef& operator=(const ZByteArrayRef& other) noexcept;
    ~ZByteArrayRef();
    static ZByteArrayRef Borrow(const void* data, int size);

    const uint8_t* Data() const;
    int Size() const;
    bool IsOwned() const;
    bool IsShared() const;

    uint8_t* WritableData();
    // Keeps the first bytes; borrowed memory is copied into an owned block first.
    void Resize(int size);

private:
    struct Block;
    void Release();
    Block* block;
};
