#include "tests/support/web_server.h"

#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <utility>

namespace {

constexpr std::string_view HeaderEnd = "\r\n\r\n";

// Common servers refuse a line that ends with a line feed alone.
bool IsBad(const std::string& request) {
    const std::string header = request.substr(0, request.find(HeaderEnd));
    for (size_t end = header.find('\n'); end != header.npos; end = header.find('\n', end + 1))
        if (end == 0 || header[end - 1] != '\r') return true;
    return false;
}

bool IsComplete(const std::string& request) {
    const size_t header = request.find(HeaderEnd);
    if (header == request.npos) return IsBad(request);
    const size_t length = request.find("Content-Length: ");
    return length == request.npos ||
           request.size() >= header + HeaderEnd.size() + std::stoul(request.substr(length + 16));
}

std::string Receive(int connection) {
    std::string request;
    char buffer[4096];
    while (!IsComplete(request)) {
        const ssize_t count = recv(connection, buffer, sizeof buffer, 0);
        if (count <= 0) break;
        request.append(buffer, static_cast<size_t>(count));
    }
    return request;
}

}  // namespace

std::string WebServer::Reply(const std::string& body, const std::string& status) {
    return "HTTP/1.0 " + status + "\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body;
}

std::string WebServer::GetField(const std::string& request, const std::string& name) {
    const size_t start =
        request.starts_with("POST") ? request.find(HeaderEnd) + HeaderEnd.size() : request.find('?') + 1;
    const std::string fields = "&" + request.substr(start, request.find(' ', start) - start) + "&";
    const size_t found = fields.find("&" + name + "=");
    if (found == fields.npos) return {};

    std::string value;
    for (size_t i = found + name.size() + 2; fields[i] != '&'; i += fields[i] == '%' ? 3 : 1)
        value +=
            fields[i] == '%' ? static_cast<char>(std::stoi(fields.substr(i + 1, 2), nullptr, 16)) : fields[i];
    return value;
}

WebServer::WebServer() : listener(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    bind(listener, reinterpret_cast<sockaddr*>(&address), size);
    listen(listener, 8);
    getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
    port = ntohs(address.sin_port);
}

void WebServer::Start(std::vector<std::string> replies) {
    thread = std::thread([this, replies = std::move(replies)] {
        for (const std::string& reply : replies) Answer(reply);
    });
}

const std::vector<std::string>& WebServer::Stop() {
    if (listener >= 0) shutdown(listener, SHUT_RDWR);
    if (thread.joinable()) thread.join();
    if (listener >= 0) close(std::exchange(listener, -1));
    return requests;
}

void WebServer::Answer(const std::string& reply) {
    const int connection = accept4(listener, nullptr, nullptr, SOCK_CLOEXEC);
    if (connection < 0) return;
    requests.push_back(Receive(connection));
    ++requestCount;
    if (reply == Silence) {
        // `Stop` shuts the listener down, which `poll` reports as a hang-up.
        pollfd waits[] = {{connection, POLLIN, 0}, {listener, 0, 0}};
        poll(waits, 2, -1);
        hasClientHungUp = waits[0].revents != 0;
    } else {
        const std::string answer = IsBad(requests.back()) ? Reply("", "400 Bad Request") : reply;
        send(connection, answer.data(), answer.size(), MSG_NOSIGNAL);
    }
    close(connection);
}
