#include "core/streams/hexa_stream.h"

#include <algorithm>

#include "core/text/number.h"

namespace {
constexpr int PieceSize = 128;
}

int ZHexaStream::Write(const void* data, int count) {
    const uint8_t* bytes = static_cast<const uint8_t*>(data);
    char digits[2 * PieceSize];
    for (int written = 0; written < count;) {
        const int piece = std::min(count - written, PieceSize);
        for (int i = 0; i < piece; ++i, ++written) {
            digits[2 * i] = "0123456789ABCDEF"[bytes[written] >> 4];
            digits[2 * i + 1] = "0123456789ABCDEF"[bytes[written] & 15];
        }
        inner.Write(digits, 2 * piece);
    }
    return count;
}

int ZHexaStream::Read(void* buffer, int size) {
    uint8_t* bytes = static_cast<uint8_t*>(buffer);
    char digits[2 * PieceSize];
    int total = 0;
    while (total < size) {
        const int wanted = std::min(size - total, PieceSize);
        const int received = inner.Read(digits, 2 * wanted) / 2;
        for (int i = 0; i < received; ++i)
            bytes[total++] =
                static_cast<uint8_t>(ZHexDigitValue(digits[2 * i]) << 4 | ZHexDigitValue(digits[2 * i + 1]));
        if (received < wanted) break;
    }
    return total;
}
