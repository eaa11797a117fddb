#include <limits>

#include "tests/plugin/shell_fixture.h"

namespace {

TEST(Parameters, AreNumberedBySortKeyThenByTable) {
    const ShellFixture plugin;
    const char* const expected[] = {"Gain", "Character (Character)", "Amount (Character)", "Mode (Character)",
                                    "Invert (Character)", "Rate",
                                    // the same for each of the four multiparameters
                                    "MultiParameter 1", "Value (MultiParameter 1)",
                                    "MaxValue (MultiParameter 1)", "Range (MultiParameter 1)",
                                    "Switch time (MultiParameter 1)"};
    for (int index = 0; index < int(std::size(expected)); ++index)
        EXPECT_EQ(plugin.shell.GetParameterID(index), expected[index]);
    EXPECT_EQ(plugin.shell.GetParameterID(26), "LFO Shape");
    EXPECT_EQ(plugin.shell.GetParameterID(30), "Envelope delay");
    EXPECT_EQ(plugin.shell.GetParameterID(41), "Dry/wet");
    EXPECT_EQ(plugin.shell.GetParameterCount(), 42);
    EXPECT_EQ(plugin.shell.GetParameterSection(2), "Character");
    EXPECT_EQ(plugin.shell.GetParameterNameWithoutSection(2), "Amount");
}

TEST(Parameters, ReadBackWhatTheyShow) {
    ShellFixture plugin;
    for (int index = 0; index < plugin.shell.GetParameterCount(); ++index) {
        for (double position : {0.0, 0.21, 0.5, 0.83, 1.0}) {
            plugin.shell.SetParameter(index, position);
            const ZString text = plugin.shell.GetParameterValueName(index);
            const std::optional<double> read = plugin.shell.ParseParameterValueName(index, text);
            ASSERT_TRUE(read) << text.ToStdString();
            EXPECT_EQ(plugin.shell.GetParameterValueNameFrom01(index, *read), text)
                << plugin.shell.GetParameterID(index).ToStdString();
        }
    }
}

TEST(Parameters, FindNoValueInOtherTexts) {
    const ShellFixture plugin;
    for (int index = 0; index < plugin.shell.GetParameterCount(); ++index)
        for (const char* text : {"", "abc", "-inf dB"})
            EXPECT_FALSE(plugin.shell.ParseParameterValueName(index, text))
                << plugin.shell.GetParameterID(index).ToStdString() << ": " << text;
}

struct TextCase {
    const char* id;
    double position;
    const char* text;
};

TEST(Parameters, ShowTheirValues) {
    ShellFixture plugin;
    for (const auto& [id, position, text] : std::initializer_list<TextCase>{
             {"Gain", 0.5625, "+3.00 dB"},
             {"Dry/wet", 0.4, "40.0%"},
             {"Amount (Character)", 0.5, "19 steps"},
             {"Mode (Character)", 0.34, "Normal"},
             {"Mode (Character)", 1, "Hard"},
             {"Invert (Character)", 0.5, "On"},
             {"Character (Character)", 0.49, "Off"},
             {"Rate", 0.5, "2.500000"},
             {"LFO Shape", 1.0 / 3, "Sine"},
             {"Envelope attack", 0.5, "625 ms"},
             {"Envelope attack shape", 0.25, "-50.0%"},
         }) {
        plugin.Set(id, position);
        EXPECT_EQ(plugin.shell.GetParameterValueName(plugin.Find(id)), text) << id;
    }
}

// VST 2.4 hosts know positions in single precision only, and write back what they have read.
TEST(Parameters, KeepWholeNumbersInSinglePrecision) {
    ShellFixture plugin;
    const int index = plugin.Find("Amount (Character)");
    for (int value = -5; value <= 44; ++value) {
        plugin.effect.amount.Set(value);
        plugin.shell.SetParameter(index, float(plugin.shell.GetParameter(index)));
        EXPECT_EQ(plugin.effect.amount.value, value);
    }
}

TEST(Parameters, RefuseWhatTheyCannotBe) {
    ShellFixture plugin;
    plugin.shell.SetParameter(0, 0.7);
    constexpr double noNumber = std::numeric_limits<double>::quiet_NaN();
    plugin.shell.SetParameter(0, noNumber);
    EXPECT_DOUBLE_EQ(plugin.shell.GetParameter(0), 0.7);
    EXPECT_EQ(plugin.shell.GetParameterValueNameFrom01(0, noNumber), "");
    plugin.shell.SetParameter(0, 7);
    EXPECT_EQ(plugin.shell.GetParameter(0), 1);
    plugin.effect.gain.Set(100);
    EXPECT_EQ(plugin.shell.GetParameter(0), 1);
    const int count = plugin.shell.GetParameterCount();
    const auto state = plugin.GetState();
    for (int index : {-1, count, std::numeric_limits<int>::max()}) {
        plugin.shell.SetParameter(index, 0.3);
        EXPECT_EQ(plugin.shell.GetParameter(index), 0);
        EXPECT_TRUE(plugin.shell.GetParameterValueName(index).IsEmpty());
    }
    plugin.ExpectState(state);
}

TEST(Parameters, AreFoundUnderSimilarNames) {
    const ShellFixture plugin;
    EXPECT_EQ(plugin.shell.FindParameterByID("dry/WET"), plugin.Find("Dry/wet"));
    EXPECT_EQ(plugin.shell.FindParameterByID("Amount"), plugin.Find("Amount (Character)"));
    EXPECT_EQ(plugin.shell.FindParameterByID(""), 0);
    EXPECT_EQ(plugin.shell.FindParameterByID("#"), 0);
}

TEST(Parameters, RunUpdateOnceBeforeTheNextBlock) {
    ShellFixture plugin;
    plugin.Process({Samples(64), Samples(64)});
    const int updates = plugin.effect.updates;
    plugin.Set("Rate", 0.1);
    plugin.Set("Mode (Character)", 0);
    EXPECT_EQ(plugin.effect.updates, updates);
    plugin.Process({Samples(64), Samples(64)}, 32);
    EXPECT_EQ(plugin.effect.updates, updates + 1);
}

// The steps of a ramp over 512 samples, in pieces of 256.
class Ramps : public testing::Test {
protected:
    Ramps() {
        plugin.Load("<settings/>");
        Play(512);
    }
    std::vector<double> Play(int count) {
        plugin.Process({Samples(count), Samples(count)}, count);
        std::vector<double> gains;
        for (const auto& piece : plugin.TakePieces()) gains.push_back(piece.gain);
        return gains;
    }
    ShellFixture plugin;
};

TEST_F(Ramps, SpreadAChangeOverABlock) {
    plugin.Set("Gain", 1);
    EXPECT_EQ(Play(512), (std::vector<double>{0, 12}));
    EXPECT_EQ(plugin.effect.gain.Get(), 24);
    EXPECT_EQ(Play(512), std::vector<double>{24});
}

// Controls write into the value that they are bound to, and tell the plug-in later.
TEST_F(Ramps, SpreadAnEditThatNobodyHasToldOf) {
    EXPECT_EQ(Play(512), std::vector<double>{0});
    plugin.effect.gain.value = 24;
    EXPECT_EQ(Play(512), (std::vector<double>{0, 12}));
    EXPECT_EQ(Play(512), std::vector<double>{24});
}

TEST_F(Ramps, MoveAShapeBeforeItIsRead) {
    const auto getPeak = [this] { return plugin.effect.shape.GetValueAt(0.125); };
    const float sine = getPeak();
    plugin.Set("LFO Shape", static_cast<double>(ZSignalShape::Rectangle) / ZLastShape);
    Play(512);
    EXPECT_EQ(getPeak(), 1);
    plugin.Set("LFO Shape", static_cast<double>(ZSignalShape::Sine) / ZLastShape);
    Play(16);
    EXPECT_EQ(getPeak(), sine);
}

TEST_F(Ramps, DoNotComeBackAfterShortBlocks) {
    plugin.Set("Gain", 1);
    EXPECT_EQ(Play(100), std::vector<double>{24});
    EXPECT_EQ(Play(512), std::vector<double>{24});
}

// One parameter. Its ramp moves either a value of its own (`step`) or the parameter itself.
class Interrupter : public ZAutomationAdapter {
public:
    explicit Interrupter(bool hasInterpolated) : interpolated(hasInterpolated) {}
    void SetParameter(int, double newValue, int flags) override {
        (interpolating && interpolated && flags & ValueOnly ? step : value) = newValue;
        if (!(flags & ValueOnly)) step = newValue;
    }
    double GetParameter(int) const override { return value; }
    ZString GetParameterName(int) const override { return {}; }
    ZString GetParameterValueName(int) const override { return {}; }
    ZString GetParameterValueNameFrom01(int, double) const override { return {}; }
    bool IsParameterInterpolated(int) const override { return true; }
    void SetParameterInterpolating(int, bool on) override { interpolating = on; }
    bool HasInterpolatedValue() const override { return interpolated; }

    double value = 0;
    double step = 0;

private:
    const bool interpolated;
    bool interpolating = false;
};

TEST(Interpolation, KeepsWhatIsWrittenWhileItRuns) {
    for (bool interpolated : {false, true}) {
        Interrupter adapter(interpolated);
        ZParameterTable table;
        table.Add(adapter);
        table.Build();
        ZParameterInterpolation interpolation;
        interpolation.Build(table);

        adapter.SetParameter(0, 1, 0);
        ASSERT_TRUE(interpolation.Prepare(100));
        interpolation.Advance(50);
        EXPECT_EQ(interpolated ? adapter.step : adapter.value, 0.5);
        interpolation.OnWritten(0);
        adapter.SetParameter(0, 0.25, 0);
        interpolation.Advance(50);
        interpolation.Finish();
        EXPECT_EQ(adapter.value, 0.25);
    }
}

}  // namespace
