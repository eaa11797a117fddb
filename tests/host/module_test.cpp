#include <gtest/gtest.h>

#include "core/threads/synchronizer.h"
#include "host/module_file.h"
#include "host/plugin.h"

namespace {

class CountingLock : public ZLock {
public:
    int Acquire(int timeout) override {
        ++count;
        return ZLock::Acquire(timeout);
    }
    std::atomic<int> count = 0;
};

// For programs that are built on the library themselves.
TEST(Module, SharesTheLockOfItsLoader) {
    static auto& lock = *new CountingLock;
    const ZModuleFile file(TEST_MODULE);
    auto* const initialize = file.Find<void*(ZSynchronizer*)>("ZLibraryDLLInitialize");
    ASSERT_TRUE(initialize);
    void* const module = initialize(&lock);
    EXPECT_TRUE(module);
    EXPECT_EQ(initialize(&lock), module);
    const int before = lock.count;
    ZLoadPlugin(TEST_MODULE, ZPluginFormat::VST3);
    EXPECT_GT(lock.count, before);
}

}  // namespace
