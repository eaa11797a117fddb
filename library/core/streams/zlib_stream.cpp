#include "core/streams/zlib_stream.h"

#include <zlib.h>

#include <algorithm>

#include "core/exception.h"

ZZLibStream::ZZLibStream(ZStream& targetStream, bool compress, int quality)
    : target(targetStream), compressing(compress), state(std::make_unique<z_stream>()) {
    const int level = std::clamp((quality - 1) / 10, 0, 9);
    if ((compressing ? deflateInit(state.get(), level) : inflateInit(state.get())) == Z_OK) return;
    throw ZException(
        ZTranslate(compressing ? "Could not initialize deflating." : "Could not initialize inflating."),
        ZError::CannotOpen);
}

ZZLibStream::~ZZLibStream() {
    End();
}

void ZZLibStream::End() {
    if (!state) return;
    compressing ? deflateEnd(state.get()) : inflateEnd(state.get());
    state.reset();
}

void ZZLibStream::Close() {
    if (state && compressing)
        throw ZException(ZTranslate("ZLIB stream has not been terminated."), ZError::BadData);
    End();
}

int ZZLibStream::Write(const void* data, int count) {
    if (!state || !compressing) return ZStream::Write(data, count);
    if (count <= 0) return 0;
    Deflate(data, count, Z_NO_FLUSH);
    total += count;
    return count;
}

void ZZLibStream::Finish() {
    if (!state || !compressing) return;
    Deflate(nullptr, 0, Z_FINISH);
    End();
}

void ZZLibStream::Deflate(const void* data, int count, int flush) {
    state->next_in = static_cast<Bytef*>(const_cast<void*>(data));
    state->avail_in = static_cast<uInt>(count);
    do {
        state->next_out = buffer;
        state->avail_out = BufferSize;
        deflate(state.get(), flush);
        const int produced = BufferSize - static_cast<int>(state->avail_out);
        if (produced) target.Write(buffer, produced);
    } while (state->avail_out == 0);
}

int ZZLibStream::Read(void* data, int size) {
    if (!state || compressing) return ZStream::Read(data, size);
    if (size <= 0) return 0;
    state->next_out = static_cast<Bytef*>(data);
    state->avail_out = static_cast<uInt>(size);
    while (!ended && state->avail_out) {
        const auto fail = [](int code) {
            throw ZException(ZTranslate("Source compressed stream has invalid content."), code);
        };
        if (!state->avail_in) {
            const int received = target.Read(buffer, BufferSize);
            if (received <= 0) fail(ZError::General);
            state->next_in = buffer;
            state->avail_in = static_cast<uInt>(received);
        }
        const int result = inflate(state.get(), Z_SYNC_FLUSH);
        ended = result == Z_STREAM_END;
        if (!ended && result != Z_OK && result != Z_BUF_ERROR) fail(ZError::BadData);
    }
    const int count = size - static_cast<int>(state->avail_out);
    total += count;
    return count;
}
