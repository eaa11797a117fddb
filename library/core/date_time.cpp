#include "core/date_time.h"

#include <algorithm>
#include <chrono>
#include <ctime>

#include "core/exception.h"
#include "core/formatter.h"
#include "core/scanner.h"

namespace {

constexpr int SecondsPerDay = 86400;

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

int64_t ZDateTime::ToSeconds() const {
    using namespace std::chrono;
    // Texts from files hold any month and day.
    const auto validMonth = std::clamp<unsigned>(month, 1, 12);
    const sys_days firstOfMonth = std::chrono::year(year) / validMonth / 1;
    const int64_t days = (firstOfMonth - sys_days(1y / 1 / 1)).count() + day - 1;
    return days * SecondsPerDay + hour * 3600 + minute * 60 + second;
}

ZString ZDateTime::DateToText() const {
    return ZFormat("{0:04}-{1:02}-{2:02}", year, month, day);
}

ZString ZDateTime::TimeToText() const {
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
