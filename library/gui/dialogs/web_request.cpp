#include "gui/dialogs/web_request.h"

#include <future>

#include "core/network/http.h"
#include "gui/controls/window.h"
#include "gui/window/windows.h"

namespace {

void Connect(ZHTTPStream& http, const ZWebRequest& request) {
    const ZURL url = ZSplitURL(request.address);
    try {
        if (request.method == ZWebRequest::Method::Post)
            http.PreparePost(url.host, url.path, request.fields, url.port);
        else
            http.PrepareGet(url.host, url.path, request.fields, url.port);
    } catch (const ZException& failure) {
        throw ZConnectException(failure);
    }
}

ZWebReply Ask(ZHTTPStream& http, const ZWebRequest& request) {
    http.SendRequest(request.redirects);
    ZMemoryStream body;
    http.CopyTo(body);
    if (body.GetSize() < http.GetSize())
        throw ZException(ZTranslate("The reply of the server is incomplete."), ZError::HTTP);
    const std::string_view text(reinterpret_cast<const char*>(body.Data()),
                                static_cast<size_t>(body.GetSize()));
    return {http.GetStatus(), http.GetReason(), ZString::FromUTF8(text)};
}

// A dialog that is never shown: it ends with the reply, or as all dialogs do with its owner.
class Waiter : public ZWindow {
public:
    Waiter(const ZWebRequest& webRequest, ZControl& ownerControl)
        : ZWindow(&ownerControl, {}, {}, false), request(webRequest) {
        visible = false;
        ownedWindow = true;
        if (request.onConnected) connectEvent.AddHandler(this, [this] { request.onConnected(); });
        endEvent.AddHandler(this, &Waiter::EndModalOk);
    }
    // The future then joins the thread.
    ~Waiter() override { http.BreakOff(); }

    std::optional<ZWebReply> Run(ZWindowSystem& system) {
        if (system.IsEnding()) return {};
        reply = std::async(std::launch::async, &Waiter::Work, this);
        system.RunModalLoop(*this);
        if (modalResult != static_cast<int>(ZModalValue::OK) || !ownedWindow || system.IsEnding()) return {};
        return reply.get();
    }

private:
    ZWebReply Work() {
        const struct Ending {
            ~Ending() { waiter.Post(waiter.endEvent); }
            Waiter& waiter;
        } ending{*this};
        Connect(http, request);
        Post(connectEvent);
        return Ask(http, request);
    }

    const ZWebRequest request;
    ZHTTPStream http;
    ZEvent<ZOnNotifyParams> connectEvent;
    ZEvent<ZOnNotifyParams> endEvent;
    std::future<ZWebReply> reply;  // the last member, since the thread uses the others
};

}  // namespace

ZString ZWebReply::GetLine(int index) const {
    int start = 0;
    for (; index > 0; --index) {
        start = body.FindChar('\n', start) + 1;
        if (start == 0) return {};
    }
    int end = body.FindChar('\n', start);
    if (end < 0) end = body.Length();
    if (end > start && body[end - 1] == '\r') --end;
    return body.SubString(start, end - start);
}

std::optional<ZWebReply> ZSendWebRequest(const ZWebRequest& request, ZControl& owner) {
    if (ZWindows* const windows = ZWindows::Get()) return Waiter(request, owner).Run(windows->GetSystem());

    // Without a display there is nothing to serve meanwhile.
    ZHTTPStream http;
    Connect(http, request);
    if (request.onConnected) request.onConnected();
    return Ask(http, request);
}
