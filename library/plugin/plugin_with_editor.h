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
    // Null without one.
    ZPluginEditor* GetEditor() const { return editor.get(); }

    // Runs what reads or replaces all settings where the editor shows them, and answers what that does.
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
    // An adapter calls it before anything of its own ends: until then the plug-in may tell it something.
    void End();

private:
    const ZModuleUse module;  // the last use ends on the host's thread
    std::unique_ptr<ZAudioPlugin> plugin;
    std::unique_ptr<ZPluginEditor> editor;
};
