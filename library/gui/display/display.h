#pragma once

#include <functional>

#include "gui/display/connection.h"
#include "gui/display/drop_target.h"
#include "gui/display/focus.h"
#include "gui/display/keyboard.h"
#include "gui/display/message_queue.h"
#include "gui/display/pointer.h"
#include "gui/display/selections.h"
#include "gui/display/system_window.h"

// What is above the display: the windows' contents.
class ZMessageReceiver {
public:
    virtual ~ZMessageReceiver() = default;
    // News that cannot wait in the queue: who has the focus or has lost the mouse.
    virtual void Receive(const ZMessage& message) = 0;
    // The thread waits for another program. Serves who waits for the thread meanwhile; false ends the wait.
    virtual bool ServeWhileWaiting() = 0;
};

// The ground floor of all windows: turns what the display server reports into messages, and hands these out
// one after the other. Only the GUI thread uses it; others may post to the queue.
//
// First comes what was posted and what the user did, in this order; then the painting of what is to be seen;
// then the timers.
class ZDisplay {
public:
    // Throws without a display.
    explicit ZDisplay(ZMessageReceiver& messageReceiver);
    ZDisplay(const ZDisplay&) = delete;
    ZDisplay& operator=(const ZDisplay&) = delete;

    // The next message, if there is one.
    bool Take(ZMessage& message);
    // Until there may be a message, or somebody wakes the thread, or the time is over (in milliseconds, -1 =
    // never).
    void Wait(int timeout = -1);
    // Goes on with the server's events, but delivers no message. False when it was given up.
    bool WaitUntil(const std::function<bool()>& condition, int timeout);

    ZSystemWindow* FindWindow(xcb_window_t id) const;
    // Whether the window has not been destroyed.
    bool HasWindow(const ZSystemWindow& window) const { return std::ranges::count(windows, &window) > 0; }
    // Of the innermost window there that has one.
    ZString GetTitleUnderPointer() const;
    // Premultiplied pixels; none when the server cannot do it.
    xcb_cursor_t CreateCursor(const ZBitmap& picture, ZVector2DT<int> hotSpot);
    xcb_gcontext_t GetGraphicsContext();
    // In front of other programs, together with the host's window around it.
    void BringToFront(ZSystemWindow& window);
    // A key that nobody here has used goes to the host's window.
    void ReturnKey(const ZSystemWindow& window, const ZMessage& message);

    // For windows.
    void AddWindow(ZSystemWindow& window) { windows.Add(&window); }
    void RemoveWindow(ZSystemWindow& window);
    void OnHidden(ZSystemWindow& window);

    ZMessageReceiver& receiver;
    ZConnection connection;
    ZMessageQueue queue;
    ZKeyboard keyboard{connection};
    ZFocus focus{*this};
    ZPointer pointer{*this};
    ZSelections selections{*this};
    ZDropTarget dropTarget{*this};

private:
    ZString GetTitle(xcb_window_t window) const;
    bool ReadEvents();
    void HandleEvent(const xcb_generic_event_t& event);
    void OnKey(const xcb_key_press_event_t& event, bool pressed);
    void OnClientMessage(const xcb_client_message_event_t& event);
    bool TakePaint(ZMessage& message);

    ZList<ZSystemWindow*> windows;
    xcb_gcontext_t graphicsContext = XCB_NONE;
};
