#include "values/notes.h"

#include <gtest/gtest.h>

TEST(Notes, CountSemitones) {
    EXPECT_NEAR(ZFrequencyToNote(440), 57, 1e-9);
    EXPECT_NEAR(ZNoteToFrequency(45), 220, 1e-9);
}
