#pragma once

#include "core/byte_array.h"
#include "core/text/string.h"

class ZStream;
class ZTextReader;
class ZTextWriter;

// The encodings for text in files and for other programs: UTF-8, UTF-16, ASCII and 27 single-byte code pages.
namespace ZEncoding {

// Turns bytes into text and back. Nothing is ever reported as unreadable: what does not fit is left out or
// replaced.
class Codec {
public:
    virtual ZString GetName() const = 0;

    // Convert a whole text. Decode stops at the first zero character.
    virtual ZString Decode(const void* data, int size) const = 0;
    ZString Decode(const ZByteArrayRef& bytes) const { return Decode(bytes.Data(), bytes.Size()); }
    virtual ZByteArrayRef Encode(const ZString& text, bool terminated = false) const = 0;

    // Read and write the byte order mark. Only UTF-16 has one here; BeginRead throws when it is missing.
    virtual void BeginRead(ZStream&) const {}
    virtual void BeginWrite(ZStream&) const {}
    virtual bool ReadLine(ZTextReader& reader, ZString& line) const = 0;
    virtual void Write(ZTextWriter& writer, const ZString& text) const = 0;
    void WriteLine(ZTextWriter& writer, const ZString& text) const;

protected:
    ~Codec() = default;
};

// Finds a codec by name, without regard to case; an empty name means ASCII. An unknown name throws.
const Codec& GetCodec(const ZString& name);

// The codec behind ZString::FromUTF8 and ToUTF8.
const Codec& UTF8();

// The two code units of a character beyond U+FFFF.
constexpr bool IsHighSurrogate(uint32_t unit) {
    return (unit & 0xFC00) == 0xD800;
}
constexpr bool IsLowSurrogate(uint32_t unit) {
    return (unit & 0xFC00) == 0xDC00;
}
// Whether the position lies between the two code units of one character.
bool SplitsCharacter(const ZString& text, int position);

}  // namespace ZEncoding
