#include "plugins/modulation/vibrato/vibrato.h"

#include "tests/support/effect_fixture.h"

namespace {

class Vibrato : public EffectFixture<ZVibratoAudioEffectPlugin> {
public:
    explicit Vibrato(int channels = 1, int rate = 44100) : EffectFixture(channels, rate) {}

    // The oscillator stands still at a phase.
    void Stop(double phase) {
        time = {.tempo = 0, .position = 0};
        Set("sync", 1);
        SetAtOnce("syncphase", phase);
    }
    // In samples, from the phase of a low tone.
    double MeasureDelay() {
        const double hertz = 50;
        const double turn = std::arg(MeasureTone(Process(MakeSine(hertz, 44100, 0.5, 44100)), hertz, 44100));
        return -turn / (2 * std::numbers::pi) * 44100 / hertz;
    }
};

}  // namespace

TEST(Vibrato, TheOscillatorSweepsTheDelay) {
    for (const bool sinc : {false, true}) {
        const ZRelaxed<bool> isSincOn = sinc;
        Vibrato vibrato;
        vibrato.Get().sinc = &isSincOn;
        vibrato.SetAtOnce("depth", 0.5);
        vibrato.Prepare(1, 44100);
        for (const auto& [phase, delay] : {std::pair{0.25, 20}, {0.5, 120}, {0.75, 220}}) {
            vibrato.Stop(phase);
            EXPECT_NEAR(vibrato.MeasureDelay(), delay, 0.05);
        }
        EXPECT_EQ(vibrato.Send(ZPluginMessage::GetLatency), 120);
        EXPECT_EQ(vibrato.Send(ZPluginMessage::GetTailSize), 2 * 200 + 39);
        EXPECT_FALSE(vibrato.Send(ZPluginMessage::IsSilent));
        vibrato.Process(Samples(439));
        EXPECT_TRUE(vibrato.Send(ZPluginMessage::IsSilent));
    }
}

TEST(Vibrato, ChannelsLieApart) {
    Vibrato vibrato(2);
    vibrato.SetAtOnce("phasediff", -0.25);
    vibrato.SetAtOnce("depth", 1);
    vibrato.Prepare(2, 44100);
    vibrato.Stop(0.25);
    const Audio output = vibrato.Process(Audio(2, MakeImpulse(1000)));
    const auto findImpulse = [](const Samples& samples) {
        return std::ranges::max_element(samples) - samples.begin();
    };
    EXPECT_EQ(findImpulse(output[0]), 20);
    EXPECT_EQ(findImpulse(output[1]), 220);
}

// The pitch follows the shape, so the delay follows its integral, also when the host changes the shape.
TEST(Vibrato, RealisticShapes) {
    Vibrato vibrato;
    vibrato.SetAtOnce("depth", 1);
    vibrato.Prepare(1, 44100);
    vibrato.Set("ClassicMode", 1);
    vibrato.Stop(0.375);
    EXPECT_NEAR(vibrato.MeasureDelay(), 20 + 200 * (1 - std::sqrt(0.5)), 0.5);

    vibrato.SetShape(ZSignalShape::Rectangle);
    vibrato.Get().OnParameterChange(-1);
    EXPECT_NEAR(vibrato.MeasureDelay(), 20 + 200 * 0.5, 0.5);
    EXPECT_EQ(vibrato.allocations, 0u);
}

TEST(Vibrato, Tremolo) {
    const auto measure = [](double phase, bool invert) {
        Vibrato vibrato;
        vibrato.Stop(phase);
        vibrato.SetAtOnce("tremolodepth", 0.6);
        vibrato.SetAtOnce("tremoloinvert", invert);
        return std::abs(MeasureTone(vibrato.Process(MakeSine(441, 44100, 0.5, 44100)), 441, 44100)) / 0.5;
    };
    EXPECT_NEAR(measure(0.25, false), 1, 0.001);
    EXPECT_NEAR(measure(0.75, false), 0.4, 0.001);
    EXPECT_NEAR(measure(0.25, true), 0.4, 0.001);
    EXPECT_NEAR(measure(0.75, true), 1, 0.001);
}

// The delay glides there, but the first beat must be as loud as at the start.
TEST(Vibrato, TheTremoloIsInPlaceWhenALoopBeginsAgain) {
    Vibrato vibrato;
    vibrato.SetAtOnce("sync", 1);
    vibrato.SetAtOnce("tremolodepth", 1);
    const auto playFrom = [&](double position) {
        vibrato.time = {.tempo = 120, .position = position, .transport = {.isPlaying = true}};
        return vibrato.Process(Samples(33075, 1));  // one and a half periods
    };
    const Samples start = playFrom(0), pass = playFrom(0);
    for (int i = 300; i < 33075; i += 97) ASSERT_NEAR(pass[i], start[i], 1e-3) << i;
}
