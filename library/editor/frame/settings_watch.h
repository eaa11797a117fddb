#pragma once

#include <functional>

#include "core/text/string.h"
#include "editor/frame/editor_listener.h"

class ZStoreContext;

// For a window whose controls change settings one by one, and some of them only until "Cancel": when it has
// ended, the host hears once whether they are different from those with which it opened.
class ZSettingsWatch final : private ZEditorListener {
public:
    // The function stores the settings in question.
    using Store = std::function<void(const ZStoreContext&)>;
    ZSettingsWatch(ZEditorFrame& editorFrame, Store storeSettings);

    void TellHost() const;

private:
    ZString Save() const;
    // What the host itself has loaded is no news to it.
    void OnSettingsReplaced() override { before = Save(); }

    const Store store;
    ZString before;
};
