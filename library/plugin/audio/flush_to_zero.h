#pragma once

#include <xmmintrin.h>

// Makes this thread treat denormal numbers as 0 while the object exists, since arithmetic with them is many
// times as slow. The host gets its own mode back.
class ZFlushToZero {
public:
    ZFlushToZero() : before(_mm_getcsr()) {
        _mm_setcsr(before | FlushResults | ZeroOperands | MaskExceptions);
    }
    ~ZFlushToZero() { _mm_setcsr(before); }
    ZFlushToZero(const ZFlushToZero&) = delete;
    ZFlushToZero& operator=(const ZFlushToZero&) = delete;

private:
    static constexpr unsigned FlushResults = 0x8000;
    static constexpr unsigned ZeroOperands = 0x0040;
    static constexpr unsigned MaskExceptions = 0x1F80;
    const unsigned before;
};
