#pragma once

#include <cstdio>

#include "core/streams/stream.h"

// Reads the process's standard input and writes its standard output, for programs: in a plug-in both are the
// host's. It closes neither. Texts are UTF-8.
class ZConsoleStream : public ZStream {
public:
    explicit ZConsoleStream(std::FILE* inputFile = stdin, std::FILE* outputFile = stdout)
        : input(inputFile), output(outputFile) {}

    int Write(const void* data, int count) override;
    int Read(void* buffer, int size) override;
    // A line that does not fit counts as several.
    LineResult ReadLine(char* buffer, int bufferSize) override;
    void Flush() override;
    // Waits for the next byte or the end of the input.
    bool IsEnd() override;

    // These work only when the input comes from a file.
    void Seek(int64_t offset, ZSeekOrigin origin) override;
    int64_t GetPosition() override;
    int64_t GetSize() override;
    // Works only when the output goes to a file.
    void Truncate() override;

private:
    std::FILE* const input;
    std::FILE* const output;
};
