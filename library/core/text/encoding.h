#pragma once

#include "core/byte_array.h"
#include "core/text/string.h"

class ZStream;
class ZTextReader;
class ZTextWriter;

// The encodings in which text stands in files and travels to others: UTF-8, UTF-16, ASCII and 27 single-byte
// code pages.
namespace ZEncoding {

// Turns bytes into text and back. Nothing is ever reported as unreadable: what does not fit is left out or
// replaced.
class Codec {
public:
    virtual ZString GetName() const = 0;

    // Bytes to text and back, for a whole text. The bytes end at their end or at the first zero character.
    virtual ZString Decode(const void* data, int size) const = 0;
    ZString Decode(const ZByteArrayRef& bytes) const { return Decode(bytes.Data(), bytes.Size()); }
    virtual ZByteArrayRef Encode(const ZString& text, bool terminated = false) const = 0;

    // What stands at the start of a stream, if anything.
    virtual void BeginRead(ZStream&) const {}
    virtual void BeginWrite(ZStream&) const {}
    virtual bool ReadLine(ZTextReader& reader, ZString& line) const = 0;
    virtual void Write(ZTextWriter& writer, const ZString& text) const = 0;
    void WriteLine(ZTextWriter& writer, const ZString& text) const;

protected:
    ~Codec() = default;
};

// By name, without regard to case; no name is ASCII. An unknown name throws.
const Codec& GetCodec(const ZString& name);

// What every string uses.
const Codec& UTF8();

// The halves of a character that takes two code units.
constexpr bool IsHighSurrogate(uint32_t unit) {
    return (unit & 0xFC00) == 0xD800;
}
constexpr bool IsLowSurrogate(uint32_t unit) {
    return (unit & 0xFC00) == 0xDC00;
}
// Whether the position lies between them.
bool SplitsCharacter(const ZString& text, int position);

}  // namespace ZEncoding
