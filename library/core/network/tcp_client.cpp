#include "core/network/tcp_client.h"

#include "core/exception.h"
#include "core/text/formatter.h"

namespace {

[[noreturn]] void ThrowNetworkError(const char* message) {
    throw ZException(ZTranslate(message), ZError::Network);
}

}  // namespace

int ZSocketStream::Write(const void* data, int count) {
    if (!socket.IsOpen()) ThrowNetworkError("Could not write to socket stream.");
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
    const auto address = ZPlatform::ResolveHost(host.ToStdString());
    if (!address)
        throw ZException(ZFormat(ZTranslate("Could not resolve network name \"{0}\"."), host),
                         ZError::Network);
    if (!socket.Create()) ThrowNetworkError("Could not create TCP socket.");
    if (socket.Connect(*address, port)) return;

    socket.Close();
    const auto& bytes = address->bytes;
    const ZString dotted = ZFormat("{0}.{1}.{2}.{3}", bytes[0], bytes[1], bytes[2], bytes[3]);
    throw ZException(ZFormat(ZTranslate("Could not connect to a TCP server (host {0}, port {1}, code {2})."),
                             dotted, port, -1),
                     ZError::Network);
}
