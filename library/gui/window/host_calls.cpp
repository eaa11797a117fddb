#include "gui/window/host_calls.h"

#include <algorithm>
#include <utility>

bool ZHostCalls::Run(Editor editor, std::function<void()> body) {
    return Run(std::make_shared<Call>(Call{editor, std::move(body), false}));
}

bool ZHostCalls::RunClose(Editor editor, std::function<void()> body) {
    return Run(std::make_shared<Call>(Call{editor, std::move(body), true}));
}

void ZHostCalls::Post(Editor editor, std::function<void()> body) {
    std::lock_guard guard(mutex);
    Enqueue(std::make_shared<Call>(Call{editor, std::move(body), false, true}));
}

void ZHostCalls::PostClose(Editor editor, std::function<void()> body) {
    std::lock_guard guard(mutex);
    Enqueue(std::make_shared<Call>(Call{editor, std::move(body), true, true}));
}

bool ZHostCalls::Enqueue(CallPointer call) {
    if (isStopped) return false;
    waiting.push_back(std::move(call));
    wake();
    return true;
}

bool ZHostCalls::Run(CallPointer call) {
    std::unique_lock guard(mutex);
    if (!Enqueue(call)) return false;
    answered.wait(guard, [&] { return call->isAnswered; });
    if (call->failure) std::rethrow_exception(std::exchange(call->failure, nullptr));
    return call->isDone;
}

ZHostCalls::CallPointer ZHostCalls::TakeNext() {
    std::lock_guard guard(mutex);
    const auto next = std::ranges::find_if(
        waiting, [this](const CallPointer& call) { return !call->isClose || !IsUnderWay(call->editor); });
    if (next == waiting.end()) return nullptr;
    CallPointer call = std::move(*next);
    waiting.erase(next);
    return call;
}

void ZHostCalls::Serve() {
    while (const CallPointer call = TakeNext()) {
        const CallPointer outer = std::exchange(current, call);
        std::exception_ptr failure;
        try {
            const Scope scope(*this, call->editor);
            call->body();
        } catch (...) {
            failure = std::current_exception();
        }
        // What the body holds has to be destroyed on this thread.
        call->body = nullptr;
        current = outer;
        if (!Answer(call, true, failure) && failure)
            ZBoundary("ZHostCalls::Serve", [&] { std::rethrow_exception(failure); });
    }
}

bool ZHostCalls::Answer(const CallPointer& call, bool isDone, std::exception_ptr failure) {
    std::lock_guard guard(mutex);
    if (call->isAnswered) return false;
    call->isAnswered = true;
    call->isDone = isDone;
    call->failure = std::move(failure);
    answered.notify_all();
    return true;
}

bool ZHostCalls::IsAnyWaiting() {
    std::lock_guard guard(mutex);
    return !waiting.empty();
}

void ZHostCalls::LetCallerGo() {
    if (current && !current->isClose) Answer(current, false);
}

bool ZHostCalls::IsUnderWay(Editor editor) const {
    return std::ranges::any_of(running, [=](Editor other) { return !other || other == editor; });
}

bool ZHostCalls::IsEnding() {
    if (current && current->isClose) return true;
    std::lock_guard guard(mutex);
    return std::ranges::any_of(
        waiting, [this](const CallPointer& call) { return call->isClose && IsUnderWay(call->editor); });
}

void ZHostCalls::Stop() {
    std::lock_guard guard(mutex);
    isStopped = true;
    for (const CallPointer& call : waiting) call->isAnswered = true;
    waiting.clear();
    answered.notify_all();
}
