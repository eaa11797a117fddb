#include "platform/process.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>

namespace {
volatile std::sig_atomic_t childSignals = 0;
}

TEST(Process, TheHostNeverNotices) {
    const auto previous = std::signal(SIGCHLD, [](int) { childSignals = childSignals + 1; });
    EXPECT_EQ(ZPlatform::RunProgram({"sh", "-c", "exit 5"}, {}, true), 5);
    EXPECT_EQ(ZPlatform::RunProgram({"sh", "-c", "kill -TERM $$"}, {}, true), 128 + SIGTERM);
    EXPECT_EQ(ZPlatform::RunProgram({"true"}, {}, false), 0);
    EXPECT_EQ(childSignals, 0);
    EXPECT_EQ(waitpid(-1, nullptr, WNOHANG | __WALL), -1);

    // The exit code arrives even in a host that ignores SIGCHLD.
    std::signal(SIGCHLD, SIG_IGN);
    EXPECT_EQ(ZPlatform::RunProgram({"sh", "-c", "exit 6"}, {}, true), 6);
    std::signal(SIGCHLD, previous);
}

TEST(Process, InheritsNothingButTheStandardStreams) {
    const int leaked = open("/dev/null", O_RDONLY);
    std::signal(SIGPIPE, SIG_IGN);
    const std::string script =
        "test ! -e /proc/self/fd/" + std::to_string(leaked) +
        " && grep -q '^SigIgn:.*0000000$' /proc/self/status && grep -q '^SigBlk:.0*$' /proc/self/status";
    EXPECT_EQ(ZPlatform::RunProgram({"sh", "-c", script}, {}, true), 0);
    std::signal(SIGPIPE, SIG_DFL);
    close(leaked);
}

TEST(Process, TellsWhyNothingStarted) {
    EXPECT_FALSE(ZPlatform::RunProgram({"no such program"}, {}, false));
    EXPECT_EQ(errno, ENOENT);
    EXPECT_FALSE(ZPlatform::RunProgram({"true"}, "/no/such/folder", false));
    EXPECT_EQ(errno, ENOENT);
}
