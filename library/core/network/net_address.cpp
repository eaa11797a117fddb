#include "core/network/net_address.h"

#include "core/exception.h"
#include "core/text/formatter.h"

void ZNetAddress::Resolve(const ZString& hostName) {
    const auto host = ZPlatform::ResolveHost(hostName.ToStdString());
    if (!host)
        throw ZException(ZFormat(ZTranslate("Could not resolve network name \"{0}\"."), hostName),
                         ZError::Network);
    name = ZString::FromUTF8(host->officialName);
    address = host->address;
    valid = true;
}

void ZNetAddress::ResolveLocalHost() {
    const std::string ownName = ZPlatform::GetOwnHostName();
    if (ownName.empty())
        throw ZException(ZTranslate("Could not resolve host network name."), ZError::Network);
    Resolve(ZString::FromUTF8(ownName));
}

void ZNetAddress::SetFromAddress(const ZPlatform::IPv4Address& newAddress) {
    name = ZString::FromUTF8(ZPlatform::FindHostName(newAddress));
    address = newAddress;
    valid = true;
}

ZString ZNetAddress::GetDottedText() const {
    const auto& bytes = address.bytes;
    return ZFormat("{0}.{1}.{2}.{3}", bytes[0], bytes[1], bytes[2], bytes[3]);
}
