#include "gui/display/pointer.h"

#include <cstdlib>
#include <utility>

#include "gui/display/display.h"

void ZPointer::SetCapture(ZSystemWindow* window) {
    if (window == capture) return;
    ZSystemWindow* const previous = std::exchange(capture, window);
    Grab();
    if (previous) display.receiver.Receive({previous, ZMessage::CaptureLost});
}

void ZPointer::SetMenu(ZSystemWindow* window) {
    if (std::exchange(menu, window) != window) Grab();
}

void ZPointer::Grab() {
    const ZSystemWindow* const window = capture ? capture : menu;
    if (!window || !window->IsVisible()) {
        xcb_ungrab_pointer(display.connection, XCB_CURRENT_TIME);
        return;
    }
    constexpr uint16_t events =
        XCB_EVENT_MASK_BUTTON_PRESS | XCB_EVENT_MASK_BUTTON_RELEASE | XCB_EVENT_MASK_POINTER_MOTION;
    const bool othersGetTheirOwn = !capture;
    display.connection.Ask(
        xcb_grab_pointer_reply,
        xcb_grab_pointer(display.connection, othersGetTheirOwn, window->GetId(), events, XCB_GRAB_MODE_ASYNC,
                         XCB_GRAB_MODE_ASYNC, XCB_NONE, XCB_NONE, XCB_CURRENT_TIME));
}

void ZPointer::OnHidden(ZSystemWindow& window) {
    if (&window == menu) SetMenu(nullptr);
    if (&window == capture) SetCapture(nullptr);
    if (&window == leaveWanted) leaveWanted = nullptr;
}

uint8_t ZPointer::GetModifiers(uint16_t state) {
    static constexpr std::pair<uint16_t, uint8_t> bits[] = {
        {XCB_BUTTON_MASK_1, ZModifier::LeftButton},
        {XCB_BUTTON_MASK_2, ZModifier::MiddleButton},
        {XCB_BUTTON_MASK_3, ZModifier::RightButton},
        {XCB_MOD_MASK_CONTROL, ZModifier::Control},
        {XCB_MOD_MASK_1, ZModifier::Alt},
        {XCB_MOD_MASK_SHIFT, ZModifier::Shift},
    };
    uint8_t modifiers = 0;
    for (const auto& [mask, modifier] : bits)
        if (state & mask) modifiers |= modifier;
    return modifiers;
}

uint8_t ZPointer::GetModifiers() const {
    const auto reply = display.connection.Ask(
        xcb_query_pointer_reply, xcb_query_pointer(display.connection, display.connection.GetRoot()));
    return reply ? GetModifiers(reply->mask) : 0;
}

ZPointer::Point ZPointer::GetPosition(const ZSystemWindow* relativeTo) const {
    const xcb_window_t window =
        relativeTo && relativeTo->GetId() ? relativeTo->GetId() : display.connection.GetRoot();
    const auto reply =
        display.connection.Ask(xcb_query_pointer_reply, xcb_query_pointer(display.connection, window));
    return reply ? Point{reply->win_x, reply->win_y} : Point();
}

bool ZPointer::MoveTo(const ZSystemWindow& window, Point position) {
    jump = xcb_warp_pointer(display.connection, XCB_NONE, window.GetId(), 0, 0, 0, 0,
                            static_cast<int16_t>(position.x), static_cast<int16_t>(position.y))
               .sequence;
    display.queue.DropMoves();
    return GetPosition(&window) == position;
}

bool ZPointer::IsDoubleClick(const xcb_button_press_event_t& event) {
    constexpr uint32_t longestPause = 500;
    constexpr int farthest = 4;
    const xcb_button_press_event_t last = std::exchange(lastPress, event);
    const bool isDouble =
        last.detail == event.detail && last.event == event.event && event.time - last.time <= longestPause &&
        std::abs(last.root_x - event.root_x) <= farthest && std::abs(last.root_y - event.root_y) <= farthest;
    // A third press does not count as another double click.
    if (isDouble) lastPress = {};
    return isDouble;
}

void ZPointer::OnButton(const xcb_button_press_event_t& event, bool pressed) {
    ZSystemWindow* const window = display.FindWindow(event.event);
    if (!window) return;
    constexpr uint8_t wheelUp = 4, wheelDown = 5;
    constexpr int notch = 120;
    const intptr_t position = ZMessage::Pack(Point{event.event_x, event.event_y});
    ZMessage::Mouse mouse{GetModifiers(event.state), 0};

    if (event.detail == wheelUp || event.detail == wheelDown) {
        mouse.wheelDelta = event.detail == wheelUp ? notch : -notch;
        if (pressed) display.queue.Post({window, ZMessage::MouseWheel, position, ZMessage::Pack(mouse)});
        return;
    }

    struct Button {
        ZMessage::Number down, up, doubleClick;
        uint8_t modifier;
    };
    static constexpr Button buttons[] = {
        {ZMessage::LeftDown, ZMessage::LeftUp, ZMessage::LeftDoubleClick, ZModifier::LeftButton},
        {ZMessage::MiddleDown, ZMessage::MiddleUp, ZMessage::MiddleDoubleClick, ZModifier::MiddleButton},
        {ZMessage::RightDown, ZMessage::RightUp, ZMessage::RightDoubleClick, ZModifier::RightButton},
    };
    if (event.detail < 1 || event.detail > std::size(buttons)) return;
    const Button& button = buttons[event.detail - 1];
    if (pressed) {
        display.keyboard.DropAccent();
        display.focus.OnPress(*window);
    }
    // The server reports the buttons that were held before the event.
    if (pressed)
        mouse.modifiers |= button.modifier;
    else
        mouse.modifiers &= ~button.modifier;
    const ZMessage::Number number = !pressed               ? button.up
                                    : IsDoubleClick(event) ? button.doubleClick
                                                           : button.down;
    display.queue.Post({window, number, position, ZMessage::Pack(mouse)});
}

void ZPointer::OnMove(const xcb_motion_notify_event_t& event, uint32_t sequence) {
    ZSystemWindow* const window = display.FindWindow(event.event);
    const bool isFromBeforeJump = ZConnection::IsBefore(sequence, jump);
    if (!window || isFromBeforeJump) return;
    display.queue.PostMove({window, ZMessage::MouseMove, ZMessage::Pack(Point{event.event_x, event.event_y}),
                            ZMessage::Pack(ZMessage::Mouse{GetModifiers(event.state), 0})});
}

void ZPointer::OnLeave(const xcb_leave_notify_event_t& event) {
    ZSystemWindow* const window = display.FindWindow(event.event);
    const bool isStillInside =
        event.mode == XCB_NOTIFY_MODE_GRAB || event.detail == XCB_NOTIFY_DETAIL_INFERIOR;
    if (!window || window != leaveWanted || isStillInside) return;
    leaveWanted = nullptr;
    display.queue.Post({window, ZMessage::MouseLeft});
}
