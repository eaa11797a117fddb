#pragma once

#include <cassert>
#include <thread>

#include "gui/display/display.h"
#include "gui/raster/drawer_to_bitmap.h"
#include "gui/window/host_calls.h"
#include "gui/window/window_control.h"

class ZCursor;
class ZWindows;

// The system window of a control, with the back buffer into which its tree of controls is drawn.
class ZWindowDescriptor : public ZSystemWindow {
public:
    ZWindowDescriptor(ZDisplay& display, ZWindowControl& windowControl, ZHostCalls::Editor windowEditor,
                      Kind kind, const ZString& title, Point position, Point size)
        : ZSystemWindow(display, kind, title, position, size),
          control(&windowControl),
          editor(windowEditor) {}
    // Hides the window while its members still exist: the messages that this causes use them.
    ~ZWindowDescriptor() { Hide(); }

    ZWindowControl* control;  // null while that is being destroyed
    ZHostCalls::Editor editor;
    ZBitmap backBuffer;
    ZDrawerToZBitmap drawer{backBuffer};
    bool isMaximized = false;
    ZRect restoredBounds;
};

// Turns controls into windows of the screen, drives these, and runs the loops in which the GUI thread
// delivers their messages. Positions are those of the screen unless a window is named.
// Everything but Show, SetWindowTimer, EndModal, Quit and Wake belongs to the GUI thread.
class ZWindowSystem : private ZMessageReceiver {
public:
    using Point = ZWindowControl::Point;

    struct Info {
        int number;
        ZString name;
        ZString vendor;
    };
    static Info GetInfo() { return {0, "X11 native window-system", "Tarvick"}; }
    enum Capability { ReportsMouseLeave = 1, ResizesLive = 2 };
    static int GetCapabilities() { return ReportsMouseLeave | ResizesLive; }

    // Throws without a display.
    ZWindowSystem(ZWindows& windowManager, ZHostCalls& hostCalls);
    ~ZWindowSystem() override;

    // An application window is known to the window manager; others are menus, tool windows and editors.
    void CreateNativeWindow(ZWindowControl& control, const ZString& title, bool applicationWindow,
                            Point position, Point size);
    void DestroyNativeWindow(ZWindowControl& control);
    // For a control that is being destroyed: it is not called any more afterwards.
    void Forget(ZWindowControl& control);
    void SetOwner(ZWindowControl& control, ZWindowControl* owner);
    // Embeds it in a window of the host, or with XCB_NONE makes it a top-level window again. Show it
    // afterwards. False when the host's window has gone.
    bool SetHostParent(ZWindowControl& control, xcb_window_t parent);
    bool IsClosedByHost(const ZWindowControl& control) const { return Get(control).IsClosedByHost(); }
    xcb_window_t GetNativeHandle(const ZWindowControl& control) const { return Get(control).GetId(); }
    // The host's own window around ours.
    void ResizeHostWindow(ZWindowControl& control, Point size) { Get(control).ResizeHost(size); }
    void SetTitle(ZWindowControl& control);
    // Outside the mask there is no window.
    void SetWindowShape(ZWindowControl& control, const ZAlphaMask& mask);

    void Show(ZWindowControl& control);
    void Hide(ZWindowControl& control);
    bool IsVisible(const ZWindowControl& control) const { return Get(control).IsVisible(); }
    void Activate(ZWindowControl& control);
    // The user goes on in the host, in another program or in another editor.
    bool HasUserLeft(const ZWindowControl& control) const { return display.focus.HasUserLeft(Get(control)); }
    ZWindowControl* GetForegroundLibraryWindow() const;

    void SetWindowPosition(ZWindowControl& control, Point position);
    void SetWindowSize(ZWindowControl& control, Point size);
    // Tells the desktop how small and how large the user may make the window.
    void UpdateSizeLimits(ZWindowControl& control);
    void SetWindowRect(ZWindowControl& control, const ZRect& rect);
    // True while the control takes over a size that the host or the window manager has given to its window.
    bool IsResizedFromOutside(const ZWindowControl& control) const { return &control == resizedFromOutside; }
    ZRect GetWindowBounds(const ZWindowControl& control) const { return Get(control).GetBounds(); }
    // The work area of the monitor nearest to the point, or of the primary one when that is null.
    ZRect GetMonitorWorkArea(const Point* point) const { return display.connection.GetWorkArea(point); }
    void Maximize(ZWindowControl& control);
    void Restore(ZWindowControl& control);
    void Minimize(ZWindowControl& control) { Get(control).Minimize(); }
    bool IsMaximized(const ZWindowControl& control) const { return Get(control).isMaximized; }
    bool IsMinimized(const ZWindowControl& control) const { return Get(control).IsMinimized(); }
    bool IsOutOfSight(const ZWindowControl& control) const { return Get(control).IsOutOfSight(); }

    void InvalidateWindowRect(ZWindowControl& control, const ZRect& rect);
    // Paints the dirty parts of the window at once.
    void UpdateNativeWindow(ZWindowControl& control);
    ZDrawer& GetWindowDrawer(ZWindowControl& control);
    void CopyWindowImage(ZWindowControl& control, ZBitmap& image);
    // An outline of four lines over everything on the screen, for a window that is being moved. It inverts
    // the pixels, so drawing it again removes it.
    void DrawFocusFrame(const ZRect& rect);

    void SetInputEnabled(bool mouse, bool keyboard);
    void SetMouseCapture(ZWindowControl& control, bool on);
    // A button is held on a control of any window. The capture alone is not enough: when a host hides an
    // editor in the middle of a drag, the release is never reported.
    bool IsMouseHeld() const {
        constexpr uint8_t buttons = ZModifier::LeftButton | ZModifier::MiddleButton | ZModifier::RightButton;
        return display.pointer.GetCapture() && GetModifiers() & buttons;
    }
    void SetMouseCursor(ZWindowControl& control, ZCursor& cursor);
    Point GetMousePosition() const { return display.pointer.GetPosition(); }
    Point GetMousePositionInWindow(const ZWindowControl& control) const {
        return display.pointer.GetPosition(&Get(control));
    }
    bool SetMousePositionInWindow(ZWindowControl& control, Point position) {
        return display.pointer.MoveTo(Get(control), position);
    }
    void TrackMouseLeave(ZWindowControl& control) { display.pointer.TrackLeave(Get(control)); }
    uint8_t GetModifiers() const { return display.pointer.GetModifiers(); }

    // Each tick calls the control's OnTimer; a period of 0 or less ends that. For any control of a window.
    void SetWindowTimer(ZWindowControl& control, int period);

    // Delivers the waiting messages and answers their number.
    int ProcessMessages();
    // Runs until EndModal, or until the window is closed from outside.
    void RunModalLoop(ZWindowControl& control);
    // Only the first result counts.
    void EndModal(ZWindowControl& control, int result);
    // Ends the control's modal loop, whatever its result is.
    void LeaveModalLoop(const ZWindowControl& control) {
        for (ModalLoop& loop : modalLoops) loop.isEnded |= loop.control == &control;
    }
    // The innermost dialog whose loop runs inside that of the control, and so has to end first. It may be
    // another editor's. Null when there is none.
    ZWindowControl* FindDialogInside(const ZWindowControl& control) const;
    void RunMessageLoop();
    void Quit() { display.queue.Post({nullptr, ZMessage::Quit}); }
    void Wake() { display.queue.Post({nullptr, ZMessage::Wake}); }

    // The running code has to return, because its editor is being closed: dialogs return at once, long
    // operations count as cancelled.
    bool IsEnding() { return calls.IsEnding(); }

    ZDisplay& GetDisplay() { return display; }
    bool IsGUIThread() const { return std::this_thread::get_id() == thread; }

private:
    ZWindowDescriptor& Get(const ZWindowControl& control) const {
        assert(IsGUIThread());
        return *control.systemWindow;
    }
    static ZWindowDescriptor* Get(ZSystemWindow* window) { return static_cast<ZWindowDescriptor*>(window); }
    static ZHostCalls::Editor GetEditor(ZSystemWindow* window);

    // In window_procedure.cpp: one message becomes calls of the window's control.
    void Receive(const ZMessage& message) override;
    void HandleMessage(ZWindowDescriptor& window, const ZMessage& message);
    void HandleThreadMessage(const ZMessage& message);
    void HandleMouse(ZWindowDescriptor& window, const ZMessage& message);
    bool DeliverMouse(ZWindowDescriptor& window, const ZMessage& message, ZSystemEvent::Type type);
    void HandleKey(ZWindowDescriptor& window, const ZMessage& message);
    void HandleFocusLost(ZWindowDescriptor& window, ZSystemWindow* next);
    void HandleDroppedFiles(ZWindowDescriptor& window);
    bool IsMenuOpen() const;
    bool IsOutsideMenu(const ZWindowDescriptor& window, Point position) const;
    void PaintWindow(ZWindowDescriptor& window);

    bool ServeWhileWaiting() override;
    // Host calls come first. False when there is no message.
    bool TakeMessage(ZMessage& message);
    void WaitForWork();
    void Dispatch(const ZMessage& message);
    void ExecutePending();

    const std::thread::id thread = std::this_thread::get_id();
    ZWindows& manager;
    ZHostCalls& calls;
    ZDisplay display{*this};
    const ZWindowControl* resizedFromOutside = nullptr;
    struct ModalLoop {
        ZWindowControl* control;
        bool isEnded = false;  // the loop returns soon, and the control may be gone
    };
    ZList<ModalLoop> modalLoops;  // the innermost last
    bool isMouseEnabled = true;
    bool isKeyboardEnabled = true;
    int loopCount = 0;  // of all loops that were ever entered
};
