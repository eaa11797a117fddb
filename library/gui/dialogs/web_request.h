#pragma once

#include <functional>
#include <optional>

#include "core/exception.h"
#include "core/xml/xml_item.h"

class ZControl;

// Asks a web server without blocking the GUI thread, and with it the host. The request runs on a thread of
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

// The texts come from a server: show them as plain text, never as markup.
struct ZWebReply {
    bool IsSuccess() const { return status / 100 == 2; }
    // A line of the body without its line break; empty when there is none.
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

// Answers nothing when the owner's window is closed or the host closes the editor meanwhile. The connection
// is then closed, and the caller's control may have been destroyed. Throws when there is no complete reply,
// but not for an error status. The user can click again while it waits, so a caller that must not run twice
// needs a flag. A DNS look-up cannot be cancelled: closing the last plug-in waits for it.
std::optional<ZWebReply> ZSendWebRequest(const ZWebRequest& request, ZControl& owner);
