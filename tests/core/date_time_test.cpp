#include "core/date_time.h"

#include <gtest/gtest.h>

#include "core/exception.h"
#include "tests/support/print.h"

static ZDateTime MakeDate(int year, int month, int day) {
    ZDateTime date;
    date.year = static_cast<int16_t>(year);
    date.month = static_cast<uint8_t>(month);
    date.day = static_cast<uint8_t>(day);
    return date;
}

TEST(DateTime, CountsDays) {
    EXPECT_EQ(MakeDate(1, 1, 1).ToSeconds(), 0);
    EXPECT_EQ(MakeDate(1, 1, 2).ToSeconds(), 86400);
    EXPECT_EQ(MakeDate(1970, 1, 1).ToSeconds(), 62135596800);
    EXPECT_EQ(MakeDate(2000, 12, 31).GetDayOfYear(), 365);
    EXPECT_EQ(MakeDate(1900, 12, 31).GetDayOfYear(), 364);
    EXPECT_EQ(MakeDate(1900, 13, 31).GetDayOfYear(), 364);

    ZDateTime date = MakeDate(2000, 5, 5);
    date.SetDayOfYear(59);
    EXPECT_EQ(date, MakeDate(2000, 2, 29));
    date.SetDayOfYear(366);
    EXPECT_EQ(date, MakeDate(2001, 1, 1));
}

TEST(DateTime, ComesBackFromItsSeconds) {
    ZDateTime date = MakeDate(1, 1, 1);
    date.hour = 23;
    date.minute = 5;
    date.second = 59;
    // Every last and first day of a year, over all kinds of years.
    for (date.year = 1; date.year < 2010; ++date.year) {
        for (const int month : {1, 12}) {
            date.month = static_cast<uint8_t>(month);
            date.day = month == 1 ? 1 : 31;
            ASSERT_EQ(ZDateTime::FromSeconds(date.ToSeconds()), date) << date.year;
        }
    }
    EXPECT_EQ(ZDateTime::FromSeconds(-1), MakeDate(1, 1, 1));
    EXPECT_EQ(ZDateTime::FromSeconds(INT64_MAX).year, INT16_MAX);
}

TEST(DateTime, WritesAndReadsText) {
    ZDateTime date = MakeDate(2011, 12, 4);
    date.hour = 9;
    date.minute = 5;
    EXPECT_EQ(date.ToText(), "2011-12-04 09:05:00");
    EXPECT_EQ(ZDateTime::Parse("  2011-12-04 09:05:00 "), date);
    date.microseconds = 250;
    EXPECT_EQ(date.TimeToText(true), "09:05:00.250");
    EXPECT_EQ(ZDateTime::ParseTime("09:05:00.250").microseconds, 250);

    EXPECT_EQ(ZDateTime::Parse("2011-12 09:05").ToText(), "2011-12-01 09:05:00");
    EXPECT_THROW(ZDateTime::Parse("2011-12-04"), ZException);
}

TEST(DateTime, LocalTimeIsAheadInTheEast) {
    setenv("TZ", "East-5", 1);
    tzset();
    const int64_t difference =
        ZDateTime::GetCurrentLocal().ToSeconds() - ZDateTime::GetCurrentUTC().ToSeconds();
    unsetenv("TZ");
    tzset();
    EXPECT_NEAR(difference, 5 * 3600, 1);
    EXPECT_GE(ZDateTime::GetCurrentUTC().year, 2024);
}

TEST(DateTime, SpeaksDurations) {
    EXPECT_EQ(ZFormatDuration(90061), "1 days, 1 hours");
    EXPECT_EQ(ZFormatDuration(3661), "1 hours, 1 min");
    EXPECT_EQ(ZFormatDuration(61), "1 min, 1 sec");
    EXPECT_EQ(ZFormatDuration(-90), "-1 min, -30 sec");
}
