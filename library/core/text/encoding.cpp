#include "core/text/encoding.h"

#include <algorithm>
#include <array>
#include <cstring>

#include "core/exception.h"
#include "core/streams/stream.h"
#include "core/streams/text_stream.h"
#include "core/text/code_pages.h"
#include "core/text/folding.h"
#include "core/text/formatter.h"

namespace ZEncoding {
namespace {

// A decoder takes one byte after the other and answers the character that it completes, or Nothing.
constexpr int Nothing = -1;
constexpr char16_t UnknownCharacter = 0xFFFD;
constexpr char16_t InvalidSequence = 1;
constexpr int ByteOrderMark = 0xFEFF;

char16_t* PutCharacter(char16_t* target, int character) {
    if (character < 0x10000) {
        *target++ = static_cast<char16_t>(character);
        return target;
    }
    const int offset = character - 0x10000;
    *target++ = static_cast<char16_t>((offset >> 10) + 0xD800);
    *target++ = static_cast<char16_t>((offset & 0x3FF) + 0xDC00);
    return target;
}

// Most text is plain ASCII, which needs no decoder while no character is half read.
template <typename Decoder>
const uint8_t* CopyPlainRun(const Decoder& decoder, const uint8_t* next, const uint8_t* limit,
                            char16_t*& end) {
    if (!decoder.TakesPlainASCII()) return next;
    char16_t* target = end;
    while (next != limit && *next >= ' ' && *next < 0x80) *target++ = *next++;
    end = target;
    return next;
}

template <typename Decoder>
ZString DecodeText(Decoder decoder, const uint8_t* bytes, int size) {
    ZString text;
    if (size <= 0) return text;
    char16_t* const begin = text.Extend(size);
    char16_t* end = begin;
    const uint8_t* const limit = bytes + size;
    while ((bytes = CopyPlainRun(decoder, bytes, limit, end)) != limit) {
        const int character = decoder.Take(*bytes++);
        if (character == 0) break;
        if (character != Nothing) end = PutCharacter(end, character);
    }
    text.Truncate(static_cast<int>(end - begin));
    return text;
}

template <typename Decoder>
bool DecodeLine(Decoder decoder, ZTextReader& reader, ZString& line) {
    line.Truncate(0);
    while (true) {
        const auto bytes = reader.GetBytes();
        if (bytes.empty()) return !line.IsEmpty();

        // Decodes up to a line feed at most, so that a short line reserves no room for the whole buffer. One
        // unit more than there are bytes: the first byte may complete a character of two units.
        const void* lineFeed = std::memchr(bytes.data(), '\n', bytes.size());
        const auto limit = lineFeed ? static_cast<const uint8_t*>(lineFeed) + 1 : bytes.data() + bytes.size();
        const int length = line.Length();
        char16_t* const begin = line.Extend(static_cast<int>(limit - bytes.data()) + 1);
        char16_t* end = begin;
        const uint8_t* next = bytes.data();
        bool isComplete = false;
        while (!isComplete && (next = CopyPlainRun(decoder, next, limit, end)) != limit) {
            const int character = decoder.Take(*next++);
            if (character == 0 || character == '\n')
                isComplete = true;
            else if (character != Nothing && character != '\r')
                end = PutCharacter(end, character);
        }
        line.Truncate(length + static_cast<int>(end - begin));
        reader.SkipBytes(static_cast<int>(next - bytes.data()));
        if (isComplete) return true;
    }
}

// Makes a codec of a form, which says how single characters become bytes and back.
template <typename Form>
class FormCodec : public Codec {
public:
    constexpr explicit FormCodec(Form codecForm = {}) : form(codecForm) {}

    ZString GetName() const override { return form.GetName(); }
    ZString Decode(const void* data, int size) const override {
        return DecodeText(form.GetDecoder(), static_cast<const uint8_t*>(data), size);
    }
    ZByteArrayRef Encode(const ZString& text, bool terminated) const override {
        ZByteArrayRef bytes((text.Length() + terminated) * Form::BytesPerUnit);
        uint8_t* const begin = bytes.WritableData();
        uint8_t* end = begin;
        const auto put = [&end](int byte) { *end++ = static_cast<uint8_t>(byte); };
        text.Visit([&](const auto* units) { form.Encode(units, text.Length(), put); });
        for (int i = 0; terminated && i < Form::TerminatorSize; ++i) put(0);
        bytes.Resize(static_cast<int>(end - begin));
        return bytes;
    }
    bool ReadLine(ZTextReader& reader, ZString& line) const override {
        return DecodeLine(form.GetDecoder(), reader, line);
    }
    void Write(ZTextWriter& writer, const ZString& text) const override {
        uint8_t buffer[512];
        int used = 0;
        const auto put = [&](int byte) {
            if (used == sizeof buffer) {
                writer.WriteBytes(buffer, used);
                used = 0;
            }
            buffer[used++] = static_cast<uint8_t>(byte);
        };
        text.Visit([&](const auto* units) { form.Encode(units, text.Length(), put); });
        writer.WriteBytes(buffer, used);
    }

private:
    Form form;
};

struct ASCIIForm {
    static constexpr int BytesPerUnit = 1;
    static constexpr int TerminatorSize = 1;
    struct Decoder {
        int Take(uint8_t byte) const { return ZString::Widen(static_cast<char>(byte)); }
        bool TakesPlainASCII() const { return true; }
    };

    static ZString GetName() { return "ascii"; }
    static Decoder GetDecoder() { return {}; }
    template <typename Unit, typename Put>
    void Encode(const Unit* units, int count, Put put) const {
        for (int i = 0; i < count; ++i) put(ZString::Widen(units[i]) & 0xFF);
    }
};

struct UTF8Form {
    static constexpr int BytesPerUnit = 3;
    static constexpr int TerminatorSize = 1;
    struct Decoder {
        int missing = 0;
        int character = 0;

        int Take(uint8_t byte) {
            if (missing) return Continue(byte);
            if (byte < 0x80) return byte;
            if ((byte & 0xE0) == 0xC0) return Start(1, byte & 0x1F);
            if ((byte & 0xF0) == 0xE0) return Start(2, byte & 0x0F);
            if ((byte & 0xF8) == 0xF0) return Start(3, byte & 0x07);
            return Nothing;
        }
        bool TakesPlainASCII() const { return !missing; }

    private:
        int Start(int count, int bits) {
            missing = count;
            character = bits;
            return Nothing;
        }
        int Continue(uint8_t byte) {
            if ((byte & 0xC0) != 0x80) {
                missing = 0;
                return InvalidSequence;
            }
            character = character << 6 | (byte & 0x3F);
            return --missing || character == ByteOrderMark ? Nothing : character;
        }
    };

    static ZString GetName() { return "utf8"; }
    static Decoder GetDecoder() { return {}; }
    template <typename Unit, typename Put>
    void Encode(const Unit* units, int count, Put put) const {
        for (int i = 0; i < count; ++i) {
            uint32_t character = ZString::Widen(units[i]);
            if (character < 0x80) {
                put(character);
                continue;
            }
            if (IsLowSurrogate(character)) continue;
            if (IsHighSurrogate(character)) {
                // Drops only the lone surrogate: the character behind it may be the quote that ends a value.
                const uint32_t low = i + 1 < count ? ZString::Widen(units[i + 1]) : 0;
                if (!IsLowSurrogate(low)) continue;
                ++i;
                character = 0x10000 + ((character & 0x3FF) << 10) + (low & 0x3FF);
            }
            PutSequence(character, put);
        }
    }

private:
    template <typename Put>
    static void PutSequence(uint32_t character, Put put) {
        const auto putContinuation = [&](int shift) { put(0x80 | (character >> shift & 0x3F)); };
        if (character < 0x800) {
            put(0xC0 | character >> 6);
        } else if (character < 0x10000) {
            put(0xE0 | character >> 12);
            putContinuation(6);
        } else {
            put(0xF0 | character >> 18);
            putContinuation(12);
            putContinuation(6);
        }
        putContinuation(0);
    }
};

struct UTF16Form {
    static constexpr int BytesPerUnit = 2;
    static constexpr int TerminatorSize = 2;
    struct Decoder {
        int low = Nothing;

        int Take(uint8_t byte) {
            if (low == Nothing) {
                low = byte;
                return Nothing;
            }
            return std::exchange(low, Nothing) | byte << 8;
        }
        bool TakesPlainASCII() const { return false; }
    };

    static ZString GetName() { return "utf16"; }
    static Decoder GetDecoder() { return {}; }
    template <typename Unit, typename Put>
    void Encode(const Unit* units, int count, Put put) const {
        for (int i = 0; i < count; ++i) {
            const char16_t unit = ZString::Widen(units[i]);
            put(unit & 0xFF);
            put(unit >> 8);
        }
    }
};

struct TableForm {
    static constexpr int BytesPerUnit = 1;
    static constexpr int TerminatorSize = 1;
    struct Decoder {
        const CodePage* page;
        int Take(uint8_t byte) const { return byte < 0x80 ? byte : page->characters[byte - 0x80]; }
        bool TakesPlainASCII() const { return true; }
    };
    const CodePage* page;

    ZString GetName() const { return page->names[0]; }
    Decoder GetDecoder() const { return {page}; }
    template <typename Unit, typename Put>
    void Encode(const Unit* units, int count, Put put) const {
        for (int i = 0; i < count; ++i) {
            const char16_t unit = ZString::Widen(units[i]);
            if (unit < 0x80)
                put(unit);
            else if (const int byte = FindByte(unit); byte != Nothing)
                put(byte);
        }
    }

private:
    int FindByte(char16_t unit) const {
        const auto getCharacter = [this](uint8_t byte) { return page->characters[byte - 0x80]; };
        const auto found = std::ranges::lower_bound(page->byCharacter, unit, {}, getCharacter);
        if (unit == UnknownCharacter || found == std::end(page->byCharacter) || getCharacter(*found) != unit)
            return Nothing;
        return *found;
    }
};

class ASCIICodec final : public FormCodec<ASCIIForm> {
public:
    // Removes accents, unlike Write, which keeps 8-bit characters.
    ZByteArrayRef Encode(const ZString& text, bool terminated) const override {
        ZString folded(text);
        folded.Reserve(text.Length() + 1);
        std::transform(folded.Units(), folded.Units() + text.Length(), folded.Units(), ZFoldAccent);
        return FormCodec::Encode(folded, terminated);
    }
};

class UTF8Codec final : public FormCodec<UTF8Form> {};

class UTF16Codec final : public FormCodec<UTF16Form> {
public:
    void BeginRead(ZStream& stream) const override {
        uint8_t found[sizeof mark];
        stream.ReadRequired(found, sizeof found);
        if (std::memcmp(found, mark, sizeof mark) != 0) throw ZException("Invalid UTF8 header.");
    }
    void BeginWrite(ZStream& stream) const override { stream.Write(mark, sizeof mark); }

private:
    static constexpr uint8_t mark[] = {0xFF, 0xFE};
};

class TableCodec final : public FormCodec<TableForm> {
public:
    constexpr explicit TableCodec(const CodePage& codePage) : FormCodec(TableForm{&codePage}) {}
};

constinit const ASCIICodec asciiCodec;
constinit const UTF8Codec utf8Codec;
constinit const UTF16Codec utf16Codec;

template <size_t... Index>
constexpr auto MakeTableCodecs(std::index_sequence<Index...>) {
    return std::array{TableCodec(codePages[Index])...};
}
constinit const auto tableCodecs = MakeTableCodecs(std::make_index_sequence<std::size(codePages)>());

bool HasName(const CodePage& page, const ZString& name) {
    return std::ranges::any_of(page.names, [&](const char* own) { return own && name.EqualsNoCase(own); });
}

}  // namespace

void Codec::WriteLine(ZTextWriter& writer, const ZString& text) const {
    Write(writer, text);
    Write(writer, "\n");
}

const Codec& UTF8() {
    return utf8Codec;
}

bool SplitsCharacter(const ZString& text, int position) {
    return position > 0 && position < text.Length() && IsHighSurrogate(text[position - 1]) &&
           IsLowSurrogate(text[position]);
}

const Codec& GetCodec(const ZString& name) {
    if (name.IsEmpty()) return asciiCodec;
    if (name.EqualsNoCase("utf-8") || name.EqualsNoCase("utf8")) return utf8Codec;
    if (name.EqualsNoCase("utf-16") || name.EqualsNoCase("utf16")) return utf16Codec;
    for (size_t i = 0; i < tableCodecs.size(); ++i)
        if (HasName(codePages[i], name)) return tableCodecs[i];
    throw ZException(ZFormat("No codec found for encoding {0}.", name));
}

}  // namespace ZEncoding
