#pragma once

#include "core/byte_array.h"
#include "core/streams/stream.h"

// A growable block of bytes that reads and writes like a file.
class ZMemoryStream : public ZStream {
public:
    ZMemoryStream() = default;
    // Reads bytes that the caller keeps alive; the first write copies them.
    ZMemoryStream(const void* data, int count) { Attach(data, count); }

    int Write(const void* data, int count) override;
    int Read(void* target, int count) override;
    void Seek(int64_t offset, ZSeekOrigin origin) override;
    int64_t GetPosition() override { return position; }
    int64_t GetSize() override { return size; }
    void Flush() override {}
    bool IsEnd() override { return position >= size; }
    LineResult ReadLine(char* target, int targetSize) override;

    const uint8_t* Data() const { return buffer.Data(); }
    const uint8_t* GetCurrentPointer() const { return buffer.Data() + position; }
    void Clear();
    void Attach(const void* data, int count);
    void SetBuffer(const ZByteArrayRef& bytes);
    // Shares the buffer, which may outlive the stream. It can be larger than GetSize until Compact is called.
    ZByteArrayRef ShareBuffer() const { return buffer; }
    void Reserve(int capacity);
    // Gives back unused memory.
    void Compact();

private:
    ZByteArrayRef buffer;
    int size = 0;
    int position = 0;
};
