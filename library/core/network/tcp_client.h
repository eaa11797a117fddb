#pragma once

#include "core/network/net_address.h"
#include "core/streams/stream.h"

// The bytes that go to and come from the other end of a connection. Every call blocks.
class ZSocketStream : public ZStream {
public:
    int Write(const void* data, int count) override;
    // -1 when the peer has closed and nothing is left.
    int Read(void* buffer, int size) override;
    // In place of a connection: every Write is one datagram to that port.
    void OpenDatagrams(const ZNetAddress& target, uint16_t port);
    void CloseSocket() { socket.Close(); }
    // Any thread may call it: the call that is waiting and all later ones then find the connection lost.
    void BreakOff() { socket.BreakOff(); }

protected:
    ZPlatform::Socket socket;
    ZNetAddress peer;
    std::optional<uint16_t> datagramPort;  // none for a connection
};

// Connects to a server by name or dotted address.
class ZTCPClient : public ZSocketStream {
public:
    void Connect(uint16_t port, const ZString& host);
    // Connects to the last server again; 0 = at its last port.
    void ConnectTo(uint16_t port);
    const ZNetAddress& GetPeer() const { return peer; }

private:
    uint16_t peerPort = 0;
};
