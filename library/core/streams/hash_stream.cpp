#include "core/streams/hash_stream.h"

#include <algorithm>

#include "core/exception.h"
#include "core/streams/memory_stream.h"

ZHashStream::ZHashStream(int blockSize) : buffer(std::max(blockSize, 0)) {}

int ZHashStream::Write(const void* data, int count) {
    if (buffer.empty()) throw ZException(ZTranslate("Cryptographic hash stream has not been initialized."));
    const auto blockSize = static_cast<int>(buffer.size());
    for (int done = 0; done < count;) {
        const int piece = std::min(count - done, blockSize - filled);
        std::copy_n(static_cast<const uint8_t*>(data) + done, piece, buffer.begin() + filled);
        done += piece;
        filled = (filled + piece) % blockSize;
        if (filled == 0) ProcessBlock(buffer.data());
    }
    return count;
}

void ZHashStream::Finish() {
    if (filled > 0) WriteZeros(static_cast<int>(buffer.size()) - filled);
}

ZString ZHashStream::GetDigestHex() const {
    ZMemoryStream digest;
    WriteDigest(digest);
    return digest.ReadAllAsHex(true);
}
