#pragma once

#include <cstdint>

#include "core/text/string.h"

// A date and time of the Gregorian calendar.
struct ZDateTime {
    uint8_t hour = 0;
    uint8_t minute = 0;
    uint8_t second = 0;
    int32_t microseconds = 0;
    int16_t year = 1980;
    uint8_t month = 1;
    uint8_t day = 1;
    bool operator==(const ZDateTime&) const = default;

    static ZDateTime GetCurrentLocal();
    static ZDateTime GetCurrentUTC();

    // Zero-based day within the year. A day beyond the year's end or start falls into another year.
    int GetDayOfYear() const;
    void SetDayOfYear(int dayOfYear);
    // Days and seconds count from 1 January of year 1.
    void SetDays(int64_t days);
    int64_t ToSeconds() const;
    static ZDateTime FromSeconds(int64_t seconds);
    int64_t ToMicroseconds() const { return ToSeconds() * 1000000 + microseconds; }

    // "2011-12-04", "09:05:00", "2011-12-04 09:05:00"
    ZString DateToText() const;
    ZString TimeToText(bool withMicroseconds = false) const;
    ZString ToText() const;
    static ZDateTime ParseDate(const ZString& text);
    static ZDateTime ParseTime(const ZString& text);
    static ZDateTime Parse(const ZString& text);
};

// "2 days, 3 hours", "3 hours, 20 min", "20 min, 5 sec"
ZString ZFormatDuration(int64_t seconds);
