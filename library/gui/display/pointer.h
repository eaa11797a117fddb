#pragma once

#include <xcb/xcb.h>

#include "gui/display/message.h"

class ZDisplay;

// Turns the mouse's buttons, wheel and moves into messages; knows its position and which window captures it.
class ZPointer {
public:
    using Point = ZVector2DT<int>;

    explicit ZPointer(ZDisplay& ownDisplay) : display(ownDisplay) {}

    // Reports all mouse events to this window, wherever the pointer is. The window that had the capture
    // before gets a CaptureLost message.
    void SetCapture(ZSystemWindow* window);
    ZSystemWindow* GetCapture() const { return capture; }
    // While a menu is open, presses anywhere else are reported to it too. Null ends that.
    void SetMenu(ZSystemWindow* window);
    // Reports once when the pointer has left the window.
    void TrackLeave(ZSystemWindow& window) { leaveWanted = &window; }

    Point GetPosition(const ZSystemWindow* relativeTo = nullptr) const;
    // False when the pointer did not arrive, for some displays don't let it be moved.
    bool MoveTo(const ZSystemWindow& window, Point position);
    // The mouse buttons and modifier keys that are held now.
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
