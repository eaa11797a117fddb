#pragma once

#include <vector>

#include "core/streams/stream.h"

// The base of streams that compute a digest of everything written to them: write, Finish, then ask for the
// digest. Reset starts the next one. The base cuts the bytes into the blocks that a digest works on.
class ZHashStream : public ZStream {
public:
    int Write(const void* data, int count) override;
    virtual void Reset() { filled = 0; }
    // Pads an incomplete last block with zeros.
    virtual void Finish();

    virtual void WriteDigest(ZStream& target) const = 0;
    virtual int GetDigestSize() const = 0;
    // In upper case.
    ZString GetDigestHex() const;

protected:
    explicit ZHashStream(int blockSize);
    virtual void ProcessBlock(const uint8_t* block) = 0;

private:
    std::vector<uint8_t> buffer;
    int filled = 0;
};
