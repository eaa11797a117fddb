#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <thread>

#include "host/plugin.h"

// The finished modules, where hosts find them.

inline std::vector<std::string> FindInstalledProducts() {
    std::vector<std::string> names;
    for (const auto& entry : std::filesystem::directory_iterator(INSTALLED_MODULES "/.vst"))
        names.push_back(entry.path().stem());
    std::ranges::sort(names);
    return names;
}

inline std::string GetInstalledPath(const std::string& product, ZPluginFormat format) {
    if (format == ZPluginFormat::VST2) return INSTALLED_MODULES "/.vst/" + product + ".so";
    return INSTALLED_MODULES "/.vst3/" + product + ".vst3";
}

inline std::string GetFormatName(ZPluginFormat format) {
    return format == ZPluginFormat::VST2 ? "VST2" : "VST3";
}

// Fails when the process has more threads or descriptors at its end than at its start.
class LeavesNothingRunning {
public:
    LeavesNothingRunning() {
        // The thread sanitizer starts a thread of its own with the first one of the program.
        std::thread([] {}).join();
        threads = Count("task");
    }
    ~LeavesNothingRunning() {
        EXPECT_EQ(Count("fd"), descriptors);
        // The system may list a thread for a moment after it has been joined.
        for (int attempt = 0; attempt < 1000 && Count("task") > threads; ++attempt)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        EXPECT_LE(Count("task"), threads);
    }

private:
    static ptrdiff_t Count(const std::string& what) {
        return std::distance(std::filesystem::directory_iterator("/proc/self/" + what), {});
    }

    const ptrdiff_t descriptors = Count("fd");
    ptrdiff_t threads;
};
