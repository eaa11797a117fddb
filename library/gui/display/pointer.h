#pragma once

#include <xcb/xcb.h>

#include "gui/display/message.h"

class ZDisplay;

// The mouse: its buttons, wheel and moves as messages, who has captured it, and where it is.
class ZPointer {
public:
    using Point = ZVector2DT<int>;

    explicit ZPointer(ZDisplay& ownDisplay) : display(ownDisplay) {}

    // All that happens is reported to this window, wherever the pointer is. Who had the capture is told that
    // it is lost.
    void SetCapture(ZSystemWindow* window);
    ZSystemWindow* GetCapture() const { return capture; }
    // While a menu is open, presses anywhere else are reported to it too. None ends that.
    void SetMenu(ZSystemWindow* window);
    // Reports once when the pointer has left the window.
    void TrackLeave(ZSystemWindow& window) { leaveWanted = &window; }

    Point GetPosition(const ZSystemWindow* relativeTo = nullptr) const;
    // False when the pointer did not arrive, for some displays don't let it be moved.
    bool MoveTo(const ZSystemWindow& window, Point position);
    // As they are now.
    uint8_t GetModifiers() const;
    static uint8_t GetModifiers(uint16_t state);

    void OnButton(const xcb_button_press_event_t& event, bool pressed);
    void OnMove(const xcb_motion_notify_event_t& event, uint32_t sequence);
    void OnLeave(const xcb_leave_notify_event_t& event);
    void OnHidden(ZSystemWindow& window);

private:
    void Grab();
    bool IsDoubleClick(const xcb_button_press_event_t& event);

    ZDisplay& display;
    ZSystemWindow* capture = nullptr;
    ZSystemWindow* menu = nullptr;
    ZSystemWindow* leaveWanted = nullptr;
    xcb_button_press_event_t lastPress{};
    uint32_t jump = 0;  // the request that last moved the pointer
};
