#include "gui/dialogs/web_request.h"

#include <future>
#include <mutex>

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

using Event = ZEvent<ZOnNotifyParams>;

// The data of a request's thread. It may outlive the dialog, which clears `dialog` when it is destroyed.
struct Job {
    explicit Job(const ZWebRequest& webRequest) : request(webRequest) {}

    // Posts an event of the dialog, if that still exists.
    void Tell(Event* event) {
        const std::lock_guard guard(lock);
        if (dialog) dialog->Post(*event);
    }

    const ZWebRequest request;
    ZHTTPStream http;
    std::mutex lock;
    ZControl* dialog = nullptr;
};

// A DNS look-up cannot be cancelled, and the host must not wait for it when it closes an editor. Such threads
// are joined when the GUI thread ends, at the latest.
void JoinLater(std::future<ZWebReply> work) {
    thread_local std::vector<std::future<ZWebReply>> abandoned;
    std::erase_if(abandoned, [](const auto& other) {
        return other.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
    });
    abandoned.push_back(std::move(work));
}

// A dialog that is never shown. It ends with the reply or, like all dialogs, with its owner.
class Waiter : public ZWindow {
public:
    Waiter(const ZWebRequest& request, ZControl& ownerControl)
        : ZWindow(&ownerControl, {}, {}, false), job(std::make_shared<Job>(request)) {
        job->dialog = this;
        visible = false;
        ownedWindow = true;
        if (request.onConnected) connectEvent.AddHandler(this, [this] { job->request.onConnected(); });
        endEvent.AddHandler(this, &Waiter::EndModalOk);
    }
    ~Waiter() override {
        job->http.BreakOff();
        if (reply.valid()) JoinLater(std::move(reply));
        const std::lock_guard guard(job->lock);
        job->dialog = nullptr;
    }

    std::optional<ZWebReply> Run(ZWindowSystem& system) {
        if (system.IsEnding()) return {};
        reply = std::async(std::launch::async, Work, job, &connectEvent, &endEvent);
        system.RunModalLoop(*this);
        if (modalResult != static_cast<int>(ZModalValue::OK) || !ownedWindow || system.IsEnding()) return {};
        return reply.get();
    }

private:
    // Takes the job by value, so that an abandoned request closes its connection as soon as this returns.
    static ZWebReply Work(std::shared_ptr<Job> job, Event* connected, Event* ended) {
        const struct Ending {
            ~Ending() { job.Tell(event); }
            Job& job;
            Event* event;
        } ending{*job, ended};
        Connect(job->http, job->request);
        job->Tell(connected);
        return Ask(job->http, job->request);
    }

    const std::shared_ptr<Job> job;
    Event connectEvent;
    Event endEvent;
    std::future<ZWebReply> reply;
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

    // Without a display there are no windows that this could block.
    ZHTTPStream http;
    Connect(http, request);
    if (request.onConnected) request.onConnected();
    return Ask(http, request);
}
