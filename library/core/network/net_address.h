#pragma once

#include "core/text/string.h"
#include "platform/socket.h"

// A machine on the network, by name and by address. Looking up either of them blocks; when that fails, the
// object stays as it was.
class ZNetAddress {
public:
    // From a name or a dotted address; the name becomes the official one. Throws when there is no such
    // machine.
    void Resolve(const ZString& hostName);
    void ResolveLocalHost();
    // The name is empty when the address has none.
    void SetFromAddress(const ZPlatform::IPv4Address& newAddress);

    bool IsValid() const { return valid; }
    const ZString& GetName() const { return name; }
    const ZPlatform::IPv4Address& GetAddress() const { return address; }
    // "127.0.0.1"
    ZString GetDottedText() const;

private:
    bool valid = false;
    ZString name;
    ZPlatform::IPv4Address address;
};
