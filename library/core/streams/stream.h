#pragma once

#include <cstdint>

#include "core/object.h"
#include "core/text/string.h"

enum class ZSeekOrigin { Start, Current, End };

// The byte stream through which files, memory, the network and every filter between them are read and
// written. What a stream cannot do throws "Service \"{0}\" is not implemented.".
class ZStream : public ZObject {
public:
    // The stream that a filter works on.
    virtual ZStream* GetSubStream();
    // Writes all bytes or throws. Answers the count.
    virtual int Write(const void* data, int count);
    // Fewer bytes than asked for only at the end.
    virtual int Read(void* buffer, int size);
    virtual void Seek(int64_t offset, ZSeekOrigin origin);
    virtual int64_t GetPosition();
    virtual int64_t GetSize();
    virtual void Flush();
    // Whether nothing is left to read.
    virtual bool IsEnd();
    // Cuts the stream at the current position.
    virtual void Truncate();
    virtual bool IsOpen() { return true; }

    enum class LineResult { Line, BufferFull, End };
    virtual LineResult ReadLine(char* buffer, int bufferSize);
    // UTF-8.
    virtual void WriteText(const ZString& text);
    virtual void WriteLine(const ZString& text);
    void WriteZeros(int count);

    void ReadRequired(void* buffer, int size);
    int64_t CopyTo(ZStream& target);
    ZString ReadAllAsHex(bool fromStart);
    ZString ReadAllAsText(bool fromStart);
    bool ReadLineText(ZString& line);
    void WriteHexText(const ZString& digits);
};
