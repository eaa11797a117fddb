#include "plugin/audio/host_sync.h"

#include <gtest/gtest.h>

#include "tests/support/print.h"
#include "values/store_context.h"

namespace {

ZAudioPluginHostSync MakeSync(const char* length, const char* type = "Straight") {
    ZAudioPluginHostSync sync;
    sync.enabled = true;
    sync.length.Set(sync.length.FindEntry(length));
    sync.type.Set(sync.type.FindEntry(type));
    sync.UpdateRateFactor();
    return sync;
}

}  // namespace

TEST(HostSync, FollowsTheHost) {
    struct Case {
        ZAudioPluginHostSync sync;
        ZHostTimeInfo time;
        double phase;             // 0.1 while it runs freely
        double periodsPerSecond;  // 5 while it runs freely
    };
    ZAudioPluginHostSync off = MakeSync("1 / 4");
    off.enabled = false;
    const Case cases[] = {
        {off, {120, 3}, 0.1, 5},
        {MakeSync("1 / 4"), {}, 0.1, 5},
        {MakeSync("1 / 4"), {.tempo = 120}, 0.1, 2},
        {MakeSync("1 / 4"), {120, 3}, 0.25, 2},
        {MakeSync("1"), {120, 3}, 0, 0.5},
        {MakeSync("1 / 4", "Triplets"), {120, 3.5}, 0.5, 3},
        {MakeSync("1 / 4", "Dotted"), {90, 0.375}, 0.75, 2},
        {MakeSync("128"), {120, 256}, 0.75, 1.0 / 256},
    };
    for (const Case& test : cases) {
        double phase = 0.1, increment = 5.0 / 48000;
        test.sync.ComputePhase(test.time, phase, increment, 48000);
        EXPECT_NEAR(phase, test.phase, 1e-12) << &test - cases;
        EXPECT_NEAR(increment * 48000, test.periodsPerSecond, 1e-9) << &test - cases;
    }
}

TEST(HostSync, ASecondOneHasKeysAndNamesOfItsOwn) {
    ZAudioPluginHostSync sync("2", ZAudioPluginHostSync::LengthNames::HalfPeriod);
    sync.enabled = true;
    for (const ZPluginParameterInfo* row : sync.GetRows()) EXPECT_TRUE(row->key.ToStdString().ends_with('2'));
    EXPECT_EQ(sync.length.GetEntry(sync.length.GetIndex()), "1 / 8");
    EXPECT_EQ(sync.GetSyncLength({.tempo = 120}, 48000), 24000);
}

TEST(HostSync, LengthInSamples) {
    EXPECT_EQ(MakeSync("1 / 4").GetSyncLength({.tempo = 120}, 48000), 24000);
    EXPECT_EQ(MakeSync("1 / 4").GetSyncLength({}, 48000), 0);
    EXPECT_EQ(MakeSync("1 / 4").GetSyncLength({.tempo = 0}, 48000), 0);
    EXPECT_EQ(ZAudioPluginHostSync().GetSyncLength({.tempo = 120}, 48000), 0);
    EXPECT_EQ(MakeSync("128").GetSyncLength({.tempo = 1e-6}, 48000), INT_MAX);
}

TEST(HostSync, SettingsWithoutParameters) {
    ZStoreContext saving("Sync");
    ZAudioPluginHostSync().Store(saving);
    EXPECT_EQ(saving.GetItem().GetAttributes().Count(), 1);
    EXPECT_EQ(saving.GetItem().GetAttribute("Length"), "2");

    ZAudioPluginHostSync sync = MakeSync("1 / 16", "Dotted");
    sync.phase.Set(0.5);
    sync.Store(saving);
    ZAudioPluginHostSync loaded;
    loaded.Store(ZStoreContext::Loading(saving.GetItem()));
    EXPECT_TRUE(loaded.enabled);
    EXPECT_EQ(loaded.length.GetIndex(), sync.length.GetIndex());
    EXPECT_EQ(loaded.type.GetIndex(), 2);
    EXPECT_EQ(loaded.phase.Get(), 0.5);

    loaded.Store(ZStoreContext());
    EXPECT_FALSE(loaded.enabled);
    EXPECT_EQ(loaded.length.GetEntry(loaded.length.GetIndex()), "1");
    EXPECT_EQ(loaded.phase.Get(), 0.25);

    // Settings from outside never leave their ranges.
    saving.GetItem().SetAttribute("Length", "2147483647");
    saving.GetItem().SetAttribute("Type", "-7");
    saving.GetItem().SetAttribute("Phase", "7");
    loaded.Store(ZStoreContext::Loading(saving.GetItem()));
    EXPECT_EQ(loaded.length.GetIndex(), 14);
    EXPECT_EQ(loaded.type.GetIndex(), 0);
    EXPECT_EQ(loaded.phase.Get(), 1);
}

TEST(HostSync, LengthsOfFormerVersions) {
    for (const auto& [name, value, index] : {std::tuple{"parametersynclength", "5", 9},
                                             {"parametersynclength_", "5", 8},
                                             {"other", "5", 9},
                                             {"parametersynclength", "-2000000000", 0},
                                             {"parametersynclength_", "2147483647", 14}}) {
        ZStoreContext context;
        context.GetItem().SetAttribute(name, value);
        ZAudioPluginHostSync sync;
        sync.LoadLegacyLength(context);
        EXPECT_EQ(sync.length.GetIndex(), index) << name << " = " << value;
    }
}
