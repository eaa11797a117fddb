#include <gtest/gtest.h>

#include "core/threads/synchronizer.h"
#include "host/module_file.h"
#include "host/plugin.h"
#include "plugin/module.h"
#include "tests/support/print.h"
#include "tests/support/thrown.h"

namespace {

class CountingLock : public ZLock {
public:
    int Acquire(int timeout) override {
        ++count;
        return ZLock::Acquire(timeout);
    }
    std::atomic<int> count = 0;
};

// A program that is built on the library itself can share its lock with the modules.
TEST(Module, SharesTheLockOfItsLoader) {
    static auto& lock = *new CountingLock;
    const ZModuleFile file(TEST_MODULE);
    auto* const initialize = file.Find<void*(const ZLibraryDLLParams*)>("ZLibraryDLLInitialize");
    ASSERT_TRUE(initialize);
    const ZLibraryDLLParams params{&lock, TEST_MODULE};
    void* const module = initialize(&params);
    EXPECT_TRUE(module);
    EXPECT_EQ(initialize(&params), module);
    const int before = lock.count;
    ZLoadPlugin(TEST_MODULE, ZPluginFormat::VST3);
    EXPECT_GT(lock.count, before);
}

TEST(Module, ServesItsLoader) {
    ZDynamicLibrary library(ZString::FromUTF8(TEST_MODULE)), stranger("libm.so.6");
    ZModule::DLLLoaded(library);
    EXPECT_EQ(library.CallService("ZWindowsConfiguration"), 0);
    EXPECT_EQ(library.CallService("Unknown"), -1);

    ZModule::DLLLoaded(stranger);
    EXPECT_EQ(ThrownMessage([&] { stranger.CallService("ZRegisterAllPlugins"); }),
              "The library does not support Tarvick service access.");
    library.Release();
    EXPECT_EQ(ThrownMessage([&] { library.CallService("ZRegisterAllPlugins"); }),
              "Dynamic link library has not been loaded.");
}

}  // namespace
