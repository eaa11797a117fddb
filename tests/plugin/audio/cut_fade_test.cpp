#include "plugin/audio/cut_fade.h"

#include "tests/support/effect_fixture.h"

// Some hosts send no blocks while the song is stopped. A change of settings meanwhile must not make its first
// beat fade in.
TEST(CutFade, FadesOnlyIntoASongThatGoesOn) {
    for (const bool hadStopped : {false, true}) {
        ZCutFade fade;
        const auto play = [&] {
            std::array<float, 16> samples;
            samples.fill(0.5f);
            float* const outputs[] = {samples.data()};
            fade.Follow(false);
            fade.Process({outputs, 1, static_cast<int>(samples.size())}, 48000, 8);
            return samples;
        };
        play();
        fade.Cut(ZCutFade::Clock::now() - std::chrono::seconds(hadStopped ? 1 : 0));
        EXPECT_EQ(play().back() == 0.5f, hadStopped);
    }
}

// However often the sound is cut.
TEST(CutFade, IsNoLouderThanTheSound) {
    constexpr int Count = 9600;
    for (const Samples& sound : {MakeSine(200, Count), MakeSine(3000, Count), MakeNoise(Count)}) {
        for (const int blockSize : {4, 64, 480}) {
            ZCutFade fade;
            for (int played = 0; played < Count; played += blockSize) {
                Samples block(sound.begin() + played, sound.begin() + played + blockSize);
                float* const outputs[] = {block.data()};
                fade.Follow(false);
                fade.Process({outputs, 1, blockSize}, 48000, 8);
                for (const float sample : block) ASSERT_LT(std::abs(sample), 0.55) << blockSize;
                fade.Cut();
            }
        }
    }
}
