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

sockaddr_in MakeEndpoint(const IPv4Address& address, uint16_t port) {
    sockaddr_in endpoint{};
    endpoint.sin_family = AF_INET;
    endpoint.sin_port = htons(port);
    std::memcpy(&endpoint.sin_addr, address.bytes, sizeof address.bytes);
    return endpoint;
}

}  // namespace

std::optional<Host> ResolveHost(const std::string& name) {
    addrinfo hints{};
    hints.ai_flags = AI_CANONNAME;
    hints.ai_family = AF_INET;
    hints.ai_socktype = SOCK_STREAM;
    addrinfo* found = nullptr;
    const int error = getaddrinfo(name.c_str(), nullptr, &hints, &found);
    if (error) {
        if (error != EAI_SYSTEM) errno = EHOSTUNREACH;
        return std::nullopt;
    }
    const std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> owner(found, freeaddrinfo);
    IPv4Address address;
    std::memcpy(address.bytes, &reinterpret_cast<const sockaddr_in*>(found->ai_addr)->sin_addr,
                sizeof address.bytes);
    return Host{found->ai_canonname ? found->ai_canonname : name, address};
}

std::string FindHostName(const IPv4Address& address) {
    const sockaddr_in endpoint = MakeEndpoint(address, 0);
    char name[NI_MAXHOST];
    const int error = getnameinfo(reinterpret_cast<const sockaddr*>(&endpoint), sizeof endpoint, name,
                                  sizeof name, nullptr, 0, NI_NAMEREQD);
    return error ? "" : name;
}

std::string GetOwnHostName() {
    char name[256] = {};
    return gethostname(name, sizeof name - 1) == 0 ? name : "";
}

Socket::Socket() : breakSignal(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)) {}

Socket::~Socket() {
    Close();
    if (breakSignal >= 0) close(breakSignal);
}

// The socket itself never blocks: all waiting is done by WaitFor, which BreakOff can end.
bool Socket::Create(Kind kind) {
    Close();
    const int type = kind == Kind::Connection ? SOCK_STREAM : SOCK_DGRAM;
    if (breakSignal >= 0) descriptor = socket(AF_INET, type | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
    return IsOpen();
}

bool Socket::Connect(const IPv4Address& address, uint16_t port) {
    const sockaddr_in target = MakeEndpoint(address, port);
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

ptrdiff_t Socket::SendTo(const IPv4Address& address, uint16_t port, const void* data, size_t count) {
    const sockaddr_in target = MakeEndpoint(address, port);
    return Transfer(POLLOUT, [&] {
        return sendto(descriptor, data, count, 0, reinterpret_cast<const sockaddr*>(&target), sizeof target);
    });
}

ptrdiff_t Socket::Receive(void* buffer, size_t size) {
    return Transfer(POLLIN, [&] { return recv(descriptor, buffer, size, 0); });
}

}  // namespace ZPlatform
