#pragma once

#include "core/text/string_list.h"
#include "gui/display/connection.h"

class ZDisplay;

// Receives files that are dragged from other programs.
class ZDropTarget {
public:
    explicit ZDropTarget(ZDisplay& ownDisplay) : display(ownDisplay) {}

    bool HandleMessage(const xcb_client_message_event_t& message);
    // After a FilesDropped message, answers the paths of the files. Then call Finish, which tells the other
    // program whether they were taken.
    ZStringList ReadFiles();
    void Finish(bool isTaken);

private:
    void OnEnter(const xcb_client_message_event_t& message);
    void Reply(ZAtom type, xcb_window_t window, uint32_t isAccepted) const;

    ZDisplay& display;
    xcb_window_t source = XCB_NONE;
    xcb_window_t target = XCB_NONE;
    xcb_timestamp_t time = XCB_CURRENT_TIME;
    bool hasFiles = false;
};
