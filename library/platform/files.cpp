#include "platform/files.h"

#include <dlfcn.h>
#include <fcntl.h>
#include <pwd.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <iomanip>
#include <memory>
#include <sstream>
#include <thread>
#include <vector>

namespace ZPlatform {

namespace {

// A relative path is ignored, since it would change its meaning with the host's working directory.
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

// Reads user-dirs.dirs, which has lines such as XDG_DESKTOP_DIR="$HOME/Desktop"; the last one counts. The
// file is written for shells, but $HOME is the only variable in it, and nothing of it is executed.
std::string GetUserFolder(const std::string& kind, const char* usualPlace) {
    const std::string home = GetHomeFolder();
    if (home.empty()) return home;

    std::string folder = home + usualPlace;
    const std::string start = "XDG_" + kind + "_DIR=";
    std::ifstream file(GetUserDataFolder() + "/user-dirs.dirs");
    for (std::string line; std::getline(file >> std::ws, line);) {
        if (!line.starts_with(start)) continue;
        std::string value;
        std::istringstream(line.substr(start.size())) >> std::quoted(value);
        if (value == "$HOME" || value.starts_with("$HOME/")) value = home + value.substr(5);
        if (value.starts_with('/')) folder = value;
    }
    return folder;
}

}  // namespace

std::string GetUserDataFolder() {
    const std::string folder = GetAbsoluteVariable("XDG_CONFIG_HOME");
    if (!folder.empty()) return folder;
    const std::string home = GetHomeFolder();
    return home.empty() ? home : home + "/.config";
}

std::string GetDocumentsFolder() {
    return GetUserFolder("DOCUMENTS", "");
}

std::string GetDesktopFolder() {
    return GetUserFolder("DESKTOP", "/Desktop");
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

    // The file system does not support RENAME_NOREPLACE, so look for the target first.
    struct stat existing;
    if (lstat(to.c_str(), &existing) == 0) {
        errno = EEXIST;
        return false;
    }
    return rename(from.c_str(), to.c_str()) == 0;
}

FolderLock::FolderLock(const std::string& folder)
    : descriptor(open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC)) {
    // A blocking flock has no time-out, so it is tried again and again.
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(1);
    while (flock(descriptor, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK &&
           std::chrono::steady_clock::now() < end)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
}

FolderLock::~FolderLock() {
    if (descriptor < 0) return;
    // Closing is not enough when the host has forked meanwhile: the child has the descriptor too.
    flock(descriptor, LOCK_UN);
    close(descriptor);
}

}  // namespace ZPlatform
