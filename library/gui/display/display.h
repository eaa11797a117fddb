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

// The layer above the display, which gives windows their contents.
class ZMessageReceiver {
public:
    virtual ~ZMessageReceiver() = default;
    // Messages that cannot wait in the queue: the focus has changed, or the mouse capture is lost.
    virtual void Receive(const ZMessage& message) = 0;
    // Runs the host's calls that come while the GUI thread waits for another program. False ends the wait.
    virtual bool ServeWhileWaiting() = 0;
};

// Turns the events of the display server into messages, and hands these out one after the other. Only the GUI
// thread uses it; others may post to the queue.
//
// Posted messages and the user's input come first, in the order of their arrival; then painting; then timers.
class ZDisplay {
public:
    // Throws without a display.
    explicit ZDisplay(ZMessageReceiver& messageReceiver);
    ZDisplay(const ZDisplay&) = delete;
    ZDisplay& operator=(const ZDisplay&) = delete;

    // The next message, if there is one.
    bool Take(ZMessage& message);
    // Returns when there may be a message, when the queue's Wake is called, or when the time is over (in
    // milliseconds, -1 = never).
    void Wait(int timeout = -1);
    // Handles the server's events until the condition holds, but delivers no messages. False when the time is
    // over or the receiver has ended the wait.
    bool WaitUntil(const std::function<bool()>& condition, int timeout);

    ZSystemWindow* FindWindow(xcb_window_t id) const;
    // Whether the window still exists.
    bool HasWindow(const ZSystemWindow& window) const { return std::ranges::count(windows, &window) > 0; }
    // The title of the innermost window under the pointer that has one.
    ZString GetTitleUnderPointer() const;
    // The pixels must be premultiplied. Answers XCB_NONE when the server cannot do it.
    xcb_cursor_t CreateCursor(const ZBitmap& picture, ZVector2DT<int> hotSpot);
    xcb_gcontext_t GetGraphicsContext();
    // Raises the window above those of other programs, together with the host's window around it.
    void BringToFront(ZSystemWindow& window);
    // Sends a key that no control has used to the host's window.
    void ReturnKey(const ZSystemWindow& window, const ZMessage& message);

    // Called by ZSystemWindow.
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
