#pragma once

#include <array>

#include "core/streams/hash_stream.h"

// The MD5 digest (RFC 1321). It is not cryptographically secure.
class ZMD5Stream : public ZHashStream {
public:
    ZMD5Stream() : ZHashStream(64) {}

    int Write(const void* data, int count) override;
    void Reset() override { *this = {}; }
    void Finish() override;
    void WriteDigest(ZStream& target) const override { target.Write(state.data(), GetDigestSize()); }
    int GetDigestSize() const override { return sizeof state; }

private:
    void ProcessBlock(const uint8_t* block) override;

    std::array<uint32_t, 4> state = {0x67452301, 0xEFCDAB89, 0x98BADCFE, 0x10325476};
    uint64_t length = 0;
};
