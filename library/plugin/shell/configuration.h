#pragma once

#include "core/content/rect.h"
#include "core/xml/xml_item.h"

// Two small documents that outlive every plug-in. Each question reads its document afresh and each change
// writes it, so that all instances see the latest. Whoever wants to change a document that cannot be read
// gets the exception; it is not replaced.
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
    // Asks before something is lost.
    bool IsConfirmationEnabled() const { return Get("ConfirmationEnabled", true); }
    void SetConfirmationEnabled(bool enabled) const { Set("ConfirmationEnabled", enabled); }
    // Presets are exchanged with the maker's server without being asked for.
    bool IsOnlineExchangeEnabled() const { return Get("OnlinePresetExchange", false); }
    void SetOnlineExchangeEnabled(bool enabled) const { Set("OnlinePresetExchange", enabled); }
    // Writes the switch down as off, unless the user has decided.
    void IntroduceOnlineExchange() const;

    // What only the one who installs the plug-ins writes, such as the maker's addresses. Empty when absent.
    ZString GetText(const ZString& attribute) const;

private:
    bool Get(const ZString& attribute, bool defaultValue) const;
    void Set(const ZString& attribute, bool value) const;

    ZString path;
};
