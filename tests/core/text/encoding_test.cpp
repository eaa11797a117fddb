#include "core/text/encoding.h"

#include <gtest/gtest.h>

#include "core/streams/memory_stream.h"
#include "core/streams/text_stream.h"
#include "core/text/folding.h"
#include "core/text/string_list.h"
#include "tests/support/print.h"
#include "tests/support/thrown.h"

using namespace std::string_literals;

static std::string Encode(const char* encoding, const ZString& text) {
    const ZByteArrayRef bytes = ZEncoding::GetCodec(encoding).Encode(text);
    return {reinterpret_cast<const char*>(bytes.Data()), static_cast<size_t>(bytes.Size())};
}

static ZString Decode(const char* encoding, const std::string& bytes) {
    return ZEncoding::GetCodec(encoding).Decode(bytes.data(), static_cast<int>(bytes.size()));
}

static std::string Write(const char* encoding, const ZString& text) {
    ZMemoryStream stream;
    ZTextWriter(stream, encoding).Write(text);
    return {reinterpret_cast<const char*>(stream.Data()), static_cast<size_t>(stream.GetSize())};
}

TEST(Folding, FindsTheLetterUnderTheAccents) {
    const std::pair<char16_t, char16_t> cases[] = {
        {0xC0, 'A'},   {0xBF, 0xBF},   {0xC6, 0xC6},     {0x1E08, 'C'},   {0x1D5, 'U'},
        {0x226E, '<'}, {0x344, 0x344}, {0xAC00, 0xAC00}, {0xFB4E, 0x5E4}, {0xFFFF, 0xFFFF}};
    for (const auto& [character, base] : cases) EXPECT_EQ(ZFoldAccent(character), base);
}

TEST(Encoding, FindsCodecsByAnyOfTheirNames) {
    const std::pair<const char*, const char*> cases[] = {
        {"", "ascii"},
        {"UTF-8", "utf8"},
        {"Utf-16", "utf16"},
        {"ISO-8859-1", "windows-1252"},
        {"LATIN2", "ISO-8859-2"},
        {"Koi8-u", "KOI8-U"},
        {"hp-roman8", "roman8"},
        {"Apple Roman", "Apple Roman"},
    };
    for (const auto& [name, own] : cases) EXPECT_EQ(ZEncoding::GetCodec(name).GetName(), own) << name;
    for (const char* name : {"ascii", "shift_jis"}) {
        EXPECT_EQ(ThrownMessage([&] { ZEncoding::GetCodec(name); }),
                  ZString("No codec found for encoding ") + name + ".");
    }
}

TEST(Encoding, DecodesBytes) {
    struct Case {
        const char* encoding;
        std::string bytes;
        ZString text;
    };
    const Case cases[] = {
        {"utf-8", "\xE2\x82\xAC", u"€"},
        {"utf-8", "\xF0\x9F\x8E\xB5", u"\xD83C\xDFB5"},
        {"utf-8", "\xC3\x41z", u"\x1z"},
        {"utf-8", "\xEF\xBB\xBF\x41\x80\xFF", "A"},
        {"utf-8", "ab\0c"s, "ab"},
        {"utf-8", "a\xE2\x82", "a"},
        {"utf-16", "a\0\xAC\x20\0\0b\0"s, u"a€"},
        {"utf-16", "a\0b"s, "a"},
        {"", "a\xE9", u"a\xFFE9"},
        {"ISO-8859-1", "\x80\xE9\x81", u"€é\xFFFD"},
        {"ISO-8859-7", "\xA4\xC1", u"\xFFFDΑ"},
        {"ISO-8859-8", "\xAF\xE0\xFE", u"\x203E\x5D0\xFFFD"},
        {"CP874", "\x80\xA1", u"€ก"},
        {"roman8", "\x80\xA1", u"\xFFFDÀ"},
    };
    for (const Case& c : cases) EXPECT_EQ(Decode(c.encoding, c.bytes), c.text) << c.encoding;
}

TEST(Encoding, EncodesText) {
    struct Case {
        const char* encoding;
        ZString text;
        std::string bytes;
    };
    const Case cases[] = {
        {"utf-8", u"aé€\xD83C\xDFB5\x41", "a\xC3\xA9\xE2\x82\xAC\xF0\x9F\x8E\xB5\x41"},
        {"utf-8", u"\xDC00\x41", "A"},
        {"utf-8", u"\xD800\x41", "A"},
        {"utf-8", u"a\xD800", "a"},
        {"utf-16", u"a€", "a\0\xAC\x20"s},
        {"windows-1252", u"aŁ€", "a\x80"},
        {"latin2", u"Ł", "\xA3"},
        {"roman8", u"\xFFFDÀ", "\xA1"},
    };
    for (const Case& c : cases) {
        EXPECT_EQ(Encode(c.encoding, c.text), c.bytes) << c.encoding;
        const std::string mark = c.encoding == "utf-16"s ? "\xFF\xFE" : "";
        EXPECT_EQ(Write(c.encoding, c.text), mark + c.bytes) << c.encoding;
    }
    EXPECT_EQ(Encode("", u"é"), "e");
    EXPECT_EQ(Write("", u"é"), "\xE9");
}

TEST(Encoding, EveryCodePageCharacterComesBack) {
    for (const char* name : {"KOI8-U", "latin2", "greek", "CP850", "CP866", "CP1255", "Apple Roman"}) {
        for (int byte = 1; byte < 256; ++byte) {
            const std::string bytes(1, static_cast<char>(byte));
            const ZString text = Decode(name, bytes);
            if (text[0] == 0xFFFD) continue;
            EXPECT_EQ(Encode(name, text), bytes) << name;
        }
    }
}

TEST(Encoding, ReadsLinesOverAnyBuffer) {
    const std::pair<std::string, ZStringList> cases[] = {
        {"a\r\nb\r\n", {"a", "b"}},
        {"a\n\nb", {"a", "", "b"}},
        {"", {}},
        {"\xF0\x9F\x8E\xB5\xC3\xA9\nz", {u"\xD83C\xDFB5é", "z"}},
        {"a\0b\n"s, {"a", "b"}},
    };
    for (const auto& [bytes, expected] : cases) {
        for (const int bufferSize : {1, 2, 3, 1024}) {
            ZMemoryStream stream(bytes.data(), static_cast<int>(bytes.size()));
            ZTextReader reader(stream, "utf-8", bufferSize);
            ZStringList lines;
            for (ZString line; reader.ReadLine(line);) lines.Add(line);
            EXPECT_EQ(lines, expected) << bytes << " in steps of " << bufferSize;
        }
    }
}

TEST(Encoding, UTF16StreamsStartWithTheirMark) {
    const std::string good = "\xFF\xFE\x0A\x01\n\0x\0"s;
    ZMemoryStream stream(good.data(), static_cast<int>(good.size()));
    ZTextReader reader(stream, "utf-16", 3);
    ZString line;
    EXPECT_TRUE(reader.ReadLine(line));
    EXPECT_EQ(line, u"\x10A");
    EXPECT_TRUE(reader.ReadLine(line));
    EXPECT_EQ(line, "x");
    EXPECT_FALSE(reader.ReadLine(line));

    ZMemoryStream swapped("\xFE\xFF", 2);
    EXPECT_THROW(ZTextReader(swapped, "utf-16", 16), ZException);
}
