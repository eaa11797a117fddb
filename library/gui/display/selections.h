#pragma once

#include <optional>

#include "core/byte_array.h"
#include "gui/display/connection.h"

class ZDisplay;

// The selections of X11: the clipboard, and what is dragged from one program to another. The server stores no
// data: the program that has copied something answers each request for it, in pieces when it is long.
class ZSelections {
public:
    explicit ZSelections(ZDisplay& ownDisplay);

    // Replaces whatever the clipboard held. False when the server did not give it to us.
    bool SetClipboard(xcb_atom_t format, const ZByteArrayRef& data);
    std::optional<ZByteArrayRef> GetClipboard(xcb_atom_t format);
    // Asks another program for its data and waits for them, one second at the most for each piece. Other
    // programs and the host are answered meanwhile.
    std::optional<ZByteArrayRef> Read(xcb_atom_t selection, xcb_atom_t format, xcb_timestamp_t time);
    // Asks the desktop's clipboard manager to keep what was copied here, before we end. Where there is none,
    // the next plug-in offers it again.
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
    // The answer that Read and HandOver wait for.
    struct Expected {
        xcb_atom_t selection = XCB_NONE;
        xcb_atom_t target = XCB_NONE;
        bool isAnswered = false;
        xcb_atom_t property = XCB_NONE;  // where the data are; XCB_NONE when there are no data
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
    xcb_atom_t format = XCB_NONE;  // of the data we offer; none when another program has the clipboard
    ZByteArrayRef data;
    uint32_t claim = 0;  // the request by which it became ours
    xcb_timestamp_t claimTime = XCB_CURRENT_TIME;
    ZList<Transfer> transfers;
    Expected expected;
};
