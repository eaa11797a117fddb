#include "gui/display/focus.h"

#include <utility>

#include "gui/display/display.h"

void ZFocus::Set(ZSystemWindow* window) {
    if (window == current) return;
    if (window && !current) {
        const xcb_window_t focused = display.connection.GetFocus();
        const bool isSomebody =
            focused > XCB_INPUT_FOCUS_POINTER_ROOT && focused != display.connection.GetRoot();
        if (isSomebody && !display.FindWindow(focused)) stranger = focused;
    }
    Tell(window);
    if (!current || current != window) return;
    wantedSince = std::chrono::steady_clock::now();
    repetitions = 0;
    isAwaited = !current->IsVisible() || !display.connection.IsViewable(current->GetId());
    AskServer();
}

bool ZFocus::HasUserLeft(const ZSystemWindow& window) const {
    return current ? &current->GetOutermost() != &window.GetOutermost() : hasUserLeft;
}

void ZFocus::Tell(ZSystemWindow* window, bool isByMouse) {
    isAwaited = isAway = false;
    if (window) hasUserLeft = false;
    display.keyboard.DropAccent();
    ZSystemWindow* const previous = std::exchange(current, window);
    if (previous && previous->IsMenu() && !(window && window->IsMenu()))
        xcb_ungrab_keyboard(display.connection, XCB_CURRENT_TIME);
    if (previous)
        display.receiver.Receive(
            {previous, ZMessage::FocusLost, reinterpret_cast<intptr_t>(window), isByMouse});
    // The window that lost the focus may have given it to another one meanwhile.
    if (window && current == window)
        display.receiver.Receive({window, ZMessage::FocusGained, reinterpret_cast<intptr_t>(previous)});
}

void ZFocus::AskServer() {
    // The server would refuse the request, and reports that it has sent before would be ignored as too old.
    if (!current->IsVisible() || !display.connection.IsViewable(current->GetId())) return;
    isAway = false;
    if (current->IsMenu()) {
        request = xcb_grab_keyboard(display.connection, false, current->GetId(), XCB_CURRENT_TIME,
                                    XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC)
                      .sequence;
        return xcb_discard_reply(display.connection, request);
    }
    request =
        xcb_set_input_focus(display.connection, XCB_INPUT_FOCUS_PARENT, current->GetId(), XCB_CURRENT_TIME)
            .sequence;
}

bool ZFocus::IsStillOurs(xcb_window_t focused) const {
    return display.FindWindow(focused) || IsAroundOwner(focused);
}

// While a menu grabs the keyboard, the server's focus stays with its owner or the host's window around that.
bool ZFocus::IsAroundOwner(xcb_window_t focused) const {
    const ZSystemWindow* owner = current;
    while (owner && owner->IsMenu()) owner = owner->GetOwner();
    return owner && owner != current && IsAround(focused, *owner);
}

bool ZFocus::IsAround(xcb_window_t focused, const ZSystemWindow& window) const {
    const ZConnection& connection = display.connection;
    return focused > XCB_INPUT_FOCUS_POINTER_ROOT &&
           connection.GetTopLevel(focused) == connection.GetTopLevel(window.GetId());
}

// Whether the focus has left our windows, and not only because it follows the mouse.
bool ZFocus::IsRealLoss() {
    const xcb_window_t focused = display.connection.GetFocus();
    if (IsStillOurs(focused)) return false;
    isAway = !isByPress && HasFollowedMouse(focused);
    return !isAway;
}

// Some desktops give the focus to any window that the mouse moves over, which is no decision of the user.
bool ZFocus::HasFollowedMouse(xcb_window_t focused) const {
    // The window manager gives the focus to the host's window around ours, wherever the mouse is.
    if (!current || focused <= XCB_INPUT_FOCUS_POINTER_ROOT || IsAround(focused, *current)) return false;
    const ZConnection& connection = display.connection;
    const auto mouse =
        connection.Ask(xcb_query_pointer_reply, xcb_query_pointer(connection, connection.GetRoot()));
    return mouse && !(ZPointer::GetModifiers(mouse->mask) & ZModifier::Buttons) &&
           mouse->child == connection.GetFrame(focused) &&
           !current->GetBounds().Contains(ZVector2DT<int>{mouse->root_x, mouse->root_y});
}

// Starts, restarts or stops the timer after which a loss of the focus counts, if it still lasts.
void ZFocus::SetDoubt(bool on) {
    constexpr int duration = 100;
    isInDoubt = on;
    display.queue.SetTimer(nullptr, reinterpret_cast<intptr_t>(this), on ? duration : 0);
}

void ZFocus::OnDoubtEnd() {
    SetDoubt(false);
    if (minimized && !minimized->IsMinimized()) {
        ZSystemWindow* const restored = std::exchange(minimized, nullptr);
        if (IsAround(display.connection.GetFocus(), restored->GetOutermost()))
            return restored == current ? AskServer() : Set(restored);
    }
    if (!current || !IsRealLoss()) return;
    // The host took the focus late: the user still holds a mouse button in our window.
    if (display.pointer.GetCapture() == current && IsAround(display.connection.GetFocus(), *current)) {
        AskServer();
        return SetDoubt(true);
    }
    if (IsAboutToBeHidden()) return SetDoubt(true);
    hasUserLeft = true;
    Tell(nullptr);
}

// Some desktops hide the windows of a workspace only some time after the user has left it. Until then a
// dialog must not be told that it has lost the focus, or it would close.
bool ZFocus::IsAboutToBeHidden() {
    constexpr int mostWaits = 10;
    if (current->GetHost() || current->IsMenu() || current->IsMinimized() || current->IsOutOfSight())
        return false;
    // Once begun, the wait goes on even if the user is back, since the focus may come back later.
    return (waits > 0 || display.connection.IsOnOtherWorkspace(current->GetId())) && ++waits < mostWaits;
}

void ZFocus::OnPress(ZSystemWindow& window) {
    if (&window != current) {
        // The user has clicked an editor beside an open dialog, and the window manager has focused the host's
        // window around it. The dialog must end before the click is handled, or the host would keep the keys.
        const bool isDialog = current && !current->IsMenu() && window.GetHost();
        if (!isDialog || !IsAround(display.connection.GetFocus(), window)) return;
        hasUserLeft = true;
        return Tell(nullptr);
    }
    wantedSince = std::chrono::steady_clock::now();
    repetitions = 0;
    if (isInDoubt || display.connection.GetFocus() != window.GetId()) AskServer();
}

void ZFocus::OnVisible(ZSystemWindow& window) {
    if (&window != current) return;
    // A window that has just appeared gets the focus. One that was only uncovered gets it only if the focus
    // had followed the mouse away and is back at the host's window: the user may be working elsewhere.
    const bool isFirst = std::exchange(isAwaited, false);
    const xcb_window_t focused = display.connection.GetFocus();
    if (focused != window.GetId() && (isFirst || (isAway && IsAround(focused, window)))) AskServer();
}

void ZFocus::OnStateChange(ZSystemWindow& window) {
    if (window.IsMinimized()) {
        // Some window managers call all windows of other workspaces minimised. If the focus had followed the
        // mouse to another window before, this one must not take it when the user comes back.
        const bool hasLeft = isAway && display.connection.IsOnOtherWorkspace(window.GetId());
        if (&window == current && !hasLeft) minimized = current;
    } else if (&window == minimized) {
        SetDoubt(true);  // the host's window may get the focus only after this
    }
}

void ZFocus::OnHidden(ZSystemWindow& window) {
    if (&window == minimized) minimized = nullptr;
    if (&window != current) return;
    if (isAway) {
        hasUserLeft = true;
        return Tell(nullptr);
    }
    ZSystemWindow* const owner = window.GetOwner();
    if (owner && owner->IsVisible()) {
        // Before the focus moves: some window managers do not raise an owner that is active already.
        display.BringToFront(*owner);
        return Set(owner);
    }
    const xcb_window_t host = window.GetHost();
    Tell(nullptr);
    if (host && !current) ReturnToHost(host);
}

void ZFocus::ReturnToHost(xcb_window_t host) {
    const ZConnection& connection = display.connection;
    const xcb_window_t topLevel = connection.GetTopLevel(host);
    const bool isHosts = connection.IsViewable(stranger) && connection.GetTopLevel(stranger) == topLevel;
    const xcb_window_t target = isHosts ? stranger : topLevel;
    xcb_set_input_focus(connection, XCB_INPUT_FOCUS_PARENT, target, XCB_CURRENT_TIME);
}

// A window manager may focus a new window only when the next one, a dialog over it, has been opened already.
bool ZFocus::IsAboutToGetIt() const {
    constexpr std::chrono::seconds longestDelay(1);
    if (!current || !current->IsVisible() || std::chrono::steady_clock::now() - wantedSince > longestDelay)
        return false;
    return isAwaited || display.connection.GetFocus() == current->GetId();
}

void ZFocus::OnOffer(const ZSystemWindow& window, xcb_timestamp_t time) {
    offerTime = time;
    AcceptOffer(window);
}

// When the user comes back to a workspace by keys, some window managers offer the focus to the host's main
// window and then to the dialog in which the user was typing, but the host may answer last. This request
// bears the time of the offer, so the server ignores it if the user has chosen another window since. Without
// keys, the user may have chosen the host in a task bar, which can have the same time.
void ZFocus::AcceptOffer(const ZSystemWindow& window) {
    if (isByKeys && offerTime != XCB_CURRENT_TIME)
        xcb_set_input_focus(display.connection, XCB_INPUT_FOCUS_PARENT, window.GetId(), offerTime);
}

void ZFocus::OnServerChange(ZSystemWindow& window, const xcb_focus_in_event_t& event, bool gained,
                            uint32_t sequence) {
    const bool isGrab = event.mode == XCB_NOTIFY_MODE_GRAB || event.mode == XCB_NOTIFY_MODE_UNGRAB;
    const bool isOwn =
        event.detail == XCB_NOTIFY_DETAIL_INFERIOR || event.detail >= XCB_NOTIFY_DETAIL_POINTER;
    const bool isLate = ZConnection::IsBefore(sequence, request);
    if (isGrab || isOwn || isLate) return;

    // The buttons are read now, since they may soon be released; the mouse position can be read later.
    isByPress = display.pointer.GetModifiers() & ZModifier::Buttons;
    const bool isInMenu = current && current->IsMenu();
    if (gained) {
        isByKeys = event.mode == XCB_NOTIFY_MODE_WHILE_GRABBED;
        // The focus is back, so the timer stops. It could otherwise run out just when the window manager has
        // given the focus to the host's window again, for the next click.
        if (&window == current) {
            isAway = false;
            // After minimising, the timer has to run out, since OnDoubtEnd clears `minimized`. Otherwise the
            // next loss of the focus would be taken for the restoring.
            if (!minimized) SetDoubt(false);
        } else if (!IsAboutToGetIt() && !IsAroundOwner(window.GetId())) {
            Tell(&window, !isByPress && !isInMenu);
        }
        return;
    }
    if (&window != current && !isInMenu) return;
    AcceptOffer(window);
    offerTime = XCB_CURRENT_TIME;  // once only, or two dialogs would take the focus from each other
    if (!IsRealLoss()) return;
    waits = 0;
    SetDoubt(true);
    constexpr std::chrono::milliseconds longestDelay(250);
    constexpr int mostRepetitions = 3;
    const bool isFresh = std::chrono::steady_clock::now() - wantedSince < longestDelay;
    if (isFresh && repetitions++ < mostRepetitions) AskServer();
}
