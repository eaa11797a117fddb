#pragma once

#include <memory>

#include "core/streams/stream.h"

struct z_stream_s;

// Compresses what is written into the target, or decompresses the target while reading. The caller owns the
// target. A compressing stream is complete only after Finish; destroyed before, it leaves the target's data
// cut off.
class ZZLibStream : public ZStream {
public:
    // The quality goes from 0 (stored only) to 100.
    ZZLibStream(ZStream& targetStream, bool compress, int quality = 100);
    ~ZZLibStream() override;
    ZZLibStream(const ZZLibStream&) = delete;
    ZZLibStream& operator=(const ZZLibStream&) = delete;

    ZStream* GetSubStream() override { return &target; }
    int Write(const void* data, int count) override;
    int Read(void* buffer, int size) override;
    // Counts the uncompressed bytes.
    int64_t GetPosition() override { return total; }
    void Flush() override { target.Flush(); }
    // When decompressing, true only after a read has reached the end, since the target is read ahead.
    bool IsEnd() override { return compressing ? target.IsEnd() : ended; }

    void Finish();
    // Throws when a compressing stream was not finished.
    void Close();

private:
    static constexpr int BufferSize = 4096;
    void Deflate(const void* data, int count, int flush);
    void End();

    ZStream& target;
    const bool compressing;
    std::unique_ptr<z_stream_s> state;
    bool ended = false;
    int64_t total = 0;
    uint8_t buffer[BufferSize];
};
