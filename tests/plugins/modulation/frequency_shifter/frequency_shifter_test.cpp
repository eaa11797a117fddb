#include "plugins/modulation/frequency_shifter/frequency_shifter.h"

#include "tests/support/effect_fixture.h"

namespace {

class Shifter : public EffectFixture<ZFrequencyShifterAudioEffectPlugin> {
public:
    using EffectFixture::EffectFixture;

    void SetShift(double hertz) { SetAtOnce("Shift", std::cbrt(hertz / 10000)); }
};

double MeasureLevel(const Samples& samples, double hertz) {
    return 20 * std::log10(std::abs(MeasureTone(samples, hertz)) / 0.5 + 1e-9);
}

}  // namespace

TEST(FrequencyShifter, MovesATone) {
    const double images[] = {-40, -34, -30, -17};  // the level of the other sideband for each character
    for (const int rate : {44100, 48000, 96000})
        for (int character = 0; character < 4; ++character)
            for (const double tone : {700, 2000, 9000}) {
                SCOPED_TRACE(testing::Message() << rate << " Hz, " << character << ", " << tone);
                Shifter shifter(2, rate);
                shifter.SetAtOnce("Character", character);
                shifter.SetAtOnce("Width", -1);
                shifter.SetShift(100);
                const Audio output = shifter.Process(Audio(2, MakeSine(tone, rate, 0.5, rate)));
                const auto measure = [&](int channel, double hertz) {
                    return 20 * std::log10(std::abs(MeasureTone(output[channel], hertz, rate)) / 0.5 + 1e-9);
                };
                EXPECT_NEAR(measure(0, tone + 100), 0, 0.2);
                EXPECT_NEAR(measure(1, tone - 100), 0, 0.2);
                EXPECT_LT(measure(0, tone), -60);
                EXPECT_LT(measure(0, tone - 100), images[character]);
                EXPECT_LT(measure(1, tone + 100), images[character]);
            }
}

TEST(FrequencyShifter, PrefilterRemovesWhatWouldLeaveTheSpectrum) {
    Shifter shifter;
    shifter.SetShift(-1000);
    EXPECT_LT(MeasureLevel(shifter.Process(MakeSine(400, 48000)), 600), -25);
    shifter.SetAtOnce("Prefiltering", 0);
    EXPECT_GT(MeasureLevel(shifter.Process(MakeSine(400, 48000)), 600), -1);

    // No filter can be that low at this rate.
    shifter.SetAtOnce("Prefiltering", 1);
    shifter.Prepare(8, 8000);
    shifter.SetAtOnce("Width", 2);
    shifter.SetShift(10000);
    for (const Samples& channel : shifter.Process(Audio(8, MakeNoise(8000))))
        EXPECT_LT(std::abs(channel.back()), 2);
}

// The oscillators return to their initial phase, or the shifted sound would weaken the dry one for good.
TEST(FrequencyShifter, PutBackItSoundsAsBefore) {
    for (const double width : {1.0, -0.5}) {
        Shifter shifter;
        shifter.SetAtOnce("DryWet", 0.5);
        shifter.SetAtOnce("Width", width);
        const Audio tone(2, MakeSine(700, 48000));
        const Audio before = shifter.Process(tone);
        shifter.SetShift(3.3);
        shifter.Process(tone);
        shifter.SetShift(0.0003);  // as near to 0 as a mouse gets
        const Audio after = shifter.Process(tone);
        for (int channel = 0; channel < 2; ++channel)
            EXPECT_NEAR(std::abs(MeasureTone(after[channel], 700)),
                        std::abs(MeasureTone(before[channel], 700)), 1e-4)
                << "channel " << channel << ", width " << width;
    }
}

// Oscillators that slowly return to their initial phase would bend the pitch meanwhile.
TEST(FrequencyShifter, StaysInTuneWhereTheShiftRests) {
    Shifter shifter;
    const Samples tone = MakeSine(750, 48000);  // 64 samples to a period
    shifter.SetShift(3.3);
    shifter.Process(tone);
    shifter.SetShift(0);
    const Samples rest = shifter.Process(tone);
    for (int i = 1000; i + 64 < 48000; ++i) ASSERT_NEAR(rest[i + 64], rest[i], 3e-3) << i;
}

// Each echo is shifted once more, whatever the blocks and however short the delay.
TEST(FrequencyShifter, FeedbackInAnyBlocks) {
    for (const double delay : {0.0, 0.0005, 0.02}) {
        SCOPED_TRACE(delay);
        const auto play = [&](int blockSize, bool inPlace) {
            Shifter shifter(1);
            shifter.SetAtOnce("FeedBack", 0.6);
            shifter.SetAtOnce("FeedBackDelay", delay);
            shifter.SetAtOnce("DryWet", 0.7);
            shifter.SetShift(250);
            const Samples output = shifter.Process(MakeNoise(3000), blockSize, inPlace);
            EXPECT_EQ(shifter.allocations, 0u);
            return output;
        };
        const Samples expected = play(3000, false);
        for (const auto& [blockSize, inPlace] : {std::pair{1, false}, {37, true}, {512, true}}) {
            const Samples output = play(blockSize, inPlace);
            for (int i = 0; i < 3000; ++i)
                ASSERT_NEAR(output[i], expected[i], 1e-4) << blockSize << ", " << i;
        }
    }

    Shifter shifter;
    shifter.SetAtOnce("FeedBack", 0.5);
    shifter.SetAtOnce("FeedBackDelay", 0.5);
    shifter.SetShift(200);
    Samples tone = MakeSine(2000, 96000);
    std::fill(tone.begin() + 24000, tone.end(), 0.0f);
    const Samples output = shifter.Process(tone);
    const Samples secondEcho(output.begin() + 48000, output.begin() + 72000);
    EXPECT_NEAR(MeasureLevel(secondEcho, 2600), -12, 0.5);
}

TEST(FrequencyShifter, DelayFollowsTheSong) {
    const auto findEcho = [](Shifter& shifter) {
        const Samples output = shifter.Process(MakeImpulse(48000));
        int echo = 5000;
        for (int i = echo; i < 48000; ++i)
            if (std::abs(output[i]) > std::abs(output[echo])) echo = i;
        return echo;
    };
    Shifter free;
    free.SetAtOnce("FeedBack", 0.9);
    free.SetAtOnce("FeedBackDelay", 0.25);
    const int expected = findEcho(free);

    Shifter shifter;
    shifter.SetAtOnce("FeedBack", 0.9);
    shifter.SetAtOnce("sync", 1);
    shifter.time.tempo = 120;
    EXPECT_EQ(findEcho(shifter), expected) << "half of a quarter note";
    EXPECT_FALSE(shifter.GetParameter("FeedBackDelay").Has(ZPluginParameterInfo::Enabled));

    shifter.SetAtOnce("synclength__", 0);
    for (const double tempo : {1e-9, 20.0, 120.0, 999.0, -1.0}) {
        shifter.time.tempo = tempo;
        shifter.Process(MakeNoise(512));
    }
    EXPECT_EQ(shifter.allocations, 0u);
}

TEST(FrequencyShifter, FeedbackDiesAway) {
    Shifter shifter(1);
    shifter.SetAtOnce("FeedBack", 0.99);
    shifter.SetAtOnce("FeedBackDelay", 0.001);
    // Also with a wave that is louder than a sine, and with a shift of 0 Hz.
    for (const ZSignalShape shape : {ZSignalShape::Sine, ZSignalShape::Rectangle})
        for (const double hertz : {0.3, -0.3, 0.0}) {
            shifter.SetShape(shape);
            shifter.SetShift(hertz);
            for (const float sample : shifter.Process(MakeNoise(480000))) ASSERT_LT(std::abs(sample), 8);
            EXPECT_LT(std::abs(shifter.Process(Samples(480000)).back()), 1e-4);
        }

    shifter.SetAtOnce("FeedBack", 0.1);
    shifter.Process(Samples{1, std::nanf(""), 1});
    shifter.Process(Samples(4800));
    EXPECT_LT(std::abs(shifter.Process(MakeNoise(100)).back()), 2);
}

TEST(FrequencyShifter, ShiftAsText) {
    Shifter shifter;
    const ZPluginParameterInfo& shift = shifter.GetParameter("Shift");
    EXPECT_EQ(shift.text->show(shift, -0.5), "-1250 Hz");
    EXPECT_NEAR(shift.text->read(shift, "-1250").value(), -0.5, 1e-9);
}
