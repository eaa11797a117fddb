#pragma once

#include <optional>

#include "core/list.h"
#include "core/network/tcp_client.h"
#include "core/streams/memory_stream.h"
#include "core/xml/xml_item.h"

struct ZURL {
    ZString host;
    ZString path;
    uint16_t port = 80;
};

// Host, path and port of an address; its scheme is dropped.
ZURL ZSplitURL(const ZString& address);
// For Latin-1 paths: percent-encodes the characters up to the blank and from U+0080 on.
ZString ZEscapeURLPath(const ZString& path);
// Percent-encodes the low byte of every character but ASCII letters and digits.
ZString ZEncodeURLValue(const ZString& value);
// Percent-encodes every byte of the UTF-8 text but ASCII letters and digits, for posted forms and "mailto:"
// addresses.
ZString ZEncodeFormValue(const ZString& value);

// One HTTP/1.0 request and its reply: prepare it, send it, then read the body as from any stream. Every call
// blocks.
//
//     ZHTTPStream http;
//     http.PrepareGet(url.host, url.path, {{"cmd", "check"}}, url.port);
//     if (http.SendRequest(1)) line = http.ReadLine();
class ZHTTPStream : public ZTCPClient {
public:
    // Connect to the server and get the request ready.
    void PrepareGet(const ZString& serverHost, const ZString& serverPath,
                    const ZList<ZAttribute>& fields = {}, uint16_t serverPort = 80);
    void PreparePost(const ZString& serverHost, const ZString& serverPath,
                     const ZList<ZAttribute>& fields = {}, uint16_t serverPort = 80);
    // Follows at most so many redirects. True when the server reports success; the body can be read in either
    // case.
    bool SendRequest(int redirects);

    // "HTTP/1.0 404 Not Found": 404 and "Not Found"; -1 before there is a reply.
    int GetStatus() const { return status; }
    const ZString& GetReason() const { return reason; }
    const ZString& GetReplyHeader(const ZString& name) const;
    // The size of the body as the reply announces it; 0 when it does not.
    int64_t GetSize() override { return contentLength.value_or(0); }
    // -1 at the end that Content-Length names, or when the server closes. Throws when the reply is too long.
    int Read(void* buffer, int size) override;
    using ZStream::ReadLine;
    ZString ReadLine();

    // Sent in addition to the usual ones.
    ZList<ZAttribute> requestHeaders;

protected:
    // Called for every header line of a reply, in order. GetReplyHeader finds what is added here.
    virtual void AddReplyHeader(const ZString& name, const ZString& value) {
        replyHeaders.Add({name, value});
    }

private:
    static constexpr int MaxHeaderSize = 64 << 10;
    static constexpr int MaxBodySize = 32 << 20;
    static constexpr int64_t UntilClosed = INT64_MAX;

    enum class Method { Get, Post };
    void Prepare(Method newMethod, const ZString& serverHost, const ZString& serverPath, uint16_t serverPort);
    void WriteRequest();
    void ReadReplyHeader();
    void FollowRedirect();

    Method method = Method::Get;
    ZString host;
    ZString path;
    ZString query;
    uint16_t port = 80;
    ZMemoryStream body;

    int status = -1;
    ZString reason;
    std::optional<int64_t> contentLength;
    int64_t unread = UntilClosed;    // bytes of the body that are still to be read
    int allowedSize = 0;             // bytes that the reply may still have
    ZList<ZAttribute> replyHeaders;  // sorted by name
};
