#include "tests/module/tiny_module.h"

#include <memory>

#include "core/globals.h"
#include "core/library_end.h"
#include "core/streams/file_stream.h"
#include "core/threads/thread.h"

#define ENTRY extern "C" __attribute__((visibility("default")))

inline int inlineGlobal = 0;

template <class T>
T& TemplateGlobal() {
    static T global{};
    return global;
}

namespace {

// Holds what a plug-in must give back: a thread and a descriptor.
class Worker : public ZThread {
public:
    ~Worker() override { StopAndWait(); }

protected:
    int Thread() override {
        while (!IsStopRequested()) Sleep(1000);
        return 0;
    }

private:
    ZStdFileStream file{"/dev/null", ZFileMode::ReadWrite};
};

std::unique_ptr<Worker> worker;

}  // namespace

ENTRY bool ModuleEntry(void*) {
    worker = std::make_unique<Worker>();
    worker->Start();
    ZAtLibraryEnd([] { worker.reset(); });
    return true;
}

ENTRY bool ModuleExit() {
    ZRunLibraryEnd();
    return true;
}

ENTRY void* GetPluginFactory() {
    static TinyModule module{&ZLibraryLock(), &ZRandom::Global(), &inlineGlobal, &TemplateGlobal<int>(),
                             [] { return ++inlineGlobal; }};
    return &module;
}
