#include <gtest/gtest.h>

#include "tests/support/print.h"
#include "tests/support/thrown.h"
#include "values/enums.h"
#include "values/locale.h"

namespace {

template <typename T>
void ExpectReadsItsNames(int count) {
    ASSERT_EQ(ZEnum<T>::Count, count);
    for (int i = 0; i < count; ++i) {
        const ZString name = ZEnum<T>::GetName(static_cast<T>(i));
        EXPECT_EQ(static_cast<int>(ZEnum<T>::Parse(name)), i);
        EXPECT_EQ(static_cast<int>(ZEnum<T>::Parse(name.ToUpper())), i) << name.ToStdString();
    }
    EXPECT_EQ(ZEnum<T>::GetName(static_cast<T>(count)), "");
    EXPECT_EQ(ZEnum<T>::GetName(static_cast<T>(-1)), "");
}

TEST(Enum, EveryNameIsReadBack) {
    ExpectReadsItsNames<ZChannelMode>(8);
    ExpectReadsItsNames<ZRangeMode>(5);
    ExpectReadsItsNames<ZMultiParameterMode>(3);
    ExpectReadsItsNames<ZMultiParameterValueMode>(2);
    ExpectReadsItsNames<ZLFOFollowerMode>(3);
    ExpectReadsItsNames<ZLFOEnvelopeMode>(2);
    ExpectReadsItsNames<ZSignalWindowType>(9);
    ExpectReadsItsNames<ZSpectralAnalyzerChannelMode>(4);
    ExpectReadsItsNames<ZSpectralAnalyzerFFTSize>(5);
    ExpectReadsItsNames<ZLowPassType>(11);
    ExpectReadsItsNames<ZHighPassType>(11);
    ExpectReadsItsNames<ZControlPointType>(8);
    ExpectReadsItsNames<ZControlPointSmoothingType>(2);
    ExpectReadsItsNames<ZHorizontalObjectLayout>(3);
    ExpectReadsItsNames<ZVerticalObjectLayout>(3);
    ExpectReadsItsNames<ZAlignment>(11);
    ExpectReadsItsNames<ZBitmapFill>(4);
    ExpectReadsItsNames<ZColorOp>(17);
    ExpectReadsItsNames<ZControlType>(21);
    ExpectReadsItsNames<ZCaptionType>(4);
    ExpectReadsItsNames<ZModalValue>(5);
    ExpectReadsItsNames<ZCheckBoxState>(3);
    ExpectReadsItsNames<ZStdCursor>(14);
    ExpectReadsItsNames<ZStdColor>(8);
    ExpectReadsItsNames<ZStdMetric>(27);
    ExpectReadsItsNames<ZStdFont>(8);
    ExpectReadsItsNames<ZStdBitmap>(5);
    ExpectReadsItsNames<ZStdIcon>(53);
    ExpectReadsItsNames<ZThread::Priority>(7);
    ExpectReadsItsNames<ZLocale::Language>(142);
    ExpectReadsItsNames<ZLocale::Country>(241);
}

// The names and the members stand in two lists.
TEST(Enum, NamesBelongToTheirMembers) {
    EXPECT_EQ(ZEnum<ZChannelMode>::GetName(ZChannelMode::Surround), "Surround");
    EXPECT_EQ(ZEnum<ZFilterType>::GetName(ZFilterType::Notch), "Notch");
    EXPECT_EQ(ZEnum<ZHighPassType>::GetName(ZHighPassType::HP72), "HP 72");
    EXPECT_EQ(ZEnum<ZControlType>::GetName(ZControlType::ProgressBar), "progressbar");
    EXPECT_EQ(ZEnum<ZStdCursor>::GetName(ZStdCursor::ArrowLR), "arrowlr");
    EXPECT_EQ(ZEnum<ZStdMetric>::GetName(ZStdMetric::MaxStdBitmapSizeX), "maxstdbitmapsizex");
    EXPECT_EQ(ZEnum<ZStdIcon>::GetName(ZStdIcon::Play), "play");
    EXPECT_EQ(ZEnum<ZStdIcon>::GetName(ZStdIcon::CheckBoxGrayed), "checkboxgrayed");
    EXPECT_EQ(ZEnum<ZAlignment>::GetName(ZAlignment::RightBottom), "right,bottom");
}

TEST(Enum, UnknownNamesFallBack) {
    EXPECT_EQ(ZEnum<ZSpectralAnalyzerFFTSize>::Parse("8k"), ZSpectralAnalyzerFFTSize::Size4096);
    EXPECT_EQ(ZEnum<ZSpectralAnalyzerFFTSize>::Parse(""), ZSpectralAnalyzerFFTSize::Size4096);
    EXPECT_EQ(ZEnum<ZSpectralAnalyzerChannelMode>::Parse("Stereo"), ZSpectralAnalyzerChannelMode::Mix);
    EXPECT_EQ(ZEnum<ZChannelMode>::Parse(" Mono"), ZChannelMode::LeftAndRight);
    EXPECT_EQ(ZEnum<ZLocale::Country>::Parse("United Kingdom"), ZLocale::Country::Default);
}

TEST(Enum, StrictOnesRejectUnknownNames) {
    EXPECT_EQ(static_cast<int>(ZEnum<ZColorOp>::Parse("")), 1);
    EXPECT_EQ(static_cast<int>(ZEnum<ZBitmapFill>::Parse("")), 0);
    EXPECT_EQ(ZEnum<ZAlignment>::Parse("Left,Top"), ZAlignment::LeftTop);

    const struct {
        void (*parse)();
        ZString message;
    } cases[] = {
        {[] { ZEnum<ZColorOp>::Parse("Blend"); }, "Invalid ZColorOp identifier to parse (Blend)."},
        {[] { ZEnum<ZBitmapFill>::Parse("Tile"); }, "Invalid ZBitmapFill identifier to parse (Tile)."},
        {[] { ZEnum<ZAlignment>::Parse("left, top"); },
         "Invalid ZAlignment identifier to parse (left, top)."},
    };
    for (const auto& [parse, message] : cases) EXPECT_EQ(ThrownMessage(parse), message);
}

}  // namespace
