#include <xmmintrin.h>

#include "tests/plugin/shell_fixture.h"

namespace {

constexpr int Count = 9000;

void ExpectNear(const Samples& actual, const Samples& expected, int first = 0, float tolerance = 1e-6f) {
    float difference = 0;
    for (size_t i = first; i < actual.size(); ++i)
        difference = std::max(difference, std::abs(actual[i] - expected[i]));
    EXPECT_LE(difference, tolerance);
}

Samples Delayed(const Samples& samples, int delay) {
    Samples result(samples.size());
    std::copy(samples.begin(), samples.end() - delay, result.begin() + delay);
    return result;
}

Samples Scaled(const Samples& samples, float factor) {
    Samples result = samples;
    for (float& sample : result) sample *= factor;
    return result;
}

// Two different channels.
Audio MakeStereo(int count = Count) {
    return {MakeSine(440, count), MakeNoise(count)};
}

TEST(BlockPath, TakesBlocksOfAnySizeWithoutAllocating) {
    const Audio input = MakeStereo();
    for (int blockSize : {1, 31, 512, 1024, 8192}) {
        ShellFixture plugin;
        plugin.Process(input, blockSize, true);
        plugin.allocations = 0;
        for (bool inPlace : {false, true}) {
            plugin.Set("Gain", inPlace ? 0.5 : 0.6);
            const Audio output = plugin.Process(input, blockSize, inPlace);
            if (inPlace)
                ExpectNear(Samples(output[1].begin() + 8192, output[1].end()),
                           Samples(input[1].begin() + 8192, input[1].end()));
        }
        EXPECT_EQ(plugin.allocations, 0u) << blockSize;
    }
}

struct ModeCase {
    ZChannelMode mode;
    int channels;  // that the effect gets
    // The gains from each input to each output when the effect inverts the sound.
    float leftToLeft, rightToLeft, leftToRight, rightToRight;
};

TEST(BlockPath, LetsTheEffectHearWhatTheModeSays) {
    const Audio input = MakeStereo();
    for (const ModeCase& row : std::initializer_list<ModeCase>{
             {ZChannelMode::LeftAndRight, 2, -1, 0, 0, -1},
             {ZChannelMode::Left, 1, -1, 0, 0, 1},
             {ZChannelMode::Right, 1, 1, 0, 0, -1},
             {ZChannelMode::Mono, 1, 0, -1, -1, 0},
             {ZChannelMode::Stereo, 1, 0, 1, 1, 0},
             {ZChannelMode::MonoAndStereo, 2, -1, 0, 0, -1},
             {ZChannelMode::LeftAndRightNegative, 2, -1, 0, 0, 1},
         }) {
        SCOPED_TRACE(int(row.mode));
        ShellFixture plugin;
        plugin.Set("Invert (Character)", 1);
        plugin.shell.SetChannelMode(row.mode);
        EXPECT_EQ(plugin.effect.PreparedChannels(), row.channels);
        for (bool inPlace : {false, true}) {
            const Audio output = plugin.Process(input, 500, inPlace);
            Samples left(Count), right(Count);
            for (int i = 0; i < Count; ++i) {
                left[i] = row.leftToLeft * input[0][i] + row.rightToLeft * input[1][i];
                right[i] = row.leftToRight * input[0][i] + row.rightToRight * input[1][i];
            }
            ExpectNear(output[0], left);
            ExpectNear(output[1], right);
        }
    }
}

TEST(BlockPath, DelaysWhatTheEffectDoesNotHear) {
    const Audio input = MakeStereo();
    ShellFixture plugin;
    plugin.effect.latency = 700;
    plugin.shell.SetChannelMode(ZChannelMode::Left);
    EXPECT_EQ(plugin.shell.GetTotalLatency(), 700);
    ExpectNear(plugin.Process(input)[1], Delayed(input[1], 700));
}

// A bypass continues with the present input, not with what its delay line held before. It fades in.
TEST(BlockPath, BypassKeepsTheLatency) {
    ShellFixture plugin;
    plugin.effect.latency = 700;
    plugin.shell.InitProcessing();
    Audio input = MakeStereo(2 * Count);
    const Audio first = {Samples(input[0].begin(), input[0].begin() + Count),
                         Samples(input[1].begin(), input[1].begin() + Count)};
    const Audio second = {Samples(input[0].begin() + Count, input[0].end()),
                          Samples(input[1].begin() + Count, input[1].end())};
    plugin.Process(first);
    plugin.shell.SetBypass(true);
    const Audio output = plugin.Process(second, 300, true);
    for (int channel : {0, 1}) {
        const Samples expected = Delayed(input[channel], 700);
        ExpectNear(output[channel], Samples(expected.begin() + Count, expected.end()), 240);
    }
}

// The sound fades out, blocks are silent while the effect prepares and starts, and the sound fades in.
TEST(BlockPath, ACutInTheSoundDoesNotClick) {
    ShellFixture plugin;
    const Samples level(4800, 0.5f);
    Samples output = plugin.Process({level, level})[0];
    const auto play = [&] {
        const Samples next = plugin.Process({level, level})[0];
        output.insert(output.end(), next.begin(), next.end());
    };
    plugin.effect.latency = 100;
    plugin.effect.whilePreparing = play;
    plugin.shell.SetSinc(true);
    plugin.effect.whilePreparing = {};
    play();

    for (size_t i = 1; i < output.size(); ++i) ASSERT_NEAR(output[i], output[i - 1], 0.005) << i;
    constexpr int silence = 4800, end = 9600, fade = 240, start = 100;
    for (const auto& [time, expected] : {std::pair{silence - 1, 0.5f},
                                         {silence + fade / 2, 0.25f},
                                         {silence + fade, 0.0f},
                                         {end + start, 0.0f},
                                         {end + start + fade / 2, 0.25f},
                                         {end + start + fade, 0.5f}})
        EXPECT_NEAR(output[time], expected, 0.005) << time;
}

// An export begins at full level, whatever was loaded before it.
TEST(BlockPath, NothingFadesIntoWhatTheHostStarts) {
    const Samples sine = MakeSine(440, Count);
    for (const bool hasPlayed : {false, true}) {
        ShellFixture plugin;
        if (hasPlayed) plugin.Process({sine, sine});
        if (hasPlayed) plugin.shell.SetBypass(true);
        plugin.Load("<settings/>");
        if (hasPlayed) plugin.shell.InitProcessing();
        EXPECT_EQ(plugin.Process({sine, sine})[0], sine);
    }
}

TEST(BlockPath, AddsWhenTheHostAsksForIt) {
    const Audio input = MakeStereo();
    ShellFixture plugin;
    for (bool bypass : {false, true}) {
        plugin.shell.SetBypass(bypass);
        Samples expected = input[1];
        for (float& sample : expected) sample += 1;
        ExpectNear(plugin.Process(input, 512, false, false)[1], expected);
    }
}

TEST(BlockPath, UpsamplesWithoutChangingTheSound) {
    const Samples sine = MakeSine(440, Count);
    for (bool highQuality : {false, true}) {
        for (int factor : {2, 4}) {
            ShellFixture plugin;
            plugin.shell.SetUpsampling(factor, highQuality);
            EXPECT_EQ(plugin.effect.PreparedRate(), factor * 48000);
            const int latency = plugin.shell.GetTotalLatency();
            EXPECT_EQ(latency > 0, highQuality);
            plugin.Process({sine, sine});
            plugin.allocations = 0;
            const Audio output = plugin.Process({sine, sine}, 512, true);
            if (highQuality) ExpectNear(output[0], Delayed(sine, latency), latency, 1e-3f);
            EXPECT_NEAR(std::abs(MeasureTone(output[1], 440)), 0.5, 1e-3);
            EXPECT_EQ(plugin.allocations, 0u);
            // The effect gives its own latency in up-sampled samples.
            plugin.effect.latency = 100 * factor;
            plugin.shell.InitProcessing();
            EXPECT_EQ(plugin.shell.GetTotalLatency(), latency + 100);
        }
    }
}

TEST(BlockPath, FillsWhatTheHostDoesNotConnect) {
    ShellFixture plugin;
    const Samples sine = MakeSine(440, 512);
    Samples first = sine, second(512, 99);
    // One channel in place; the other has no input, and gets the same sound.
    const float* inputs[16] = {first.data(), nullptr};
    float* outputs[8] = {first.data(), second.data()};
    plugin.Set("Invert (Character)", 1);
    plugin.shell.ProcessAudio(inputs, outputs, 512, true);
    ExpectNear(first, Scaled(sine, -1));
    ExpectNear(second, Scaled(sine, -1));

    inputs[0] = nullptr;
    outputs[1] = nullptr;
    plugin.shell.ProcessAudio(inputs, outputs, 512, true);
    ExpectNear(first, Samples(512));
    plugin.shell.ProcessAudio(nullptr, outputs, 512, true);
    outputs[0] = nullptr;
    plugin.shell.ProcessAudio(inputs, outputs, 512, true);
    plugin.shell.ProcessAudio(inputs, nullptr, 512, true);
}

// The arrays of some hosts end after the channels that are connected.
TEST(BlockPath, LeavesAloneWhatTheHostDoesNotConnect) {
    ShellFixture plugin;
    Samples samples = MakeSine(440, 512);
    float* const nowhere = reinterpret_cast<float*>(sizeof(float));
    float* both[16] = {samples.data(), samples.data()};
    float* one[16] = {samples.data(), nowhere};
    plugin.shell.SetChannelCounts(2, 1);
    for (const bool replacing : {true, false}) plugin.shell.ProcessAudio(both, one, 512, replacing);
    plugin.shell.SetChannelCounts(1, 2);
    plugin.shell.ProcessAudio(one, both, 512, true);
}

// A single NaN would stay in an effect's filters for ever.
TEST(BlockPath, KeepsOutWhatIsNoNumber) {
    ShellFixture plugin;
    Samples sine = MakeSine(440, 512);
    Samples expected = sine;
    sine[100] = std::numeric_limits<float>::quiet_NaN();
    sine[200] = std::numeric_limits<float>::infinity();
    expected[100] = expected[200] = 0;
    for (bool inPlace : {false, true}) ExpectNear(plugin.Process({sine, sine}, 512, inPlace)[1], expected);
}

// After a limiter, the filters of the up-sampling would overshoot full scale.
TEST(BlockPath, AProductThatClipsStaysWithinFullScale) {
    ZProduct limiter = ShellFixture::product;
    limiter.features.clipsOutput = true;
    ShellFixture plugin(2, 1024, limiter);
    plugin.shell.SetUpsampling(2, false);
    plugin.Set("Gain", 0.75);
    EXPECT_EQ(std::ranges::max(plugin.Process(MakeStereo())[0]), 1);
}

TEST(BlockPath, LetsNothingEndlessOut) {
    ShellFixture plugin;
    plugin.Set("Gain", 1);
    const Samples loud(512, 1e38f);
    ExpectNear(plugin.Process({loud, loud})[0], Samples(512));
}

TEST(BlockPath, CutsBlocksIntoPiecesAlongTheSong) {
    ShellFixture plugin;
    plugin.Load("<settings/>");
    plugin.Process({Samples(64), Samples(64)});
    plugin.TakePieces();
    plugin.shell.SetHostTime({.tempo = 60, .position = 8});
    plugin.Set("Gain", 1);
    plugin.Process({Samples(1001), Samples(1001)}, 1001);
    const auto pieces = plugin.TakePieces();
    ASSERT_EQ(pieces.size(), 4u);
    for (int piece = 0; piece < 4; ++piece) {
        EXPECT_EQ(pieces[piece].count, piece < 3 ? 250 : 251);
        EXPECT_DOUBLE_EQ(pieces[piece].position, 8 + piece * 250 / 48000.0);
    }
}

// An export begins the same each time, whatever was set before.
TEST(BlockPath, CutsABlockAfterASwitchUnlessItBegins) {
    for (const bool begins : {false, true}) {
        ShellFixture plugin(2, 1000);
        plugin.Process({Samples(1000), Samples(1000)}, 1000);
        plugin.Set("Invert (Character)", 1);
        if (begins) plugin.shell.InitProcessing();
        plugin.TakePieces();
        plugin.Process({Samples(1000), Samples(1000)}, 1000);
        EXPECT_EQ(plugin.TakePieces().size() == 1, begins);
    }
}

TEST(BlockPath, GoesOnInTheSongThroughABlockLongerThanAnnounced) {
    for (int factor : {1, 2}) {
        ShellFixture plugin(2, 1000);
        plugin.shell.SetUpsampling(factor, false);
        plugin.shell.SetHostTime({.tempo = 60, .position = 8});
        plugin.Process({Samples(2500), Samples(2500)}, 2500);
        const auto pieces = plugin.TakePieces();
        ASSERT_EQ(pieces.size(), 3u);
        for (int piece = 0; piece < 3; ++piece)
            EXPECT_DOUBLE_EQ(pieces[piece].position, 8 + piece * 1000 / 48000.0) << factor;
    }
}

TEST(BlockPath, LeavesTheFloatingPointModeToTheHost) {
    ShellFixture plugin;
    const unsigned mode = _mm_getcsr() & ~0x3Fu;
    plugin.Process(MakeStereo(512));
    EXPECT_EQ(_mm_getcsr() & ~0x3Fu, mode);
}

TEST(ChannelLayout, NamesAllChannels) {
    ZChannelLayout layout;
    layout.Build(3, false);
    EXPECT_EQ(layout.inputNames.Join(","),
              "In L,In R,Sidechain L 1,Sidechain R 1,Sidechain L 2,Sidechain R 2");
    EXPECT_EQ(layout.outputNames.Join(","), "Out L,Out R");
    layout.Build(2, true);
    EXPECT_EQ(layout.inputNames[7], "In 7");
    EXPECT_EQ(layout.inputNames[8], "Sidechain 0");
    EXPECT_EQ(layout.GetInputBusCount(), 2);
}

// Without inputs no channel can pass by the effect, so it has to fill both outputs.
TEST(ChannelLayout, HasNoModesWithoutInputs) {
    ZChannelLayout layout;
    layout.Build(0, false);
    for (ZChannelMode mode : {ZChannelMode::Left, ZChannelMode::Mono}) {
        layout.mode = mode;
        EXPECT_EQ(layout.GetProcessingChannelCount(), 2);
    }
}

}  // namespace
