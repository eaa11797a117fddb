#include "platform/socket.h"

#include <netdb.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <sys/time.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <memory>

namespace ZPlatform {

namespace {

// A server that has fallen silent must not hold a thread, and with it the end of the module, for ever.
constexpr int TimeoutSeconds = 30;

template <typename Call>
auto Retry(Call call) {
    decltype(call()) result;
    do {
        result = call();
    } while (result < 0 && errno == EINTR);
    return result;
}

// An interrupted connect goes on by itself; its outcome must be waited for.
bool FinishConnect(int descriptor) {
    pollfd wait{descriptor, POLLOUT, 0};
    if (Retry([&] { return poll(&wait, 1, TimeoutSeconds * 1000); }) <= 0) return false;
    int error = 0;
    socklen_t size = sizeof error;
    if (getsockopt(descriptor, SOL_SOCKET, SO_ERROR, &error, &size) < 0) return false;
    errno = error;
    return error == 0;
}

}  // namespace

std::optional<IPv4Address> ResolveHost(const std::string& host) {
    addrinfo hints{};
    hints.ai_family = AF_INET;
    hints.ai_socktype = SOCK_STREAM;
    addrinfo* found = nullptr;
    const int error = getaddrinfo(host.c_str(), nullptr, &hints, &found);
    if (error) {
        if (error != EAI_SYSTEM) errno = EHOSTUNREACH;
        return std::nullopt;
    }
    const std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> owner(found, freeaddrinfo);
    IPv4Address address;
    std::memcpy(address.bytes, &reinterpret_cast<const sockaddr_in*>(found->ai_addr)->sin_addr,
                sizeof address.bytes);
    return address;
}

bool Socket::Create() {
    Close();
    descriptor = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, IPPROTO_TCP);
    if (!IsOpen()) return false;
    const timeval patience{.tv_sec = TimeoutSeconds, .tv_usec = 0};
    setsockopt(descriptor, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
    setsockopt(descriptor, SOL_SOCKET, SO_SNDTIMEO, &patience, sizeof patience);
    return true;
}

bool Socket::Connect(const IPv4Address& address, uint16_t port) {
    sockaddr_in target{};
    target.sin_family = AF_INET;
    target.sin_port = htons(port);
    std::memcpy(&target.sin_addr, address.bytes, sizeof address.bytes);
    if (connect(descriptor, reinterpret_cast<const sockaddr*>(&target), sizeof target) == 0) return true;
    return errno == EINTR && FinishConnect(descriptor);
}

void Socket::Close() {
    if (IsOpen()) close(descriptor);
    descriptor = -1;
}

ptrdiff_t Socket::Send(const void* data, size_t count) {
    return Retry([&] { return send(descriptor, data, count, MSG_NOSIGNAL); });
}

ptrdiff_t Socket::Receive(void* buffer, size_t size) {
    return Retry([&] { return recv(descriptor, buffer, size, 0); });
}

}  // namespace ZPlatform
