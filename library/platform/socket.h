#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>

// TCP connections over IPv4, as far as a client needs them. Every call blocks, half a minute at the most; a
// failure leaves its reason in errno.
namespace ZPlatform {

// The bytes of an address in the order in which they are written: 127.0.0.1 = {127, 0, 0, 1}.
struct IPv4Address {
    uint8_t bytes[4] = {};
};

// The first address of a host name; also reads the dotted form.
std::optional<IPv4Address> ResolveHost(const std::string& host);

class Socket {
public:
    Socket();
    ~Socket();
    Socket(const Socket&) = delete;
    Socket& operator=(const Socket&) = delete;

    // A new unconnected socket; an old one is closed first.
    bool Create();
    bool Connect(const IPv4Address& address, uint16_t port);
    bool IsOpen() const { return descriptor >= 0; }
    void Close();

    // How many bytes went, -1 on failure. A peer that has gone is a failure, never a signal.
    ptrdiff_t Send(const void* data, size_t count);
    // How many bytes came, 0 when the peer has closed, -1 on failure.
    ptrdiff_t Receive(void* buffer, size_t size);

    // The one call for another thread. What waits now and all that comes later fails at once, also after
    // Create.
    void BreakOff();

private:
    // For the events of poll. False when the time runs out or it is broken off.
    bool WaitFor(short events) const;
    template <typename Call>
    ptrdiff_t Transfer(short events, Call call) const;

    int descriptor = -1;
    const int breakSignal;
};

}  // namespace ZPlatform
