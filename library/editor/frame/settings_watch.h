#pragma once

#include <functional>

#include "core/text/string.h"
#include "editor/frame/editor_listener.h"

class ZStoreContext;

// For a window whose controls change settings one by one, perhaps only until "Cancel": after it has closed,
// the host is told once, if the settings differ from those with which it opened.
class ZSettingsWatch final : private ZEditorListener {
public:
    // Stores the settings that the window can change.
    using Store = std::function<void(const ZStoreContext&)>;
    ZSettingsWatch(ZEditorFrame& editorFrame, Store storeSettings);

    void TellHost() const;

private:
    ZString Save() const;
    // The host already knows settings that were loaded while the window was open.
    void OnSettingsReplaced() override { before = Save(); }

    const Store store;
    ZString before;
};
