#pragma once

#include "core/text/string.h"

struct ZDateTime;

// How the maker is reached, as "ZPluginConfiguration.xml" says at this moment. Nothing is built in: while a
// setting is empty, functions that need it contact no server and open nothing.
struct ZMakerAddresses {
    ZMakerAddresses();

    // Menu items that need one of these are enabled only if it is set.
    bool HasServer() const { return !serverHost.IsEmpty(); }
    bool HasForms() const { return HasServer() && !formKey.IsEmpty(); }
    bool HasMail() const { return !supportAddress.IsEmpty(); }

    // Complete URLs on the server.
    ZString GetProductPage(const ZString& product) const { return GetPage("/products/" + product + "/"); }
    ZString GetTutorialsPage() const { return GetPage("/audiotutorials/"); }
    ZString GetUpdatePage() const { return GetPage("/updatecheck.php"); }
    ZString GetDownloadPage(const ZString& product) const;
    ZString GetSubmissionPage() const { return GetPage("/submitnoteprog.php"); }
    ZString GetExchangePage() const { return GetPage("/presetexchange.php"); }

    ZString serverHost;  // with ":port" where that is not 80
    ZString supportAddress;
    ZString formKey;

private:
    ZString GetPage(const ZString& path) const { return "http://" + serverHost + path; }
};

// The address for the automatic exchange of presets. Empty while that is switched off or has no server.
ZString ZGetAutomaticExchangeAddress();

// The signature by which the server recognises the plug-ins' forms: the first 15 hexadecimal digits of the
// MD5 digest of the key and the date ("2011-12-04") in UTF-8, as a decimal number.
ZString ZMakeFormVerification(const ZString& key, const ZDateTime& utc);
