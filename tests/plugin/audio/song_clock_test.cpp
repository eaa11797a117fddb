#include "plugin/audio/song_clock.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

namespace {

// Plays block by block, and keeps the largest step between where a block ends and the next one begins.
struct Player {
    double Play(double hostPosition, bool isPlaying = true, double cycleLength = 0) {
        const double position = clock.Follow(hostPosition, isPlaying, cycleLength);
        const double step = position - end;
        largestStep = std::max(largestStep, std::abs(cycleLength ? std::remainder(step, cycleLength) : step));
        clock.Advance(length);
        end = position + length;
        return position;
    }

    double length = 0.04;  // of each block, in quarter notes
    ZSongClock clock;
    double end = 0;
    double largestStep = 0;
};

double RoundTo(double tick, double position) {
    return std::floor(position / tick) * tick;
}

}  // namespace

TEST(SongClock, RunsEvenlyWhereTheHostRounds) {
    for (const double ticks : {1920, 384})
        for (const double length : {0.0005, 0.04, 0.3})
            // Not all hosts tell that they play.
            for (const bool isPlaying : {true, false}) {
                SCOPED_TRACE(testing::Message() << ticks << " ticks, blocks of " << length);
                Player player{length};
                double song = 0;
                for (; song < 100; song += length) player.Play(RoundTo(1 / ticks, song), isPlaying);
                EXPECT_LT(player.largestStep, 0.1 / ticks);
                EXPECT_NEAR(player.end, song, 1 / ticks);
            }
}

TEST(SongClock, GoesOnWhileTheSongStands) {
    Player player;
    for (int block = 0; block < 100; ++block) EXPECT_NEAR(player.Play(0, false), block * 0.04, 1e-9);
    // The song starts where it stood, and is exact at once.
    EXPECT_EQ(player.Play(0), 0);
    EXPECT_EQ(player.Play(0.04), 0.04);
    // It stops and returns.
    EXPECT_NEAR(player.Play(0.08, false), 0.08, 1e-9);
    EXPECT_NEAR(player.Play(0, false), 0.12, 1e-9);
    EXPECT_EQ(player.Play(0), 0);
    EXPECT_EQ(player.Play(-1), -1);
    EXPECT_EQ(player.Play(-1), -1);
    EXPECT_EQ(player.Play(7.3), 7.3);
}

TEST(SongClock, JumpsWithTheSong) {
    Player player;
    player.Play(8);
    for (const double position : {4.0, 4.5, 0.0}) EXPECT_EQ(player.Play(position), position);
}

TEST(SongClock, RunsEvenlyThroughTheEndOfACycle) {
    constexpr double start = 7.4, length = 3.7;
    Player player{.end = start};
    for (double song = 0; song < 100; song += player.length)
        player.Play(RoundTo(1.0 / 1920, start + std::fmod(song, length)), true, length);
    EXPECT_LT(player.largestStep, 1e-4);
}

// Most hosts cut their blocks where a cycle ends.
TEST(SongClock, IsNeverBeforeTheStartOfTheSong) {
    constexpr double length = 1.5;
    Player player;
    double song = 0;
    for (int block = 0; block < 1000; ++block) {
        player.length = std::min(0.04, length - song);
        EXPECT_GE(player.Play(RoundTo(1.0 / 1920, song), true, length), 0);
        song += player.length;
        if (song > length - 1e-9) song = 0;
    }
}

// Each block is told the tempo at its beginning.
TEST(SongClock, StaysWithATempoThatRises) {
    Player player;
    double song = 0;
    for (double beatsPerSecond = 1; beatsPerSecond < 4; beatsPerSecond *= 1.01) {
        player.length = 0.02 * beatsPerSecond;
        EXPECT_NEAR(player.Play(song), song, 0.01);
        song += 1.005 * player.length;
    }
    EXPECT_LT(player.largestStep, 1e-3);
}
