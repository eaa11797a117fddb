#include "core/network/http.h"

#include <algorithm>

#include "core/exception.h"
#include "core/files/path.h"
#include "core/streams/text_stream.h"
#include "core/text/char_filter.h"
#include "core/text/formatter.h"

using ZCharFilter::IsLetter;
using ZCharFilter::IsLetterOrDigit;

namespace {

[[noreturn]] void ThrowHTTPError(const char* message) {
    throw ZException(ZTranslate(message), ZError::HTTP);
}

template <typename Keep>
ZString EscapeBytes(const ZString& text, Keep keep) {
    ZString result;
    for (int i = 0; i < text.Length(); ++i) {
        if (keep(text[i]))
            result.AppendChar(text[i]);
        else
            result.AppendChar('%').Append(ZString::FromInteger(text[i] & 0xFF, 16, 2, '0'));
    }
    return result;
}

ZString JoinFields(const ZList<ZAttribute>& fields, ZString (*encode)(const ZString&)) {
    ZString result;
    for (const ZAttribute& field : fields) {
        if (!result.IsEmpty()) result.AppendChar('&');
        result.Append(field.name).AppendChar('=').Append(encode(field.value));
    }
    return result;
}

// "http://…", but not "/login?next=http://…".
bool IsAbsoluteAddress(const ZString& location) {
    int scheme = 0;
    while (scheme < location.Length() && IsLetterOrDigit(location[scheme])) ++scheme;
    return scheme > 0 && IsLetter(location[0]) && location.FindNoCase("://") == scheme;
}

}  // namespace

ZURL ZSplitURL(const ZString& address) {
    const int scheme = address.FindNoCase("://");
    const int start = scheme < 0 ? 0 : scheme + 3;
    const int slash = address.FindChar('/', start);

    ZURL url;
    url.host = slash < 0 ? address.SubString(start) : address.SubString(start, slash - start);
    url.path = slash < 0 ? ZString("/") : address.SubString(slash);
    const int colon = url.host.FindChar(':');
    if (colon < 0) return url;
    const int64_t port = url.host.SubString(colon + 1).ToInt64();
    if (port > 0 && port <= 0xFFFF) url.port = static_cast<uint16_t>(port);
    url.host.Truncate(colon);
    return url;
}

ZString ZEscapeURLPath(const ZString& path) {
    return EscapeBytes(path, [](char16_t character) { return static_cast<signed char>(character) > 32; });
}

ZString ZEncodeURLValue(const ZString& value) {
    return EscapeBytes(value, IsLetterOrDigit);
}

ZString ZEncodeFormValue(const ZString& value) {
    return ZEncodeURLValue(ZString::Copy8Bit(value.ToStdString()));
}

void ZHTTPStream::PrepareGet(const ZString& serverHost, const ZString& serverPath,
                             const ZList<ZAttribute>& fields, uint16_t serverPort) {
    Prepare(Method::Get, serverHost, serverPath, serverPort);
    query = JoinFields(fields, ZEncodeURLValue);
}

void ZHTTPStream::PreparePost(const ZString& serverHost, const ZString& serverPath,
                              const ZList<ZAttribute>& fields, uint16_t serverPort) {
    Prepare(Method::Post, serverHost, serverPath, serverPort);
    body.WriteText(JoinFields(fields, ZEncodeFormValue));
}

void ZHTTPStream::Prepare(Method newMethod, const ZString& serverHost, const ZString& serverPath,
                          uint16_t serverPort) {
    status = -1;
    method = newMethod;
    Connect(serverPort, serverHost);
    host = serverHost;
    path = serverPath;
    port = serverPort;
    query.Clear();
    body.Clear();
}

bool ZHTTPStream::SendRequest(int redirects) {
    for (;; --redirects) {
        WriteRequest();
        ReadReplyHeader();
        if (redirects < 1 || status / 100 != 3) return status / 100 == 2;
        FollowRedirect();
    }
}

void ZHTTPStream::WriteRequest() {
    ZTextWriter writer(*this, "utf-8");
    const ZString target = ZEscapeURLPath(path);
    if (method == Method::Post) {
        writer.Write(ZFormat("POST {0} HTTP/1.0\r\n", target));
        writer.Write("Content-Type: application/x-www-form-urlencoded\r\n");
        writer.Write(ZFormat("Content-Length: {0}\r\n", body.GetSize()));
    } else {
        writer.Write(ZFormat("GET {0} HTTP/1.0\r\n", query.IsEmpty() ? target : target + "?" + query));
    }
    writer.Write(ZFormat("Host: {0}:{1}\r\n", host, port));
    writer.Write("Connection: Close\r\n");
    for (const ZAttribute& header : requestHeaders)
        writer.Write(ZFormat("{0}: {1}\r\n", header.name, header.value));
    writer.Write("\r\n");
    writer.Flush();
    body.Seek(0, ZSeekOrigin::Start);
    body.CopyTo(*this);
}

int ZHTTPStream::Read(void* buffer, int size) {
    // The body is complete: another read would wait for as long as the server keeps the connection open.
    if (unread == 0) return -1;
    const int count = ZTCPClient::Read(buffer, static_cast<int>(std::min<int64_t>(size, unread)));
    unread -= std::max(count, 0);
    allowedSize -= std::max(count, 0);
    if (allowedSize < 0) ThrowHTTPError("The reply of the server is too long.");
    return count;
}

void ZHTTPStream::ReadReplyHeader() {
    status = -1;
    reason.Clear();
    replyHeaders.Clear();
    contentLength.reset();
    unread = UntilClosed;
    allowedSize = MaxHeaderSize;

    // A buffer of one byte leaves the body in the socket.
    ZTextReader reader(*this, "utf-8", 1);
    ZString line;
    if (!reader.ReadLine(line)) ThrowHTTPError("Invalid HTTP reply header.");
    const int space = line.FindChar(' ');
    if (space < 0) ThrowHTTPError("Invalid HTTP reply header line.");
    status = static_cast<int>(line.SubString(space + 1, 3).ToInt64());
    reason = line.SubString(space + 4).Trim();

    for (;;) {
        if (!reader.ReadLine(line)) ThrowHTTPError("ZHTTPStream reading HTTP reply header.");
        if (line.IsEmpty()) break;
        const int colon = line.FindChar(':');
        if (colon < 0) ThrowHTTPError("ZHTTPStream invalid HTTP reply header line.");
        const ZString name = line.SubString(0, colon).Trim(), value = line.SubString(colon + 1).Trim();
        AddReplyHeader(name, value);
        if (name.EqualsNoCase("Content-length")) contentLength = std::max<int64_t>(value.ToInt64(), 0);
    }
    unread = contentLength.value_or(UntilClosed);
    allowedSize = MaxBodySize;
    replyHeaders.Sort([](const ZAttribute& a, const ZAttribute& b) { return a.name.CompareNoCase(b.name); });
}

void ZHTTPStream::FollowRedirect() {
    const ZString location = GetReplyHeader("Location");
    if (IsAbsoluteAddress(location)) {
        const ZURL url = ZSplitURL(location);
        host = url.host;
        path = url.path;
        port = url.port;
    } else if (location.FindChar('/') == 0) {
        path = location;
    } else {
        const int parameters = path.FindChar('?');
        const ZString folder = ZGetPathDirectory(parameters < 0 ? path : path.SubString(0, parameters));
        path = ZCombinePath(folder, location);
        if (path.FindChar('/') != 0) path = "/" + path;
    }
    query.Clear();
    Connect(port, host);
}

const ZString& ZHTTPStream::GetReplyHeader(const ZString& name) const {
    const int index = replyHeaders.FindSorted(name, [](const ZAttribute& header, const ZString& wanted) {
        return header.name.CompareNoCase(wanted);
    });
    if (index < 0) ThrowHTTPError("Requested HTTP header not found.");
    return replyHeaders[index].value;
}

ZString ZHTTPStream::ReadLine() {
    ZString line;
    if (!ReadLineText(line))
        throw ZException(ZTranslate("Could not load a line from stream."), ZError::BadData);
    return line;
}
