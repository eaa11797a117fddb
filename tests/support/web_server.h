#pragma once

#include <atomic>
#include <cstdint>
#include <string>
#include <thread>
#include <vector>

// A web server on the loopback address. It answers one connection after the other with the given replies, and
// keeps the requests. What common servers refuse, it refuses too.
//
//     WebServer server;
//     server.Start({WebServer::Reply("OK\n5.06\n")});
//     CheckForUpdates(server.GetHost());
//     EXPECT_EQ(WebServer::GetField(server.Stop().at(0), "cmd"), "check");
class WebServer {
public:
    // In place of a reply: the server says nothing until the client hangs up.
    static constexpr const char* Silence = "(silence)";
    static std::string Reply(const std::string& body, const std::string& status = "200 OK");
    // Of a form or a query, decoded. Empty when the request has none of that name.
    static std::string GetField(const std::string& request, const std::string& name);

    WebServer();
    ~WebServer() { Stop(); }

    // A reply is sent as it stands, with its header.
    void Start(std::vector<std::string> replies);
    // Also ends a server whose client never came. From then on it refuses connections.
    const std::vector<std::string>& Stop();
    // "127.0.0.1:port"
    std::string GetHost() const { return "127.0.0.1:" + std::to_string(port); }

    uint16_t port = 0;
    std::atomic<int> requestCount = 0;
    std::atomic<bool> hasClientHungUp = false;  // while the server was silent

private:
    void Answer(const std::string& reply);

    int listener;
    std::thread thread;
    std::vector<std::string> requests;
};
