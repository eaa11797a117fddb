#pragma once

#include <atomic>
#include <chrono>

#include "gui/window/gui_context.h"
#include "gui/window/window_system.h"

// The window manager of the module: its top-level windows, what holds for all of them, and the place where
// other threads post events that the GUI thread delivers. There is one while the GUI thread runs.
class ZWindows : public ZGUIContext {
public:
    explicit ZWindows(ZHostCalls& hostCalls);
    ~ZWindows() override;
    // Null without a GUI thread.
    static ZWindows* Get();

    // For any thread, after it has posted an event.
    void SignalPending() override;
    void ExecutePending();
    void RunModalLoop(ZWindowControl& dialog) override { system.RunModalLoop(dialog); }

    ZWindowSystem& GetSystem() { return system; }
    const ZWindowSystem& GetSystem() const { return system; }
    void AddWindow(ZWindowControl& window) { windows.Add(&window); }
    void RemoveWindow(ZWindowControl& window) { std::erase(windows, &window); }
    bool ContainsWindow(const ZWindowControl* window) const;

    // A click that closes a menu must not also press what was under it. So for a moment after a window was
    // hidden, controls get only mouse moves, and the release that ends a drag.
    void BlockMouseInput();
    bool IsMouseInputAllowed() const { return std::chrono::steady_clock::now() >= blockedUntil; }

    // A ZStdCursor that all windows show instead of their own, -1 = none.
    int GetForcedCursor() const { return forcedCursor; }
    void SetForcedCursor(int cursor) { forcedCursor = cursor; }
    // Sets what GetForcedCursor has answered before, and updates the cursor at once.
    void RestoreForcedCursor(int saved);

private:
    ZList<ZWindowControl*> windows;
    std::chrono::steady_clock::time_point blockedUntil;
    int forcedCursor = -1;
    std::atomic<bool> isWakePosted = false;
    ZWindowSystem system;
};
