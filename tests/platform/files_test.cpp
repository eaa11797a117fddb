#include "platform/files.h"

#include <gtest/gtest.h>
#include <pwd.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>

TEST(PlatformFiles, FindTheUsersFolderEvenWithoutAnEnvironment) {
    const std::string home = std::getenv("HOME");
    const std::string config = std::getenv("XDG_CONFIG_HOME");
    EXPECT_EQ(ZPlatform::GetUserDataFolder(), config);
    setenv("XDG_CONFIG_HOME", "relative/folder", 1);
    EXPECT_EQ(ZPlatform::GetUserDataFolder(), home + "/.config");
    unsetenv("HOME");
    // The user of a container may be on no list.
    const passwd* const user = getpwuid(getuid());
    EXPECT_EQ(ZPlatform::GetUserDataFolder(), user ? std::string(user->pw_dir) + "/.config" : "");
    setenv("HOME", home.c_str(), 1);
    setenv("XDG_CONFIG_HOME", config.c_str(), 1);
}

TEST(PlatformFiles, KnowTheirModule) {
    EXPECT_EQ(ZPlatform::GetModulePath(), std::filesystem::canonical("/proc/self/exe"));
}
