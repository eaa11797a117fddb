#include "tests/module/tiny_module.h"

#include <condition_variable>
#include <memory>
#include <mutex>
#include <thread>

#define ENTRY extern "C" __attribute__((visibility("default")))

int libraryGlobal = 0;
inline int inlineGlobal = 0;

template <class T>
T& TemplateGlobal() {
    static T global{};
    return global;
}

namespace {

class Worker {
public:
    ~Worker() {
        {
            std::lock_guard lock(mutex);
            stopped = true;
        }
        wakeUp.notify_all();
        thread.join();
    }

private:
    void Run() {
        std::unique_lock lock(mutex);
        wakeUp.wait(lock, [this] { return stopped; });
    }

    std::mutex mutex;
    std::condition_variable wakeUp;
    bool stopped = false;
    std::thread thread{[this] { Run(); }};
};

std::unique_ptr<Worker> worker;

}  // namespace

ENTRY bool ModuleEntry(void*) {
    worker = std::make_unique<Worker>();
    return true;
}

ENTRY bool ModuleExit() {
    worker.reset();
    return true;
}

ENTRY void* GetPluginFactory() {
    static TinyModule module{&libraryGlobal, &inlineGlobal, &TemplateGlobal<int>(),
                             [] { return ++libraryGlobal; }};
    return &module;
}
