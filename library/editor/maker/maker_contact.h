#pragma once

#include <optional>

#include "core/text/string.h"

class ZEditorFrame;
struct ZMakerAddresses;

// The items of the settings menu that contact the maker. None of them changes the plug-in. The editor can be
// used while an item waits for the server, and closing it ends the wait silently. Exceptions hold a message
// for the user.
class ZMakerContact {
public:
    explicit ZMakerContact(ZEditorFrame& editorFrame);

    void CheckForUpdates();
    void OpenProductPage();
    void OpenTutorials();
    void OpenMailClient();
    void OpenContactForm();
    void OpenSendPresetForm();

private:
    // Nothing when the editor was closed meanwhile; the present version when the server names none.
    std::optional<ZString> AskLatestVersion(const ZMakerAddresses& maker);
    ZString GetSubject(const char* kind) const;

    ZEditorFrame& frame;
    const ZString product;
    bool isCheckingForUpdates = false;
};
