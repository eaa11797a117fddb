#pragma once

#include <condition_variable>
#include <deque>
#include <exception>
#include <functional>
#include <memory>
#include <mutex>

#include "core/list.h"

// Runs functions for the host's threads on the GUI thread. A caller waits until its body has run. A body that
// opens a dialog, or waits for another program, lets its caller go first, so that the host does not freeze.
//
// A body that closes an editor runs only when no other code of that editor is under way: its dialogs, and
// what was opened from them, end by themselves before. An editor is known here by any address of its own.
class ZHostCalls {
public:
    using Editor = const void*;

    explicit ZHostCalls(std::function<void()> wakeThread) : wake(std::move(wakeThread)) {}

    // For the host's threads; the caller must hold no lock. False when it was let go before the end of the
    // body, which therefore must not use the caller's stack. Rethrows an exception of the body if the caller
    // still waits.
    bool Run(Editor editor, std::function<void()> body);
    bool RunClose(Editor editor, std::function<void()> body);
    // For any thread; both return at once.
    void Post(Editor editor, std::function<void()> body);
    void PostClose(Editor editor, std::function<void()> body);

    // The rest is for the GUI thread. Runs all bodies that may run now.
    void Serve();
    bool IsAnyWaiting();
    void LetCallerGo();
    // The running code has to return, because its editor is being closed: loops end, dialogs don't open.
    bool IsEnding();
    // Lets every caller go, now and later.
    void Stop();

    // Marks the editor whose code runs in this scope; null stands for any editor.
    class Scope {
    public:
        Scope(ZHostCalls& hostCalls, Editor editor) : calls(hostCalls) { calls.running.Add(editor); }
        ~Scope() { calls.running.Truncate(calls.running.Count() - 1); }
        Scope(const Scope&) = delete;
        Scope& operator=(const Scope&) = delete;

    private:
        ZHostCalls& calls;
    };
    Editor GetRunningEditor() const { return running.IsEmpty() ? nullptr : running.back(); }

private:
    struct Call {
        Editor editor;
        std::function<void()> body;
        bool isClose;
        bool isAnswered = false;
        bool isDone = false;
        std::exception_ptr failure;
    };
    using CallPointer = std::shared_ptr<Call>;

    bool Run(CallPointer call);
    bool Enqueue(CallPointer call);
    CallPointer TakeNext();
    // False when no caller waits for the answer.
    bool Answer(const CallPointer& call, bool isDone, std::exception_ptr failure = nullptr);
    bool IsUnderWay(Editor editor) const;

    std::function<void()> wake;
    std::mutex mutex;
    std::condition_variable answered;
    std::deque<CallPointer> waiting;
    bool isStopped = false;

    ZList<Editor> running;  // whose code runs on the GUI thread, the newest last
    CallPointer current;
};
