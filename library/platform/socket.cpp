#include "platform/socket.h"

#include <netdb.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>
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

Socket::Socket() : breakSignal(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)) {}

Socket::~Socket() {
    Close();
    if (breakSignal >= 0) close(breakSignal);
}

// The socket itself never blocks: all waiting is done by WaitFor, which also hears BreakOff.
bool Socket::Create() {
    Close();
    if (breakSignal >= 0)
        descriptor = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, IPPROTO_TCP);
    return IsOpen();
}

bool Socket::Connect(const IPv4Address& address, uint16_t port) {
    sockaddr_in target{};
    target.sin_family = AF_INET;
    target.sin_port = htons(port);
    std::memcpy(&target.sin_addr, address.bytes, sizeof address.bytes);
    if (connect(descriptor, reinterpret_cast<const sockaddr*>(&target), sizeof target) == 0) return true;
    if (errno != EINPROGRESS || !WaitFor(POLLOUT)) return false;

    int error = 0;
    socklen_t size = sizeof error;
    if (getsockopt(descriptor, SOL_SOCKET, SO_ERROR, &error, &size) < 0) return false;
    errno = error;
    return error == 0;
}

void Socket::Close() {
    if (IsOpen()) close(descriptor);
    descriptor = -1;
}

void Socket::BreakOff() {
    eventfd_write(breakSignal, 1);
}

bool Socket::WaitFor(short events) const {
    pollfd waits[] = {{breakSignal, POLLIN, 0}, {descriptor, events, 0}};
    const int ready = Retry([&] { return poll(waits, 2, TimeoutSeconds * 1000); });
    if (ready == 0) errno = ETIMEDOUT;
    if (waits[0].revents) errno = ECANCELED;
    return ready > 0 && !waits[0].revents;
}

template <typename Call>
ptrdiff_t Socket::Transfer(short events, Call call) const {
    while (WaitFor(events)) {
        const ptrdiff_t count = call();
        if (count >= 0 || errno != EAGAIN) return count;
    }
    return -1;
}

ptrdiff_t Socket::Send(const void* data, size_t count) {
    return Transfer(POLLOUT, [&] { return send(descriptor, data, count, MSG_NOSIGNAL); });
}

ptrdiff_t Socket::Receive(void* buffer, size_t size) {
    return Transfer(POLLIN, [&] { return recv(descriptor, buffer, size, 0); });
}

}  // namespace ZPlatform
