#include "plugins/modulation/tremolo/tremolo.h"

#include <thread>

#include "tests/support/effect_fixture.h"

namespace {

using Tremolo = EffectFixture<ZTremoloAudioEffectPlugin>;

constexpr double pi = std::numbers::pi;

// The gain over time, measured with a constant.
void ExpectGain(const Audio& output, int channel, double expected(double lfo), double phase, double rate,
                double tolerance = 1e-5) {
    for (int i = 0; i < int(output[channel].size()); i += 97)
        ASSERT_NEAR(output[channel][i], expected(std::sin(2 * pi * (phase + rate * i / 48000))), tolerance)
            << "channel " << channel << ", sample " << i;
}

}  // namespace

TEST(Tremolo, GainFollowsTheOscillator) {
    const Audio constant(3, Samples(30000, 1));
    Tremolo tremolo(3);
    tremolo.SetAtOnce("depth", 0.8);
    tremolo.SetAtOnce("phasediff", -0.25);
    const auto normal = [](double lfo) { return 0.6 + 0.4 * lfo; };
    Audio output = tremolo.Process(constant, 500);
    ExpectGain(output, 0, normal, 0, 4);
    ExpectGain(output, 1, normal, 0.75, 4);
    ExpectGain(output, 2, normal, 0.5, 4);

    // The oscillator has run for two and a half periods, and goes on while the switch is thrown.
    tremolo.SetAtOnce("invert", 1);
    tremolo.Process(Audio(3, Samples(12000, 1)));
    const auto inverted = [](double lfo) { return 0.6 - 0.4 * lfo; };
    ExpectGain(tremolo.Process(constant, 500), 0, inverted, 0.5, 4);
    tremolo.Send(ZPluginMessage::ProcessSilence, {6000});
    ExpectGain(tremolo.Process(constant, 500), 0, inverted, 0.5, 4);

    tremolo.SetAtOnce("depth", 0);
    EXPECT_EQ(tremolo.Process(constant), constant);
}

TEST(Tremolo, FollowsTheSong) {
    Tremolo tremolo(1);
    tremolo.SetAtOnce("depth", 1);
    tremolo.SetAtOnce("sync", 1);
    EXPECT_FALSE(tremolo.GetParameter("rate").Has(ZPluginParameterInfo::Enabled));
    tremolo.time = {.tempo = 150, .position = 7.5};
    const Audio constant{Samples(48000, 1)};
    const auto expected = [](double lfo) { return 0.5 + 0.5 * lfo; };
    ExpectGain(tremolo.Process(constant, 333), 0, expected, 0.75, 2.5);
    // Also when the song jumps while a setting is automated.
    tremolo.time.position = 20.25;
    tremolo.Set("phasediff", 0.5);
    ExpectGain(tremolo.Process(constant, 333), 0, expected, 0.5, 2.5);

    tremolo.SetAtOnce("sync", 0);
    EXPECT_TRUE(tremolo.GetParameter("rate").Has(ZPluginParameterInfo::Enabled));
}

// The loop lasts one and a half periods. When it begins again, the oscillator is half a period off, and could
// glide forwards or backwards.
TEST(Tremolo, SoundsTheSameInEachPassOfALoopAndAtEachStart) {
    Tremolo tremolo(1);
    tremolo.SetAtOnce("depth", 1);
    tremolo.SetAtOnce("sync", 1);
    const auto playFrom = [&](double position) {
        tremolo.time = {.tempo = 120, .position = position, .transport = {.isPlaying = true}};
        return tremolo.Process(Samples(36000, 1));
    };
    const Samples start = playFrom(0), pass = playFrom(0);
    EXPECT_NE(pass, start);
    // After a short fade, so that no beat is missing.
    for (int i = 300; i < 36000; i += 97) ASSERT_NEAR(pass[i], start[i], 1e-4) << i;
    for (const double rounding : {1e-6, -1e-6, 0.0}) {
        const Samples next = playFrom(1 + rounding);
        for (int i = 0; i < 36000; i += 97)
            ASSERT_NEAR(next[i], pass[i], 1e-4) << rounding << ", sample " << i;
    }
    // Some hosts process nothing while they are stopped, and never tell that they are.
    std::this_thread::sleep_for(std::chrono::milliseconds(600));
    EXPECT_EQ(playFrom(0), start);
}

// Some hosts round their positions to ticks.
TEST(Tremolo, FollowsRoundedPositionsWithoutClicks) {
    Tremolo tremolo(1);
    tremolo.SetAtOnce("depth", 1);
    tremolo.SetAtOnce("sync", 1);
    ClickMeter meter;
    for (int block = 0; block < 200; ++block) {
        const double position = block * 512 / 24000.0;
        tremolo.time = {
            .tempo = 120, .position = std::round(960 * position) / 960, .transport = {.isPlaying = true}};
        const float clicks = meter.Play(tremolo.Process(Samples(512, 1)));
        if (block > 10) ASSERT_LT(clicks, 1e-5) << block;
    }
}

// In a ramp, some hosts tell only the first tempo. Here the song runs half as fast again.
TEST(Tremolo, KeepsItsPlaceWhereTheSongRunsAtAnotherSpeed) {
    Tremolo tremolo(1);
    tremolo.SetAtOnce("depth", 1);
    tremolo.SetAtOnce("sync", 1);
    tremolo.SetAtOnce("synclength__", 12);  // eight periods in a quarter note
    ClickMeter meter;
    for (int block = 0; block < 500; ++block) {
        const double position = 1.5 * block * 512 / 24000.0;
        tremolo.time = {
            .tempo = 120, .position = position, .transport = {.isPlaying = true, .isContinuous = true}};
        const Samples gain = tremolo.Process(Samples(512, 1));
        ASSERT_NEAR(gain.front(), 0.5 + 0.5 * std::sin(2 * pi * (8 * position + 0.25)), 0.3) << block;
        const float clicks = meter.Play(gain);
        if (block > 10) ASSERT_LT(clicks, 1e-5) << block;
    }
}

// A new tempo makes some hosts count the beats anew from the beginning of the song.
TEST(Tremolo, FollowsANewTempoWithoutAClick) {
    Tremolo tremolo(1);
    tremolo.SetAtOnce("depth", 1);
    tremolo.SetAtOnce("sync", 1);
    ClickMeter meter;
    for (int block = 0; block < 200; ++block) {
        const double tempo = block < 100 ? 120 : 150;
        const double position = tempo / 60 * block * 512 / 48000;
        tremolo.time = {
            .tempo = tempo, .position = position, .transport = {.isPlaying = true, .isContinuous = true}};
        const float clicks = meter.Play(tremolo.Process(Samples(512, 1)));
        if (block > 10) ASSERT_LT(clicks, 1e-5) << block;
    }
    // Here the host has left out silent blocks: the first sound after them must be in place at once.
    tremolo.time = {.tempo = 180, .position = 50, .transport = {.isPlaying = true}};
    EXPECT_NEAR(tremolo.Process(Samples(512, 1)).front(), 1, 1e-4);
}

TEST(Tremolo, DepthMovesAlikeOnAllChannels) {
    Tremolo tremolo(2);
    tremolo.SetAtOnce("sync", 1);
    tremolo.SetAtOnce("syncphase", 0.75);  // silence at full depth
    tremolo.time = {.tempo = 0, .position = 0};
    tremolo.SetAtOnce("depth", 0);
    tremolo.Set("depth", 1);
    const Audio output = tremolo.Process(Audio(2, Samples(200, 1)), 100);
    for (const Samples& channel : output)
        for (const int i : {0, 25, 70, 99, 100, 199})
            EXPECT_NEAR(channel[i], 1 - std::min(i, 100) / 100.0, 1e-5) << i;
}

TEST(Tremolo, StatesOfFormerVersions) {
    Tremolo tremolo;
    tremolo.Load({{"parameterinvert", "0"}, {"parametersynclength", "6"}});
    EXPECT_TRUE(tremolo.GetParameter("invert").IsOn());
    EXPECT_EQ(tremolo.GetParameter("synclength__").GetIndex(), 10);
    tremolo.Load({{"parameterinvert", "0"}, {"noinvert", "1"}});
    EXPECT_FALSE(tremolo.GetParameter("invert").IsOn());
}
