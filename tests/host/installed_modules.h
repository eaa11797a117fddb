#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <thread>

#include "host/plugin.h"
#include "product_names.h"
#include "tests/support/patience.h"

// The finished modules, where hosts find them.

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
        EXPECT_TRUE(Becomes([this] { return Count("task") <= threads; })) << "A thread is left.";
    }

private:
    static ptrdiff_t Count(const std::string& what) {
        return std::distance(std::filesystem::directory_iterator("/proc/self/" + what), {});
    }

    const ptrdiff_t descriptors = Count("fd");
    ptrdiff_t threads;
};
