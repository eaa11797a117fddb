#include "editor/frame/shell_parameters.h"

#include "plugin/shell/product_shell.h"

PluginParametersExt::PluginParametersExt(ZControl* parentControl, ZEditorFrame& editorFrame)
    : ZPluginParameters(parentControl, "MainPluginParameters", false, false), ZEditorListener(editorFrame) {}

void PluginParametersExt::OnParameterChanged(int index) {
    if (ZAutomationAdapter* const adapter = shell.GetAdapter(index))
        adapter->SendAllAutomation();
    else
        shell.SendStateChange();
}

void PluginParametersExt::OnParametersMoved(const ZAutomationAdapter& adapter) {
    RefreshParameterControl(shell.FindRecord(adapter));
}
