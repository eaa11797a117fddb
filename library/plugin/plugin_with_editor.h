#pragma once

#include "plugin/audio_plugin.h"
#include "plugin/editor.h"

// A plug-in as a host adapter owns it: together with its window, if the product has one.
class ZPluginWithEditor {
public:
    explicit ZPluginWithEditor(std::unique_ptr<ZAudioPlugin> newPlugin);
    ~ZPluginWithEditor() { End(); }

    ZAudioPlugin* operator->() const { return plugin.get(); }
    ZAudioPlugin& operator*() const { return *plugin; }
    // Null for a product without a window.
    ZPluginEditor* GetEditor() const { return editor.get(); }

    // Runs a body that reads or replaces all settings, as ZPluginEditor::Run does, and answers its result.
    template <typename Result, typename Body>
    Result Run(Result failure, Body body) const {
        const auto result = std::make_shared<Result>(failure);
        const auto run = [=] { *result = body(); };
        if (!editor)
            run();
        else if (!editor->Run(run))
            return failure;
        return std::move(*result);
    }
    // Called first in an adapter's destructor, since the plug-in may still call the adapter until then.
    void End();

private:
    const ZModuleUse module;  // destroyed last, so that the module ends on the host's thread
    std::unique_ptr<ZAudioPlugin> plugin;
    std::unique_ptr<ZPluginEditor> editor;
};
