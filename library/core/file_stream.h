#pragma once

#include <cstdio>

#include "core/stream.h"

enum class ZFileMode {
    Read = 1,
    // An existing file, for reading and writing.
    ReadWrite = 3,
    // A new or emptied file, for reading and writing.
    Create = 6,
};

// A file on disk.
class ZStdFileStream : public ZStream {
public:
    ZStdFileStream() = default;
    ZStdFileStream(const ZString& name, ZFileMode mode) { Open(name, mode); }
    ~ZStdFileStream() override { Close(); }
    ZStdFileStream(const ZStdFileStream&) = delete;
    ZStdFileStream& operator=(const ZStdFileStream&) = delete;

    void Open(const ZString& name, ZFileMode mode);
    void Close();

    int Write(const void* data, int count) override;
    int Read(void* buffer, int size) override;
    void Seek(int64_t offset, ZSeekOrigin origin) override;
    int64_t GetPosition() override;
    int64_t GetSize() override;
    void Flush() override;
    bool IsEnd() override;
    void Truncate() override;
    bool IsOpen() override { return readFile || writeFile; }

protected:
    void EnsureOpen() const;

    std::FILE* readFile = nullptr;
    std::FILE* writeFile = nullptr;

private:
    ZString fileName;
    int64_t sizeAtOpen = 0;
};

// Copies a whole file; onto itself it does nothing.
void ZCopyFile(const ZString& source, const ZString& target);
// Replaces a file at one stroke: writes a sibling, flushes and checks it, then renames it over the target. A failure throws
// and leaves the old file as it was.
void ZReplaceFile(const ZString& name, const void* data, int64_t size);
