#include "dsp/turns.h"

#include <gtest/gtest.h>

TEST(Turns, AreFoundAllAround) {
    for (const double length : {1e-30, 1.0, 1e30})
        for (int step = -499; step < 500; ++step) {
            const double turn = step / 1000.0, angle = 2 * std::numbers::pi * turn;
            ASSERT_NEAR(ZGetTurn(length * std::cos(angle), length * std::sin(angle)), turn, 1e-9);
            ASSERT_NEAR(ZWrapTurn(turn + step), turn, 1e-12);
            const auto [real, imaginary] = ZGetPhasor(turn);
            ASSERT_NEAR(real, std::cos(angle), 5e-7);
            ASSERT_NEAR(imaginary, std::sin(angle), 5e-7);
        }
    EXPECT_NEAR(ZGetTurn(0, 0), 0, 1e-9);
}
