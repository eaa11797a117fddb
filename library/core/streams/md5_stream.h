#pragma once

#include <array>

#include "core/streams/stream.h"

// Computes the MD5 digest (RFC 1321) of everything written to it: write, Finish, then ask for the digest.
// Reset starts the next one. It recognises texts; it protects nothing.
class ZMD5Stream : public ZStream {
public:
    int Write(const void* data, int count) override;
    void Reset() { *this = {}; }
    void Finish();
    void WriteDigest(ZStream& target) const { target.Write(state.data(), GetDigestSize()); }
    int GetDigestSize() const { return sizeof state; }
    // In upper case.
    ZString GetDigestHex() const;

private:
    void ProcessBlock();

    std::array<uint32_t, 4> state = {0x67452301, 0xEFCDAB89, 0x98BADCFE, 0x10325476};
    std::array<uint8_t, 64> block;
    uint64_t length = 0;
};
