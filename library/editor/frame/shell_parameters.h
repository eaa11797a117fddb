#pragma once

#include "editor/frame/editor_listener.h"
#include "editor/panel/plugin_parameters.h"

// The parameter panel inside a plug-in: the host hears of its edits, and it shows the host's.
class PluginParametersExt final : public ZPluginParameters, private ZEditorListener {
public:
    PluginParametersExt(ZControl* parentControl, ZEditorFrame& editorFrame);

private:
    void OnParameterChanged(int index) override;
    void OnParametersMoved(const ZAutomationAdapter& adapter) override;
    void OnTick() override { TakeNotifications(); }
    void OnSettingsReplaced() override { OnRefreshAll(); }
};
