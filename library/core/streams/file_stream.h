#pragma once

#include <cstdio>
#include <string>

#include "core/streams/stream.h"

enum class ZFileMode {
    Read = 1,
    // An existing file, for reading and writing.
    ReadWrite = 3,
    // A new or emptied file, for reading and writing.
    Create = 6,
};

// A file on disk. What was written is safe only after Close, which reports what could not be written; the
// destructor closes silently.
class ZStdFileStream : public ZStream {
public:
    ZStdFileStream() = default;
    ZStdFileStream(const ZString& name, ZFileMode mode) { Open(name, mode); }
    ~ZStdFileStream() override;
    ZStdFileStream(const ZStdFileStream&) = delete;
    ZStdFileStream& operator=(const ZStdFileStream&) = delete;

    // An empty name opens the last file again.
    void Open(const ZString& name, ZFileMode mode);
    void Close();

    int Write(const void* data, int count) override;
    int Read(void* buffer, int size) override;
    void Seek(int64_t offset, ZSeekOrigin origin) override;
    int64_t GetPosition() override;
    int64_t GetSize() override;
    void Flush() override;
    bool IsEnd() override { return GetPosition() >= GetSize(); }
    void Truncate() override;
    bool IsOpen() override { return file; }

private:
    enum class Direction { None, Reading, Writing };
    void EnsureOpen() const;
    void Turn(Direction next);
    [[noreturn]] void ThrowWriteError() const;

    std::FILE* file = nullptr;
    Direction direction = Direction::None;
    ZString fileName;
};

// A file that takes the place of an older one only when it is complete: it is written beside its target, then
// Finish flushes and checks it and renames it over the target. Without Finish, or when that throws, the old
// file stays as it was.
class ZReplacementStream : public ZStream {
public:
    explicit ZReplacementStream(const ZString& name);
    ~ZReplacementStream() override;
    ZReplacementStream(const ZReplacementStream&) = delete;
    ZReplacementStream& operator=(const ZReplacementStream&) = delete;

    int Write(const void* data, int count) override;
    void Finish();

private:
    const ZString fileName;
    std::string path;
    std::string sibling;
    std::FILE* file = nullptr;
};

// Copies a whole file; onto itself it does nothing.
void ZCopyFile(const ZString& source, const ZString& target);
// Replaces a file atomically, by means of a ZReplacementStream.
void ZReplaceFile(const ZString& name, const void* data, int64_t size);
