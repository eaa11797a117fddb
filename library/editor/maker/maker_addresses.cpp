#include "editor/maker/maker_addresses.h"

#include "core/date_time.h"
#include "core/network/http.h"
#include "core/streams/md5_stream.h"
#include "core/text/formatter.h"
#include "gui/inputs/boxes/messages.h"
#include "plugin/shell/configuration.h"

namespace {

constexpr const char* ServerHost = "ServerHost";
constexpr const char* SupportAddress = "SupportAddress";
constexpr const char* FormKey = "FormKey";

bool Require(const ZString& setting, const char* name, ZControl& owner) {
    if (!setting.IsEmpty()) return true;
    ZShowInformationMessage(
        ZFormat(ZTranslate("This is not available until \"{0}\" is set in \"ZPluginConfiguration.xml\"."),
                ZString(name)),
        &owner);
    return false;
}

}  // namespace

ZMakerAddresses::ZMakerAddresses() {
    // A user without a home has none.
    ZBoundary("ZMakerAddresses", [this] {
        const ZPluginConfiguration configuration;
        serverHost = configuration.GetText(ServerHost);
        supportAddress = configuration.GetText(SupportAddress);
        formKey = configuration.GetText(FormKey);
    });
}

bool ZMakerAddresses::RequireServer(ZControl& owner) const {
    return Require(serverHost, ServerHost, owner);
}

bool ZMakerAddresses::RequireForms(ZControl& owner) const {
    return RequireServer(owner) && Require(formKey, FormKey, owner);
}

bool ZMakerAddresses::RequireMail(ZControl& owner) const {
    return Require(supportAddress, SupportAddress, owner);
}

ZString ZMakerAddresses::GetDownloadPage(const ZString& product) const {
    return GetUpdatePage() + "?cmd=redirect&product=" + ZEncodeURLValue(product);
}

ZString ZGetAutomaticExchangeAddress() {
    const ZMakerAddresses maker;
    const bool isOn = !maker.serverHost.IsEmpty() && ZPluginConfiguration().IsOnlineExchangeEnabled();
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
