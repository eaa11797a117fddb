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
// Blanks and everything beyond ASCII as "%20".
ZString ZEscapeURLPath(const ZString& path);
// Everything but ASCII letters and digits as "%20"; a character is one byte.
ZString ZEncodeURLValue(const ZString& value);
// Everything but ASCII letters and digits as "%20", for each byte of the UTF-8 text: forms and mail programs
// want that.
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
    // What the reply says about its body; 0 when it says nothing.
    int64_t GetSize() override { return contentLength.value_or(0); }
    // -1 at the end that the reply has named, or else when the server closes. Throws when neither comes.
    int Read(void* buffer, int size) override;
    using ZStream::ReadLine;
    ZString ReadLine();

    // Sent in addition to the usual ones.
    ZList<ZAttribute> requestHeaders;

protected:
    // For every header line of a reply, in their order. GetReplyHeader finds what has arrived here.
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
    int64_t unread = UntilClosed;    // of the reply
    int allowedSize = 0;             // of what is still to come
    ZList<ZAttribute> replyHeaders;  // sorted by name
};
