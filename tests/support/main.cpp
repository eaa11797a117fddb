#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <string>

// The library, and every module that a test loads, calls this when a boundary stops an unexpected exception.
extern "C" [[gnu::visibility("default")]] void ZOnUnexpectedException(const char* boundary) {
    std::string reason = "something";
    try {
        throw;
    } catch (const std::exception& exception) {
        reason = exception.what();
    } catch (...) {
    }
    ADD_FAILURE() << boundary << " has stopped an exception: " << reason;
}

// Every test program has a home of its own, which is also its working directory: nothing that a user has
// stored changes a result, and nothing that a test stores stays behind, even under a relative path.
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
    if (const char* const pictures = getenv("Z_PICTURES"))
        setenv("Z_PICTURES", std::filesystem::absolute(pictures).c_str(), 1);
    std::filesystem::current_path(home);

    const int result = RUN_ALL_TESTS();
    std::error_code ignored;
    std::filesystem::remove_all(home, ignored);
    return result;
}
