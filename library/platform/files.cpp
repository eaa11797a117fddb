#include "platform/files.h"

#include <dlfcn.h>
#include <fcntl.h>
#include <pwd.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <memory>
#include <vector>

namespace ZPlatform {

namespace {

// A relative path there would mean another folder whenever the host changes its own.
std::string GetAbsoluteVariable(const char* name) {
    const char* value = std::getenv(name);
    return value && value[0] == '/' ? value : "";
}

std::string GetHomeFolder() {
    const std::string home = GetAbsoluteVariable("HOME");
    if (!home.empty()) return home;

    std::vector<char> texts(16384);
    passwd entry;
    passwd* found = nullptr;
    if (getpwuid_r(getuid(), &entry, texts.data(), texts.size(), &found) != 0 || !found) return {};
    return found->pw_dir;
}

}  // namespace

std::string GetUserDataFolder() {
    const std::string folder = GetAbsoluteVariable("XDG_CONFIG_HOME");
    if (!folder.empty()) return folder;
    const std::string home = GetHomeFolder();
    return home.empty() ? home : home + "/.config";
}

std::string GetModulePath() {
    Dl_info info;
    if (!dladdr(reinterpret_cast<const void*>(&GetModulePath), &info) || !info.dli_fname) return {};
    const std::unique_ptr<char, decltype(&std::free)> real(realpath(info.dli_fname, nullptr), std::free);
    return real ? real.get() : info.dli_fname;
}

bool RenameWithoutReplacing(const std::string& from, const std::string& to) {
    if (renameat2(AT_FDCWD, from.c_str(), AT_FDCWD, to.c_str(), RENAME_NOREPLACE) == 0) return true;
    if (errno != EINVAL && errno != ENOSYS) return false;

    // This file system cannot refuse by itself.
    struct stat existing;
    if (lstat(to.c_str(), &existing) == 0) {
        errno = EEXIST;
        return false;
    }
    return rename(from.c_str(), to.c_str()) == 0;
}

}  // namespace ZPlatform
