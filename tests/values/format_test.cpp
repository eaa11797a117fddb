#include "values/format.h"

#include <gtest/gtest.h>

#include <cmath>

#include "tests/support/print.h"

namespace {

using Format = ZString (*)(double);
using Read = std::optional<double> (*)(const ZString&);

struct Display {
    const char* name;
    Format format;
    Read read;
};
const Display percents = {"percents", ZFormatPercents, ZReadPercents};
const Display volume = {"volume", ZFormatVolume, ZReadVolume};
const Display frequency = {"frequency", ZFormatFrequency, ZReadFrequency};
const Display frequencyLog = {"log frequency", ZFormatFrequencyLog, ZReadFrequencyLog};
const Display pan = {"pan", ZFormatPan, ZReadPan};
const Display degrees = {"degrees", ZFormatDegrees, ZReadDegrees};
const Display timeMS = {"time", ZFormatTimeMS, ZReadTimeMS};
const Display shape = {"shape", ZFormatShape, ZReadShape};

TEST(Format, ShowsAudioUnits) {
    const struct {
        Format format;
        double value;
        ZString text;
    } cases[] = {
        {ZFormatPercents, 0.004, "0.40%"},
        {ZFormatPercents, -0.25, "-25.0%"},
        {ZFormatPercents, 20, "2000.0%"},
        {ZFormatVolume, 1, "0.00 dB"},
        {ZFormatVolume, 0.01, "-40.0 dB"},
        {ZFormatVolume, 3.16, "9.99 dB"},
        {ZFormatVolume, std::sqrt(10.0), "10.0 dB"},
        {ZFormatVolume, 1e-49, "-980.0 dB"},
        {ZFormatVolume, 1e-51, "silence"},
        {ZFormatDecibels, 0.5, "-6.02"},
        {ZFormatFrequency, 0.000001, "0 Hz"},
        {ZFormatFrequency, 0.5, "0.5000 Hz"},
        {ZFormatFrequency, 1, "1.00 Hz"},
        {ZFormatFrequency, -50, "-50.0 Hz"},
        {ZFormatFrequency, 439.5, "440 Hz"},
        {ZFormatFrequency, 9999.6, "10000 Hz"},
        {ZFormatFrequency, 10000, "10.0 kHz"},
        {ZFormatFrequencyLog, 3, "1000 Hz"},
        {ZFormatPan, 0, "center"},
        {ZFormatPan, -0.5, "50% left"},
        {ZFormatPan, 0.29, "28% right"},
        {ZFormatPan, -0.004, "0% left"},
        {ZFormatDegrees, 0, u"0° (0%)"},
        {ZFormatDegrees, 0.25, u"90° (25.0%)"},
        {ZFormatShape, -3, "Exponential"},
        {ZFormatShape, 4.999, "Sine"},
        {ZFormatShape, 5.25, "75% Sine, 25% Harmonics"},
        {ZFormatShape, 14.995, "Mess"},
        {ZFormatShape, 20, "Mess"},
        {ZFormatTimeMS, 0, "0 ms"},
        {ZFormatTimeMS, 0.00005, "0.050 ms"},
        {ZFormatTimeMS, 0.0005, "0.50 ms"},
        {ZFormatTimeMS, -0.002, "-2.0 ms"},
        {ZFormatTimeMS, 2, "2000 ms"},
        {ZFormatNote, 440, "A4 (0 cents)"},
        {ZFormatNote, 450, "A4 (+39 cents)"},
        {ZFormatNote, 430, "A4 (-40 cents)"},
        {ZFormatNote, 523.2511306, "C5 (0 cents)"},
        {ZFormatNote, 0, ""},
        {ZFormatNoteName, 196, "G3"},
        {ZFormatNoteName, -1, ""},
    };
    for (const auto& [format, value, text] : cases) EXPECT_EQ(format(value), text) << value;
}

// Hosts and edit fields hand a shown text back unchanged. The value that is read must show as the same text.
TEST(Format, ShownTextsReadBack) {
    const struct {
        const Display& display;
        double first, last;
        double tolerance;
    } cases[] = {
        {percents, -2, 2, 0.0005},     {volume, 0, 8, 0.05},  {frequency, 0, 30000, 50},
        {frequencyLog, 0, 4.4, 0.005}, {pan, -1, 1, 0.01},    {degrees, -1, 2, 0.001},
        {timeMS, 0, 0.1, 0.0005},      {shape, 0, 15, 0.005},
    };
    constexpr int count = 5000;
    for (const auto& [display, first, last, tolerance] : cases) {
        SCOPED_TRACE(display.name);
        for (int i = 0; i <= count; ++i) {
            const double value = first + (last - first) * i / count;
            const ZString text = display.format(value);
            const std::optional<double> back = display.read(text);
            ASSERT_TRUE(back) << text.ToStdString();
            ASSERT_NEAR(*back, value, tolerance + 1e-9) << text.ToStdString();
            // A text at the edge between two precisions may change its form once: "0 Hz", "0% left".
            const std::optional<double> again = display.read(display.format(*back));
            ASSERT_TRUE(again) << text.ToStdString();
            ASSERT_NEAR(*again, *back, 1e-12) << text.ToStdString();
        }
    }
}

TEST(Format, ReadsTypedTexts) {
    const struct {
        const Display& display;
        ZString text;
        double value;
    } cases[] = {
        {percents, "25", 0.25},
        {percents, " +25", 0.25},
        {volume, "-6 dB", std::pow(10, -0.3)},
        {volume, "Silence ", 0},
        {frequency, "1.5kHz", 1500},
        {frequency, "5k", 5000},
        {frequency, "10 000 Hz", 10000},
        {frequency, u"1\u202F234\u202F567,5", 1234567.5},
        {frequency, "20 5000", 20},
        {volume, u"\u22126 dB", std::pow(10, -0.3)},
        {frequency, "1,5", 1.5},
        {pan, "-30", -0.3},
        {volume, "-6,5 dB", std::pow(10, -0.325)},
        {pan, "30% left", -0.3},
        {pan, "30L", -0.3},
        {pan, "30r", 0.3},
        {pan, "center", 0},
        {degrees, "90", 0.25},
        {degrees, "25%", 0.25},
        {degrees, "90 (25.0%)", 0.25},
        {timeMS, "250, about", 0.25},
        {timeMS, "250 msec", 0.25},
        {timeMS, "0.2 s", 0.2},
        {timeMS, "2sec", 2},
        {shape, "7.5", 7.5},
        {shape, "sine 4-ROOT", 10},
        {shape, "exponencial", 0},
        {shape, "80% Exponencial, 20% Triangle", 0.2},
        {shape, "75% Sine, 25% Noise", 75},
    };
    for (const auto& [display, text, value] : cases) {
        const std::optional<double> read = display.read(text);
        ASSERT_TRUE(read) << display.name << ": " << text.ToStdString();
        EXPECT_NEAR(*read, value, 1e-12) << display.name << ": " << text.ToStdString();
    }
}

// The caller then keeps the present value. Read as 0, an emptied field would be 0 dB.
TEST(Format, FindsNoValueWhereNoneStands) {
    for (const Display& display : {percents, volume, frequency, frequencyLog, pan, degrees, timeMS, shape})
        for (const char* text : {"", " ", "abc", "-", "-inf dB", "nan", "- 6", "about 6", ",5", "1e999"})
            EXPECT_FALSE(display.read(text)) << display.name << ": " << text;
    EXPECT_FALSE(ZReadFrequencyLog("0 Hz"));
}

TEST(Format, WritesAndReadsVectors) {
    EXPECT_EQ(ZFormatVector({500, 480}), "500,480");
    EXPECT_EQ(ZReadVector("500,480"), (ZVector2DT<int>{500, 480}));
    EXPECT_EQ(ZReadVector("640;-480"), (ZVector2DT<int>{640, -480}));
    EXPECT_EQ(ZReadVector("640"), (ZVector2DT<int>{640, 0}));
}

TEST(Degrees, HoldOverAPercentageThatWasNotEdited) {
    EXPECT_EQ(ZReadDegrees(u"180° (25.0%)"), 0.5);
    EXPECT_NEAR(*ZReadDegrees(u"90° (25.1%)"), 0.251, 0.0005);
}

}  // namespace
