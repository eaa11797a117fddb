#pragma once

#include <gtest/gtest.h>

#include <clocale>
#include <cstdlib>
#include <string>

// Runs a test twice: as usual, and in a process where numbers are written with a comma, as in a host that
// runs in German.
class InBothLocales : public testing::TestWithParam<bool> {
protected:
    void SetUp() override {
        if (!GetParam()) return;
        const std::string folder = std::getenv("HOME");
        const std::string make =
            "localedef --no-archive -i de_DE -f ISO-8859-1 '" + folder + "/test_DE' 2>&1";
        if (std::system(make.c_str())) GTEST_SKIP() << "A German locale needs the package locales.";
        setenv("LOCPATH", folder.c_str(), 1);
        ASSERT_TRUE(std::setlocale(LC_ALL, "test_DE"));
        ASSERT_STREQ(std::localeconv()->decimal_point, ",");
    }
    void TearDown() override {
        std::setlocale(LC_ALL, "C");
        unsetenv("LOCPATH");
    }
};

#define TEST_IN_BOTH_LOCALES(suite)                    \
    INSTANTIATE_TEST_SUITE_P(, suite, testing::Bool(), \
                             [](const auto& run) { return run.param ? "German" : "C"; })
