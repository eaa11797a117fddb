#include "core/scoped_value.h"
#include "gui/display/key.h"
#include "gui/window/windows.h"

// A mouse or key message has the same number as its event, so that a cast converts it.
static_assert(static_cast<int>(ZMessage::LeftDown) == ZSystemEvent::LeftDown);
static_assert(static_cast<int>(ZMessage::MouseWheel) == ZSystemEvent::MouseWheel);
static_assert(static_cast<int>(ZMessage::KeyUp) == ZSystemEvent::KeyUp);

void ZWindowSystem::Receive(const ZMessage& message) {
    ZBoundary("ZWindowProc (messages)", [&] {
        if (!message.window)
            HandleThreadMessage(message);
        else if (Get(message.window)->control)
            HandleMessage(*Get(message.window), message);
    });
}

void ZWindowSystem::HandleThreadMessage(const ZMessage& message) {
    // Wake needs no handling: it has ended the loop's wait already.
    auto* const control = reinterpret_cast<ZWindowControl*>(message.first);
    if (message.number == ZMessage::ShowWindow && manager.ContainsWindow(control)) Show(*control);
}

void ZWindowSystem::HandleMessage(ZWindowDescriptor& window, const ZMessage& message) {
    ZWindowControl& control = *window.control;
    switch (message.number) {
        case ZMessage::KeyDown:
        case ZMessage::KeyUp:
            return HandleKey(window, message);
        case ZMessage::FocusGained:
            display.pointer.SetMenu(IsMenuOpen() ? &window : nullptr);
            if (control.AcceptsInput())
                control.DispatchEvent({.type = ZSystemEvent::Activation, .activated = true});
            else
                control.ActivateWindow();  // shows the dialog that blocks this window
            return;
        case ZMessage::FocusLost:
            if (message.second) return;
            return HandleFocusLost(window, reinterpret_cast<ZSystemWindow*>(message.first));
        case ZMessage::Resized: {
            const auto size = message.First<Point>();
            const ZScopedValue resizing(resizedFromOutside, &control);
            return control.ResizeTo(size.x, size.y);
        }
        case ZMessage::CloseRequested:
            if (!modalLoops.IsEmpty() && modalLoops.back().control == &control) LeaveModalLoop(control);
            return;
        case ZMessage::CaptureLost:
            return control.OnCaptureLost();
        case ZMessage::MouseLeft:
            if (isMouseEnabled) control.OnMouseLeave();
            return;
        case ZMessage::FilesDropped:
            return HandleDroppedFiles(window);
        case ZMessage::Paint:
            return PaintWindow(window);
        case ZMessage::Timer:
            return reinterpret_cast<ZWindowControl*>(message.first)->OnTimer();
        default:
            HandleMouse(window, message);
    }
}

void ZWindowSystem::HandleMouse(ZWindowDescriptor& window, const ZMessage& message) {
    const auto type = static_cast<ZSystemEvent::Type>(message.number);
    if (DeliverMouse(window, message, type) || type < ZSystemEvent::LeftDoubleClick ||
        type > ZSystemEvent::MiddleDoubleClick)
        return;
    // A double click that no control uses is delivered again as a press.
    constexpr int fromDoubleClickToPress = ZSystemEvent::LeftDoubleClick - ZSystemEvent::LeftDown;
    if (display.HasWindow(window))
        DeliverMouse(window, message, static_cast<ZSystemEvent::Type>(type - fromDoubleClickToPress));
}

bool ZWindowSystem::DeliverMouse(ZWindowDescriptor& window, const ZMessage& message,
                                 ZSystemEvent::Type type) {
    ZWindowControl& control = *window.control;
    const auto position = message.First<Point>();
    const auto mouse = message.Second<ZMessage::Mouse>();
    const bool isPress = message.IsPress();
    const bool isMove = type == ZSystemEvent::MouseMove;
    // A right click leaves the caret and the selection as they are.
    const bool placesCaret = type == ZSystemEvent::LeftDown || type == ZSystemEvent::LeftDoubleClick;

    if (IsOutsideMenu(window, position)) {
        if (isPress) display.focus.Set(nullptr);
        return true;
    }
    if (!isMouseEnabled || !control.AcceptsInput()) {
        if (isPress && IsMenuOpen()) {
            display.focus.Set(nullptr);
            if (placesCaret) control.PlaceCaret(position);
        } else if (isPress && isMouseEnabled && display.focus.HasUserLeft(window)) {
            // The dialog that blocks this window may lie behind the host's windows.
            control.ActivateWindow();
        }
        control.UpdateMouseCursor();
        return false;
    }
    const auto state = control.GetWindowState();
    // A window that has lost the focus only because the mouse has moved is still marked as active.
    const bool isActive = state.active && &window == display.focus.Get();
    // The wheel turns what lies under the mouse, and leaves the focus where it is.
    if (!isActive && type != ZSystemEvent::MouseWheel && !control.TakesInputWhileInactive(position)) {
        if (!isPress && !state.activateOnMouseMove) {
            control.UpdateMouseCursor();
            return false;
        }
        control.ActivateWindow();
    }
    // The release of a press that the window has got must arrive, or the drag would go on without a button.
    if (!isMove && !manager.IsMouseInputAllowed() && display.pointer.GetCapture() != &window) {
        if (placesCaret) control.PlaceCaret(position);
        return true;
    }
    return control.DispatchEvent({.type = type,
                                  .x = position.x,
                                  .y = position.y,
                                  .modifiers = static_cast<uint8_t>(mouse.modifiers),
                                  .wheelDelta = mouse.wheelDelta});
}

bool ZWindowSystem::IsMenuOpen() const {
    const ZSystemWindow* const focused = display.focus.Get();
    return focused && focused->IsMenu();
}

// A menu also gets the mouse events outside all our windows.
bool ZWindowSystem::IsOutsideMenu(const ZWindowDescriptor& window, Point position) const {
    const Point size = window.GetSize();
    const bool isInside = ZRect{0, 0, size.x - 1, size.y - 1}.Contains(position);
    return !isInside && &window == display.focus.Get() && !display.pointer.GetCapture() && IsMenuOpen();
}

void ZWindowSystem::HandleKey(ZWindowDescriptor& window, const ZMessage& message) {
    if (!isKeyboardEnabled) return;
    ZWindowControl& control = *window.control;
    const auto key = message.First<ZMessage::Key>();
    const auto origin = message.Second<ZMessage::KeyOrigin>();
    if (!control.AcceptsInput()) {
        // The user works in the host beside an open dialog, and the host or the server sends the keys here.
        if (!origin.isSent) display.ReturnKey(window, message);
        return;
    }
    const Point position = GetMousePositionInWindow(control);
    ZSystemEvent event{.type = static_cast<ZSystemEvent::Type>(message.number),
                       .x = position.x,
                       .y = position.y,
                       .modifiers = static_cast<uint8_t>(origin.modifiers),
                       .keyCode = key.code};

    const int loopsBefore = loopCount;
    bool isUsed = key.code != 0 && control.DispatchEvent(event);
    event.type = ZSystemEvent::Character;
    event.keyCode = 0;
    for (const char16_t character : key.text) {
        // The key may have opened a dialog or closed the window. Then its character is dropped.
        if (!character || loopCount != loopsBefore || !display.HasWindow(window)) break;
        event.character = character;
        isUsed |= control.DispatchEvent(event);
    }
    const bool isWindowThere = loopCount == loopsBefore && display.HasWindow(window);
    if (!isUsed && !origin.isSent && isWindowThere) display.ReturnKey(window, message);
}

void ZWindowSystem::HandleFocusLost(ZWindowDescriptor& window, ZSystemWindow* next) {
    ZWindowControl& control = *window.control;
    if (!next) display.pointer.SetMenu(nullptr);
    if (control.GetWindowState().closeOnDeactivate && !window.GetHost()) {
        // Some hosts' mixers take the focus at any moment, so the window takes it back.
        constexpr int longestTitle = 255;
        const ZString title = display.GetTitleUnderPointer().SubString(0, longestTitle);
        if (title.FindNoCase("mixer") >= 0) return control.ActivateWindow();
    }
    control.DispatchEvent({.type = ZSystemEvent::Activation,
                           .activated = false,
                           .otherWindow = next ? Get(next)->control : nullptr});
    // When the host has hidden the window, no release will end the capture.
    if (!next) display.pointer.SetCapture(nullptr);
}

void ZWindowSystem::HandleDroppedFiles(ZWindowDescriptor& window) {
    const ZStringList files = display.dropTarget.ReadFiles();
    const bool isTaken =
        !files.IsEmpty() && display.HasWindow(window) && window.control->DispatchDroppedFiles(files);
    display.dropTarget.Finish(isTaken);
}

void ZWindowSystem::PaintWindow(ZWindowDescriptor& window) {
    ZWindowControl& control = *window.control;
    // Taken before painting: what becomes dirty meanwhile is painted once more.
    ZRect rect = window.TakeUpdateRect();
    const auto state = control.GetWindowState();
    if (window.backBuffer.Width() != state.size.x || window.backBuffer.Height() != state.size.y) {
        window.backBuffer.SetSize(state.size.x, state.size.y);
        control.MarkAllDirty();
        rect = {0, 0, state.size.x - 1, state.size.y - 1};
    }
    window.backBuffer.ResetClipRect();
    ZBoundary("ZWindowSystem::PaintWindow", [&] {
        control.PreparePaint();
        control.PaintTree(window.drawer);
    });
    window.Draw(window.backBuffer, rect);
    window.SetAcceptsFiles(state.acceptsDroppedFiles);
}
