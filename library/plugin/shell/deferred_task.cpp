#include "plugin/shell/deferred_task.h"

#include <memory>
#include <mutex>

#include "core/list.h"
#include "core/threads/thread.h"

class ZDeferredTaskThread : public ZThread {
public:
    ~ZDeferredTaskThread() override { StopAndWait(); }

    static void Add(ZDeferredTask& task);
    static void Remove(ZDeferredTask& task);
    static void WakeThread() { thread->WakeUp(); }

protected:
    int Thread() override;

private:
    // Held while a task works, so that it can be removed safely.
    static inline std::mutex mutex;
    // Never destroyed: hosts close plug-ins while the process ends, or not at all.
    static inline auto& tasks = *new ZList<ZDeferredTask*>;
    static inline auto& thread = *new std::unique_ptr<ZDeferredTaskThread>;
};

void ZDeferredTaskThread::Add(ZDeferredTask& task) {
    std::lock_guard guard(mutex);
    tasks.Add(&task);
    if (thread) return;
    thread = std::make_unique<ZDeferredTaskThread>();
    thread->Start();
}

void ZDeferredTaskThread::Remove(ZDeferredTask& task) {
    std::unique_ptr<ZDeferredTaskThread> unused;
    std::lock_guard guard(mutex);
    std::erase(tasks, &task);
    if (tasks.IsEmpty()) unused = std::move(thread);
}

int ZDeferredTaskThread::Thread() {
    while (!IsStopRequested()) {
        {
            std::lock_guard guard(mutex);
            for (ZDeferredTask* task : tasks)
                if (task->requested.exchange(false)) ZBoundary("ZDeferredTask", task->work);
        }
        Sleep(-1);
    }
    return 0;
}

ZDeferredTask::ZDeferredTask(std::function<void()> taskWork) : work(std::move(taskWork)) {
    ZDeferredTaskThread::Add(*this);
}

ZDeferredTask::~ZDeferredTask() {
    ZDeferredTaskThread::Remove(*this);
}

void ZDeferredTask::Request() {
    requested = true;
    ZDeferredTaskThread::WakeThread();
}
