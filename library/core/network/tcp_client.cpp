#include "core/network/tcp_client.h"

#include "core/exception.h"
#include "core/text/formatter.h"

namespace {

[[noreturn]] void ThrowNetworkError(const char* message) {
    throw ZException(ZTranslate(message), ZError::Network);
}

}  // namespace

void ZSocketStream::OpenDatagrams(const ZNetAddress& target, uint16_t port) {
    peer = target;
    datagramPort = port;
    if (!socket.Create(ZPlatform::Socket::Kind::Datagrams)) ThrowNetworkError("Could not create UDP socket.");
}

int ZSocketStream::Write(const void* data, int count) {
    if (!socket.IsOpen()) ThrowNetworkError("Could not write to socket stream.");
    if (datagramPort && count >= 0) {
        if (socket.SendTo(peer.GetAddress(), *datagramPort, data, static_cast<size_t>(count)) < count)
            ThrowNetworkError("Not all data have been sent.");
        return count;
    }
    const char* bytes = static_cast<const char*>(data);
    for (int sent = 0; sent < count;) {
        const ptrdiff_t piece = socket.Send(bytes + sent, static_cast<size_t>(count - sent));
        if (piece <= 0)
            ThrowNetworkError(sent ? "Not all data have been sent."
                                   : "All data were not sent before target disconnected.");
        sent += static_cast<int>(piece);
    }
    return count;
}

int ZSocketStream::Read(void* buffer, int size) {
    if (!socket.IsOpen()) ThrowNetworkError("The network socket stream has not been initialized.");
    if (size <= 0) return 0;
    char* bytes = static_cast<char*>(buffer);
    int total = 0;
    while (total < size) {
        const ptrdiff_t piece = socket.Receive(bytes + total, static_cast<size_t>(size - total));
        if (piece <= 0) return total ? total : -1;
        total += static_cast<int>(piece);
    }
    return total;
}

void ZTCPClient::Connect(uint16_t port, const ZString& host) {
    peer.Resolve(host);
    ConnectTo(port);
}

void ZTCPClient::ConnectTo(uint16_t port) {
    if (port != 0) peerPort = port;
    datagramPort.reset();
    if (!socket.Create()) ThrowNetworkError("Could not create TCP socket.");
    if (socket.Connect(peer.GetAddress(), peerPort)) return;

    socket.Close();
    throw ZException(ZFormat(ZTranslate("Could not connect to a TCP server (host {0}, port {1}, code {2})."),
                             peer.GetDottedText(), peerPort, -1),
                     ZError::Network);
}
