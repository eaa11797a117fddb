#include "core/date_time.h"

#include <algorithm>
#include <chrono>
#include <ctime>

#include "core/exception.h"
#include "core/text/formatter.h"
#include "core/text/scanner.h"

namespace {

constexpr int SecondsPerDay = 86400;

// From 1 January of year 1 to the start of a month.
constexpr int64_t CountDaysBefore(int year, int month) {
    using namespace std::chrono;
    return (sys_days(std::chrono::year(year) / month / 1) - sys_days(1y / 1 / 1)).count();
}

ZDateTime GetCurrent(tm* (*split)(const time_t*, tm*)) {
    using namespace std::chrono;
    const auto now = floor<milliseconds>(system_clock::now());
    const time_t seconds = system_clock::to_time_t(floor<std::chrono::seconds>(now));
    tm parts{};
    split(&seconds, &parts);

    ZDateTime result;
    result.hour = static_cast<uint8_t>(parts.tm_hour);
    result.minute = static_cast<uint8_t>(parts.tm_min);
    result.second = static_cast<uint8_t>(std::min(parts.tm_sec, 59));
    result.microseconds = static_cast<int32_t>(now.time_since_epoch().count() % 1000 * 1000);
    result.year = static_cast<int16_t>(parts.tm_year + 1900);
    result.month = static_cast<uint8_t>(parts.tm_mon + 1);
    result.day = static_cast<uint8_t>(parts.tm_mday);
    return result;
}

}  // namespace

ZDateTime ZDateTime::GetCurrentLocal() {
    return GetCurrent(localtime_r);
}

ZDateTime ZDateTime::GetCurrentUTC() {
    return GetCurrent(gmtime_r);
}

int ZDateTime::GetDayOfYear() const {
    // A date that was read from a file may have any month.
    const int validMonth = std::clamp<int>(month, 1, 12);
    return static_cast<int>(CountDaysBefore(year, validMonth) - CountDaysBefore(year, 1)) + day - 1;
}

void ZDateTime::SetDayOfYear(int dayOfYear) {
    SetDays(CountDaysBefore(year, 1) + dayOfYear);
}

void ZDateTime::SetDays(int64_t days) {
    using namespace std::chrono;
    const int64_t validDays = std::clamp<int64_t>(days, 0, CountDaysBefore(INT16_MAX, 12) + 30);
    const year_month_day date = sys_days(1y / 1 / 1) + std::chrono::days(validDays);
    year = static_cast<int16_t>(static_cast<int>(date.year()));
    month = static_cast<uint8_t>(static_cast<unsigned>(date.month()));
    day = static_cast<uint8_t>(static_cast<unsigned>(date.day()));
}

int64_t ZDateTime::ToSeconds() const {
    const int64_t days = CountDaysBefore(year, 1) + GetDayOfYear();
    return days * SecondsPerDay + hour * 3600 + minute * 60 + second;
}

ZDateTime ZDateTime::FromSeconds(int64_t seconds) {
    seconds = std::max<int64_t>(seconds, 0);
    ZDateTime result;
    result.hour = static_cast<uint8_t>(seconds % SecondsPerDay / 3600);
    result.minute = static_cast<uint8_t>(seconds / 60 % 60);
    result.second = static_cast<uint8_t>(seconds % 60);
    result.SetDays(seconds / SecondsPerDay);
    return result;
}

ZString ZDateTime::DateToText() const {
    return ZFormat("{0:04}-{1:02}-{2:02}", year, month, day);
}

ZString ZDateTime::TimeToText(bool withMicroseconds) const {
    if (withMicroseconds) return ZFormat("{0:02}:{1:02}:{2:02}.{3}", hour, minute, second, microseconds);
    return ZFormat("{0:02}:{1:02}:{2:02}", hour, minute, second);
}

ZString ZDateTime::ToText() const {
    return DateToText() + " " + TimeToText();
}

ZDateTime ZDateTime::ParseDate(const ZString& text) {
    ZDateTime result;
    ZStringScanner("{0:04}-{1:02}-{2:02}", text)
        .ReadShort(result.year)
        .ReadByte(result.month)
        .ReadByte(result.day);
    return result;
}

ZDateTime ZDateTime::ParseTime(const ZString& text) {
    ZDateTime result;
    ZStringScanner("{0:02}:{1:02}:{2:02}.{3}", text)
        .ReadByte(result.hour)
        .ReadByte(result.minute)
        .ReadByte(result.second)
        .ReadInt(result.microseconds);
    return result;
}

ZDateTime ZDateTime::Parse(const ZString& text) {
    const ZString trimmed = text.Trim();
    const int blank = trimmed.FindChar(' ');
    if (blank < 0) throw ZException("Invalid datetime format.");
    ZDateTime result = ParseTime(trimmed.SubString(blank + 1));
    const ZDateTime date = ParseDate(trimmed.SubString(0, blank));
    result.year = date.year;
    result.month = date.month;
    result.day = date.day;
    return result;
}

ZString ZFormatDuration(int64_t seconds) {
    const int64_t days = seconds / SecondsPerDay;
    const int64_t hours = seconds % SecondsPerDay / 3600;
    const int64_t minutes = seconds % 3600 / 60;
    if (days > 0) return ZFormat(ZTranslate("{0} days, {1} hours"), days, hours);
    if (hours > 0) return ZFormat(ZTranslate("{0} hours, {1} min"), hours, minutes);
    return ZFormat(ZTranslate("{0} min, {1} sec"), minutes, seconds % 60);
}
