#include "core/text/formatter.h"

#include <gtest/gtest.h>

#include "core/text/scanner.h"
#include "tests/support/print.h"
#include "tests/support/thrown.h"

TEST(Formatter, WritesNumbersAsThePlaceholderSays) {
    EXPECT_EQ(ZFormat("{0} dB", -3.14159), "-3.1416 dB");
    EXPECT_EQ(ZFormat("{0;.2}", 0.125), "0.12");
    EXPECT_EQ(ZFormat("{+0.2} dB", 3.0), "+3.00 dB");
    EXPECT_EQ(ZFormat("{0;+.02} dB", 0.0), "0.00 dB");
    EXPECT_EQ(ZFormat("{0:02}:{1:02}:{2:02}", 7, 5, 30), "07:05:30");
    EXPECT_EQ(ZFormat("{0:03}", -5), "-005");
    EXPECT_EQ(ZFormat("{0 5}", 42), "   42");
    EXPECT_EQ(ZFormat("{0:10}", 42), "42");
    EXPECT_EQ(ZFormat("{0;x}", 255u), "FF");
    EXPECT_EQ(ZFormat("{0;+}{1;+}", 0, 1u), "0+1");
    EXPECT_EQ(ZFormat("{0}", UINT64_MAX), "18446744073709551615");
}

TEST(Formatter, FillsPlacesInTheOrderOfTheirNumbers) {
    const ZString a("a");
    EXPECT_EQ(ZFormat("{1} / {0}", a, "b"), "b / a");
    EXPECT_EQ(ZFormat("{0}{1}", a, "b"), "ab");
    EXPECT_EQ(ZFormat("{1}{0}", a, "b"), "ba");
    EXPECT_EQ(ZFormat("{2}{0}{1}", a, "b", "c"), "cab");
    EXPECT_EQ(ZFormat("{0}{0}", a), "a");
    EXPECT_EQ(ZFormat("{0} {2}", a, "b", "c"), "a c");
    EXPECT_EQ(ZFormat("{0}, {1}", a), "a, ");
    EXPECT_EQ(ZFormat("no place", a, 1, 2.0), "no place");
}

TEST(Formatter, KeepsBracesAndRefusesHalfPlaceholders) {
    EXPECT_EQ(ZFormat("{{{0}}}", "a"), "{a}");
    EXPECT_EQ(ZFormat("a}b}", 1), "ab");
    for (const char* pattern : {"Value {0", "{", "{0:02"}) {
        EXPECT_EQ(ThrownMessage([&] { ZFormat(pattern, 1); }),
                  "Formatting string ends in an argument specification.");
    }
}

TEST(Formatter, SurvivesPatternsFromFiles) {
    EXPECT_EQ(ZFormat("{32}{-1}{999}{0}", 1), "1");
    EXPECT_EQ(ZFormat("{0:099}", 1).Length(), 62);
    EXPECT_EQ(ZFormat("{0.-5}", 1.5), "2");
    ZFormatter formatter("{31}");
    for (int i = 0; i < 40; ++i) formatter.AddInteger(i);
    EXPECT_EQ(formatter.GetResult(), "31");
}

TEST(Scanner, ReadsWhatTheFormatterWrites) {
    uint8_t hour = 0, minute = 0, second = 77;
    ZStringScanner scanner("{0:02}:{1:02}:{2:02}", "12:30");
    scanner.ReadByte(hour).ReadByte(minute).ReadByte(second);
    EXPECT_EQ(hour, 12);
    EXPECT_EQ(minute, 30);
    EXPECT_EQ(second, 77);
    EXPECT_EQ(scanner.GetCount(), 2);

    double level = 0;
    ZStringScanner("{0} dB", "-6.5 dB").ReadDouble(level);
    EXPECT_EQ(level, -6.5);

    int32_t first = 0, last = 0;
    ZStringScanner("{1} of  {0;x}!", "1 \t of FF!").ReadInt(first).ReadInt(last);
    EXPECT_EQ(first, 255);
    EXPECT_EQ(last, 1);
}

TEST(Scanner, StopsAtWhatDoesNotFit) {
    int32_t a = 7, b = 7;
    ZStringScanner letters("{0},{1}", "abc,5");
    letters.ReadInt(a).ReadInt(b);
    EXPECT_EQ(a, 0);
    EXPECT_EQ(b, 7);
    EXPECT_EQ(letters.GetCount(), 0);

    EXPECT_EQ(ZStringScanner("x{0}", "y5").GetCount(), 0);
    EXPECT_EQ(ZStringScanner("{40} {0}", "1 2").GetCount(), 1);
    EXPECT_THROW(ZStringScanner("{0", "1"), ZException);
}
