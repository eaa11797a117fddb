#include "core/content/rect.h"

#include <gtest/gtest.h>

TEST(Rect, EdgesAreInside) {
    const ZRect rect{0, 0, 9, 9};
    EXPECT_EQ(rect.Width(), 10);
    EXPECT_TRUE(rect.Contains({9, 0}));
    EXPECT_FALSE(rect.Contains({10, 5}));
    EXPECT_FALSE(rect.Contains({5, -1}));
}

TEST(Rect, IntersectsInPlace) {
    const ZRect other{9, 0, 19, 9};
    ZRect rect{0, 0, 9, 9};
    EXPECT_EQ(rect.Intersect(rect, other), (ZRect{9, 0, 9, 9}));
    EXPECT_TRUE(rect.Intersect(rect, {20, 20, 29, 29}).IsEmpty());
}
