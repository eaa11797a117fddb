#include "plugin/modulators/lfo.h"

#include <thread>

#include "tests/plugin/shell_fixture.h"

namespace {

constexpr ZProduct product = [] {
    ZProduct modulated = ShellFixture::product;
    modulated.features.modulators = ZCreateLFO;
    return modulated;
}();

constexpr int Rate = 48000;
constexpr int Piece = 32;  // samples from one step of a modulator to the next

// The first modulator moves "Gain" over its whole range.
class LFO : public testing::Test {
protected:
    LFO() {
        lfo.enabled.Set(1);
        lfo.GetTarget(0).SetParameter(plugin.Find("Gain"));
    }
    ~LFO() override { EXPECT_EQ(plugin.allocations, 0u); }

    // Answers what the modulator has set last, from -1 to 1.
    double Play(const Samples& input) {
        plugin.Process({input, input}, Piece);
        return 2 * plugin.Get("Gain") - 1;
    }
    double Play(int count) { return Play(Samples(count)); }
    double PlayAt(double position) {
        plugin.shell.SetHostTime({.tempo = 120, .position = position});
        return Play(Piece);
    }
    void PlayNote(bool on, int note = 60, int channel = 0, double velocity = 0.5) {
        plugin.shell.ProcessNotePerform(0, 0, channel, note, velocity, on);
    }

    ShellFixture plugin{2, 1024, product};
    ZLFO& lfo = static_cast<ZLFO&>(*plugin.shell.modulators[0]);
};

double Sine(double phase) {
    return std::sin(2 * std::numbers::pi * phase);
}

}  // namespace

TEST_F(LFO, FollowsItsShape) {
    lfo.frequency.Set(0.5);
    EXPECT_NEAR(Play(100 * Piece), Sine(0.5 * 99 * Piece / Rate), 1e-3);
    lfo.highSpeed = true;
    EXPECT_NEAR(Play(100 * Piece), Sine((0.5 * 100 + 5 * 99) * Piece / Rate), 1e-3);

    // The effect hears every step, also within a long block.
    plugin.TakePieces();
    plugin.Process({Samples(1024), Samples(1024)}, 1024);
    const auto pieces = plugin.TakePieces();
    ASSERT_EQ(pieces.size(), 32u);
    for (int piece = 0; piece < 32; ++piece)
        EXPECT_NEAR(pieces[piece].gain, 24 * Sine((0.5 * 100 + 5 * (100 + piece)) * Piece / Rate), 0.03);

    lfo.GetTarget(0).invert = true;
    EXPECT_NEAR(Play(Piece), -Sine((0.5 * 100 + 5 * 132) * Piece / Rate), 1e-3);

    lfo.enabled.Set(0);
    plugin.Set("Gain", 0.3);
    Play(Piece);
    EXPECT_DOUBLE_EQ(plugin.Get("Gain"), 0.3);
}

TEST_F(LFO, FollowsTheHost) {
    lfo.highSpeed = true;
    lfo.sync.enabled = true;  // a quarter note, a quarter of it ahead
    for (double position : {0.0, 0.1, 7.6})
        EXPECT_NEAR(PlayAt(position), Sine(position + 0.25), 1e-3) << position;
}

TEST_F(LFO, RestartsWithNotes) {
    struct {
        int channel;
        double velocity;
        bool restarts;
    } const cases[] = {{3, 0.5, true}, {3, 1, true}, {3, 0.4, false}, {2, 0.5, false}};
    lfo.reset.enabled = true;
    lfo.reset.phase = 0.25;
    lfo.reset.channel = 4;
    lfo.reset.minVelocity = 0.5;
    for (const auto& row : cases) {
        lfo.reset.phase = 0.5;
        PlayNote(true, 60, 3, 1);
        lfo.reset.phase = 0.25;
        PlayNote(true, 60, row.channel, row.velocity);
        EXPECT_NEAR(Play(Piece), row.restarts ? 1 : 0, 1e-3);
    }
}

TEST_F(LFO, FollowsTheLoudness) {
    struct {
        ZLFOFollowerMode mode;
        double decibels;
        double level;
    } const cases[] = {
        {ZLFOFollowerMode::Logarithmic, -10, 0.8}, {ZLFOFollowerMode::Logarithmic, -60, 0},
        {ZLFOFollowerMode::Linear, -20, 0.0971},   {ZLFOFollowerMode::Squared, -20, 0.3116},
        {ZLFOFollowerMode::Linear, 6, 1},
    };
    lfo.SetMode(ZLFOMode::Envelope);
    for (const auto& row : cases) {
        lfo.follower.mode = row.mode;
        const Samples input(2 * Rate, float(std::pow(10, row.decibels / 20)));
        EXPECT_NEAR(Play(input), 2 * row.level - 1, 2e-3) << row.decibels;
    }

    // Of two equal tones only the one within the band is heard.
    lfo.follower.mode = ZLFOFollowerMode::Logarithmic;
    lfo.follower.bandPassMin.Set(std::log10(2000));
    EXPECT_GT(Play(MakeSine(8000, Rate)), 0.6);
    EXPECT_LT(Play(MakeSine(100, Rate)), -0.3);
}

TEST_F(LFO, HearsNoBangWhenItsBandJumps) {
    lfo.SetMode(ZLFOMode::Envelope);
    lfo.follower.bandPassMin.Set(std::log10(5000));
    Samples tone = MakeSine(8000, Rate / 4);
    for (float& sample : tone) sample *= 0.1f;
    const double level = Play(tone);
    lfo.follower.bandPassMin.Set(std::log10(30));
    tone.resize(Rate / 50);
    EXPECT_NEAR(Play(tone), level, 0.1);
}

// Products without a side-chain have no second bus.
TEST_F(LFO, ListensToTheSideChain) {
    const Samples loud(Rate, 1), silence(Rate);
    const float* inputs[2 * ZPorts::PlacesPerBus] = {silence.data(), silence.data()};
    inputs[ZPorts::PlacesPerBus] = inputs[ZPorts::PlacesPerBus + 1] = loud.data();
    lfo.SetMode(ZLFOMode::Envelope);
    lfo.sideChain = true;
    for (int busCount : {2, 1}) {
        for (int piece = 0; piece < 2; ++piece) lfo.Process({{}, inputs, busCount, 2, Rate});
        EXPECT_NEAR(plugin.Get("Gain"), busCount - 1, 1e-3);
    }
}

TEST_F(LFO, ReadsAndMixesItsShape) {
    lfo.SetMode(ZLFOMode::Envelope);
    lfo.follower.project = true;
    lfo.follower.phase.Set(0);
    lfo.follower.intervalSize.Set(0.25);
    const Samples loud(Rate, 1);
    EXPECT_NEAR(Play(loud), 1, 1e-3);

    lfo.reset.enabled = true;
    lfo.frequency.Set(0.001);
    lfo.follower.lfoModulation.Set(0.75);
    EXPECT_NEAR(Play(loud), 0.25 + 0.75 * Sine(0.1 + 0.001), 0.03);
}

TEST_F(LFO, PlaysItsEnvelope) {
    lfo.SetMode(ZLFOMode::MIDIEnvelope);
    const auto expectLevel = [this](double level) { EXPECT_NEAR(Play(Rate / 5), 2 * level - 1, 1e-3); };
    // A note-off without a note-on does nothing.
    PlayNote(false, 50);
    lfo.ProcessNote(1, 50, 0, false);
    expectLevel(0);
    PlayNote(true, 60);
    PlayNote(true, 62);
    expectLevel(0.5);
    PlayNote(false, 60);
    expectLevel(0.5);
    PlayNote(false, 62);
    expectLevel(0);

    // A note that ends while the modulator is in another mode.
    PlayNote(true);
    expectLevel(0.5);
    lfo.SetMode(ZLFOMode::Normal);
    PlayNote(false);
    lfo.SetMode(ZLFOMode::MIDIEnvelope);
    expectLevel(0);
    PlayNote(true);
    expectLevel(0.5);
    lfo.envelope.SetMode(ZLFOEnvelopeMode::Audio);
    expectLevel(0);

    Play(Samples(Rate / 5, 0.9f));
    EXPECT_NEAR(Play(Samples(Piece, 0.9f)), 0, 1e-3);
    expectLevel(0);
}

// A program change ends the notes that are held. When their keys are released, newer notes go on.
TEST_F(LFO, HoldsNotesThatAreNewerThanTheSettings) {
    const auto expectLevel = [this](double level) { EXPECT_NEAR(Play(Rate / 5), 2 * level - 1, 1e-3); };
    for (const ZLFOMode before : {ZLFOMode::MIDIEnvelope, ZLFOMode::Normal}) {
        lfo.SetMode(before);
        PlayNote(true, 60);
        lfo.SetMode(ZLFOMode::MIDIEnvelope);
        plugin.shell.InitProcessing();
        PlayNote(true, 62);
        PlayNote(false, 60);
        expectLevel(0.5);
        PlayNote(false, 62);
        expectLevel(0);
    }
    // Where the keyboard is transposed meanwhile, up an octave and later down again, notes end as others.
    for (const auto& [struck, released] : {std::pair{60, 72}, {72, 60}}) {
        PlayNote(true, struck);
        PlayNote(false, released);
        expectLevel(0);
        plugin.shell.InitProcessing();
    }
}

// However long the pieces are, a note sounds until it ends; and its attack takes its time.
TEST_F(LFO, HoldsNotesInLongPieces) {
    plugin.Load("<settings MaxLFOBlockSize=\"8192\"/>");
    lfo.enabled.Set(1);
    lfo.GetTarget(0).SetParameter(plugin.Find("Gain"));
    lfo.SetMode(ZLFOMode::MIDIEnvelope);
    lfo.envelope.adsr.attack = 0.01;
    lfo.envelope.adsr.UpdateEnvelope();
    PlayNote(true);
    for (int block = 0; block < 8; ++block) plugin.Process({Samples(1024), Samples(1024)}, 1024);
    EXPECT_NEAR(Play(Piece), 0, 1e-3);
    PlayNote(false);
    EXPECT_NEAR(Play(Rate / 5), -1, 1e-3);
}

TEST_F(LFO, ForgetsTheLoudnessOnlyWhenTheHostStartsAnew) {
    lfo.SetMode(ZLFOMode::Envelope);
    Play(Samples(Rate, 1));
    plugin.shell.SetSinc(true);
    EXPECT_GT(Play(Piece), 0.9);
    plugin.shell.InitProcessing();
    EXPECT_EQ(Play(Piece), -1);
}

// Notes count from their own time on, not from the start of the block, in whatever order they are sent.
TEST_F(LFO, HearsNotesWhereTheyLie) {
    std::vector<std::array<double, 3>> heard;
    plugin.effect.whileProcessing = [&] {
        heard.push_back({double(plugin.effect.notes.last), plugin.effect.notes.bend, plugin.Get("Gain")});
    };
    heard.reserve(64);
    lfo.frequency.value = 0;
    lfo.reset.enabled = true;
    lfo.reset.phase = 0.25;
    plugin.shell.ProcessPitchBend(0, 0, 0, 1);
    plugin.shell.ProcessPitchBend(700, 0, 0, 0);
    plugin.shell.ProcessNotePerform(700, 0, 0, 72, 1, true);
    plugin.shell.ProcessNotePerform(100, 0, 0, 60, 1, true);
    plugin.shell.ProcessNotePerform(90, 0, 0, 60, 1, false);    // never played before the note-on
    plugin.shell.ProcessNotePerform(5000, 0, 0, 72, 1, false);  // behind the end of the block
    plugin.Process({Samples(1024), Samples(1024)}, 1024);
    ASSERT_EQ(heard.size(), 32u);
    for (int piece = 0; piece < 32; ++piece) {
        const bool isFirstHeard = piece >= 100 / Piece, isSecondHeard = piece >= 700 / Piece;
        const std::array<double, 3> expected = {isSecondHeard  ? 72.0
                                                : isFirstHeard ? 60.0
                                                               : -1.0,
                                                isSecondHeard ? 0.0 : 1.0, isFirstHeard ? 1.0 : 0.5};
        EXPECT_EQ(heard[piece], expected) << piece;
    }
    EXPECT_EQ(plugin.effect.notes.sounding, 0);
}

// Also where nothing else cuts the block, up-sampled, and in one longer than the host has announced.
TEST_F(LFO, HearsANoteWhereItLiesInAnyBlock) {
    lfo.enabled.Set(0);
    plugin.shell.SetBlockSize(512);
    plugin.shell.SetUpsampling(2, true);
    int unheard = 0;
    plugin.effect.whileProcessing = [&] {
        if (plugin.effect.notes.last < 0) unheard += plugin.effect.pieces[plugin.effect.pieceCount - 1].count;
    };
    plugin.shell.ProcessNotePerform(700, 0, 0, 60, 1, true);
    plugin.Process({Samples(1024), Samples(1024)}, 1024);
    EXPECT_EQ(unheard, 2 * 700 / Piece * Piece);
}

TEST_F(LFO, HearsANoteOfABlockInWhichSettingsBeginToChange) {
    lfo.frequency.value = 0;
    lfo.reset.enabled = true;
    lfo.reset.phase = 0.25;
    std::thread change;
    double gain = 0;
    plugin.effect.whileProcessing = [&] {
        gain = plugin.Get("Gain");
        if (change.joinable()) return;
        change = std::thread([this] { plugin.shell.SetSinc(true); });
        while (!plugin.shell.IsSinc()) std::this_thread::yield();
    };
    plugin.shell.ProcessNotePerform(500, 0, 0, 60, 1, true);
    plugin.Process({Samples(1024), Samples(1024)}, 1024);
    change.join();
    EXPECT_EQ(gain, 1);
    plugin.allocations = 0;  // starting the thread has allocated
}

// After new settings the plug-in is silent for a moment, in which a note would lose its beginning.
TEST_F(LFO, HearsANoteRightAfterNewSettings) {
    lfo.enabled.Set(0);
    plugin.effect.latency = 1000;
    const Audio input(2, Samples(480, 0.5f));
    for (const bool isPlayed : {false, true}) {
        plugin.Process(Audio(2, Samples(4800, 0.5f)));
        plugin.shell.SetSinc(isPlayed);
        if (isPlayed) plugin.shell.ProcessNotePerform(200, 0, 0, 60, 1, true);
        plugin.Process(input);
        EXPECT_NEAR(plugin.Process(input)[0].back(), isPlayed ? 0.5 : 0, 1e-3);
    }
}

// Until that note begins, a generator still plays its previous one, which must not be heard.
TEST_F(LFO, NewSettingsBeginWithTheNoteOfTheirFirstBlock) {
    lfo.enabled.Set(0);
    for (const int noteStart : {-1, 400, 5000}) {  // none, one in the first block, one behind its end
        const bool isPlayed = noteStart >= 0;
        const Samples before = plugin.Process(Audio(2, Samples(4800, 0.5f)))[0];
        plugin.shell.SetSinc(!plugin.shell.IsSinc());
        if (isPlayed) plugin.shell.ProcessNotePerform(noteStart, 0, 0, 60, 1, true);
        const Samples after = plugin.Process(Audio(2, Samples(960, 0.5f)), 480)[0];
        ExpectGlide(before, after);
        EXPECT_NEAR(after[300], isPlayed ? 0 : 0.5, 1e-3);
        EXPECT_NEAR(after.back(), 0.5, 1e-3);
    }
}

TEST_F(LFO, WalksRandomly) {
    lfo.SetMode(ZLFOMode::Random);
    const double levels[] = {0.961425, 0.922850, 0.880125, 0.845701, 0.576776, 0.760250, 0.042573};
    for (int beat = 0; beat < 6; ++beat) {
        EXPECT_NEAR(PlayAt(beat), 2 * levels[beat] - 1, 1e-5);
        lfo.randomizer.smoothness.Set(0);
        EXPECT_NEAR(PlayAt(beat + 0.25), 2 * (levels[beat] * 0.75 + levels[beat + 1] * 0.25) - 1, 1e-5);
        lfo.randomizer.smoothness.Set(1);
    }
    lfo.randomizer.speed.Set(1);
    EXPECT_NEAR(PlayAt(1.5), 2 * levels[3] - 1, 1e-5);

    // Without the host's time, a beat lasts half a second.
    lfo.randomizer.speed.Set(0);
    plugin.shell.SetHostTime({});
    EXPECT_NEAR(Play(Rate), 2 * levels[2] - 1, 0.01);
}

TEST_F(LFO, FollowsThePitch) {
    lfo.SetMode(ZLFOMode::Pitch);
    lfo.pitch.stabilization.Set(0);
    const auto getPosition = [](double frequency) { return 2 * std::log10(frequency / 20) / 3 - 1; };
    EXPECT_NEAR(Play(MakeSine(450, Rate)), getPosition(450), 1e-3);
    EXPECT_NEAR(Play(Rate), getPosition(450), 5e-3);

    lfo.pitch.autoTune = true;
    lfo.pitch.autoTuneSpeed.Set(1);
    lfo.pitch.autoTuneDepth.Set(1);
    lfo.pitch.shiftOctaves.Set(1);
    EXPECT_NEAR(Play(MakeSine(450, Rate)), getPosition(880), 1e-3);
}

TEST_F(LFO, KeepsItsSettings) {
    const auto change = [](ZPluginParameterInfo& row) { row.Set((row.minimum + 3 * row.maximum) / 4); };
    for (ZLFOSource* source :
         std::initializer_list<ZLFOSource*>{&lfo.follower, &lfo.envelope, &lfo.randomizer, &lfo.pitch}) {
        for (const auto& row : source->GetRows()) change(*row.info);
        source->project = true;
    }
    change(lfo.frequency);
    lfo.highSpeed = lfo.sideChain = lfo.follower.maximize = lfo.pitch.autoTune = lfo.sync.enabled = true;
    lfo.reset.enabled = true;
    lfo.reset.minVelocity = lfo.reset.maxVelocity = lfo.reset.phase = 0.4;
    lfo.reset.channel = 7;
    lfo.envelope.SetMode(ZLFOEnvelopeMode::Audio);
    lfo.envelope.adsr.hold = 0.3;
    lfo.shape.shape = 3;
    lfo.SetMode(ZLFOMode::Random);
    lfo.GetTarget(0).valueBackup = 0.6;

    const std::vector<std::string> state = plugin.GetState();
    ShellFixture other(2, 1024, product);
    EXPECT_NE(other.GetState(), state);
    other.Load(state);
    other.ExpectState(state);
    // A fresh state leaves nothing of the old one.
    const std::vector<std::string> fresh = ShellFixture(2, 1024, product).GetState();
    other.Load(fresh);
    other.ExpectState(fresh);
}

TEST_F(LFO, ReadsOldAndBrokenSettings) {
    ZParameterToEdit* const first = &lfo.GetTarget(0);
    plugin.Load(R"(<settings><LFOs><LFO0 Enabled="1" Mode="Pitch" ParameterName="Rate" Value="0.2">
        <Envelope Enabled="1" BandPassQ="0" Attack="-1"/><Pitch Accuracy="3"/>
        <MIDIReset Channel="-5" MaxVelocity="7"/></LFO0></LFOs></settings>)");
    EXPECT_TRUE(lfo.IsRunning());
    EXPECT_EQ(lfo.GetMode(), ZLFOMode::Envelope);
    EXPECT_EQ(&lfo.GetTarget(0), first);
    EXPECT_EQ(first->GetID(), "Rate");
    EXPECT_EQ(first->value.value, 0.2);

    EXPECT_EQ(lfo.follower.bandPassQ.value, 0.05);
    EXPECT_EQ(lfo.follower.attack.value, 0);
    EXPECT_EQ(lfo.pitch.accuracy.value, 1);
    EXPECT_EQ(lfo.reset.channel, 0);
    EXPECT_EQ(lfo.reset.maxVelocity, 1);
    // For a missing setting, the default is not that of a new modulator.
    EXPECT_EQ(lfo.envelope.rmsLength.value, 0.5);
    EXPECT_EQ(lfo.pitch.threshold.value, 0);
    EXPECT_EQ(lfo.follower.mode, ZLFOFollowerMode::Linear);
    EXPECT_TRUE(lfo.follower.project);

    plugin.Load(
        R"(<settings><LFOs><LFO0 Enabled="1"><Parameter ParameterName="Amount"/><Parameter ParameterName="Gain"/>
        <Parameter ParameterName="Rate" ValueBackup="0.3"/></LFO0></LFOs></settings>)");
    ASSERT_EQ(lfo.GetTargetCount(), 3);
    EXPECT_EQ(&lfo.GetTarget(0), first);
    EXPECT_EQ(first->GetID(), "Amount");
    EXPECT_EQ(lfo.GetTarget(2).GetID(), "Rate");
    EXPECT_EQ(lfo.GetTarget(2).valueBackup, 0.3);
}

// A negative zero is within the range, but nothing must be divided by it.
TEST_F(LFO, FollowsAtOnceWithoutTimes) {
    plugin.Load(R"(<settings><LFOs><LFO0 Enabled="1" Mode="Envelope" ParameterName="Gain">
        <Envelope Project="0" Attack="-0" Release="0"/></LFO0></LFOs></settings>)");
    EXPECT_NEAR(Play(Samples(2 * Piece, 1)), 1, 1e-3);
    EXPECT_NEAR(Play(2 * Piece), -1, 1e-3);
}

// When a modulator releases a target, the parameter returns to the value that the user has set.
TEST_F(LFO, LeavesItsTargetsWhereTheUserHasLeftThem) {
    const int gain = plugin.Find("Gain"), rate = plugin.Find("Rate");
    const auto switchByHost = [&](bool on) { plugin.Set("Enabled (LFO 1)", on); };
    const auto moveByHand = [&](int parameter, double value) {
        plugin.shell.SetParameter(parameter, value);
        plugin.shell.SendAutomation(parameter, value);
    };
    const struct {
        const char* what;
        std::function<void()> act;
    } cases[] = {
        {"on and off", [&] { lfo.SetEnabled(true), Play(Rate), lfo.SetEnabled(false); }},
        {"host on, user off", [&] { switchByHost(true), Play(Rate), lfo.SetEnabled(false); }},
        {"user on, host off", [&] { lfo.SetEnabled(true), Play(Rate), switchByHost(false); }},
        {"on twice", [&] { lfo.SetEnabled(true), Play(Rate), switchByHost(true), switchByHost(false); }},
        {"another parameter while off", [&] { lfo.SetTargetParameter(0, rate); }},
        {"another parameter while on",
         [&] { lfo.SetEnabled(true), Play(Rate), lfo.SetTargetParameter(0, rate), Play(Rate); }},
        {"deleted while off", [&] { lfo.InsertTarget(1, rate), lfo.RemoveTarget(0); }},
        {"deleted while on",
         [&] { lfo.InsertTarget(1, rate), lfo.SetEnabled(true), Play(Rate), lfo.RemoveTarget(0); }},
        {"learned while on",
         [&] {
             lfo.SetEnabled(true), Play(Rate), lfo.StartLearning(false);
             for (double value : {0.9, 0.4}) moveByHand(rate, value);
             lfo.StopLearning(), Play(Rate);
             EXPECT_NE(plugin.Get("Rate"), 0.4);
         }},
        {"cleared while on", [&] { lfo.SetEnabled(true), Play(Rate), lfo.StartLearning(true); }},
        {"switched off in the list",
         [&] {
             lfo.SetEnabled(true), Play(Rate), lfo.EnableTarget(0, false);
             EXPECT_NEAR(plugin.Get("Gain"), 0.7, 1e-6);
             moveByHand(gain, 0.2), Play(Rate), lfo.SetEnabled(false);
             EXPECT_NEAR(plugin.Get("Gain"), 0.2, 1e-6);
             moveByHand(gain, 0.7);
         }},
        {"pasted from where the target was elsewhere",
         [&] {
             ZXMLItem copied;
             plugin.Set("Gain", 0.2), lfo.SetEnabled(true), lfo.Store(ZStoreContext::Saving(copied));
             lfo.SetEnabled(false), plugin.Set("Gain", 0.7), lfo.Paste(copied), Play(Rate);
         }},
        {"a state in which it is off",
         [&] {
             plugin.Load(R"(<settings parametergain="9.6" parameterrate="1.6"><LFOs><LFO0>
                 <Parameter ParameterName="Gain" ValueBackup="0.1"/></LFO0></LFOs></settings>)");
             lfo.SetTargetParameter(0, rate);
         }},
        {"a state in which it is on",
         [&] {
             plugin.Load(R"(<settings parametergain="-9" parameterrate="1.6"><LFOs><LFO0 Enabled="1">
                 <Parameter ParameterName="Gain" ValueBackup="0.7"/><Parameter ParameterName="Rate"/>
                 </LFO0></LFOs></settings>)");
             Play(Rate);
         }},
        {"a state in which a target is off",
         [&] {
             plugin.Load(R"(<settings parametergain="9.6" parameterrate="1.6"><LFOs><LFO0 Enabled="1">
                 <Parameter ParameterName="Rate"/><Parameter ParameterName="Gain" ParameterEnabled="0"
                 ValueBackup="0.1"/></LFO0></LFOs></settings>)");
             Play(Rate);
         }},
        {"a state in which it moves a multiparameter",
         [&] {
             plugin.Load(R"(<settings parametergain="9.6" parameterrate="1.6"><LFOs><LFO0 Enabled="1">
                 <Parameter ParameterName="MultiParameter 1"/></LFO0></LFOs><MultiParameters><MultiParameter0
                 Value="0.7" ParameterName="Gain" FullRange="1"/></MultiParameters></settings>)");
             Play(Rate);
         }},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.what);
        plugin.Load("<settings/>");
        plugin.Set("Gain", 0.1);
        lfo.SetTargetParameter(0, gain);
        plugin.Set("Gain", 0.7);
        plugin.Set("Rate", 0.4);
        test.act();
        lfo.SetEnabled(false);
        Play(Piece);
        EXPECT_NEAR(plugin.Get("Gain"), 0.7, 1e-6);
        EXPECT_NEAR(plugin.Get("Rate"), 0.4, 1e-6);
    }
}

// Hosts store automation by these numbers.
TEST_F(LFO, ShowsItsParametersInTheirOrder) {
    const char* const expected[] = {"Enabled (LFO 1)",
                                    "Value (LFO 1)",
                                    "Range (LFO 1)",
                                    "Frequency (LFO 1)",
                                    "MaxValue (LFO 1)",
                                    "LFO 1 Shape",
                                    "LFO 1 Shape custom morph",
                                    "LFO 1 Shape step sequencer",
                                    "LFO 1 Shape smoothness",
                                    "Follower attack (LFO 1)",
                                    "Follower release (LFO 1)",
                                    "Follower phase (LFO 1)",
                                    "Follower interval size (LFO 1)",
                                    "Follower threshold (LFO 1)",
                                    "Envelope threshold on (LFO 1)",
                                    "Envelope threshold off (LFO 1)",
                                    "Envelope RMS length (LFO 1)",
                                    "Envelope phase (LFO 1)",
                                    "Envelope interval size (LFO 1)",
                                    "LFO 1 Envelope delay",
                                    "LFO 1 Envelope attack",
                                    "LFO 1 Envelope hold",
                                    "LFO 1 Envelope decay",
                                    "LFO 1 Envelope release",
                                    "LFO 1 Envelope sustain",
                                    "LFO 1 Envelope smoothing",
                                    "LFO 1 Envelope attack shape",
                                    "LFO 1 Envelope decay shape",
                                    "LFO 1 Envelope release shape",
                                    "LFO 1 Envelope reserved",
                                    "Follower bandpass min (LFO 1)",
                                    "Follower bandpass max (LFO 1)",
                                    "Follower bandpass Q (LFO 1)",
                                    "Follower level min (LFO 1)",
                                    "Follower level max (LFO 1)",
                                    "Follower LFO modulation (LFO 1)",
                                    "Envelope LFO modulation (LFO 1)",
                                    "Randomizer LFO modulation (LFO 1)",
                                    "Randomizer speed (LFO 1)",
                                    "Randomizer smoothness (LFO 1)",
                                    "Envelope phase (LFO 1) 2",
                                    "Envelope interval size (LFO 1) 2",
                                    "Pitch LFO modulation (LFO 1)",
                                    "Shift octaves (LFO 1)",
                                    "Shift semitones (LFO 1)",
                                    "Shift cents (LFO 1)",
                                    "Pitch min frequency (LFO 1)",
                                    "Pitch max frequency (LFO 1)",
                                    "Pitch auto-tune speed (LFO 1)",
                                    "Pitch auto-tune depth (LFO 1)",
                                    "Pitch threshold (LFO 1)",
                                    "Pitch detection accuracy (LFO 1)",
                                    "Pitch min recognized frequency (LFO 1)",
                                    "Pitch max recognized frequency (LFO 1)",
                                    "Pitch stabilization (LFO 1)"};
    std::vector<ZString> ids;
    for (int index = 0; index < plugin.shell.GetParameterCount(); ++index) {
        const ZString id = plugin.shell.GetParameterID(index);
        EXPECT_EQ(plugin.shell.FindParameterByID(id), index);
        if (id.FindNoCase("LFO 1") >= 0) ids.push_back(id);
    }
    EXPECT_EQ(ids, std::vector<ZString>(std::begin(expected), std::end(expected)));
}

TEST_F(LFO, RandomizesEverything) {
    int running = 0;
    for (int draw = 0; draw < 30; ++draw) {
        plugin.shell.GenerateRandomSettings(1);
        running += lfo.IsRunning();
        const Audio output = plugin.Process({MakeNoise(3000), MakeNoise(3000)});
        for (float sample : output[0]) ASSERT_TRUE(std::isfinite(sample));
    }
    EXPECT_GT(running, 3);
    EXPECT_LT(running, 27);
}
