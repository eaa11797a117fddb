#pragma once

#include <chrono>

#include "gui/display/connection.h"

class ZDisplay;
class ZSystemWindow;

// Decides which of our windows has the keyboard focus. Menus and dialogs end when they lose it, but the
// server reports losses that should not count: grabs, a window manager that gives the focus to the host's
// window whenever the user clicks into ours, a host that reacts late, a desktop where the focus follows the
// mouse. So windows are told of a change at once, the server is asked to follow, and a loss that the server
// reports counts only when it lasts.
//
// A menu leaves the server's focus with its owner and grabs the keys: the window manager does not know menus,
// and a Wayland compositor sends no keys to a window that it doesn't know, or takes the focus back.
class ZFocus {
public:
    explicit ZFocus(ZDisplay& ownDisplay) : display(ownDisplay) {}

    ZSystemWindow* Get() const { return current; }
    // With null, no window of ours has the focus any more, and the server's focus stays where it is.
    void Set(ZSystemWindow* window);
    // The user goes on in the host, in another program or in another editor than that of the window.
    bool HasUserLeft(const ZSystemWindow& window) const;

    // The server gives the focus to visible windows only, so it is asked again now.
    void OnVisible(ZSystemWindow& window);
    // The window manager has minimised or restored the window.
    void OnStateChange(ZSystemWindow& window);
    // The window's owner gets the focus, or the host's window that had it before.
    void OnHidden(ZSystemWindow& window);
    // A press shows that the user wants to go on in this window.
    void OnPress(ZSystemWindow& window);
    // The timer that a loss of the focus starts has run out. If the focus is still elsewhere, the loss is
    // real.
    void OnDoubtEnd();
    void OnServerChange(ZSystemWindow& window, const xcb_focus_in_event_t& event, bool gained,
                        uint32_t sequence);
    // The window manager has given the focus to a dialog. The time is that of the user's action.
    void OnOffer(const ZSystemWindow& window, xcb_timestamp_t time);

private:
    void Tell(ZSystemWindow* window, bool isByMouse = false);
    void AskServer();
    void AcceptOffer(const ZSystemWindow& window);
    // The server's focus is at one of our windows, or at the host's window around the owner of an open menu.
    bool IsStillOurs(xcb_window_t focused) const;
    bool IsAroundOwner(xcb_window_t focused) const;
    bool IsAround(xcb_window_t focused, const ZSystemWindow& window) const;
    bool IsRealLoss();
    bool HasFollowedMouse(xcb_window_t focused) const;
    bool IsAboutToGetIt() const;
    bool IsAboutToBeHidden();
    void SetDoubt(bool on);
    void ReturnToHost(xcb_window_t host);

    ZDisplay& display;
    ZSystemWindow* current = nullptr;
    ZSystemWindow* minimized = nullptr;  // had the focus when it was minimised; gets it back when restored
    xcb_window_t stranger = XCB_NONE;    // a foreign window, mostly the host's, that had the focus before
    xcb_timestamp_t offerTime = XCB_CURRENT_TIME;  // of the latest offer; XCB_CURRENT_TIME when there is none
    uint32_t request = 0;                          // the number of our latest request for the focus
    std::chrono::steady_clock::time_point wantedSince;
    int repetitions = 0;
    int waits = 0;  // how often a loss of the focus has waited for the window to be hidden
    bool isInDoubt = false;
    bool isByKeys = false;   // the window manager had grabbed the keyboard when the focus came
    bool isByPress = false;  // a mouse button was down when the server's focus changed
    bool isAway = false;     // the server's focus has followed the mouse elsewhere, which does not count
    // The user has moved the focus to the host or to another program, and it has not come back since.
    bool hasUserLeft = false;
    bool isAwaited = false;  // the current window has not appeared yet: the server's reports are out of date
};
