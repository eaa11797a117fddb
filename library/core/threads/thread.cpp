#include "core/threads/thread.h"

#include <chrono>
#include <system_error>

#include "platform/thread.h"

ZThread::~ZThread() {
    StopAndWait();
}

void ZThread::Start() {
    std::lock_guard guard(mutex);
    stopRequested = false;
    if (running) return;
    if (handle.joinable()) handle.join();
    try {
        handle = std::thread(&ZThread::Run, this);
    } catch (const std::system_error&) {
        throw ZException(ZTranslate("Could not create system thread."));
    }
    running = true;
}

void ZThread::SetPriority(Priority priority) {
    std::lock_guard guard(mutex);
    wantedPriority = priority;
    if (systemId) ApplyPriority();
}

void ZThread::ApplyPriority() const {
    static constexpr int niceness[] = {19, 10, 5, 0, -5, -10, -20};
    ZPlatform::SetThreadNice(systemId, niceness[static_cast<int>(wantedPriority)]);
}

void ZThread::RequestStop() {
    stopRequested = true;
    WakeUp();
}

void ZThread::WakeUp() {
    wakeUp.Release();
}

bool ZThread::Sleep(int milliseconds) {
    const bool isWoken = wakeUp.Acquire(milliseconds) == 0;
    if (isWoken && !consumeWakeUps) wakeUp.Release();
    return isWoken;
}

bool ZThread::WaitFor(int timeout) {
    std::unique_lock guard(mutex);
    if (handle.get_id() == std::this_thread::get_id()) return false;
    const auto hasEnded = [this] { return !running; };
    if (timeout < 0)
        ended.wait(guard, hasEnded);
    else if (!ended.wait_for(guard, std::chrono::milliseconds(timeout), hasEnded))
        return false;
    if (handle.joinable()) handle.join();
    return true;
}

void ZThread::StopAndWait() {
    RequestStop();
    if (!autoDelete) WaitFor();
}

void ZThread::Run() {
    {
        std::lock_guard guard(mutex);
        systemId = ZPlatform::AdoptThread();
        ApplyPriority();
    }
    ZBoundary("ZThreadProc", [this] {
        if (stopRequested) return;
        ZBoundary("ZThreadProc", [this] { exitCode = Thread(); });
        ThreadFinished();
        if (processor && finished.Post(*processor, {nullptr, this})) processor->SignalPending();
    });
    if (autoDelete) {
        {
            std::lock_guard guard(mutex);
            handle.detach();
        }
        delete this;
        return;
    }
    std::lock_guard guard(mutex);
    running = false;
    systemId = 0;
    ended.notify_all();
}
