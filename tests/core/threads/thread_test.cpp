#include "core/threads/thread.h"

#include <gtest/gtest.h>
#include <sched.h>

#include <chrono>
#include <functional>

namespace {

class TestThread : public ZThread {
public:
    explicit TestThread(std::function<int(TestThread&)> threadBody) : body(std::move(threadBody)) {}
    ~TestThread() override {
        StopAndWait();
        if (destroyed) *destroyed = true;
    }
    using ZThread::IsStopRequested;
    using ZThread::Sleep;
    std::atomic<bool> entered = false;
    std::atomic<bool> finishedCalled = false;
    std::atomic<bool>* destroyed = nullptr;

protected:
    int Thread() override {
        entered = true;
        return body(*this);
    }
    void ThreadFinished() override { finishedCalled = true; }

private:
    std::function<int(TestThread&)> body;
};

int LoopUntilStopped(TestThread& thread) {
    int rounds = 0;
    for (; !thread.IsStopRequested(); ++rounds) thread.Sleep(60000);
    return rounds;
}

struct FinishListener : ZEventTarget {
    ZThread* sender = nullptr;
    void OnFinished(ZOnThreadNotifyParams& params) { sender = params.sender; }
};

}  // namespace

TEST(Thread, StopsWaitsAndStartsAgain) {
    TestThread thread(LoopUntilStopped);
    EXPECT_TRUE(thread.WaitFor());
    for (int run = 0; run < 2; ++run) {
        thread.Start();
        thread.Start();
        while (!thread.entered.exchange(false)) std::this_thread::yield();
        EXPECT_FALSE(thread.WaitFor(1));
        thread.RequestStop();
        EXPECT_TRUE(thread.WaitFor(10000));
    }
    EXPECT_GE(thread.GetExitCode(), 0);
    thread.Start();
}

TEST(Thread, MayKeepItsWakeUps) {
    for (const bool consume : {true, false}) {
        TestThread thread([](TestThread& own) { return own.Sleep(0) + own.Sleep(0) + own.Sleep(0); });
        thread.SetConsumeWakeUps(consume);
        thread.WakeUp();
        thread.Start();
        thread.WaitFor();
        EXPECT_EQ(thread.GetExitCode(), consume ? 1 : 3);
    }
}

TEST(Thread, ReportsItsEndToTheProcessor) {
    ZEventProcessor processor;
    FinishListener listener;
    for (const bool throws : {false, true}) {
        TestThread thread([throws](TestThread&) {
            if (throws) throw ZException("No way.");
            return 7;
        });
        thread.SetProcessor(&processor);
        thread.finished.AddHandler(&listener, &FinishListener::OnFinished);
        thread.Start();
        thread.WaitFor();
        EXPECT_EQ(thread.GetExitCode(), throws ? -2 : 7);
        EXPECT_TRUE(thread.finishedCalled);

        listener.sender = nullptr;
        processor.ExecutePending();
        EXPECT_EQ(listener.sender, &thread);
    }
}

TEST(Thread, DeletesItselfWhenAskedTo) {
    std::atomic<bool> destroyed = false;
    auto* thread = new TestThread([](TestThread&) { return 0; });
    thread->destroyed = &destroyed;
    thread->SetAutoDelete();
    thread->Start();
    while (!destroyed) std::this_thread::yield();
}

TEST(Thread, IsNeverRealTimeAndHandlesNoSignalsOfTheHost) {
    int policy = -1;
    sigset_t blocked;
    TestThread thread([&](TestThread&) {
        policy = sched_getscheduler(0);
        return pthread_sigmask(SIG_SETMASK, nullptr, &blocked);
    });
    const sched_param realTime{.sched_priority = 1}, ordinary{};
    // Fails without the right to real-time scheduling; the starting thread is then an ordinary one.
    pthread_setschedparam(pthread_self(), SCHED_FIFO, &realTime);
    thread.SetPriority(ZThread::Priority::Critical);
    thread.Start();
    pthread_setschedparam(pthread_self(), SCHED_OTHER, &ordinary);
    thread.WaitFor();
    EXPECT_EQ(policy, SCHED_OTHER);
    EXPECT_TRUE(sigismember(&blocked, SIGINT));
    EXPECT_FALSE(sigismember(&blocked, SIGSEGV));
}
