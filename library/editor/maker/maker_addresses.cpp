#include "editor/maker/maker_addresses.h"

#include "core/date_time.h"
#include "core/network/http.h"
#include "core/streams/md5_stream.h"
#include "plugin/shell/configuration.h"

ZMakerAddresses::ZMakerAddresses() {
    // Without a home folder there are no addresses.
    ZBoundary("ZMakerAddresses", [this] {
        const ZPluginConfiguration configuration;
        serverHost = configuration.GetText("ServerHost");
        supportAddress = configuration.GetText("SupportAddress");
        formKey = configuration.GetText("FormKey");
    });
}

ZString ZMakerAddresses::GetDownloadPage(const ZString& product) const {
    return GetUpdatePage() + "?cmd=redirect&product=" + ZEncodeURLValue(product);
}

ZString ZGetAutomaticExchangeAddress() {
    const ZMakerAddresses maker;
    const bool isOn = maker.HasServer() && ZPluginConfiguration().IsOnlineExchangeEnabled();
    return isOn ? maker.GetExchangePage() : ZString();
}

ZString ZMakeFormVerification(const ZString& key, const ZDateTime& utc) {
    const std::string text = (key + utc.DateToText()).ToStdString();
    ZMD5Stream digest;
    digest.Write(text.data(), static_cast<int>(text.size()));
    digest.Finish();
    const int64_t number = std::stoll(digest.GetDigestHex().SubString(0, 15).ToStdString(), nullptr, 16);
    return ZString::FromInteger(number);
}
