#pragma once

#include <array>

#include "core/hash_stream.h"

// The MD5 digest of RFC 1321. It recognises texts; it protects nothing.
class ZMD5Stream : public ZHashStream {
public:
    ZMD5Stream() : ZHashStream(64) { Reset(); }

    int Write(const void* data, int count) override;
    void Reset() override;
    void Finish() override;
    void WriteDigest(ZStream& target) const override;
    int GetDigestSize() const override { return 16; }

protected:
    void ProcessBlock(const uint8_t* data) override;

private:
    std::array<uint32_t, 4> state;
    uint64_t length;
};
