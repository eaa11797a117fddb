#include "core/streams/memory_stream.h"

#include <algorithm>
#include <climits>
#include <cstring>

#include "core/exception.h"

int ZMemoryStream::Write(const void* data, int count) {
    if (count <= 0) return 0;
    if (count > INT_MAX - position) throw ZException("Memory stream is too large.", ZError::BadData);
    const int end = position + count;
    if (end > buffer.Size()) Reserve(end);
    std::memcpy(buffer.WritableData() + position, data, static_cast<size_t>(count));
    position = end;
    size = std::max(size, end);
    return count;
}

int ZMemoryStream::Read(void* target, int count) {
    count = std::min(count, size - position);
    if (count <= 0) return 0;
    std::memcpy(target, GetCurrentPointer(), static_cast<size_t>(count));
    position += count;
    return count;
}

void ZMemoryStream::Seek(int64_t offset, ZSeekOrigin origin) {
    int64_t base = 0;
    switch (origin) {
        case ZSeekOrigin::Start:
            break;
        case ZSeekOrigin::Current:
            base = position;
            break;
        case ZSeekOrigin::End:
            base = size;
            break;
        default:
            throw ZException("Invalid seek origin.", ZError::InvalidValue);
    }
    // Clamping the offset first keeps the sum in range.
    position =
        static_cast<int>(std::clamp<int64_t>(base + std::clamp<int64_t>(offset, -INT_MAX, INT_MAX), 0, size));
}

ZStream::LineResult ZMemoryStream::ReadLine(char* target, int targetSize) {
    if (targetSize > 0) *target = 0;
    if (IsEnd()) return LineResult::End;
    if (targetSize <= 1) return LineResult::BufferFull;

    LineResult result = LineResult::Line;
    const uint8_t* data = Data();
    while (position < size) {
        const char byte = static_cast<char>(data[position++]);
        if (byte == '\n') break;
        if (byte == '\r') continue;
        *target++ = byte;
        if (--targetSize > 1) continue;
        result = LineResult::BufferFull;
        break;
    }
    *target = 0;
    return result;
}

void ZMemoryStream::Clear() {
    SetBuffer({});
}

void ZMemoryStream::Attach(const void* data, int count) {
    SetBuffer(ZByteArrayRef::Borrow(data, count));
}

void ZMemoryStream::SetBuffer(const ZByteArrayRef& bytes) {
    buffer = bytes;
    size = buffer.Size();
    position = 0;
}

void ZMemoryStream::Reserve(int capacity) {
    const int current = buffer.Size();
    if (capacity == current) return;
    int64_t grown = current ? current : capacity;
    while (grown < capacity) grown *= 2;
    buffer.Resize(static_cast<int>(std::min<int64_t>(grown, INT_MAX)));
    size = std::min(size, capacity);
    position = std::min(position, size);
}

void ZMemoryStream::Compact() {
    if (size == 0) return Clear();
    if (size != buffer.Size()) buffer.Resize(size);
}
