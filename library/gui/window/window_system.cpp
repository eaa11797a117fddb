#include "gui/window/window_system.h"

#include "gui/window/cursor.h"
#include "gui/window/windows.h"

ZWindowControl::ZWindowControl() = default;

ZWindowControl::~ZWindowControl() {
    if (ZWindows* const windows = ZWindows::Get()) windows->GetSystem().Forget(*this);
}

ZWindowSystem::ZWindowSystem(ZWindows& windowManager, ZHostCalls& hostCalls)
    : manager(windowManager), calls(hostCalls) {}

ZWindowSystem::~ZWindowSystem() {
    display.selections.HandOver();
}

void ZWindowSystem::CreateNativeWindow(ZWindowControl& control, const ZString& title, bool applicationWindow,
                                       Point position, Point size) {
    const auto kind = applicationWindow ? ZSystemWindow::Managed : ZSystemWindow::Free;
    control.systemWindow = std::make_unique<ZWindowDescriptor>(display, control, calls.GetRunningEditor(),
                                                               kind, title, position, size);
    manager.AddWindow(control);
}

void ZWindowSystem::DestroyNativeWindow(ZWindowControl& control) {
    // Hidden first, while the control can still be told that it loses mouse and keyboard.
    if (control.systemWindow) control.systemWindow->Hide();
    Forget(control);
}

void ZWindowSystem::Forget(ZWindowControl& control) {
    display.queue.ForgetTimer(reinterpret_cast<intptr_t>(&control));
    manager.RemoveWindow(control);
    LeaveModalLoop(control);
    if (control.systemWindow) control.systemWindow->control = nullptr;
    control.systemWindow.reset();
}

void ZWindowSystem::SetOwner(ZWindowControl& control, ZWindowControl* owner) {
    Get(control).SetOwner(owner ? owner->GetWindow().systemWindow.get() : nullptr);
}

ZHostCalls::Editor ZWindowSystem::GetEditor(ZSystemWindow* window) {
    for (; window; window = window->GetOwner())
        if (Get(window)->editor) return Get(window)->editor;
    return nullptr;
}

bool ZWindowSystem::SetHostParent(ZWindowControl& control, xcb_window_t parent) {
    return Get(control).Embed(parent);
}

void ZWindowSystem::SetTitle(ZWindowControl& control) {
    Get(control).SetTitle(control.GetWindowState().title);
}

void ZWindowSystem::SetWindowShape(ZWindowControl& control, const ZAlphaMask& mask) {
    Get(control).SetShape(mask);
}

void ZWindowSystem::Show(ZWindowControl& control) {
    if (!IsGUIThread()) {
        display.queue.Post({nullptr, ZMessage::ShowWindow, reinterpret_cast<intptr_t>(&control)});
        return;
    }
    UpdateSizeLimits(control);
    Get(control).Show();
}

void ZWindowSystem::UpdateSizeLimits(ZWindowControl& control) {
    const auto state = control.GetWindowState();
    Get(control).SetSizeLimits(state.minimalSize, state.maximalSize);
}

void ZWindowSystem::Hide(ZWindowControl& control) {
    Get(control).Hide();
    manager.BlockMouseInput();
}

void ZWindowSystem::Activate(ZWindowControl& control) {
    display.pointer.SetCapture(nullptr);
    display.BringToFront(Get(control));
    display.focus.Set(&Get(control));
}

ZWindowControl* ZWindowSystem::GetForegroundLibraryWindow() const {
    const ZWindowDescriptor* const window = Get(display.focus.Get());
    return window ? window->control : nullptr;
}

void ZWindowSystem::SetWindowPosition(ZWindowControl& control, Point position) {
    Get(control).Move(position);
    control.SetScreenPosition(position);
}

void ZWindowSystem::SetWindowSize(ZWindowControl& control, Point size) {
    control.ResizeTo(size.x, size.y);
    Get(control).Resize(size);
}

void ZWindowSystem::SetWindowRect(ZWindowControl& control, const ZRect& rect) {
    SetWindowPosition(control, {rect.left, rect.top});
    SetWindowSize(control, {rect.Width(), rect.Height()});
}

void ZWindowSystem::Maximize(ZWindowControl& control) {
    ZWindowDescriptor& window = Get(control);
    if (std::exchange(window.isMaximized, true)) return;
    const ZRect bounds = window.restoredBounds = window.GetBounds();
    const Point centre{(bounds.left + bounds.right) / 2, (bounds.top + bounds.bottom) / 2};
    SetWindowRect(control, GetMonitorWorkArea(&centre));
}

void ZWindowSystem::Restore(ZWindowControl& control) {
    ZWindowDescriptor& window = Get(control);
    const bool wasMaximized = std::exchange(window.isMaximized, false);
    if (window.IsMinimized())
        window.Show();
    else if (wasMaximized && !window.restoredBounds.IsEmpty())
        SetWindowRect(control, window.restoredBounds);
}

void ZWindowSystem::InvalidateWindowRect(ZWindowControl& control, const ZRect& rect) {
    if (ZWindowDescriptor* const window = control.GetWindow().systemWindow.get()) window->Invalidate(rect);
}

void ZWindowSystem::UpdateNativeWindow(ZWindowControl& control) {
    ZWindowDescriptor* const window = control.GetWindow().systemWindow.get();
    if (window && window->NeedsPaint()) PaintWindow(*window);
}

ZDrawer& ZWindowSystem::GetWindowDrawer(ZWindowControl& control) {
    Get(control).backBuffer.ResetClipRect();
    return Get(control).drawer;
}

void ZWindowSystem::CopyWindowImage(ZWindowControl& control, ZBitmap& image) {
    control.Invalidate();
    UpdateNativeWindow(control);
    image.CopyFrom(Get(control).backBuffer);
    image.SetAlpha(255);
}

void ZWindowSystem::DrawFocusFrame(const ZRect& rect) {
    constexpr int thickness = 4;
    const ZConnection& connection = display.connection;
    const xcb_gcontext_t inverting = xcb_generate_id(connection);
    const uint32_t values[] = {XCB_GX_INVERT, XCB_SUBWINDOW_MODE_INCLUDE_INFERIORS};
    xcb_create_gc(connection, inverting, connection.GetRoot(), XCB_GC_FUNCTION | XCB_GC_SUBWINDOW_MODE,
                  values);
    for (int i = 0; i < thickness && 2 * i < std::min(rect.Width(), rect.Height()); ++i) {
        const xcb_rectangle_t line{static_cast<int16_t>(rect.left + i), static_cast<int16_t>(rect.top + i),
                                   static_cast<uint16_t>(rect.Width() - 1 - 2 * i),
                                   static_cast<uint16_t>(rect.Height() - 1 - 2 * i)};
        xcb_poly_rectangle(connection, connection.GetRoot(), inverting, 1, &line);
    }
    xcb_free_gc(connection, inverting);
    xcb_flush(connection);
}

void ZWindowSystem::SetInputEnabled(bool mouse, bool keyboard) {
    isMouseEnabled = mouse;
    isKeyboardEnabled = keyboard;
}

void ZWindowSystem::SetMouseCapture(ZWindowControl& control, bool on) {
    display.pointer.SetCapture(on ? &Get(control) : nullptr);
}

void ZWindowSystem::SetMouseCursor(ZWindowControl& control, ZCursor& cursor) {
    Get(control.GetWindow()).SetCursor(cursor.GetNative(display));
}

void ZWindowSystem::SetWindowTimer(ZWindowControl& control, int period) {
    display.queue.SetTimer(control.GetWindow().systemWindow.get(), reinterpret_cast<intptr_t>(&control),
                           period);
}

bool ZWindowSystem::ServeWhileWaiting() {
    calls.LetCallerGo();
    calls.Serve();
    return !calls.IsEnding();
}

bool ZWindowSystem::TakeMessage(ZMessage& message) {
    calls.Serve();
    return display.Take(message);
}

void ZWindowSystem::WaitForWork() {
    // A nested loop may have consumed the wake-up of a host's call that still waits.
    if (!calls.IsAnyWaiting()) display.Wait();
}

void ZWindowSystem::Dispatch(const ZMessage& message) {
    const ZHostCalls::Scope scope(calls, GetEditor(message.window));
    Receive(message);
}

void ZWindowSystem::ExecutePending() {
    const ZHostCalls::Scope scope(calls, nullptr);
    manager.ExecutePending();
}

int ZWindowSystem::ProcessMessages() {
    constexpr int mostMessages = 1024;
    constexpr int mostInternal = 10;
    ++loopCount;
    calls.LetCallerGo();
    int count = 0;
    ZMessage message;
    for (int internal = 0; count < mostMessages && internal <= mostInternal && TakeMessage(message);
         ++count) {
        if (message.number == ZMessage::Quit) {
            Quit();
            break;
        }
        const bool isInternal = message.number == ZMessage::Paint || message.number == ZMessage::Timer ||
                                message.number == ZMessage::Wake;
        internal = isInternal ? internal + 1 : 0;
        Dispatch(message);
    }
    ExecutePending();
    return count;
}

void ZWindowSystem::RunModalLoop(ZWindowControl& control) {
    ++loopCount;
    calls.LetCallerGo();
    const int depth = modalLoops.Add({&control}) - 1;
    while (!modalLoops[depth].isEnded && control.modalResult == 0 && !calls.IsEnding()) {
        ZMessage message;
        if (!TakeMessage(message)) {
            WaitForWork();
            continue;
        }
        if (message.number == ZMessage::Quit) {
            Quit();  // posted again, for the outer loops
            break;
        }
        Dispatch(message);
        ExecutePending();
    }
    modalLoops.Truncate(depth);
}

void ZWindowSystem::EndModal(ZWindowControl& control, int result) {
    if (control.modalResult != 0) return;
    control.modalResult = result;
    Wake();
}

ZWindowControl* ZWindowSystem::FindDialogInside(const ZWindowControl& control) const {
    ZWindowControl* innermost = nullptr;
    bool isInside = false;
    for (const auto& [dialog, isEnded] : modalLoops) {
        // A web request also runs a modal loop, but its window is never shown.
        if (isInside && !isEnded && IsVisible(*dialog)) innermost = dialog;
        isInside |= dialog == &control;
    }
    return innermost;
}

void ZWindowSystem::RunMessageLoop() {
    while (true) {
        ZMessage message;
        if (!TakeMessage(message)) {
            WaitForWork();
            continue;
        }
        if (message.number == ZMessage::Quit) return;
        Dispatch(message);
        ExecutePending();
    }
}
