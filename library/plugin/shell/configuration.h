#pragma once

#include "core/content/rect.h"
#include "core/xml/xml_item.h"

// Two small settings files that all instances share. Every getter reads its file afresh and every setter
// writes it, so that all instances see the latest. A setter throws when the file cannot be read, rather than
// replace it.
//
// ZGlobalConfiguration is the product's: what new instances begin with.
class ZGlobalConfiguration {
public:
    explicit ZGlobalConfiguration(const ZString& productName);

    // 0, 0 when none is stored.
    ZVector2DT<int> GetDefaultSize() const;
    void SetDefaultSize(ZVector2DT<int> size) const;

    // False when none are stored.
    bool LoadDefaultSettings(ZXMLItem& settings) const;
    void SetDefaultSettings(const ZXMLItem& settings) const;

private:
    ZString path;
    ZString sizeAttribute;
};

// The user's choices for all products.
class ZPluginConfiguration {
public:
    ZPluginConfiguration();

    // Offers eight channels to the host in place of two.
    bool IsSurroundEnabled() const { return Get("Surround", false); }
    void SetSurroundEnabled(bool enabled) const { Set("Surround", enabled); }
    // Asks the user before something is lost.
    bool IsConfirmationEnabled() const { return Get("ConfirmationEnabled", true); }
    void SetConfirmationEnabled(bool enabled) const { Set("ConfirmationEnabled", enabled); }
    // Exchanges presets with the maker's server automatically.
    bool IsOnlineExchangeEnabled() const { return Get("OnlinePresetExchange", false); }
    void SetOnlineExchangeEnabled(bool enabled) const { Set("OnlinePresetExchange", enabled); }
    // Stores the switch as off, unless the user has set it already.
    void IntroduceOnlineExchange() const;

    // Settings without a control, edited in the file, such as the maker's addresses. Empty when absent.
    ZString GetText(const ZString& attribute) const;

private:
    bool Get(const ZString& attribute, bool defaultValue) const;
    void Set(const ZString& attribute, bool value) const;

    ZString path;
};
