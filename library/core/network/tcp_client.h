#pragma once

#include "core/streams/stream.h"
#include "platform/socket.h"

// The bytes that go to and come from the other end of a connection. Every call blocks.
class ZSocketStream : public ZStream {
public:
    int Write(const void* data, int count) override;
    // -1 when the peer has closed and nothing is left.
    int Read(void* buffer, int size) override;
    void CloseSocket() { socket.Close(); }
    // From any thread: the call that waits now and all later ones find the connection lost.
    void BreakOff() { socket.BreakOff(); }

protected:
    ZPlatform::Socket socket;
};

// Connects to a server by name or dotted address.
class ZTCPClient : public ZSocketStream {
public:
    void Connect(uint16_t port, const ZString& host);
};
