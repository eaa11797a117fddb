#pragma once

#include <optional>

#include "core/byte_array.h"
#include "gui/display/connection.h"

class ZDisplay;

// What programs give each other: the clipboard, and what is dragged from one to another. Nothing is stored in
// between; whoever has copied something answers those who want it, in pieces when it is long.
class ZSelections {
public:
    explicit ZSelections(ZDisplay& ownDisplay);

    // Replaces whatever the clipboard held. False when the server did not give it to us.
    bool SetClipboard(xcb_atom_t format, const ZByteArrayRef& data);
    std::optional<ZByteArrayRef> GetClipboard(xcb_atom_t format);
    // Asks another program for its data and waits for them, one second at the most for each piece. Other
    // programs and the host are answered meanwhile.
    std::optional<ZByteArrayRef> Read(xcb_atom_t selection, xcb_atom_t format, xcb_timestamp_t time);
    // Lets the desktop keep what was copied here, before we end. The next plug-in offers it again where
    // nobody does.
    void HandOver();

    bool HandleEvent(const xcb_generic_event_t& event);

private:
    // Data that goes to another program in pieces.
    struct Transfer {
        xcb_window_t receiver;
        xcb_atom_t property;
        xcb_atom_t type;
        ZByteArrayRef data;
        int position;
    };
    // What somebody has to tell us next.
    struct Expected {
        xcb_atom_t selection = XCB_NONE;
        xcb_atom_t target = XCB_NONE;
        bool isAnswered = false;
        xcb_atom_t property = XCB_NONE;  // where the data are, none when there are none
        bool hasNewPiece = false;
    };

    xcb_window_t GetClipboardOwner() const;
    bool OwnsClipboard() const { return GetClipboardOwner() == window; }
    void Answer(const xcb_selection_request_event_t& request);
    bool Convert(xcb_window_t receiver, xcb_atom_t target, xcb_atom_t property);
    bool ConvertMultiple(xcb_window_t receiver, xcb_atom_t property);
    std::vector<uint32_t> GetTargets() const;
    void Send(xcb_window_t receiver, xcb_atom_t property, xcb_atom_t type, const ZByteArrayRef& bytes);
    void OnProperty(const xcb_property_notify_event_t& event);
    std::optional<ZByteArrayRef> ReadPieces();

    ZDisplay& display;
    xcb_window_t window;
    xcb_atom_t format = XCB_NONE;  // of the data we offer; none when the clipboard is somebody else's
    ZByteArrayRef data;
    uint32_t claim = 0;  // the request by which it became ours
    xcb_timestamp_t claimTime = XCB_CURRENT_TIME;
    ZList<Transfer> transfers;
    Expected expected;
};
