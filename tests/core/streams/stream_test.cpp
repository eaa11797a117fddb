#include "core/streams/stream.h"

#include <gtest/gtest.h>

#include <string>

#include "core/streams/console_stream.h"
#include "core/streams/hexa_stream.h"
#include "core/streams/md5_stream.h"
#include "core/streams/memory_stream.h"
#include "core/streams/text_stream.h"
#include "core/streams/zlib_stream.h"
#include "tests/support/print.h"
#include "tests/support/thrown.h"

namespace {

// Cannot seek backwards, like a network stream, and records the size of each write.
class ForwardStream : public ZStream {
public:
    explicit ForwardStream(const std::string& text) {
        data.Write(text.data(), static_cast<int>(text.size()));
        data.Seek(0, ZSeekOrigin::Start);
    }
    int Read(void* buffer, int size) override { return data.Read(buffer, size); }
    int64_t GetPosition() override { return data.GetPosition(); }
    int Write(const void*, int count) override {
        writes += std::to_string(count) + " ";
        return count;
    }

    std::string writes;

private:
    ZMemoryStream data;
};

std::string Contents(const ZMemoryStream& stream, int64_t size) {
    return {reinterpret_cast<const char*>(stream.Data()), static_cast<size_t>(size)};
}

std::string Lines(ZStream& stream, int bufferSize) {
    std::string result;
    char buffer[16];
    for (int i = 0; i < 10; ++i) {
        const ZStream::LineResult line = stream.ReadLine(buffer, bufferSize);
        if (line == ZStream::LineResult::End) break;
        result += buffer;
        result += line == ZStream::LineResult::Line ? '|' : '+';
    }
    return result;
}

TEST(Stream, ReadsLines) {
    const struct {
        std::string data;
        int bufferSize;
        std::string fromAnyStream;
        std::string fromMemory;
    } cases[] = {
        {"ab\r\ncd", 16, "ab|cd|", "ab|cd|"},
        {"ab\r\ncd", 2, "a+b+|c+d+", "a+b+|c+d+"},
        {"\n\nx\n", 16, "||x|", "||x|"},
        {"x", 16, "x|", "x|"},
        {std::string("a\0b", 3), 16, "a|b|", "a|"},
    };
    for (const auto& test : cases) {
        ForwardStream forward(test.data);
        EXPECT_EQ(Lines(forward, test.bufferSize), test.fromAnyStream) << test.data;
        ZMemoryStream memory(test.data.data(), static_cast<int>(test.data.size()));
        EXPECT_EQ(Lines(memory, test.bufferSize), test.fromMemory) << test.data;
    }
}

TEST(Stream, SeeksForwardByReading) {
    ForwardStream stream(std::string(3000, 'a') + "b");
    stream.Seek(1000, ZSeekOrigin::Start);
    stream.Seek(2000, ZSeekOrigin::Current);
    char next;
    stream.ReadRequired(&next, 1);
    EXPECT_EQ(next, 'b');
    EXPECT_EQ(ThrownMessage([&] { stream.ReadRequired(&next, 1); }),
              "Could not read required data from stream.");
    EXPECT_EQ(ThrownMessage([&] { stream.Seek(0, ZSeekOrigin::Start); }),
              "Service \"backward seek in a stream\" is not implemented.");
    EXPECT_EQ(ThrownMessage([&] { stream.Truncate(); }), "Service \"truncate stream\" is not implemented.");
    stream.WriteZeros(2500);
    EXPECT_EQ(stream.writes, "1024 1024 452 ");
}

TEST(MemoryStream, KeepsPositionAndSizeTogether) {
    ZMemoryStream stream;
    stream.Write("abcd", 4);
    stream.Seek(-2, ZSeekOrigin::End);
    stream.Write("0123456789", 10);
    EXPECT_EQ(Contents(stream, stream.GetSize()), "ab0123456789");
    stream.Seek(-50, ZSeekOrigin::Current);
    EXPECT_EQ(stream.GetPosition(), 0);
    EXPECT_FALSE(stream.IsEnd());
    stream.Seek(INT64_MAX, ZSeekOrigin::End);
    EXPECT_EQ(stream.GetPosition(), 12);
    EXPECT_TRUE(stream.IsEnd());
    EXPECT_EQ(ThrownMessage([&] { stream.Seek(3, static_cast<ZSeekOrigin>(7)); }), "Invalid seek origin.");
}

TEST(MemoryStream, NeverChangesBytesThatOthersHold) {
    const std::string lent = "lent";
    ZMemoryStream stream(lent.data(), 4);
    stream.Write("X", 1);
    EXPECT_EQ(lent, "lent");
    EXPECT_EQ(Contents(stream, 4), "Xent");

    const ZByteArrayRef handedOut = stream.ShareBuffer();
    stream.Write("YYYYYYYY", 8);
    EXPECT_EQ(std::string(reinterpret_cast<const char*>(handedOut.Data()), 4), "Xent");
    stream.Compact();
    EXPECT_EQ(stream.ShareBuffer().Size(), 9);
}

TEST(Stream, ConvertsToHexAndText) {
    ZMemoryStream stream;
    stream.WriteHexText("00aBff4");
    EXPECT_EQ(stream.ReadAllAsHex(true), "00ABFF");
    EXPECT_EQ(ThrownMessage([&] { stream.WriteHexText("0g"); }),
              "Invalid character to be converted to a number.");

    stream.Clear();
    stream.Write("a\0\x01 b\t", 6);
    EXPECT_EQ(stream.ReadAllAsText(true), "a\n b\t");
    stream.Clear();
    stream.WriteLine(u"\u00E9");
    EXPECT_EQ(Contents(stream, stream.GetSize()), "\xC3\xA9\n");
    const std::string longLine(1000, 'x');
    stream.Write(longLine.data(), 1000);
    stream.Seek(3, ZSeekOrigin::Start);
    ZString line;
    EXPECT_TRUE(stream.ReadLineText(line));
    EXPECT_EQ(line.Length(), 1000);
    EXPECT_FALSE(stream.ReadLineText(line));
}

TEST(HexaStream, TurnsBytesIntoDigitsAndBack) {
    std::string bytes;
    for (int i = 0; i < 1000; ++i) bytes += static_cast<char>(i * 7);
    ZMemoryStream digits;
    ZHexaStream stream(digits);
    stream.Write(bytes.data(), 1000);
    EXPECT_EQ(Contents(digits, 6), "00070E");
    EXPECT_EQ(stream.GetSize(), 1000);
    stream.Seek(300, ZSeekOrigin::Start);
    char read[1000];
    ASSERT_EQ(stream.Read(read, 1000), 700);
    EXPECT_EQ(std::string(read, 700), bytes.substr(300));

    ZMemoryStream odd("7fF", 3);
    EXPECT_EQ(ZHexaStream(odd).Read(read, 1000), 1);
    EXPECT_EQ(read[0], 0x7F);
}

// Sizes around the buffers, where the end of the data is easily missed.
TEST(ZLibStream, ReadsBackWhatItWrote) {
    for (const int size : {0, 1, 4095, 4096, 8192, 100000}) {
        std::string text;
        for (unsigned i = 0, noise = 1; static_cast<int>(i) < size; ++i)
            text += static_cast<char>((noise *= 69069) >> 28);
        for (const int quality : {0, 55, 100}) {
            ZMemoryStream compressed;
            ZZLibStream deflated(compressed, true, quality);
            deflated.Write(text.data(), size);
            EXPECT_EQ(deflated.GetPosition(), size);
            deflated.Finish();
            deflated.Close();

            compressed.Seek(0, ZSeekOrigin::Start);
            ZZLibStream inflated(compressed, false);
            ZMemoryStream result;
            EXPECT_EQ(inflated.CopyTo(result), size);
            EXPECT_EQ(Contents(result, result.GetSize()), text);
            char more;
            EXPECT_EQ(inflated.Read(&more, 1), 0);
        }
    }
}

// All compressed bytes have been read long before the last of their contents is returned.
TEST(ZLibStream, EndsWithItsContents) {
    ZMemoryStream compressed;
    ZZLibStream deflated(compressed, true);
    deflated.WriteZeros(10000);
    deflated.Finish();

    compressed.Seek(0, ZSeekOrigin::Start);
    ZZLibStream inflated(compressed, false);
    char block[1000];
    int total = 0;
    while (!inflated.IsEnd()) total += inflated.Read(block, sizeof block);
    EXPECT_EQ(total, 10000);
    EXPECT_TRUE(inflated.GetSubStream()->IsEnd());
}

TEST(ZLibStream, ReportsWhatIsIncomplete) {
    ZMemoryStream compressed;
    ZZLibStream deflated(compressed, true);
    deflated.Write("abcdefgh", 8);
    EXPECT_EQ(ThrownMessage([&] { deflated.Close(); }), "ZLIB stream has not been terminated.");
    deflated.Finish();

    const auto readCode = [](const void* data, int size) {
        ZMemoryStream source(data, size);
        char buffer[100];
        try {
            ZZLibStream(source, false).Read(buffer, sizeof buffer);
        } catch (const ZException& exception) {
            return exception.code;
        }
        return -1;
    };
    EXPECT_EQ(readCode(compressed.Data(), static_cast<int>(compressed.GetSize())), -1);
    EXPECT_EQ(readCode(compressed.Data(), static_cast<int>(compressed.GetSize()) - 1), ZError::General);
    EXPECT_EQ(readCode("<plain/>", 8), ZError::BadData);
}

TEST(MD5Stream, ComputesThePublishedDigests) {
    const struct {
        std::string text;
        const char* digest;
    } cases[] = {
        {"", "D41D8CD98F00B204E9800998ECF8427E"},
        {"abc", "900150983CD24FB0D6963F7D28E17F72"},
        {"ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789",
         "D174AB98D277D9F5A5611C2C9F419D9F"},
        {"12345678901234567890123456789012345678901234567890123456789012345678901234567890",
         "57EDF4A22BE3C955AC49DA2E2107B67A"},
        {std::string(55, 'a'), "EF1772B6DFF9A122358552954AD0DF65"},
        {std::string(56, 'a'), "3B0C8AC703F828B04C6C197006D17218"},
        {std::string(64, 'a'), "014842D480B571495A4A0363793F7367"},
    };
    ZMD5Stream stream;
    for (const auto& test : cases) {
        stream.Reset();
        for (const char& byte : test.text) stream.Write(&byte, 1);
        stream.Finish();
        EXPECT_EQ(stream.GetDigestHex(), test.digest) << test.text;
    }
}

// Bytes read ahead are decoded only when their line is asked for.
TEST(TextReader, ChangesTheEncodingBetweenTwoLines) {
    ZMemoryStream stream;
    stream.Write("\xC3\xA9\n\xE9\n\xB3", 6);
    stream.Seek(0, ZSeekOrigin::Start);
    ZTextReader reader(stream, "utf-8", 1024);
    ZString line;
    ASSERT_TRUE(reader.ReadLine(line));
    EXPECT_EQ(line, u"\u00E9");
    reader.SetEncoding("windows-1252");
    ASSERT_TRUE(reader.ReadLine(line));
    EXPECT_EQ(line, u"\u00E9");
    reader.SetEncoding("windows-1250");
    ASSERT_TRUE(reader.ReadLine(line));
    EXPECT_EQ(line, u"\u0142");
    EXPECT_FALSE(reader.ReadLine(line));
}

TEST(TextWriter, ReportsAFailureOnlyWhenAsked) {
    class Full : public ZStream {
        int Write(const void*, int) override { throw ZException("Full."); }
    } full;
    ZTextWriter writer(full, "utf-8");
    writer.Write("a");
    EXPECT_EQ(ThrownMessage([&] { writer.Flush(); }), "Full.");
    writer.Write("b");
}

}  // namespace

TEST(HashStream, WorksOnWholeBlocks) {
    // Its digest is its whole input.
    struct Blocks : ZHashStream {
        explicit Blocks(int size) : ZHashStream(size) {}
        void ProcessBlock(const uint8_t* block) override { seen.append(block, block + 3); }
        void WriteDigest(ZStream& target) const override { target.Write(seen.data(), GetDigestSize()); }
        int GetDigestSize() const override { return static_cast<int>(seen.size()); }
        std::string seen;
    } stream(3);
    stream.Write("x", 1);
    stream.Reset();
    stream.Write("\1\2", 2);
    stream.Write("\3\4\5\6\7", 5);
    EXPECT_EQ(stream.GetDigestHex(), "010203040506");
    stream.Finish();
    stream.Finish();
    EXPECT_EQ(stream.GetDigestHex(), "010203040506070000");
    EXPECT_EQ(ThrownMessage([] { Blocks(0).Write("x", 1); }),
              "Cryptographic hash stream has not been initialized.");
}

TEST(ConsoleStream, WritesAndReadsLines) {
    std::FILE* const file = std::tmpfile();
    ZConsoleStream(nullptr, file).WriteLine(u"\u00E9\r\nlong line");
    std::rewind(file);

    ZConsoleStream console(file, nullptr);
    char line[7];
    for (const char* expected : {"\xC3\xA9", "long l", "ine"}) {
        EXPECT_FALSE(console.IsEnd());
        EXPECT_EQ(console.ReadLine(line, sizeof line), ZStream::LineResult::Line);
        EXPECT_STREQ(line, expected);
    }
    EXPECT_TRUE(console.IsEnd());
    EXPECT_EQ(console.ReadLine(line, sizeof line), ZStream::LineResult::End);
    console.Seek(-2, ZSeekOrigin::End);
    EXPECT_EQ(console.Read(line, sizeof line), 2);

    console.Seek(3, ZSeekOrigin::Start);
    EXPECT_EQ(console.GetPosition(), 3);
    ZConsoleStream(nullptr, file).Truncate();
    EXPECT_EQ(console.GetSize(), 3);
    std::fclose(file);
}
