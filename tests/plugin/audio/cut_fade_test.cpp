#include "plugin/audio/cut_fade.h"

#include <gtest/gtest.h>

// Some hosts send no blocks while the song rests. New settings that were chosen then must not swallow its
// first beat.
TEST(CutFade, FadesOnlyIntoASongThatGoesOn) {
    for (const bool hadStopped : {false, true}) {
        ZCutFade fade;
        const auto play = [&] {
            std::array<float, 16> samples;
            samples.fill(0.5f);
            float* const outputs[] = {samples.data()};
            fade.Process({outputs, 1, static_cast<int>(samples.size()), false}, 48000, 8);
            return samples;
        };
        play();
        fade.Cut(ZCutFade::Clock::now() - std::chrono::seconds(hadStopped ? 1 : 0));
        EXPECT_EQ(play().back() == 0.5f, hadStopped);
    }
}
