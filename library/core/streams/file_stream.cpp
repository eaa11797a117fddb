#include "core/streams/file_stream.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <cstdlib>
#include <memory>
#include <tuple>
#include <utility>

#include "core/exception.h"
#include "core/text/formatter.h"

namespace {

[[noreturn]] void ThrowFileError(const char* message, const ZString& name, int code) {
    throw ZException(ZFormat(ZTranslate(message), name), code);
}

[[noreturn]] void ThrowCannotOpen(const ZString& name, bool create) {
    ThrowFileError(create ? "File \"{0}\" could not be created. Make sure there is no write-protected file "
                            "already existing."
                          : "File \"{0}\" could not be opened. Make sure it exists.",
                   name, ZError::CannotOpen);
}

[[noreturn]] void ThrowCannotWrite(const ZString& name) {
    ThrowFileError("Error writing to file \"{0}\". Probably disk full.", name, ZError::BadData);
}

struct OpenMode {
    int flags;
    const char* text;
};

OpenMode GetOpenMode(ZFileMode mode) {
    switch (mode) {
        case ZFileMode::ReadWrite:
            return {O_RDWR, "r+b"};
        case ZFileMode::Create:
            return {O_RDWR | O_CREAT | O_TRUNC, "w+b"};
        default:
            return {O_RDONLY, "rb"};
    }
}

// Null on failure. Only regular files are opened for reading: a pipe would keep the reader waiting for ever,
// and a device may have no end.
std::FILE* OpenFile(const ZString& name, ZFileMode mode) {
    const auto [flags, text] = GetOpenMode(mode);
    const int descriptor = open(name.ToStdString().c_str(), flags | O_CLOEXEC | O_NONBLOCK | O_NOCTTY, 0666);
    if (descriptor < 0) return nullptr;
    struct stat status;
    const bool isFile = fstat(descriptor, &status) == 0 &&
                        (mode == ZFileMode::Read ? S_ISREG(status.st_mode) : !S_ISDIR(status.st_mode));
    std::FILE* const file = isFile ? fdopen(descriptor, text) : nullptr;
    if (!file) close(descriptor);
    return file;
}

bool IsSameFile(const ZString& one, const ZString& other) {
    struct stat a, b;
    return stat(one.ToStdString().c_str(), &a) == 0 && stat(other.ToStdString().c_str(), &b) == 0 &&
           a.st_dev == b.st_dev && a.st_ino == b.st_ino;
}

}  // namespace

ZStdFileStream::~ZStdFileStream() {
    if (file) std::fclose(file);
}

void ZStdFileStream::Open(const ZString& name, ZFileMode mode) {
    Close();
    if (!name.IsEmpty()) fileName = name;
    if (!fileName.IsEmpty()) file = OpenFile(fileName, mode);
    if (!file) ThrowCannotOpen(fileName, mode == ZFileMode::Create);
    direction = Direction::None;
}

void ZStdFileStream::Close() {
    if (!file) return;
    const bool closed = std::fclose(file) == 0;
    file = nullptr;
    if (!closed) ThrowWriteError();
}

void ZStdFileStream::EnsureOpen() const {
    if (!file) throw ZException(ZTranslate("File stream is not initialized."), ZError::NotInitialized);
}

void ZStdFileStream::ThrowWriteError() const {
    ThrowCannotWrite(fileName);
}

// Between reading and writing, C's buffered files must be repositioned.
void ZStdFileStream::Turn(Direction next) {
    EnsureOpen();
    if (direction != next && direction != Direction::None) Seek(0, ZSeekOrigin::Current);
    direction = next;
}

int ZStdFileStream::Write(const void* data, int count) {
    Turn(Direction::Writing);
    if (count <= 0) return 0;
    if (std::fwrite(data, 1, static_cast<size_t>(count), file) != static_cast<size_t>(count))
        ThrowWriteError();
    return count;
}

int ZStdFileStream::Read(void* buffer, int size) {
    Turn(Direction::Reading);
    if (size <= 0) return 0;
    const int count = static_cast<int>(std::fread(buffer, 1, static_cast<size_t>(size), file));
    if (count < size && std::ferror(file)) {
        std::clearerr(file);
        ThrowFileError("Error reading from file \"{0}\".", fileName, ZError::BadData);
    }
    return count;
}

void ZStdFileStream::Seek(int64_t offset, ZSeekOrigin origin) {
    EnsureOpen();
    static constexpr int origins[] = {SEEK_SET, SEEK_CUR, SEEK_END};
    const size_t index = static_cast<size_t>(origin);
    if (index >= std::size(origins) || fseeko(file, offset, origins[index]) != 0)
        throw ZException(ZTranslate("Could not perform file seek."), ZError::BadData);
    direction = Direction::None;
}

int64_t ZStdFileStream::GetPosition() {
    EnsureOpen();
    return ftello(file);
}

int64_t ZStdFileStream::GetSize() {
    EnsureOpen();
    // Bytes that are still in the buffer count too.
    if (direction == Direction::Writing) Flush();
    struct stat status;
    return fstat(fileno(file), &status) == 0 ? status.st_size : 0;
}

void ZStdFileStream::Flush() {
    EnsureOpen();
    if (std::fflush(file) != 0) ThrowWriteError();
}

void ZStdFileStream::Truncate() {
    Flush();
    if (ftruncate(fileno(file), GetPosition()) != 0) ThrowWriteError();
}

ZReplacementStream::ZReplacementStream(const ZString& name) : fileName(name), path(name.ToStdString()) {
    // The file that a link leads to is replaced, not the link.
    if (const std::unique_ptr<char, decltype(&std::free)> real(realpath(path.c_str(), nullptr), &std::free);
        real)
        path = real.get();

    struct stat status;
    const bool exists = stat(path.c_str(), &status) == 0;
    // The final rename would replace even a write-protected file or a device.
    if (exists && (!S_ISREG(status.st_mode) || access(path.c_str(), W_OK) != 0))
        ThrowCannotOpen(fileName, true);

    static std::atomic<unsigned> counter = 0;
    const std::string start = path.substr(0, path.rfind('/') + 1) + ".z" + std::to_string(getpid()) + "-";
    do {
        sibling = start + std::to_string(counter++) + ".tmp";
        file = std::fopen(sibling.c_str(), "wxe");
    } while (!file && errno == EEXIST);
    if (!file) ThrowCannotOpen(fileName, true);
    // Some file systems know no permissions; then there are none to keep.
    if (exists) std::ignore = fchmod(fileno(file), status.st_mode & 07777);
}

ZReplacementStream::~ZReplacementStream() {
    if (!file) return;
    std::fclose(file);
    unlink(sibling.c_str());
}

int ZReplacementStream::Write(const void* data, int count) {
    if (count <= 0) return 0;
    if (std::fwrite(data, 1, static_cast<size_t>(count), file) != static_cast<size_t>(count))
        ThrowCannotWrite(fileName);
    return count;
}

void ZReplacementStream::Finish() {
    // Not every file system can flush a single file.
    const bool flushed = std::fflush(file) == 0 && (fsync(fileno(file)) == 0 || errno == EINVAL);
    const bool closed = std::fclose(std::exchange(file, nullptr)) == 0;
    if (flushed && closed && rename(sibling.c_str(), path.c_str()) == 0) return;
    unlink(sibling.c_str());
    ThrowCannotWrite(fileName);
}

void ZCopyFile(const ZString& source, const ZString& target) {
    ZStdFileStream input(source, ZFileMode::Read);
    if (IsSameFile(source, target)) return;
    ZReplacementStream output(target);
    input.CopyTo(output);
    output.Finish();
}

void ZReplaceFile(const ZString& name, const void* data, int64_t size) {
    constexpr int64_t pieceSize = 1 << 30;
    ZReplacementStream output(name);
    for (const char* rest = static_cast<const char*>(data); size > 0; rest += pieceSize, size -= pieceSize)
        output.Write(rest, static_cast<int>(std::min(size, pieceSize)));
    output.Finish();
}
