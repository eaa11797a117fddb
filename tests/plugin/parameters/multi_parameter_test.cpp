#include "tests/plugin/shell_fixture.h"

namespace {

TEST(MapModulation, KeepsToItsRange) {
    struct {
        double modulation, value, maximum, range;
        ZRangeMode mode;
        bool invert;
        double result;
    } const cases[] = {
        {1, 0.9, 0, 1, ZRangeMode::UpAndDown, false, 1},
        {-1, 0.9, 0, 1, ZRangeMode::UpAndDown, false, 0.8},
        {-1, 0.9, 0, 1, ZRangeMode::FullRange, false, 0},
        {1, 0.9, 0, 1, ZRangeMode::FullRange, false, 1},
        {0, 0.2, 0, 0.4, ZRangeMode::UpOnly, false, 0.4},
        {1, 0.2, 0, 0.4, ZRangeMode::DownOnly, false, 0},
        {0, 0.2, 0.6, 1, ZRangeMode::Interval, false, 0.4},
        {1, 0.2, 0.6, 1, ZRangeMode::Interval, true, 0.2},
        {1.4, 0.2, 0.6, 1, ZRangeMode::Interval, false, 0.6},
    };
    for (const auto& row : cases)
        EXPECT_NEAR(MapModulation(row.modulation, row.value, row.maximum, row.range, row.mode, row.invert),
                    row.result, 1e-12);
}

class MultiParameter : public testing::Test {
protected:
    void Play(int count) { plugin.Process({Samples(count), Samples(count)}, count); }
    void Learn(bool clear, std::initializer_list<std::pair<const char*, double>> changes) {
        multi.StartLearning(clear);
        for (const auto& [id, value] : changes) plugin.shell.SendAutomation(plugin.Find(id), value);
        multi.StopLearning();
    }
    ShellFixture plugin;
    ZMultiParameter& multi = *plugin.shell.multiParameters[0];
};

// Hosts send every parameter once after they have loaded a session.
TEST_F(MultiParameter, MovesNothingBeforeItHasTargets) {
    plugin.Set("Gain", 0.7);
    plugin.Set("MultiParameter 1", 0.5);
    EXPECT_DOUBLE_EQ(plugin.Get("Gain"), 0.7);
}

TEST_F(MultiParameter, MovesWhatItHasLearned) {
    Learn(true, {{"Gain", 0.3}, {"Gain", 0.7}, {"Rate", 0.9}, {"Rate", 0.1}});
    ASSERT_EQ(multi.GetTargetCount(), 2);
    plugin.Set("MultiParameter 1", 0.25);
    EXPECT_NEAR(plugin.Get("Gain"), 0.4, 1e-12);
    EXPECT_NEAR(plugin.Get("Rate"), 0.3, 1e-12);

    // New targets join the old ones, but never the multiparameter's own slider.
    const char* const itself = "MultiParameter 1";
    Learn(false, {{"Dry/wet", 0.0}, {"Dry/wet", 1.0}, {itself, 0.0}, {itself, 1.0}});
    EXPECT_EQ(multi.GetTargetCount(), 3);
    Learn(true, {});
    EXPECT_EQ(multi.GetTargetCount(), 1);
    EXPECT_FALSE(multi.GetTarget(0).enabled);
}

TEST_F(MultiParameter, RandomSettingsLeaveItAsItWasMade) {
    Learn(true, {{"Gain", 0.3}, {"Gain", 0.7}});
    plugin.shell.GenerateRandomSettings(1);
    const ZParameterToEdit& gain = multi.GetTarget(0);
    EXPECT_EQ((std::array{gain.value.value.Get(), gain.maxValue.value.Get(), multi.switchTime.value.Get()}),
              (std::array{0.3, 0.7, 1.0}));
}

// Three host parameters and two options refer to the first target.
TEST_F(MultiParameter, LearnsItsFirstTargetInPlaceOfTheEmptyOne) {
    Learn(false, {});
    plugin.Set("Gain", 0.7);
    multi.SetTargetParameter(0, plugin.Find("Gain"));
    plugin.Set("MultiParameter 1", 0.25);
    EXPECT_NEAR(plugin.Get("Gain"), 0.25, 1e-12) << "the empty target was switched off";

    plugin.Load("<settings/>");
    Learn(false, {{"Rate", 0.9}, {"Rate", 0.1}, {"Gain", 0.3}, {"Gain", 0.7}});
    ASSERT_EQ(multi.GetTargetCount(), 2);
    EXPECT_EQ(multi.GetTarget(0).GetID(), "Rate");
}

TEST_F(MultiParameter, ShowsAndReadsItsFirstParameter) {
    Learn(true, {{"Gain", 0.3}, {"Gain", 0.7}});
    const int index = plugin.Find("MultiParameter 1");
    EXPECT_EQ(plugin.shell.GetParameterValueName(index), "50.0%");
    multi.valueMode = ZMultiParameterValueMode::ByFirstParameter;
    EXPECT_EQ(plugin.shell.GetParameterValueNameFrom01(index, 0.75), "+4.80 dB");
    EXPECT_NEAR(plugin.shell.ParseParameterValueName(index, "4.8").value(), 0.75, 1e-6);
    for (const char* text : {"abc", "24 dB"}) EXPECT_FALSE(plugin.shell.ParseParameterValueName(index, text));

    // Links may lead in a circle.
    for (const char* id : {"MultiParameter 1", "Value (MultiParameter 1)"}) {
        multi.SetTargetParameter(0, plugin.Find(id));
        for (const char* shown : {"MultiParameter 1", "Value (MultiParameter 1)"}) {
            EXPECT_EQ(plugin.shell.GetParameterValueNameFrom01(plugin.Find(shown), 0.5), "50.0%");
            const auto read = plugin.shell.ParseParameterValueName(plugin.Find(shown), "50%");
            EXPECT_NEAR(read.value(), 0.5, 1e-6);
        }
        plugin.Set("MultiParameter 1", 0.3);
    }
}

TEST_F(MultiParameter, SwitchesOverTime) {
    plugin.Load("<settings/>");
    Learn(true, {{"Gain", 0.0}, {"Gain", 1.0}});
    plugin.Set("MultiParameter 1", 0);
    multi.switchTime.Set(0);
    multi.mode = ZMultiParameterMode::Switch;
    Play(100);
    EXPECT_EQ(plugin.Get("Gain"), 0);
    multi.switchTime.Set(0.1);
    plugin.TakePieces();

    plugin.Set("MultiParameter 1", 0.7);
    Play(960);
    EXPECT_NEAR(plugin.Get("Gain"), 0.2, 1e-9);
    EXPECT_EQ(plugin.TakePieces().size(), 4u);
    Play(480);
    plugin.Set("MultiParameter 1", 0.2);
    Play(960);
    EXPECT_NEAR(plugin.Get("Gain"), 0.1, 1e-9);

    // A trigger comes back by itself.
    Play(960);
    multi.mode = ZMultiParameterMode::Trigger;
    plugin.Set("MultiParameter 1", 1);
    Play(960);
    EXPECT_NEAR(plugin.Get("Gain"), 0.2, 1e-9);
    for (int block = 0; block < 20; ++block) Play(960);
    EXPECT_EQ(plugin.Get("Gain"), 0);
}

// The ramps that follow a host's change must not repeat the movement in the next block.
TEST_F(MultiParameter, SwitchesWithoutAnEcho) {
    Learn(true, {{"Gain", 0.0}, {"Gain", 1.0}});
    plugin.Set("MultiParameter 1", 0);
    multi.switchTime.Set(0.02);
    multi.mode = ZMultiParameterMode::Switch;
    Play(512);
    plugin.TakePieces();
    plugin.Set("MultiParameter 1", 1);
    for (int block = 0; block < 3; ++block) Play(512);
    const auto pieces = plugin.TakePieces();
    for (size_t i = 1; i < pieces.size(); ++i) EXPECT_GE(pieces[i].gain, pieces[i - 1].gain) << i;
    EXPECT_EQ(pieces.back().gain, 24);

    // A song begins with the switch where it was.
    ShellFixture reopened;
    reopened.Load(plugin.GetState());
    reopened.Process(Audio(2, Samples(512)));
    EXPECT_EQ(reopened.Get("Gain"), 1);
}

}  // namespace
