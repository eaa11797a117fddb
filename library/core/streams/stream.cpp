#include "core/streams/stream.h"

#include <algorithm>

#include "core/exception.h"
#include "core/streams/hexa_stream.h"
#include "core/streams/memory_stream.h"
#include "core/text/formatter.h"
#include "core/text/number.h"

namespace {

constexpr int SkipBlock = 1024;
constexpr int CopyBlock = 4096;

[[noreturn]] void ThrowNotImplemented(const char* service) {
    throw ZException(ZFormat(ZTranslate("Service \"{0}\" is not implemented."), ZString(service)),
                     ZError::NotImplemented);
}

}  // namespace

ZStream* ZStream::GetSubStream() {
    ThrowNotImplemented("return substream");
}

int ZStream::Write(const void*, int) {
    ThrowNotImplemented("write to stream");
}

int ZStream::Read(void*, int) {
    ThrowNotImplemented("read from stream");
}

int64_t ZStream::GetPosition() {
    ThrowNotImplemented("get stream position");
}

int64_t ZStream::GetSize() {
    ThrowNotImplemented("stream size detection");
}

void ZStream::Flush() {
    ThrowNotImplemented("flush stream");
}

bool ZStream::IsEnd() {
    ThrowNotImplemented("end of stream test");
}

void ZStream::Truncate() {
    ThrowNotImplemented("truncate stream");
}

// Most streams only run forward, so seeking reads what it skips.
void ZStream::Seek(int64_t offset, ZSeekOrigin origin) {
    int64_t distance = offset;
    switch (origin) {
        case ZSeekOrigin::Start:
            distance -= GetPosition();
            break;
        case ZSeekOrigin::Current:
            break;
        case ZSeekOrigin::End:
            distance += GetSize() - GetPosition();
            break;
        default:
            throw ZException("Invalid seek origin.", ZError::InvalidValue);
    }
    if (distance < 0) ThrowNotImplemented("backward seek in a stream");

    char dropped[SkipBlock];
    while (distance > 0) {
        const int size = static_cast<int>(std::min<int64_t>(distance, SkipBlock));
        if (Read(dropped, size) < size) return;
        distance -= size;
    }
}

ZStream::LineResult ZStream::ReadLine(char* buffer, int bufferSize) {
    LineResult result = LineResult::End;
    while (bufferSize > 1) {
        char byte;
        if (Read(&byte, 1) < 1) {
            *buffer = 0;
            return result;
        }
        if (byte == 0 || byte == '\n') {
            *buffer = 0;
            return LineResult::Line;
        }
        if (byte == '\r') continue;
        *buffer++ = byte;
        --bufferSize;
        result = LineResult::Line;
    }
    if (bufferSize == 1) *buffer = 0;
    return LineResult::BufferFull;
}

void ZStream::WriteText(const ZString& text) {
    const ZByteArrayRef bytes = text.ToUTF8();
    Write(bytes.Data(), bytes.Size());
}

void ZStream::WriteLine(const ZString& text) {
    WriteText(text);
    Write("\n", 1);
}

void ZStream::WriteZeros(int count) {
    static constexpr char zeros[SkipBlock] = {};
    for (; count > 0; count -= SkipBlock) Write(zeros, std::min(count, SkipBlock));
}

void ZStream::ReadRequired(void* buffer, int size) {
    if (Read(buffer, size) < size)
        throw ZException(ZTranslate("Could not read required data from stream."), ZError::BadData);
}

int64_t ZStream::CopyTo(ZStream& target) {
    char block[CopyBlock];
    int64_t copied = 0;
    int count;
    do {
        count = Read(block, CopyBlock);
        if (count <= 0) break;
        target.Write(block, count);
        copied += count;
    } while (count == CopyBlock);
    return copied;
}

ZString ZStream::ReadAllAsHex(bool fromStart) {
    if (fromStart) Seek(0, ZSeekOrigin::Start);
    ZMemoryStream digits;
    ZHexaStream converter(digits);
    CopyTo(converter);
    return ZString::Copy8Bit(
        {reinterpret_cast<const char*>(digits.Data()), static_cast<size_t>(digits.GetSize())});
}

ZString ZStream::ReadAllAsText(bool fromStart) {
    if (fromStart) Seek(0, ZSeekOrigin::Start);
    ZString result;
    char bytes[256];
    for (int count; (count = Read(bytes, sizeof bytes)) > 0;) {
        std::replace(bytes, bytes + count, '\0', '\n');
        result.Append(ZString::Copy8Bit({bytes, static_cast<size_t>(count)}));
    }
    result.RemoveControlChars();
    return result;
}

bool ZStream::ReadLineText(ZString& line) {
    line.Clear();
    char piece[256];
    LineResult result;
    do {
        result = ReadLine(piece, sizeof piece);
        line.Append(ZString::Copy8Bit(piece));
    } while (result == LineResult::BufferFull);
    return result != LineResult::End || !line.IsEmpty();
}

void ZStream::WriteHexText(const ZString& digits) {
    uint8_t bytes[128];
    int count = 0;
    for (int i = 0; i + 1 < digits.Length(); i += 2) {
        bytes[count++] = static_cast<uint8_t>(ZHexDigitValue(digits[i]) << 4 | ZHexDigitValue(digits[i + 1]));
        if (count < static_cast<int>(sizeof bytes)) continue;
        Write(bytes, count);
        count = 0;
    }
    if (count) Write(bytes, count);
}
