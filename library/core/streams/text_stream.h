#pragma once

#include <cstdint>
#include <memory>
#include <span>

#include "core/text/string.h"

class ZStream;
namespace ZEncoding {
class Codec;
}

// Reads encoded text from a stream, line by line. Bytes are read ahead into a buffer; with a buffer of one
// byte the stream stands exactly behind the last line that was read.
class ZTextReader {
public:
    ZTextReader(ZStream& sourceStream, const ZString& encoding, int bufferSize);
    ZTextReader(const ZTextReader&) = delete;
    ZTextReader& operator=(const ZTextReader&) = delete;

    // Without its line end; false at the end of the text.
    bool ReadLine(ZString& line);
    // -1 at the end.
    int ReadByte() { return position < filled || Refill() ? buffer[position++] : -1; }
    // Sets the encoding of the lines that follow; bytes read ahead are kept.
    void SetEncoding(const ZString& encoding);

    // For codecs: the bytes read ahead, empty only at the end of the stream. SkipBytes marks them as used.
    std::span<const uint8_t> GetBytes() {
        if (position == filled) Refill();
        return {buffer.get() + position, buffer.get() + filled};
    }
    void SkipBytes(int count) { position += count; }

private:
    // Fills the empty buffer; false at the end of the stream.
    bool Refill();

    ZStream& source;
    const ZEncoding::Codec* codec;
    std::unique_ptr<uint8_t[]> buffer;
    int capacity;
    int filled = 0;
    int position = 0;
};

// Writes encoded text to a stream through a small buffer. The destructor writes what is left but cannot
// report a failure: call Flush first to learn of it.
class ZTextWriter {
public:
    ZTextWriter(ZStream& targetStream, const ZString& encoding);
    ~ZTextWriter();
    ZTextWriter(const ZTextWriter&) = delete;
    ZTextWriter& operator=(const ZTextWriter&) = delete;

    void Write(const ZString& text);
    // With a line feed.
    void WriteLine(const ZString& text);
    void Flush();

    // For codecs.
    void WriteBytes(const void* data, int count);

private:
    static constexpr int BufferSize = 1024;

    ZStream& target;
    const ZEncoding::Codec* codec;
    int used = 0;
    uint8_t buffer[BufferSize];
};
