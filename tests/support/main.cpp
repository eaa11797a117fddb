#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <string>

// Every test program runs in a home of its own: nothing that a user has stored changes a result, and nothing
// that a test stores stays behind.
int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);

    std::string home = (std::filesystem::temp_directory_path() / "ztest-XXXXXX").string();
    if (!mkdtemp(home.data())) {
        perror(home.c_str());
        return EXIT_FAILURE;
    }
    const std::string temporary = home + "/tmp";
    std::filesystem::create_directory(temporary);
    setenv("HOME", home.c_str(), 1);
    setenv("XDG_CONFIG_HOME", (home + "/.config").c_str(), 1);
    setenv("TMPDIR", temporary.c_str(), 1);

    const int result = RUN_ALL_TESTS();
    std::error_code ignored;
    std::filesystem::remove_all(home, ignored);
    return result;
}
