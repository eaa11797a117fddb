#pragma once

#include <functional>
#include <optional>

#include "core/exception.h"
#include "core/xml/xml_item.h"

class ZControl;

// Asks a web server without holding up the GUI thread, and with it the host. The request runs on a thread of
// its own; the caller waits as for a dialog, while all windows go on working.
//
//     const auto reply = ZSendWebRequest({.address = page, .fields = {{"cmd", "check"}}}, *this);
//     if (!reply) return;  // the editor was closed: show nothing, touch nothing
//     if (reply->IsSuccess()) Show(reply->GetLine(0));

struct ZWebRequest {
    enum class Method { Get, Post };

    Method method = Method::Get;
    ZString address{};  // "host[:port]/path", with or without a scheme
    ZList<ZAttribute> fields{};
    int redirects = 1;
    // Called on the GUI thread.
    std::function<void()> onConnected{};
};

// What a server says is plain text, never markup.
struct ZWebReply {
    bool IsSuccess() const { return status / 100 == 2; }
    // Of the body, without the line's end; empty where there is none.
    ZString GetLine(int index) const;

    int status = 0;
    ZString reason;
    ZString body;
};

// The server was not reached at all.
class ZConnectException : public ZException {
public:
    explicit ZConnectException(const ZException& cause) : ZException(cause) {}
};

// Answers nothing when the owner's window is closed or the host closes the editor meanwhile: the connection
// is broken off then, and anything may be gone. Throws when there is no whole reply; an error status is a
// reply. The user can click again while it waits, so whoever must not run twice keeps a flag.
// Only the look-up of a host name cannot be broken off: the end of the last plug-in waits for it.
std::optional<ZWebReply> ZSendWebRequest(const ZWebRequest& request, ZControl& owner);
