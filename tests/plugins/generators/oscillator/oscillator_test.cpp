#include "plugins/generators/oscillator/oscillator.h"

#include "tests/support/effect_fixture.h"

namespace {

using Oscillator = EffectFixture<ZOscillatorAudioEffectPlugin>;

constexpr double Hertz1000 = 3;  // log10
constexpr double DefaultNote = 523.2511306011972;

double Transpose(double frequency, double semitones) {
    return frequency * std::exp2(semitones / 12);
}

// A tone of this frequency, at half of full scale.
void ExpectTone(const Samples& samples, double frequency, int rate = 48000) {
    EXPECT_NEAR(std::abs(MeasureTone(samples, frequency, rate)), 0.5, 1e-3) << frequency << " Hz";
}

}  // namespace

TEST(Oscillator, PlaysItsPitchOnEveryChannel) {
    struct Case {
        std::initializer_list<std::pair<const char*, double>> settings;
        std::vector<double> frequencies;  // of the channels
    };
    const double note = DefaultNote;
    const Case cases[] = {
        {{}, {note, note}},
        {{{"Octaves", -1}, {"Semitones", 3}, {"Cents", 50}, {"Pitch", 0.5}},
         {Transpose(note, -8), Transpose(note, -8)}},
        {{{"Width", 2}}, {Transpose(note, -1), Transpose(note, 1)}},
        {{{"Width", 3}}, {Transpose(note, -1), Transpose(note, 0.5), Transpose(note, 2)}},
        {{{"Width", 3}}, {note}},
        {{{"Frequency", Hertz1000}, {"Octaves", 1}}, {2000, 2000}},
    };
    for (const Case& test : cases) {
        Oscillator oscillator(int(test.frequencies.size()));
        for (const auto& [key, value] : test.settings) oscillator.SetAtOnce(key, value);
        const Audio output = oscillator.Process(Audio(test.frequencies.size(), Samples(48000)), 700);
        for (size_t channel = 0; channel < output.size(); ++channel)
            ExpectTone(output[channel], test.frequencies[channel]);
        EXPECT_EQ(oscillator.allocations, 0u);
    }
}

TEST(Oscillator, FollowsNotesAndPitchBend) {
    Oscillator oscillator;
    ZMIDIProcessorBase& midi = *oscillator.Get().info.midiReceiver;
    midi.ProcessNote(0, 0, 3, 69, 0.5, true);
    ExpectTone(oscillator.Process(Samples(48000)), 440);
    midi.ProcessNote(0, 0, 3, 69, 0.5, false);
    midi.ProcessPitchBend(0, 0, 3, 1);
    ExpectTone(oscillator.Process(Samples(48000)), Transpose(440, 2));
}

TEST(Oscillator, TheChannelsMeetAgainWithoutAClick) {
    Oscillator oscillator;
    for (const double width : {3.0, 0.0}) {
        oscillator.Set("Width", width);
        const Audio output = oscillator.Process({Samples(24000), Samples(24000)}, 64);
        // A sine of this pitch goes no further from one sample to the next.
        for (int i = 1; i < 24000; ++i) ASSERT_LT(std::abs(output[1][i] - output[1][i - 1]), 0.04) << i;
        EXPECT_EQ(std::abs(output[1].back() - output[0].back()) < 1e-6, width == 0);
    }
}

TEST(Oscillator, AddsTheInput) {
    Oscillator oscillator;
    oscillator.SetAtOnce("Dry", std::sqrt(0.25));
    const Samples output = oscillator.Process(MakeSine(3000, 48000));
    ExpectTone(output, DefaultNote);
    EXPECT_NEAR(std::abs(MeasureTone(output, 3000)), 0.125, 1e-4);
}

TEST(Oscillator, KeepsItsSettings) {
    Oscillator oscillator;
    oscillator.ChangeAllParameters();
    oscillator.Get().noteIndex = 50;
    oscillator.Get().shape.shape = 3.5;
    oscillator.ExpectStateSurvives();

    const std::pair<const char*, int> notes[] = {{"100000", 127}, {"-3", 0}, {"12", 12}};
    for (const auto& [text, note] : notes) {
        oscillator.Load({{"NoteIndex", text}});
        EXPECT_EQ(oscillator.Get().noteIndex, note);
    }
    oscillator.Load({});
    EXPECT_EQ(oscillator.Get().noteIndex, 72);
}

TEST(Oscillator, ShowsWhetherTheFrequencyIsFixed) {
    Oscillator oscillator;
    const ZPluginParameterInfo& frequency = oscillator.GetParameter("Frequency");
    EXPECT_EQ(frequency.text->show(frequency, frequency.minimum), "Disabled");
    EXPECT_EQ(frequency.text->show(frequency, Hertz1000), "1000 Hz");
    EXPECT_EQ(frequency.text->read(frequency, "disabled"), frequency.minimum);
    EXPECT_DOUBLE_EQ(frequency.text->read(frequency, "1000").value(), Hertz1000);
    EXPECT_FALSE(frequency.text->read(frequency, "0"));
}
