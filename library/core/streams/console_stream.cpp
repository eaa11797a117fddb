#include "core/streams/console_stream.h"

#include <sys/stat.h>
#include <unistd.h>

#include <cstring>

#include "core/exception.h"
#include "core/text/formatter.h"

namespace {

[[noreturn]] void ThrowCannotWrite() {
    throw ZException(ZFormat(ZTranslate("Error writing to file \"{0}\". Probably disk full."), ZString()),
                     ZError::BadData);
}

}  // namespace

int ZConsoleStream::Write(const void* data, int count) {
    if (count <= 0) return 0;
    if (std::fwrite(data, static_cast<size_t>(count), 1, output) != 1) ThrowCannotWrite();
    return count;
}

int ZConsoleStream::Read(void* buffer, int size) {
    return size > 0 ? static_cast<int>(std::fread(buffer, 1, static_cast<size_t>(size), input)) : 0;
}

ZStream::LineResult ZConsoleStream::ReadLine(char* buffer, int bufferSize) {
    if (bufferSize <= 1) return ZStream::ReadLine(buffer, bufferSize);
    *buffer = 0;
    if (!std::fgets(buffer, bufferSize, input)) return LineResult::End;
    size_t length = std::strlen(buffer);
    for (const char ending : {'\n', '\r'})
        if (length > 0 && buffer[length - 1] == ending) buffer[--length] = 0;
    return LineResult::Line;
}

void ZConsoleStream::Flush() {
    if (std::fflush(output) != 0) ThrowCannotWrite();
}

bool ZConsoleStream::IsEnd() {
    return std::ungetc(std::fgetc(input), input) == EOF;
}

void ZConsoleStream::Seek(int64_t offset, ZSeekOrigin origin) {
    const int base = origin == ZSeekOrigin::Start ? SEEK_SET
                     : origin == ZSeekOrigin::End ? SEEK_END
                                                  : SEEK_CUR;
    if (fseeko(input, offset, base) != 0)
        throw ZException(ZTranslate("Could not perform file seek."), ZError::BadData);
}

int64_t ZConsoleStream::GetPosition() {
    return ftello(input);
}

int64_t ZConsoleStream::GetSize() {
    struct stat status;
    return fstat(fileno(input), &status) == 0 ? status.st_size : 0;
}

void ZConsoleStream::Truncate() {
    Flush();
    if (ftruncate(fileno(output), ftello(output)) != 0) ThrowCannotWrite();
}
