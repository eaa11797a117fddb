#include "plugins/modulation/flanger/flanger.h"

#include "tests/support/effect_fixture.h"

using namespace ZAudioFilters;

namespace {

class Flanger : public EffectFixture<ZFlangerAudioEffectPlugin> {
public:
    explicit Flanger(bool sinc = false, int channels = 1) : EffectFixture(channels), isSincOn(sinc) {
        Get().sinc = &isSincOn;
        // The oscillator stands still.
        time = {.tempo = 0, .position = 0};
        Set("sync", 1);
        SetAtOnce("syncphase", 0.25);
    }

private:
    ZRelaxed<bool> isSincOn;
};

// The wet sound of an impulse, without its delay.
Samples MakeFilteredImpulse(int count) {
    Samples samples = MakeImpulse(count);
    BiquadSection sections[2];
    SectionState states[2];
    sections[0].Set(LowPass, 0, 20000, 48000, 0.7);
    sections[1].Set(HighPass, 0, 40, 48000, 0.7);
    ProcessSections(sections, states, 2, samples.data(), samples.data(), count);
    return samples;
}

void ExpectDelayed(const Samples& output, const Samples& source, int delay, double tolerance = 1e-6) {
    for (int i = 0; i < int(output.size()); ++i)
        ASSERT_NEAR(output[i], i < delay ? 0 : source[i - delay], tolerance) << "sample " << i;
}

}  // namespace

TEST(Flanger, TheOscillatorSweepsTheDelay) {
    const Samples wet = MakeFilteredImpulse(2000);
    const struct {
        double phase, range, delay;
        int samples;
    } cases[] = {
        {0.25, 0.001, 0, 4}, {0.75, 0.001, 0, 4 + 2 * 48}, {0.5, 0.001, 0, 4 + 48},
        {0.75, 0, 0, 4 + 2}, {0.25, 0.01, 0.01, 3 + 480},
    };
    for (const auto& [phase, range, delay, samples] : cases) {
        Flanger flanger;
        flanger.SetAtOnce("Depth", 2);
        flanger.SetAtOnce("syncphase", phase);
        flanger.SetAtOnce("Range2", range);
        flanger.SetAtOnce("Delay", delay);
        flanger.Prepare(1, 48000);
        SCOPED_TRACE(samples);
        ExpectDelayed(flanger.Process(MakeImpulse(2000)), wet, samples, 1e-5);
    }
}

TEST(Flanger, DepthMixesWetAndDry) {
    const Samples wet = MakeFilteredImpulse(100);
    for (const auto& [depth, wetGain, dryGain] :
         {std::tuple{0.0, 0, 1}, {1.0, 1, 1}, {-1.0, -1, 1}, {2.0, 1, 0}, {-2.0, -1, 0}}) {
        Flanger flanger;
        flanger.SetAtOnce("Depth", depth);
        const Samples output = flanger.Process(MakeImpulse(100));
        for (int i = 0; i < 100; ++i)
            ASSERT_NEAR(output[i], (i < 4 ? 0 : wetGain * wet[i - 4]) + (i == 0 ? dryGain : 0), 1e-6)
                << depth;
    }
}

// Tape mode delays the dry sound by half of the range, also when a project is opened again.
TEST(Flanger, TapeDelaysTheDrySound) {
    for (const bool sinc : {false, true}) {
        Flanger flanger(sinc);
        flanger.Set("Mode", 1);
        flanger.SetAtOnce("Depth", 0);
        flanger.SetAtOnce("Range2", 0.001);
        for (int opened = 0; opened < 2; ++opened) {
            flanger.Prepare(1, 48000);
            ExpectDelayed(flanger.Process(MakeImpulse(200)), MakeImpulse(200), 24 + (sinc ? 18 : 1));
        }
        EXPECT_EQ(flanger.Send(ZPluginMessage::GetLatency), sinc ? 18 : 0);
    }
}

TEST(Flanger, ANewRangeIsReachedByGliding) {
    Flanger flanger;
    flanger.SetAtOnce("Depth", 2);
    flanger.SetAtOnce("syncphase", 0.75);
    flanger.SetAtOnce("Range2", 0.001);
    flanger.Prepare(1, 48000);
    flanger.Process(Samples(1));
    flanger.Set("Range2", 0.002);
    flanger.Process(Samples(2400), 100);
    // The range glides from 48 to 96 samples and is at 72 now. The delay grows twice as fast, by 0.02 for
    // each further sample.
    const Samples output = flanger.Process(MakeImpulse(2400));
    EXPECT_EQ(std::ranges::max_element(output) - output.begin(), 4 + 2 * 72 + 3);
    ExpectDelayed(flanger.Process(MakeImpulse(1000)), MakeFilteredImpulse(1000), 4 + 2 * 96, 1e-5);
}

TEST(Flanger, FeedbackRepeatsTheSoundWithItsSign) {
    const auto again = std::polar(1.0, -2 * std::numbers::pi * 1000 * 3 / 48000);  // 3 samples later
    for (const double feedback : {-0.5, 0.5}) {
        Flanger flanger;
        flanger.SetAtOnce("Depth", 2);
        flanger.SetAtOnce("Feedback", feedback);
        const double level = std::abs(MeasureTone(flanger.Process(MakeSine(1000, 9600, 0.1)), 1000));
        EXPECT_NEAR(level, 0.1 / std::abs(1.0 - feedback * again), 0.001) << feedback;
    }
}

TEST(Flanger, FeedbackNeverGrows) {
    for (const bool sinc : {false, true})
        for (const double feedback : {-1.0, 1.0}) {
            Flanger flanger(sinc);
            flanger.SetAtOnce("Depth", 2);
            flanger.SetAtOnce("Range2", 0);
            flanger.SetAtOnce("Feedback", feedback);
            flanger.Process(MakeNoise(4800));
            const auto measure = [&] {
                double sum = 0;
                for (const float sample : flanger.Process(Samples(4800))) sum += sample * sample;
                return sum;
            };
            const double before = measure();
            flanger.Process(Samples(480000));
            EXPECT_GT(before, 0.001);
            EXPECT_LT(measure(), before);
        }

    // Quick sweeps make the feedback louder each time, and saturation adds a constant offset.
    for (const double saturation : {0.0, 0.5}) {
        Flanger steep(true);
        steep.SetShape(ZSignalShape::SineSquareRoot);
        steep.Set("sync", 0);
        steep.SetAtOnce("Rate", 1.3);
        steep.SetAtOnce("Range2", 0.002);
        steep.SetAtOnce("Feedback", 1);
        steep.SetAtOnce("Saturation", saturation);
        for (const float sample : steep.Process(MakeNoise(480000))) ASSERT_LT(std::abs(sample), 8);
        EXPECT_LT(std::abs(steep.Process(Samples(480000)).back()), 1e-6);
    }

    Flanger flanger;
    flanger.SetAtOnce("Feedback", 0.5);
    flanger.Process(Samples{1, std::nanf(""), 1});
    EXPECT_TRUE(std::isfinite(flanger.Process(MakeNoise(1000)).back()));
}

TEST(Flanger, JetAndSaturation) {
    Flanger flanger;
    flanger.SetAtOnce("Depth", 2);
    flanger.SetAtOnce("TremoloDepth", 1);
    EXPECT_NEAR(std::abs(MeasureTone(flanger.Process(MakeSine(1000, 4800)), 1000)), 0.5, 0.001);
    flanger.SetAtOnce("TremoloPhase", 0.5);
    EXPECT_NEAR(std::abs(MeasureTone(flanger.Process(MakeSine(1000, 4800)), 1000)), 0, 0.001);
    flanger.SetAtOnce("TremoloDepth", -0.5);
    EXPECT_NEAR(std::abs(MeasureTone(flanger.Process(MakeSine(1000, 4800)), 1000)), 0.5, 0.001);

    // The square of a sine is a constant and the second harmonic.
    flanger.SetAtOnce("Saturation", 1);
    const Samples output = flanger.Process(MakeSine(1000, 9600));
    EXPECT_GT(std::abs(MeasureTone(output, 2000)), 0.04);
}

TEST(Flanger, SaturationEndsWithoutAClick) {
    Flanger flanger;
    flanger.SetAtOnce("Saturation", 1);
    ClickMeter clicks;
    clicks.Play(flanger.Process(MakeSine(200, 48000)));
    flanger.Set("Saturation", 0);
    EXPECT_LT(clicks.Play(flanger.Process(MakeSine(200, 4800))), 0.001);
}

TEST(Flanger, StatesAndTexts) {
    Flanger flanger;
    flanger.Load({{"parameterRange", "0.02"}});
    EXPECT_NEAR(flanger.GetParameter("Range2").value, 0.0008, 1e-12);
    flanger.Load({{"parameterRange", "1"}});
    EXPECT_EQ(flanger.GetParameter("Range2").value, 0.01);

    const ZPluginParameterInfo& depth = flanger.GetParameter("Depth");
    EXPECT_EQ(depth.text->show(depth, 1.5), "100.00% wet, 50.00% dry");
    for (const double shown : {1.5, 0.25, -0.5, -2.0, 1.0})
        EXPECT_NEAR(depth.text->read(depth, depth.text->show(depth, shown)).value(), shown, 1e-9);
    EXPECT_NEAR(depth.text->read(depth, "75").value(), 0.75, 1e-9);
}
