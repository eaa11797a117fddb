#include <dlfcn.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <stdexcept>
#include <thread>

#include "tests/module/tiny_module.h"
#include "tests/support/patience.h"

namespace {

// Loads a module with RTLD_GLOBAL, as careless hosts do, and opens one plug-in of it.
class LoadedModule {
public:
    explicit LoadedModule(const char* path) : handle(dlopen(path, RTLD_NOW | RTLD_GLOBAL)) {
        if (!handle) throw std::runtime_error(dlerror());
        if (!Find<bool (*)(void*)>("ModuleEntry")(handle)) throw std::runtime_error("ModuleEntry refused");
    }
    ~LoadedModule() {
        Find<bool (*)()>("ModuleExit")();
        dlclose(handle);
    }

    const TinyModule& Get() const {
        return *static_cast<TinyModule*>(Find<void* (*)()>("GetPluginFactory")());
    }

private:
    template <class Function>
    Function Find(const char* name) const {
        return reinterpret_cast<Function>(dlsym(handle, name));
    }

    void* handle;
};

size_t CountEntries(const char* folder) {
    return std::distance(std::filesystem::directory_iterator(folder), std::filesystem::directory_iterator());
}

size_t CountThreads() {
    return CountEntries("/proc/self/task");
}
size_t CountDescriptors() {
    return CountEntries("/proc/self/fd");
}

// The system may list a thread for a moment after it has been joined.
bool ReachesThreadCount(size_t count) {
    return Becomes([=] { return CountThreads() == count; });
}

TEST(Module, KeepsItsGlobalsToItself) {
    const LoadedModule first(FIRST_MODULE), second(SECOND_MODULE);
    EXPECT_NE(first.Get().globalLock, second.Get().globalLock);
    EXPECT_NE(first.Get().randomGenerator, second.Get().randomGenerator);
    EXPECT_NE(first.Get().inlineGlobal, second.Get().inlineGlobal);
    EXPECT_NE(first.Get().templateGlobal, second.Get().templateGlobal);
}

TEST(Module, LeavesNothingRunningButItsCodeMapped) {
    const size_t threads = CountThreads();
    const size_t descriptors = CountDescriptors();
    int (*callback)() = nullptr;
    {
        const LoadedModule first(FIRST_MODULE), second(SECOND_MODULE);
        EXPECT_EQ(CountThreads(), threads + 2);
        EXPECT_EQ(CountDescriptors(), descriptors + 2);
        callback = first.Get().callback;
    }
    EXPECT_TRUE(ReachesThreadCount(threads));
    EXPECT_EQ(CountDescriptors(), descriptors);

    const int calls = callback();
    EXPECT_EQ(callback(), calls + 1);
}

}  // namespace
