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
    EXPECT_EQ(MakeDate(2001, 1, 1).ToSeconds() - MakeDate(2000, 1, 1).ToSeconds(), 366 * 86400);
    EXPECT_EQ(MakeDate(1901, 1, 1).ToSeconds() - MakeDate(1900, 1, 1).ToSeconds(), 365 * 86400);
    EXPECT_EQ(MakeDate(1900, 13, 31).ToSeconds(), MakeDate(1900, 12, 31).ToSeconds());
}

TEST(DateTime, WritesAndReadsText) {
    ZDateTime date = MakeDate(2011, 12, 4);
    date.hour = 9;
    date.minute = 5;
    EXPECT_EQ(date.ToText(), "2011-12-04 09:05:00");
    EXPECT_EQ(ZDateTime::Parse("  2011-12-04 09:05:00 "), date);
    EXPECT_EQ(ZDateTime::ParseTime("09:05:00.250").microseconds, 250);

    EXPECT_EQ(ZDateTime::Parse("2011-12 09:05").ToText(), "2011-12-01 09:05:00");
    EXPECT_THROW(ZDateTime::Parse("2011-12-04"), ZException);
}

TEST(DateTime, LocalAndUniversalTimeDifferByAZone) {
    const int64_t difference =
        ZDateTime::GetCurrentLocal().ToSeconds() - ZDateTime::GetCurrentUTC().ToSeconds();
    EXPECT_LE(std::abs(difference), 15 * 3600);
    EXPECT_GE(ZDateTime::GetCurrentUTC().year, 2024);
}

TEST(DateTime, SpeaksDurations) {
    EXPECT_EQ(ZFormatDuration(90061), "1 days, 1 hours");
    EXPECT_EQ(ZFormatDuration(3661), "1 hours, 1 min");
    EXPECT_EQ(ZFormatDuration(61), "1 min, 1 sec");
    EXPECT_EQ(ZFormatDuration(-90), "-1 min, -30 sec");
}
