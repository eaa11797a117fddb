#include "core/exception.h"

#include <gtest/gtest-spi.h>
#include <gtest/gtest.h>

#include <cerrno>
#include <stdexcept>

#include "core/system_error.h"
#include "tests/support/print.h"

TEST(Exception, NothingPassesABoundaryAndOnlyOurOwnPassUnnoticed) {
    EXPECT_EQ(ZBoundary("label", -1, [] { return 5; }), 5);
    EXPECT_EQ(ZBoundary("label", -1, []() -> int { throw ZException("own"); }), -1);
    EXPECT_NONFATAL_FAILURE(
        EXPECT_EQ(ZBoundary("label", -1, []() -> int { throw std::runtime_error("foreign"); }), -1),
        "label has stopped an exception: foreign");
    EXPECT_NONFATAL_FAILURE(ZBoundary("label", [] { throw 1; }), "something");
}

TEST(SystemError, TellsTheReason) {
    errno = ENOENT;
    EXPECT_EQ(ZGetLastErrorText(), "No such file or directory");
    errno = 99999;
    EXPECT_EQ(ZGetLastErrorText(), "No error description available.");
}
