#include "values/store_context.h"

#include <gtest/gtest.h>

#include "tests/support/print.h"
#include "values/enums.h"

namespace {

struct Point {
    double x = 1;

    void Store(const ZStoreContext& context) { context.Value("x", x, 0); }
};

struct Settings {
    double depth = 0.5;
    ZRelaxed<bool> inverted = false;
    ZRelaxed<bool> projected = true;
    ZString title;
    ZRangeMode mode = ZRangeMode::UpOnly;
    int overlap = 4;
    uint8_t flags = 12;
    ZColor color;
    float steps[3] = {1, -1, 0.5f};
    ZList<Point> points = {{2}, {0}};

    void Store(const ZStoreContext& context) {
        context.Value("Depth", depth, 0.5);
        context.Value("Invert", inverted, false);
        context.Value("Project", projected, true);
        context.Value("Title", title, {});
        context.AlwaysValue("Mode", mode, ZRangeMode::FullRange);
        context.AlwaysValue("Overlap", overlap, 2);
        context.Value("Flags", flags);
        context.Value("Color", color);
        const ZStoreContext shape = context.Child("Shape");
        shape.Values("Item", steps);
        shape.Children("Point", points,
                       [](const ZStoreContext& element, Point& point) { point.Store(element); });
    }
};

TEST(StoreContext, LeavesDefaultsOut) {
    ZStoreContext saving("settings");
    ZXMLItem& item = saving.GetItem();
    Settings changed;
    changed.depth = 0.25;
    changed.inverted = true;
    changed.projected = false;
    changed.title = "Slow";
    changed.Store(saving);
    EXPECT_EQ(item.GetName(), "settings");
    EXPECT_EQ(item.GetAttribute("Depth"), "0.250000000000");
    EXPECT_EQ(item.GetAttribute("Invert"), "1");
    EXPECT_EQ(item.GetAttribute("Project"), "0");
    EXPECT_EQ(item.GetAttribute("Mode"), "Up only");
    EXPECT_EQ(item.FindSubItem("Shape")->GetAttribute("Item2"), "0.500000");

    // Into the same element: nothing of the former settings stays.
    Settings().Store(saving);
    for (const char* name : {"Depth", "Invert", "Project", "Title"})
        EXPECT_FALSE(item.HasAttribute(name)) << name;
    EXPECT_EQ(item.GetAttributes().Count(), 4);
    EXPECT_EQ(item.FindSubItem("Shape")->GetSubItemCount(), 2);
}

TEST(StoreContext, LoadsWhatWasSaved) {
    Settings saved;
    saved.depth = 0.125;
    saved.projected = false;
    saved.title = u"Träge";
    saved.mode = ZRangeMode::Interval;
    saved.flags = 200;
    saved.color = ZColor(1, 2, 3, 4);
    saved.points = {{3}, {0}, {5}};
    ZStoreContext saving("settings");
    saved.Store(saving);

    Settings loaded;
    loaded.Store(ZStoreContext::Loading(saving.GetItem()));
    EXPECT_EQ(loaded.depth, 0.125);
    EXPECT_FALSE(loaded.projected);
    EXPECT_EQ(loaded.title, u"Träge");
    EXPECT_EQ(loaded.mode, ZRangeMode::Interval);
    EXPECT_EQ(loaded.flags, 200);
    EXPECT_EQ(loaded.color, ZColor(1, 2, 3, 4));
    EXPECT_EQ(loaded.steps[1], -1);
    ASSERT_EQ(loaded.points.Count(), 3);
    EXPECT_EQ(loaded.points[1].x, 0);
    EXPECT_EQ(loaded.points[2].x, 5);
}

TEST(StoreContext, GivesMissingSettingsTheirDefaults) {
    Settings settings;
    settings.depth = 0.1;
    settings.inverted = true;
    settings.title = "old";
    settings.Store(ZStoreContext());
    EXPECT_EQ(settings.depth, 0.5);
    EXPECT_FALSE(settings.inverted);
    EXPECT_EQ(settings.title, "");
    EXPECT_EQ(settings.mode, ZRangeMode::FullRange);
    EXPECT_EQ(settings.overlap, 2);
    EXPECT_EQ(settings.flags, 12);
    EXPECT_EQ(settings.steps[0], 0);
    EXPECT_TRUE(settings.points.IsEmpty());
}

TEST(StoreContext, LimitsOrIgnoresUnusableSettings) {
    ZStoreContext loading;
    ZXMLItem& item = loading.GetItem();
    item.SetAttribute("Depth", "1e999");
    item.SetAttribute("Mode", "sideways");
    item.SetAttribute("Overlap", "99999999999");
    item.SetAttribute("Flags", "300");
    Settings settings;
    settings.Store(loading);
    EXPECT_EQ(settings.depth, 0.5);
    EXPECT_EQ(settings.mode, ZRangeMode::FullRange);
    EXPECT_EQ(settings.overlap, std::numeric_limits<int>::max());
    EXPECT_EQ(settings.flags, 255);

    // Without a default in the call, an unknown name gives the fallback of the enumeration.
    auto size = ZSpectralAnalyzerFFTSize::Size1024;
    item.SetAttribute("Size", "8k");
    EXPECT_TRUE(loading.Value("Size", size));
    EXPECT_EQ(size, ZSpectralAnalyzerFFTSize::Size4096);
    EXPECT_FALSE(loading.Value("Other", size));

    ZStoreContext saving("settings");
    settings.depth = std::numeric_limits<double>::quiet_NaN();
    settings.Store(saving);
    EXPECT_FALSE(saving.GetItem().HasAttribute("Depth"));
}

// Some presets hold elements where others hold attributes.
TEST(StoreContext, ReadsNumberedValuesAlsoFromElements) {
    ZStoreContext loading;
    loading.GetItem().SetAttribute("Item0", "0.5");
    loading.GetItem().AddSubItem("Item1")->SetAttribute("value", "-0.25");
    double values[3] = {7, 7, 7};
    loading.Values("Item", values);
    EXPECT_EQ(values[0], 0.5);
    EXPECT_EQ(values[1], -0.25);
    EXPECT_EQ(values[2], 0);
}

}  // namespace
