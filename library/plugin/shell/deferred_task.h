#pragma once

#include <atomic>
#include <functional>

// Work that the audio thread asks for, but must not do itself: anything that allocates, waits or takes long.
// One thread, which lives as long as there are tasks, does it for all plug-ins of the module.
class ZDeferredTask {
public:
    explicit ZDeferredTask(std::function<void()> taskWork);
    // Waits for the work if it is being done.
    ~ZDeferredTask();
    ZDeferredTask(const ZDeferredTask&) = delete;
    ZDeferredTask& operator=(const ZDeferredTask&) = delete;

    // From any thread. Several requests before the work begins are one.
    void Request();

private:
    friend class ZDeferredTaskThread;
    std::function<void()> work;
    std::atomic<bool> requested = false;
};
