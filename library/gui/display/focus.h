#pragma once

#include <chrono>

#include "gui/display/connection.h"

class ZDisplay;
class ZSystemWindow;

// Which of our windows has the keyboard. Menus and dialogs end when they lose it, and the server reports
// losses that are none: grabs, a window manager that gives the focus to the host's window whenever the user
// clicks into ours, a host that is late by a moment, a desktop where the focus follows the mouse. So the
// truth is kept here, windows are told at once, the server is made to follow, and a loss counts only when it
// lasts.
//
// A menu leaves the server's focus with its owner and grabs the keys: the window manager does not know menus,
// and a Wayland compositor sends no keys to a window that it doesn't know, or takes the focus back.
class ZFocus {
public:
    explicit ZFocus(ZDisplay& ownDisplay) : display(ownDisplay) {}

    ZSystemWindow* Get() const { return current; }
    // With null no window of ours has it, and the server's focus stays where it is.
    void Set(ZSystemWindow* window);
    // The user goes on in the host, in another program or in another editor than that of the window.
    bool HasUserLeft(const ZSystemWindow& window) const;

    // The server gives the focus to visible windows only, so it is asked again now.
    void OnVisible(ZSystemWindow& window);
    // The owner gets the focus, or whoever of the host's had it before.
    void OnHidden(ZSystemWindow& window);
    // The user wants to go on here.
    void OnPress(ZSystemWindow& window);
    // The time is over in which a loss may turn out to be none.
    void OnDoubtEnd();
    void OnServerChange(ZSystemWindow& window, const xcb_focus_in_event_t& event, bool gained,
                        uint32_t sequence);

private:
    void Tell(ZSystemWindow* window, bool isByMouse = false);
    void AskServer();
    // The focus of the server is where the present window wants it, or at another one of ours.
    bool IsStillOurs(xcb_window_t focused) const;
    bool IsAroundOwner(xcb_window_t focused) const;
    bool IsAround(xcb_window_t focused, const ZSystemWindow& window) const;
    bool IsRealLoss();
    bool HasFollowedMouse(xcb_window_t focused) const;
    bool IsAboutToGetIt() const;
    void SetDoubt(bool on);
    void ReturnToHost(xcb_window_t host);

    ZDisplay& display;
    ZSystemWindow* current = nullptr;
    xcb_window_t stranger = XCB_NONE;  // whose window had the focus before us
    uint32_t request = 0;              // the latest of ours
    std::chrono::steady_clock::time_point wantedSince;
    int repetitions = 0;
    bool isInDoubt = false;
    bool isByPress = false;  // a mouse button was down when the server's focus changed
    bool isAway = false;     // it has followed the mouse elsewhere, which is no reason to tell of a loss
    // We have not given it up: it has gone to the host or to another program, and has not come back since.
    bool hasUserLeft = false;
    bool isAwaited = false;  // what the server reports is from before the current window appeared
};
