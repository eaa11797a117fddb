#include "plugins/dynamics/auto_pitch/auto_pitch.h"

#include "dsp/vector.h"
#include "tests/support/effect_fixture.h"

namespace {

using AutoPitch = EffectFixture<ZAutoPitchAudioEffectPlugin>;

Samples MakeVoice(double frequency, int count) {
    Samples voice(count);
    for (int partial = 1; partial <= 8; ++partial) {
        const Samples sine = MakeSine(frequency * partial, count, 0.2 / partial);
        for (int i = 0; i < count; ++i) voice[i] += sine[i];
    }
    return voice;
}

double MeasurePitch(const Samples& samples) {
    ZPitchDetectorFFT detector;
    detector.SetSampleRate(48000);
    detector.Feed(samples.data() + samples.size() / 2, int(samples.size() / 2));
    return detector.pitch;
}

double GetCents(double frequency, double reference) {
    return 1200 * std::log2(frequency / reference);
}

struct Host : ZAutomationHost {
    void SendAutomation(int index, double value) override {
        sent += ZString::FromInteger(index) + "=" + ZString::FromInteger(int(value)) + " ";
    }
    void NeedUpdateEditor(ZAutomationAdapter&) override { ++updateCount; }

    ZString sent;
    int updateCount = 0;
};

ZString GetScale(AutoPitch& effect) {
    ZString scale;
    for (const bool isAllowed : effect.Get().corrector.mask) scale += isAllowed ? "1" : "0";
    return scale;
}

}  // namespace

TEST(AutoPitch, CorrectsADetunedVoice) {
    const struct {
        double sung, heard;
        const char* scale;
        double detune = 0;
    } cases[] = {
        {440 * 1.0175, 440, "111111111111"},  // 30 cents too high
        {220 * 0.977, 220, "111111111111"},   // 40 cents too low
        {470, 493.88, "101011010101"},        // A# is not in C major
        {440 * 1.0175, 440 * 1.0145, "111111111111", 25},
    };
    for (const auto& [sung, heard, scale, detune] : cases) {
        AutoPitch effect;
        effect.SetAtOnce("AutoTuneDepth", 1);
        effect.SetAtOnce("AutoTuneSpeed", 1);
        effect.SetAtOnce("Detune", detune);
        for (int i = 0; i < 12; ++i) effect.Get().corrector.mask[i] = scale[i] == '1';
        const Samples voice = MakeVoice(sung, 96000);
        const Samples output = effect.Process(voice);
        EXPECT_NEAR(GetCents(MeasurePitch(output), heard), 0, 2) << sung;
        const auto& tuning = effect.Get().tuning;
        EXPECT_EQ(tuning.targetNote, std::round(ZFrequencyToNote(heard)));
        EXPECT_NEAR(tuning.inputNote, ZFrequencyToNote(sung), 0.02);
        EXPECT_NEAR(std::abs(MeasureTone(output, heard)), 0.2, 0.03) << sung;
    }
}

TEST(AutoPitch, LeavesTonesAboveItsRange) {
    for (const double frequency : {2349.3, 4186.0}) {
        AutoPitch effect;
        const Samples output = effect.Process(MakeSine(frequency, 96000, 0.3));
        EXPECT_NEAR(std::abs(MeasureTone(output, frequency)), 0.3, 0.01) << frequency;
    }
}

TEST(AutoPitch, HearsThePitchAboveAnOffset) {
    for (const int rate : {22050, 48000, 384000}) {
        AutoPitch effect(1, rate);
        Samples tone = MakeSine(446, rate, 0.3, rate);
        for (float& sample : tone) sample += 0.2f;
        effect.Process(tone);
        EXPECT_NEAR(effect.Get().tuning.inputNote, ZFrequencyToNote(446), 0.01) << rate;
    }
}

TEST(AutoPitch, FindsAVoiceInAnyChannel) {
    AutoPitch effect;
    effect.SetAtOnce("Width", 10);
    effect.Process({Samples(9600), MakeVoice(446, 9600)});
    EXPECT_NEAR(effect.Get().tuning.inputNote, ZFrequencyToNote(446), 0.05);
}

// The sound comes out later by the latency that the host is told, and otherwise as it went in.
TEST(AutoPitch, DrySoundKeepsItsShape) {
    const struct {
        int rate, latency;
    } cases[] = {{8000, 128}, {22050, 512}, {44100, 1024}, {48000, 1024}, {96000, 2048}, {384000, 4096}};
    for (const auto& [rate, latency] : cases) {
        AutoPitch effect(2, rate);
        effect.SetAtOnce("DryWet", 0);
        EXPECT_EQ(effect.Send(ZPluginMessage::GetLatency), latency);
        const Audio input = {MakeNoise(20000), MakeSine(100, 20000)};
        const Audio output = effect.Process(input, 77);
        for (int channel : {0, 1})
            for (int i = 0; i < 20000; ++i)
                ASSERT_NEAR(output[channel][i], i < latency ? 0 : input[channel][i - latency], 0.02)
                    << rate << " Hz, sample " << i;
    }
}

TEST(AutoPitch, WidthSpreadsTheChannels) {
    AutoPitch effect(3);
    effect.SetAtOnce("AutoTuneDepth", 0);
    effect.SetAtOnce("Width", 60);
    const Audio output = effect.Process(Audio(3, MakeVoice(440, 96000)));
    const double cents[] = {-20, 10, 40};
    for (int channel = 0; channel < 3; ++channel)
        EXPECT_NEAR(GetCents(MeasurePitch(output[channel]), 440), cents[channel], 2) << channel;
}

// With a width of 0 the effect shifts mid and side, otherwise left and right.
TEST(AutoPitch, WidthChangesWithoutAJump) {
    AutoPitch effect;
    const Audio input = {MakeSine(440, 24000, 0.5), MakeSine(440, 24000, 0.3)};
    effect.Process(input);
    for (const double width : {0.1, 0.0}) {
        effect.Set("Width", width);
        const Audio output = effect.Process(input, 100);
        for (int start = 0; start < 4096; start += 128) {
            EXPECT_NEAR(ZVectorMaxAbs(&output[0][start], 128), 0.5, 0.02) << start;
            EXPECT_NEAR(ZVectorMaxAbs(&output[1][start], 128), 0.3, 0.02) << start;
        }
    }
}

TEST(AutoPitch, EachVoiceKeepsItsPlace) {
    constexpr int count = 48000;
    const std::pair<double, double> places[] = {{1, 0}, {0, 1}, {0.3, 0.9}, {1, -1}};
    for (const double cents : {0, 100})
        for (const auto& [left, right] : places) {
            AutoPitch effect;
            effect.SetAtOnce("Detune", cents);
            const double heard = 440 * std::exp2(cents / 1200);
            const Audio output = effect.Process({MakeSine(440, count, left), MakeSine(440, count, right)});
            const auto leftTone = MeasureTone(output[0], heard), rightTone = MeasureTone(output[1], heard);
            // The level of the left channel, and the ratio of both with its sign.
            EXPECT_NEAR(std::abs(leftTone), std::abs(left), 0.15) << left << ", " << right;
            EXPECT_NEAR(std::abs(leftTone * right - rightTone * left), 0, 1e-4) << left << ", " << right;
        }

    AutoPitch effect;
    const Audio output = effect.Process({MakeVoice(440, count), MakeVoice(349.23, count)});
    EXPECT_GT(std::abs(MeasureTone(output[0], 440)), 0.15);
    EXPECT_LT(std::abs(MeasureTone(output[0], 349.23)), 0.01);
    EXPECT_GT(std::abs(MeasureTone(output[1], 349.23)), 0.15);
    EXPECT_LT(std::abs(MeasureTone(output[1], 440)), 0.01);
}

// Dry and wet are the same then, and must not cancel each other.
TEST(AutoPitch, WhatIsInTuneIsTwiceAsLoudWithTheDrySound) {
    for (const double note : {220.0, 440.0, 523.25, 698.46}) {
        AutoPitch effect;
        effect.SetAtOnce("DryWet", 1);
        // Shifting the pitch first leaves the wet sound out of phase.
        effect.Set("Detune", 30);
        effect.Process(MakeSine(note, 30000, 0.4));
        effect.Set("Detune", 0);
        EXPECT_NEAR(std::abs(MeasureTone(effect.Process(MakeSine(note, 96000, 0.4)), note)), 0.8, 0.01)
            << note;
    }
}

// Only the shape of the spectrum moves.
TEST(AutoPitch, FormantShiftKeepsThePitch) {
    const auto play = [](double semitones) {
        AutoPitch effect;
        effect.SetAtOnce("FormantShift", semitones);
        return effect.Process(MakeVoice(440, 96000));
    };
    const Samples plain = play(0), higher = play(12);
    EXPECT_NEAR(GetCents(MeasurePitch(higher), 440), 0, 2);
    const auto getBrightness = [](const Samples& sound) {
        return std::abs(MeasureTone(sound, 6 * 440)) / std::abs(MeasureTone(sound, 440));
    };
    EXPECT_GT(getBrightness(higher), 1.5 * getBrightness(plain));
}

TEST(AutoPitch, NothingIsShiftedBeforeAPitchIsFound) {
    AutoPitch effect;
    for (const float sample : effect.Process(Samples(4800))) ASSERT_LT(std::abs(sample), 1e-6);
    // Too quiet for a pitch to be found, but audible.
    const Samples output = effect.Process(MakeSine(450, 48000, 0.002));
    EXPECT_NEAR(std::abs(MeasureTone(output, 450)), 0.002, 1e-4);
    EXPECT_EQ(effect.Get().tuning.targetNote, -1);
}

// As an export does after the song was played.
TEST(AutoPitch, BeginsTheSameEachTime) {
    AutoPitch effect;
    const Samples voice = MakeVoice(450, 24000);
    const Samples first = effect.Process(voice);
    effect.Prepare(2, 48000);
    EXPECT_TRUE(effect.Process(voice) == first);
}

TEST(AutoPitch, ScaleChangesReachTheHost) {
    AutoPitch effect;
    Host host;
    ZScaleAutomation& scale = effect.Get().scale;
    scale.plugin = &host;
    scale.firstIndex = 100;
    scale.type = 1;
    scale.SetRootNote(2);
    EXPECT_EQ(GetScale(effect), "011010110101");
    // Some hosts record only a switch that they see moving, so each one first gets the opposite value.
    EXPECT_EQ(host.sent, "100=1 100=0 103=1 103=0 105=1 105=0 108=1 108=0 110=1 110=0 ");

    host.sent.Clear();
    scale.SetParameter(0, 0.7, ZAutomationAdapter::Follow);
    EXPECT_EQ(scale.GetParameterValueName(0), "On");
    EXPECT_EQ(host.updateCount, 1);
    scale.SendChanges();
    EXPECT_EQ(host.sent, "");  // it came from the host
    effect.Get().ResetScale();
    EXPECT_EQ(GetScale(effect), "111111111111");
    for (const double value : {0, 1})
        EXPECT_EQ(scale.ParseParameterValueName(3, scale.GetParameterValueNameFrom01(3, value)), value);
}

TEST(AutoPitch, StateSurvives) {
    AutoPitch effect;
    effect.ChangeAllParameters();
    effect.Get().scale.type = 2;
    effect.Get().scale.SetRootNote(5);
    effect.ExpectStateSurvives();

    effect.Load({{"Scale", "101011010101"}, {"ScaleType", "7"}, {"ScaleNote", "-3"}});
    EXPECT_EQ(GetScale(effect), "101011010101");
    EXPECT_EQ(effect.Get().scale.type, 3);
    EXPECT_EQ(effect.Get().scale.rootNote, 0);
    effect.Load({{"Scale", "10101"}});
    EXPECT_EQ(GetScale(effect), "101011010101");
}

TEST(AutoPitch, MixReadsBackAsShown) {
    AutoPitch effect;
    const ZPluginParameterInfo& mix = effect.GetParameter("DryWet");
    EXPECT_EQ(mix.text->show(mix, 1.5), "100.00% wet, 50.00% dry");
    for (const double value : {0.0, 0.25, 1.0, 1.5, 2.0})
        EXPECT_NEAR(mix.text->read(mix, mix.text->show(mix, value)).value(), value, 1e-9);
    EXPECT_EQ(mix.text->read(mix, "150"), 1.5);
}
