#include "gui/window/gui_thread.h"

#include <atomic>
#include <cstdlib>
#include <shared_mutex>

#include "core/library_end.h"
#include "core/threads/thread.h"
#include "gui/window/windows.h"

namespace {

thread_local bool isCurrent = false;

class GUIThread : public ZThread {
public:
    ~GUIThread() override { StopAndWait(); }

    // False without a display; the thread has ended then.
    bool WaitForStart() {
        started.Acquire();
        return hasStarted;
    }

    // Accepts calls only while the thread has its ZWindows: from the end of Start until ZHostCalls::Stop.
    ZHostCalls calls{[] { ZWindows::Get()->GetSystem().GetDisplay().queue.Wake(); }};

private:
    int Thread() override {
        isCurrent = true;
        std::unique_ptr<ZWindows> windows;
        ZBoundary("ZGUIThread", [&] { windows = std::make_unique<ZWindows>(calls); });
        hasStarted = windows != nullptr;
        started.Release();
        if (windows) windows->GetSystem().RunMessageLoop();
        calls.Stop();
        return 0;
    }

    ZSemaphore started;
    bool hasStarted = false;
};

// Threads of the host may still call while the process ends, so neither is ever destroyed.
constinit std::shared_mutex startMutex;
constinit std::atomic<GUIThread*> guiThread = nullptr;

void Stop() {
    std::lock_guard guard(startMutex);
    const std::unique_ptr<GUIThread> thread(guiThread.exchange(nullptr));
    // At the end of the process, StopAtExit may have ended the thread before.
    ZWindows* const windows = ZWindows::Get();
    if (thread && windows) windows->GetSystem().Quit();
}

// Some hosts end the process with plug-ins open.
void StopAtExit() {
    constexpr int patience = 1000;
    std::lock_guard guard(startMutex);
    GUIThread* const thread = guiThread;
    if (!thread) return;
    ZWindows::Get()->GetSystem().Quit();
    thread->WaitFor(patience);
}

}  // namespace

bool ZGUIThread::Start() {
    if (isCurrent) return true;
    std::lock_guard guard(startMutex);
    if (guiThread) return true;
    auto thread = std::make_unique<GUIThread>();
    thread->Start();
    if (!thread->WaitForStart()) return false;
    guiThread = thread.release();
    ZAtLibraryEnd(Stop);
    [[maybe_unused]] static const int registered = std::atexit(StopAtExit);
    return true;
}

bool ZGUIThread::IsCurrent() {
    return isCurrent;
}

bool ZGUIThread::Run(Editor editor, std::function<void()> body) {
    // Some hosts open the first editor on one thread while they load a state on another: the later one waits.
    std::shared_lock noStart(startMutex, std::defer_lock);
    if (!isCurrent && !guiThread) noStart.lock();
    GUIThread* const thread = guiThread;
    if (thread && !isCurrent) return thread->calls.Run(editor, std::move(body));
    body();
    return true;
}

void ZGUIThread::Post(Editor editor, std::function<void()> body) {
    if (GUIThread* const thread = guiThread) thread->calls.Post(editor, std::move(body));
}

void ZGUIThread::PostClose(Editor editor, std::function<void()> body) {
    if (GUIThread* const thread = guiThread) thread->calls.PostClose(editor, std::move(body));
}

bool ZGUIThread::RunClose(Editor editor, std::function<void()> body) {
    GUIThread* const thread = guiThread;
    if (thread && !isCurrent) return thread->calls.RunClose(editor, std::move(body));
    body();
    return true;
}
