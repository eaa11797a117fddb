#pragma once

#include "core/streams/stream.h"

// Converts between bytes and their hexadecimal digits in the inner stream, which belongs to the caller.
class ZHexaStream : public ZStream {
public:
    explicit ZHexaStream(ZStream& innerStream) : inner(innerStream) {}

    int Write(const void* data, int count) override;
    int Read(void* buffer, int size) override;
    void Seek(int64_t offset, ZSeekOrigin origin) override { inner.Seek(offset * 2, origin); }
    int64_t GetPosition() override { return inner.GetPosition() / 2; }
    int64_t GetSize() override { return inner.GetSize() / 2; }
    void Flush() override { inner.Flush(); }
    bool IsEnd() override { return inner.IsEnd(); }

private:
    ZStream& inner;
};
