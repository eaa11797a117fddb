#pragma once

#include <vector>

#include "core/stream.h"

// Computes a digest of everything written to it: write, Finish, then ask for the digest. Reset starts the
// next one.
class ZHashStream : public ZStream {
public:
    int Write(const void* data, int count) override;
    virtual void Reset() { used = 0; }
    virtual void Finish() = 0;
    virtual void WriteDigest(ZStream& target) const = 0;
    virtual int GetDigestSize() const = 0;
    // In upper case.
    ZString GetDigestHex() const;

protected:
    explicit ZHashStream(int blockSize) : block(static_cast<size_t>(blockSize)) {}
    virtual void ProcessBlock(const uint8_t* data) = 0;

    std::vector<uint8_t> block;
    size_t used = 0;
};
