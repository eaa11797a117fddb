#include "core/streams/text_stream.h"

#include <algorithm>
#include <cstring>

#include "core/streams/stream.h"
#include "core/text/encoding.h"

ZTextReader::ZTextReader(ZStream& sourceStream, const ZString& encoding, int bufferSize)
    : source(sourceStream), codec(&ZEncoding::GetCodec(encoding)), capacity(std::max(bufferSize, 1)) {
    codec->BeginRead(source);
    buffer = std::make_unique_for_overwrite<uint8_t[]>(static_cast<size_t>(capacity));
}

bool ZTextReader::ReadLine(ZString& line) {
    return codec->ReadLine(*this, line);
}

void ZTextReader::SetEncoding(const ZString& encoding) {
    codec = &ZEncoding::GetCodec(encoding);
}

bool ZTextReader::Refill() {
    position = 0;
    filled = std::max(source.Read(buffer.get(), capacity), 0);
    return filled > 0;
}

ZTextWriter::ZTextWriter(ZStream& targetStream, const ZString& encoding)
    : target(targetStream), codec(&ZEncoding::GetCodec(encoding)) {
    codec->BeginWrite(target);
}

ZTextWriter::~ZTextWriter() {
    try {
        Flush();
    } catch (...) {
        // A destructor cannot report the failure.
    }
}

void ZTextWriter::Write(const ZString& text) {
    codec->Write(*this, text);
}

void ZTextWriter::WriteLine(const ZString& text) {
    codec->WriteLine(*this, text);
}

void ZTextWriter::Flush() {
    // Emptied before writing: after a failure the same bytes are not written again.
    const int count = std::exchange(used, 0);
    if (count) target.Write(buffer, count);
}

void ZTextWriter::WriteBytes(const void* data, int count) {
    if (count > BufferSize - used) Flush();
    if (count > BufferSize) {
        target.Write(data, count);
        return;
    }
    std::memcpy(buffer + used, data, static_cast<size_t>(count));
    used += count;
}
