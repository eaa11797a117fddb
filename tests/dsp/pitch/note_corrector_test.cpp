#include "dsp/pitch/note_corrector.h"

#include <gtest/gtest.h>

namespace {

void Allow(ZNoteCorrector& corrector, const char* notes) {
    for (int i = 0; i < 12; ++i) corrector.mask[i] = notes[i] == '1';
}

}  // namespace

TEST(NoteCorrector, FindsTheNearestAllowedNote) {
    const char *const all = "111111111111", *const major = "101011010101", *const onlyC = "100000000000";
    const struct {
        const char* allowed;
        double note;
        int nearest;
    } cases[] = {
        {all, 57.3, 57},   {all, 57.5, 58},   {major, 61.2, 62}, {major, 61, 60},          {major, 60.8, 60},
        {onlyC, 65.9, 60}, {onlyC, 66.2, 72}, {onlyC, 71, 72},   {"000000000000", 60, -1}, {all, -1, -1},
    };
    for (const auto& [allowed, note, nearest] : cases) {
        ZNoteCorrector corrector;
        Allow(corrector, allowed);
        EXPECT_EQ(corrector.FindNearestNote(note), nearest) << note << " in " << allowed;
    }
}

TEST(NoteCorrector, CorrectsAsSoonAndAsMuchAsItIsTold) {
    ZNoteCorrector corrector;
    corrector.sampleRate = 44100;
    corrector.speed = corrector.depth = 1;
    corrector.UpdateCoefficients();
    corrector.Step(57.3, 256);
    EXPECT_EQ(corrector.outputNote, 57.3);
    corrector.Step(57.3, 256);
    EXPECT_NEAR(corrector.outputNote, 57, 1e-12);

    // At half speed the correction sets in over 2757 samples; at half depth a fast deviation stays.
    corrector.speed = corrector.depth = 0.5;
    corrector.UpdateCoefficients();
    for (int i = 0; i < 200; ++i) corrector.Step(62.2, 256);
    EXPECT_NEAR(corrector.outputNote, 62, 1e-6);
    corrector.Step(62.4, 256);
    EXPECT_NEAR(corrector.outputNote, 62.4 - 0.2 - 0.0887 * 0.2, 1e-4);
    corrector.Step(64.1, 256);
    EXPECT_EQ(corrector.outputNote, 64.1);
    corrector.Step(64.1, 256);
    EXPECT_NEAR(corrector.outputNote, 64.1 - 256 / 2757.25 * (1 - 0.9113 * 0.9113) * 0.1, 1e-5);

    Allow(corrector, "000000000000");
    corrector.Step(64.1, 256);
    EXPECT_EQ(corrector.outputNote, 64.1);
    EXPECT_EQ(corrector.targetNote, -1);
}
