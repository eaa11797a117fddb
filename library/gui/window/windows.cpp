#include "gui/window/windows.h"

#include "gui/window/control_invalidator.h"

namespace {
constinit std::atomic<ZWindows*> windowManager = nullptr;
}

ZWindows* ZWindows::Get() {
    return windowManager;
}

ZWindows::ZWindows(ZHostCalls& hostCalls) : system(*this, hostCalls) {
    windowManager = this;
    ZControlInvalidatorThread::Get().Start();
}

ZWindows::~ZWindows() {
    ZControlInvalidatorThread::Get().End();
    while (!windows.IsEmpty()) system.Forget(*windows[0]);
    // Destroyed while there is a display, since the style's cursors need it.
    defaultStyle.reset();
    windowManager = nullptr;
}

void ZWindows::SignalPending() {
    // The flag is cleared before the events are delivered, so no event is left without a wake-up.
    if (!isWakePosted.exchange(true)) system.Wake();
}

void ZWindows::ExecutePending() {
    isWakePosted = false;
    bool isComplete = false;
    ZBoundary("ZWindowProc (events)", [&] {
        ZEventProcessor::ExecutePending();
        isComplete = true;
    });
    // Further events may wait behind the one whose handler has thrown.
    if (!isComplete) SignalPending();
}

bool ZWindows::ContainsWindow(const ZWindowControl* window) const {
    return std::ranges::count(windows, window) > 0;
}

void ZWindows::BlockMouseInput() {
    blockedUntil = std::chrono::steady_clock::now() + std::chrono::milliseconds(100);
}

void ZWindows::RestoreForcedCursor(int saved) {
    forcedCursor = saved;
    if (ZWindowControl* const window = system.GetForegroundLibraryWindow()) window->UpdateMouseCursor();
}
