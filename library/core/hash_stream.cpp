#include "core/hash_stream.h"

#include <algorithm>

#include "core/memory_stream.h"

int ZHashStream::Write(const void* data, int count) {
    const uint8_t* bytes = static_cast<const uint8_t*>(data);
    for (size_t rest = static_cast<size_t>(std::max(count, 0)); rest > 0;) {
        const size_t piece = std::min(rest, block.size() - used);
        std::copy_n(bytes, piece, block.begin() + static_cast<ptrdiff_t>(used));
        bytes += piece;
        rest -= piece;
        used += piece;
        if (used < block.size()) break;
        ProcessBlock(block.data());
        used = 0;
    }
    return count;
}

ZString ZHashStream::GetDigestHex() const {
    ZMemoryStream digest;
    WriteDigest(digest);
    return digest.ReadAllAsHex(true);
}
