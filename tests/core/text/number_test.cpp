#include "core/text/number.h"

#include <gtest/gtest.h>

#include <cmath>

#include "core/content/color.h"
#include "core/exception.h"
#include "tests/support/print.h"

TEST(Number, ReadsIntegers) {
    struct Case {
        const char* text;
        int radix;
        int64_t value;
        int used;
    };
    const Case cases[] = {
        {"-12ab", 10, -12, 3}, {"-12ab", 16, -0x12AB, 5}, {"", 10, 0, 0},
        {"-", 10, 0, 1},       {"+5", 10, 0, 0},          {" 5", 10, 0, 0},
        {"0x1F", 16, 0, 1},    {"1012", 2, 5, 3},         {"-9223372036854775808", 10, INT64_MIN, 20},
    };
    for (const Case& c : cases) {
        int used = -1;
        EXPECT_EQ(ZString(c.text).ToInt64(c.radix, &used), c.value) << c.text;
        EXPECT_EQ(used, c.used) << c.text;
    }
}

TEST(Number, WritesIntegers) {
    EXPECT_EQ(ZString::FromInteger(0), "0");
    EXPECT_EQ(ZString::FromInteger(255, 16, 4, '0'), "00FF");
    EXPECT_EQ(ZString::FromInteger(-5, 10, 3), "-  5");
    EXPECT_EQ(ZString::FromInteger(-1, 2), "-1");
    EXPECT_EQ(ZString::FromInteger(INT64_MIN, 2).Length(), 65);
    EXPECT_EQ(ZString::FromInteger(INT64_MIN), "-9223372036854775808");
    EXPECT_EQ(ZString::FromHex32(-255), "-000000FF");
    EXPECT_EQ(ZString::FromUInt16(65535), "65535");
}

TEST(Number, WritesDoubles) {
    EXPECT_EQ(ZString::FromDouble(2.5, 0), "2");
    EXPECT_EQ(ZString::FromDouble(0.125, 2), "0.12");
    EXPECT_EQ(ZString::FromDouble(-0.00001), "-0.0000");
    EXPECT_EQ(ZString::FromDouble(1e308, 99).Length(), 309 + 1 + 99);
}

TEST(Number, ReadsDoubles) {
    struct Case {
        const char* text;
        double value;
    };
    const Case cases[] = {
        {" 2.5e3x", 2500},
        {"abc", 0},
        {"1,5", 1},
        {"+.5", 0.5},
        {"5.", 5},
        {"-5.e1", -50},
        {"1e", 1},
        {"1e+", 1},
        {"1E-2", 0.01},
        {"0x10", 0},
        {"nan", 0},
        {"inf", 0},
        {"-1e999", -INFINITY},
        {"1e-999", 0},
        {"1e99999999999999999999", INFINITY},
        {"0.1", 0.1},
        {".", 0},
        {"--1", 0},
        {"440.000000000001", 440.000000000001},
    };
    for (const Case& c : cases) EXPECT_EQ(ZString(c.text).ToDouble(), c.value) << c.text;
    EXPECT_FALSE(std::signbit(ZString("-").ToDouble()));
}

TEST(Number, ReadsHexadecimalDigits) {
    EXPECT_EQ(ZHexDigitValue('9'), 9);
    EXPECT_EQ(ZHexDigitValue('a'), 10);
    EXPECT_EQ(ZHexDigitValue('F'), 15);
    EXPECT_THROW(ZHexDigitValue('g'), ZException);
}

TEST(Color, ReadsAndWritesHexadecimalText) {
    EXPECT_EQ(ZColor::ParseHex("FF000080"), ZColor(255, 0, 0, 0x80));
    EXPECT_EQ(ZColor::ParseHex("00ff01"), ZColor(0, 255, 1));
    EXPECT_EQ(ZColor::ParseHex("#3366FF"), ZColor(0x33, 0x66, 255));
    EXPECT_EQ(ZColor::ParseHex("#3366FF80"), ZColor(0x33, 0x66, 255, 0x80));
    EXPECT_EQ(ZColor::ParseHex("xyz"), ZColor(0, 0, 0));
    EXPECT_EQ(ZColor(1, 2, 0xAB).ToHexText(), "0102ABFF");
    EXPECT_EQ(ZColor(0, 2, 3, 4).ToHexText(), "00020304");
}
