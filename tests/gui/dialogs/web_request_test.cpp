#include "gui/dialogs/web_request.h"

#include <dlfcn.h>
#include <netdb.h>

#include <semaphore>

#include "tests/support/gui_fixture.h"
#include "tests/support/patience.h"
#include "tests/support/thrown.h"
#include "tests/support/web_server.h"

namespace {

constexpr const char* SlowHost = "slow.invalid";
std::binary_semaphore nameServerGivesUp{0};
std::atomic<bool> isLookingUp = false;

}  // namespace

// Replaces the C library's function in this program: looking up SlowHost takes until the test ends it.
extern "C" int getaddrinfo(const char* name, const char* service, const addrinfo* hints, addrinfo** found) {
    static const auto real = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
    if (!name || std::string_view(name) != SlowHost) return real(name, service, hints, found);
    isLookingUp = true;
    std::ignore = nameServerGivesUp.try_acquire_for(Patience);
    isLookingUp = false;
    return EAI_AGAIN;
}

namespace {

// Deletes its window `asking` once the condition holds.
struct Watch : ZWindow {
    explicit Watch(std::function<bool()> condition)
        : ZWindow(nullptr, "watch", "Watch"), isTime(std::move(condition)) {
        SetTimer(1);
    }
    void OnTimer() override {
        if (isTime()) asking.reset();
    }

    const std::function<bool()> isTime;
    std::unique_ptr<ZWindow> asking = std::make_unique<ZWindow>(nullptr, "asking", "Asking");
};

struct WebRequest : WindowTest {
    std::optional<ZWebReply> Send(ZControl& owner) {
        const ZString page = ZString::FromUTF8(server.GetHost() + "/page");
        return ZSendWebRequest({.address = page, .fields = {{"cmd", "a b"}}}, owner);
    }

    WebServer server;
};

TEST_F(WebRequest, AnErrorStatusIsAReplyButACutBodyIsNone) {
    server.Start(
        {WebServer::Reply("One\r\nT\xC3\xA9", "404 Not Found"), "HTTP/1.0 200 OK\nContent-Length: 9\n\n"});
    ZWindow owner(nullptr, "owner", "Owner");
    const ZWebReply reply = Send(owner).value();
    EXPECT_FALSE(reply.IsSuccess());
    EXPECT_EQ(reply.reason, "Not Found");
    EXPECT_EQ(reply.GetLine(0), "One");
    EXPECT_EQ(reply.GetLine(1), u"T\u00E9");
    EXPECT_EQ(reply.GetLine(2), "");
    EXPECT_EQ(ThrownMessage([&] { Send(owner); }), "The reply of the server is incomplete.");

    EXPECT_EQ(WebServer::GetField(server.Stop().at(0), "cmd"), "a b");
    EXPECT_THROW(Send(owner), ZConnectException);
}

TEST_F(WebRequest, WindowsGoOnWhileItWaitsAndTheEndOfItsOwnerBreaksItOff) {
    Watch watch([this] { return server.requestCount > 0; });
    server.Start({WebServer::Silence});
    EXPECT_FALSE(Send(*watch.asking));
    EXPECT_TRUE(Becomes([this] { return server.hasClientHungUp.load(); }));
}

TEST_F(WebRequest, TheEndOfItsOwnerDoesNotWaitForTheLookUpOfAName) {
    Watch watch([] { return isLookingUp.load(); });
    EXPECT_FALSE(ZSendWebRequest({.address = SlowHost}, *watch.asking));
    EXPECT_TRUE(isLookingUp);
    nameServerGivesUp.release();
}

}  // namespace
