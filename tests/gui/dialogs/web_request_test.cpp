#include "gui/dialogs/web_request.h"

#include "tests/support/gui_fixture.h"
#include "tests/support/thrown.h"
#include "tests/support/web_server.h"

namespace {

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
    struct Watch : ZWindow {
        using ZWindow::ZWindow;
        void OnTimer() override {
            if (server->requestCount > 0) asking.reset();
        }
        WebServer* server = nullptr;
        std::unique_ptr<ZWindow> asking = std::make_unique<ZWindow>(nullptr, "asking", "Asking");
    } watch(nullptr, "watch", "Watch");
    watch.server = &server;
    watch.SetTimer(1);

    server.Start({WebServer::Silence});
    EXPECT_FALSE(Send(*watch.asking));
    EXPECT_TRUE(Becomes([this] { return server.hasClientHungUp.load(); }));
}

}  // namespace
