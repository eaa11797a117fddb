#pragma once

#include <atomic>
#include <condition_variable>
#include <mutex>
#include <thread>

#include "core/threads/event.h"
#include "core/threads/synchronizer.h"

class ZThread;

struct ZOnThreadNotifyParams {
    ZEventProcessor* processor = nullptr;
    ZThread* sender = nullptr;
};

// A thread with a work loop, a stop flag and a wake-up. A subclass overrides Thread and stops the thread
// (StopAndWait) in its own destructor, before the members that the loop uses are gone.
//
//     int Thread() override {
//         while (!IsStopRequested()) {
//             DoOneUnit();
//             Sleep(50);  // ends early on WakeUp or RequestStop
//         }
//         return 0;
//     }
class ZThread : public ZObject {
public:
    enum class Priority { Idle, Lowest, Low, Normal, High, Highest, Critical };

    ZThread() = default;
    ~ZThread() override;

    void Start();
    void SetPriority(Priority priority);
    void RequestStop();
    void WakeUp();
    // False when the time runs out first; the thread then goes on and can be waited for again.
    bool WaitFor(int timeout = -1);
    // RequestStop and WaitFor. Does not wait when called by the thread itself, nor after SetAutoDelete.
    void StopAndWait();

    // What Thread answered in the last run that has ended; -2 before that.
    int GetExitCode() const { return exitCode; }
    // The object deletes itself when its thread ends, so never call WaitFor on it.
    void SetAutoDelete() { autoDelete = true; }
    // When off, a wake-up is not used up by Sleep: it ends every later Sleep too.
    void SetConsumeWakeUps(bool consume) { consumeWakeUps = consume; }
    // The processor that `finished` is posted to; without one it is not posted.
    void SetProcessor(ZEventProcessor* newProcessor) { processor = newProcessor; }
    ZEvent<ZOnThreadNotifyParams> finished;

protected:
    virtual int Thread() { return 0; }
    // On the thread, after Thread has returned or thrown.
    virtual void ThreadFinished() {}

    bool IsStopRequested() const { return stopRequested; }
    // True when woken, false when the time ran out.
    bool Sleep(int milliseconds);

private:
    void Run();
    void ApplyPriority() const;

    ZSemaphore wakeUp;
    std::mutex mutex;  // guards everything down to wantedPriority
    std::condition_variable ended;
    std::thread handle;
    bool running = false;
    int systemId = 0;  // 0 while no thread runs
    Priority wantedPriority = Priority::Normal;

    std::atomic<bool> stopRequested = false;
    std::atomic<int> exitCode = -2;
    std::atomic<bool> consumeWakeUps = true;
    bool autoDelete = false;
    ZEventProcessor* processor = nullptr;
};
