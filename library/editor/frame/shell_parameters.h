#pragma once

#include "editor/frame/editor_listener.h"
#include "editor/panel/plugin_parameters.h"

// The parameter panel inside a plug-in: it tells the host of its edits, and shows those of the host.
class PluginParametersExt final : public ZPluginParameters, private ZEditorListener {
public:
    PluginParametersExt(ZControl* parentControl, ZEditorFrame& editorFrame);

private:
    void OnParameterChanged(int index) override;
    void OnParametersMoved(const ZAutomationAdapter& adapter) override;
    void OnTick() override { TakeNotifications(); }
    void OnSettingsReplaced() override { OnRefreshAll(); }
};
