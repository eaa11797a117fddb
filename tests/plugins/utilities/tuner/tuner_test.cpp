#include "plugins/utilities/tuner/tuner.h"

#include "tests/support/effect_fixture.h"

namespace {

using Tuner = EffectFixture<ZTunerAudioEffectPlugin>;

void Play(Tuner& tuner, double frequency) {
    const Audio input = {MakeSine(frequency, 24000), MakeSine(777, 24000)};
    EXPECT_EQ(tuner.Process(input), input);
    tuner.Send(ZPluginMessage::ProcessUpdate);
}

}  // namespace

TEST(Tuner, NamesTheNote) {
    const struct {
        double frequency;
        const char* note;
        int cents;
    } cases[] = {{440, "A", 0},   {445, "A", 20},   {41.2, "E", 0},
                 {82.41, "E", 0}, {1046.5, "C", 0}, {271, "C#", -39}};
    for (const auto& [frequency, note, cents] : cases) {
        Tuner tuner;
        Play(tuner, frequency);
        const auto& reading = tuner.Get().reading;
        EXPECT_EQ(reading.note, note);
        EXPECT_EQ(reading.cents, cents) << frequency;
        EXPECT_NEAR(reading.frequency, frequency, 0.05);
    }
}

TEST(Tuner, HearsAnInstrumentInTheSecondChannelOnly) {
    Tuner tuner;
    Samples hiss = MakeNoise(24000);
    for (float& sample : hiss) sample *= 1e-3f;
    tuner.Process({hiss, MakeSine(440, 24000)});
    tuner.Send(ZPluginMessage::ProcessUpdate);
    EXPECT_EQ(tuner.Get().reading.note, "A");
}

TEST(Tuner, RemembersTheLatestNotes) {
    Tuner tuner;
    const auto getNotes = [&] { return tuner.Get().latestNotes.Join(" "); };
    tuner.Send(ZPluginMessage::ProcessUpdate);
    EXPECT_EQ(getNotes(), "");
    // 508 Hz lies between two notes, and 2349 Hz above the tuner's range.
    for (const double frequency : {440, 445, 508, 2349, 330}) Play(tuner, frequency);
    EXPECT_EQ(getNotes(), "A E");
    for (int i = 0; i < 10; ++i)
        for (const double frequency : {440, 330}) Play(tuner, frequency);
    EXPECT_EQ(getNotes(), "A E A E A E A E A E A E A E A E A E A E");
}
