#include "plugins/utilities/notepad/notepad.h"

#include "tests/support/effect_fixture.h"

TEST(Notepad, KeepsTheNoteWithTheSong) {
    EffectFixture<ZNotepadAudioEffectPlugin> notepad;
    notepad.Set("Font", 5);
    notepad.Get().SetNote(u"Größe: <b>5 & 6</b>\nnew line");
    notepad.ExpectStateSurvives();
    // A state without a note leaves the note as it is.
    notepad.Load({{"Other", "1"}});
    EXPECT_EQ(notepad.Get().GetNote(), u"Größe: <b>5 & 6</b>\nnew line");

    const Audio noise{MakeNoise(1000), MakeSine(440, 1000)};
    EXPECT_EQ(notepad.Process(noise), noise);
}
