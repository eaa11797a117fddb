#include "tests/support/screen.h"

#include <poll.h>

namespace {

// If they did not end with the test, the window manager and the X server would keep each other alive.
TEST(ScreenDeathTest, EndsWithATestThatIsKilled) {
    // Both programs inherit it, so it closes when the last of them has ended.
    int witness[2];
    ASSERT_EQ(pipe(witness), 0);
    const auto beKilled = [] {
        const TestScreen screen(true);
        raise(SIGKILL);
    };
    EXPECT_EXIT(beKilled(), testing::KilledBySignal(SIGKILL), "");
    close(witness[1]);
    pollfd end{witness[0], POLLIN, 0};
    EXPECT_EQ(poll(&end, 1, 60000), 1);
    close(witness[0]);
}

}  // namespace
