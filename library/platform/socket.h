#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>

// TCP connections and datagrams over IPv4, as far as a client needs them. Calls block, those of a
// socket for half a minute at the most; a failure leaves its reason in errno.
namespace ZPlatform {

// The bytes of an address in the order in which they are written: 127.0.0.1 = {127, 0, 0, 1}.
struct IPv4Address {
    uint8_t bytes[4] = {};
};

struct Host {
    std::string officialName;
    IPv4Address address;  // the first, if the host has several
};

// Finds a host by its name or its dotted address.
std::optional<Host> ResolveHost(const std::string& name);
// Both answer an empty text when there is no name.
std::string FindHostName(const IPv4Address& address);
std::string GetOwnHostName();

class Socket {
public:
    enum class Kind { Connection, Datagrams };

    Socket();
    ~Socket();
    Socket(const Socket&) = delete;
    Socket& operator=(const Socket&) = delete;

    // A new unconnected socket; an old one is closed first.
    bool Create(Kind kind = Kind::Connection);
    bool Connect(const IPv4Address& address, uint16_t port);
    bool IsOpen() const { return descriptor >= 0; }
    void Close();

    // Answer how many bytes were sent, -1 on failure. A closed connection is a failure, and raises no signal.
    ptrdiff_t Send(const void* data, size_t count);
    ptrdiff_t SendTo(const IPv4Address& address, uint16_t port, const void* data, size_t count);
    // Answers how many bytes were received, 0 when the peer has closed, -1 on failure.
    ptrdiff_t Receive(void* buffer, size_t size);

    // The only function that other threads may call. The call that is waiting and all later ones fail at
    // once, also after another Create.
    void BreakOff();

private:
    // Waits for an event of poll, such as POLLIN. False after the time-out or BreakOff.
    bool WaitFor(short events) const;
    template <typename Call>
    ptrdiff_t Transfer(short events, Call call) const;

    int descriptor = -1;
    const int breakSignal;
};

}  // namespace ZPlatform
