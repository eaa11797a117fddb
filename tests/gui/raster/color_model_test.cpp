#include "gui/raster/color_model.h"

#include "tests/gui/raster/coverage.h"

namespace {

TEST(ColorModel, GivesHueSaturationAndValue) {
    EXPECT_EQ(ZGetHSV(ZColor(255, 0, 0)), (ZHSV{0, 255, 255}));
    EXPECT_EQ(ZGetHSV(ZColor(0, 255, 0)), (ZHSV{85, 255, 255}));
    EXPECT_EQ(ZGetHSV(ZColor(0, 0, 255)), (ZHSV{170, 255, 255}));
    EXPECT_EQ(ZGetHSV(ZColor(255, 0, 60)), (ZHSV{246, 255, 255}));
    EXPECT_EQ(ZGetHSV(ZColor(128, 128, 128)), (ZHSV{0, 0, 128}));
}

TEST(ColorModel, TakesHueSaturationAndValueAndKeepsAlpha) {
    const ZColor any(1, 2, 3, 77);
    EXPECT_EQ(ZSetHSV(any, {0, 255, 255}), ZColor(255, 0, 0, 77));
    EXPECT_EQ(ZSetHSV(any, {85, 255, 255}), ZColor(1, 255, 0, 77));
    EXPECT_EQ(ZSetHSV(any, {170, 255, 255}), ZColor(0, 3, 255, 77));
    EXPECT_EQ(ZSetHSV(any, {99, 0, 40}), ZColor(40, 40, 40, 77));
    EXPECT_EQ(ZSetHSVf(any, 0, 1, 0.999f), ZColor(255, 0, 0, 77));
    EXPECT_EQ(ZSetHSVf(any, 0.5f, 0, 0.999f), ZColor(254, 254, 254, 77));
    EXPECT_EQ(ZSetHSVf(any, 1, 1, 1), any);
}

TEST(ColorModel, TextStandsOutFromItsBackground) {
    const ZColor black(0, 0, 0), white(255, 255, 255);
    EXPECT_EQ(ZGetContrastColor(ZColor(0, 255, 0)), black);
    EXPECT_EQ(ZGetContrastColor(ZColor(0, 0, 255)), white);
    EXPECT_EQ(ZGetContrastColor(ZColor(129, 129, 129)), black);
    EXPECT_EQ(ZGetContrastColor(ZColor(128, 128, 128)), white);
}

}  // namespace
