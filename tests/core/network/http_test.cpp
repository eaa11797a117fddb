#include "core/network/http.h"

#include <gtest/gtest.h>

#include <string>

#include "core/text/formatter.h"
#include "tests/support/print.h"
#include "tests/support/thrown.h"
#include "tests/support/web_server.h"

namespace {

std::string FirstLine(const std::string& text) {
    return text.substr(0, text.find('\r'));
}

TEST(HTTPStream, GetsAPage) {
    WebServer server;
    // Bytes beyond the content length are not part of the reply.
    server.Start(
        {"HTTP/1.0 200 All  right \r\ncontent-length: 13\r\nX-Time: 10:20\r\n\r\n"
         "OK\r\n5.06\r\nend\r\nHTTP/1.0"});
    ZHTTPStream http;
    http.requestHeaders.Add({"X-More", "yes"});
    http.PrepareGet("localhost", "/update check", {{"cmd", "x"}, {"product", u"a b&c\u00E9"}}, server.port);
    EXPECT_TRUE(http.SendRequest(1));
    EXPECT_EQ(http.GetReason(), "All  right");
    EXPECT_EQ(http.GetSize(), 13);
    EXPECT_EQ(http.GetReplyHeader("x-time"), "10:20");
    EXPECT_EQ(http.ReadLine(), "OK");
    EXPECT_EQ(http.ReadLine(), "5.06");
    EXPECT_EQ(http.ReadLine(), "end");
    EXPECT_EQ(ThrownMessage([&] { http.ReadLine(); }), "Could not load a line from stream.");

    const std::string port = std::to_string(server.port);
    EXPECT_EQ(server.Stop().at(0),
              "GET /update%20check?cmd=x&product=a%20b%26c%E9 HTTP/1.0\r\nHost: localhost:" + port +
                  "\r\nConnection: Close\r\nX-More: yes\r\n\r\n");
}

TEST(HTTPStream, LetsASubclassChooseItsHeaders) {
    struct Choosy : ZHTTPStream {
        void AddReplyHeader(const ZString& name, const ZString& value) override {
            if (name == "X-Kept") ZHTTPStream::AddReplyHeader(name, value + "!");
        }
    } http;
    WebServer server;
    server.Start({"HTTP/1.0 200 OK\nContent-Length: 2\nX-Kept: yes\n\nOK"});
    http.PrepareGet("127.0.0.1", "/", {}, server.port);
    EXPECT_TRUE(http.SendRequest(0));
    EXPECT_EQ(http.GetReplyHeader("X-Kept"), "yes!");
    EXPECT_THROW(http.GetReplyHeader("Content-Length"), ZException);
    EXPECT_EQ(http.GetSize(), 2);
    EXPECT_EQ(http.GetPeer().GetDottedText(), "127.0.0.1");
}

TEST(TCPClient, ConnectsToItsServerAgain) {
    WebServer server;
    server.Start({"one", "two"});
    ZTCPClient client;
    const auto ask = [&] {
        client.WriteText("GET / HTTP/1.0\r\n\r\n");
        return client.ReadAllAsText(false);
    };
    client.Connect(server.port, "127.0.0.1");
    EXPECT_EQ(ask(), "one");
    client.ConnectTo(0);
    EXPECT_EQ(ask(), "two");
}

TEST(HTTPStream, PostsAForm) {
    WebServer server;
    server.Start({"HTTP/1.0 500 No\n\nreason"});
    ZHTTPStream http;
    http.PreparePost("127.0.0.1", "/post", {{"text", u"a&b=\u0159 \n"}, {"id", "7"}}, server.port);
    EXPECT_FALSE(http.SendRequest(1));
    EXPECT_EQ(http.GetStatus(), 500);
    EXPECT_EQ(http.ReadLine(), "reason");
    EXPECT_EQ(server.Stop().at(0),
              "POST /post HTTP/1.0\r\nContent-Type: application/x-www-form-urlencoded\r\n"
              "Content-Length: 30\r\nHost: 127.0.0.1:" +
                  std::to_string(server.port) +
                  "\r\nConnection: Close\r\n\r\ntext=a%26b%3D%C5%99%20%0A&id=7");
}

TEST(HTTPStream, FollowsRedirects) {
    const struct {
        const char* location;
        const char* request;
    } cases[] = {
        {"http://localhost:{0}/new?x=1", "POST /new?x=1 HTTP/1.0"},
        {"http://localhost:{0}", "POST / HTTP/1.0"},
        {"/login?next=http://other/", "POST /login?next=http://other/ HTTP/1.0"},
        {"next", "POST /a/next HTTP/1.0"},
        {"../next", "POST /next HTTP/1.0"},
    };
    for (const auto& test : cases) {
        WebServer server;
        const std::string location = ZFormat(test.location, server.port).ToStdString();
        server.Start(
            {"HTTP/1.0 302 Moved\nX-Old: 1\nLocation: " + location + "\n\nold", "HTTP/1.0 200 OK\n\nnew"});
        ZHTTPStream http;
        http.PreparePost("127.0.0.1", "/a/b?c=/d/", {{"id", "7"}}, server.port);
        EXPECT_TRUE(http.SendRequest(1));
        EXPECT_EQ(http.ReadLine(), "new");
        EXPECT_EQ(ThrownMessage([&] { http.GetReplyHeader("X-Old"); }), "Requested HTTP header not found.");
        const auto& requests = server.Stop();
        ASSERT_EQ(requests.size(), 2u);
        EXPECT_EQ(FirstLine(requests[1]), test.request);
        EXPECT_EQ(requests[1].substr(requests[1].size() - 8), "\r\n\r\nid=7");
    }
}

TEST(HTTPStream, StopsAtTheAllowedRedirects) {
    WebServer server;
    server.Start({"HTTP/1.0 302 Moved\nLocation: /x\n\n", "HTTP/1.0 302 Moved\nLocation: /y\n\n"});
    ZHTTPStream http;
    http.PrepareGet("127.0.0.1", "/", {}, server.port);
    EXPECT_FALSE(http.SendRequest(1));
    EXPECT_EQ(http.GetReplyHeader("Location"), "/y");
}

TEST(HTTPStream, RefusesBrokenReplies) {
    const struct {
        const char* reply;
        const char* message;
    } cases[] = {
        {"", "Invalid HTTP reply header."},
        {"nonsense\n", "Invalid HTTP reply header line."},
        {"HTTP/1.0 200 OK\n", "ZHTTPStream reading HTTP reply header."},
        {"HTTP/1.0 200 OK\nno colon\n\n", "ZHTTPStream invalid HTTP reply header line."},
        {"HTTP/1.0 302 Moved\n\n", "Requested HTTP header not found."},
    };
    for (const auto& test : cases) {
        WebServer server;
        server.Start({test.reply});
        ZHTTPStream http;
        http.PrepareGet("127.0.0.1", "/", {}, server.port);
        EXPECT_EQ(ThrownMessage([&] { http.SendRequest(1); }), test.message);
    }
}

TEST(HTTPStream, GivesUpAServerThatDoesNotComeToAnEnd) {
    const std::string header = "HTTP/1.0 200 OK\r\n";
    for (const std::string& reply :
         {header + "X-Long: " + std::string(1 << 20, 'x'), header + "\r\n" + std::string(40 << 20, 'x')}) {
        WebServer server;
        server.Start({reply});
        ZHTTPStream http;
        http.PrepareGet("127.0.0.1", "/", {}, server.port);
        const auto readAll = [&] {
            http.SendRequest(0);
            ZMemoryStream body;
            http.CopyTo(body);
        };
        EXPECT_EQ(ThrownMessage(readAll), "The reply of the server is too long.");
        http.CloseSocket();
    }
}

TEST(HTTPStream, SaysWhenNobodyAnswers) {
    WebServer server;
    server.Stop();
    ZHTTPStream http;
    EXPECT_EQ(ThrownMessage([&] { http.PrepareGet("localhost", "/", {}, server.port); }),
              ZFormat("Could not connect to a TCP server (host 127.0.0.1, port {0}, code -1).", server.port));
    char byte;
    EXPECT_EQ(ThrownMessage([&] { http.Read(&byte, 1); }),
              "The network socket stream has not been initialized.");
}

TEST(URL, IsSplit) {
    const struct {
        const char* address;
        const char* host;
        const char* path;
        int port;
    } cases[] = {
        {"http://h:8080/a/b", "h", "/a/b", 8080},
        {"HTTP://h", "h", "/", 80},
        {"h:0/a:1", "h", "/a:1", 80},
        {"h:99999", "h", "/", 80},
        {"h/x?u=a/b", "h", "/x?u=a/b", 80},
    };
    for (const auto& test : cases) {
        const ZURL url = ZSplitURL(test.address);
        EXPECT_EQ(url.host, test.host) << test.address;
        EXPECT_EQ(url.path, test.path) << test.address;
        EXPECT_EQ(url.port, test.port) << test.address;
    }
}

}  // namespace
