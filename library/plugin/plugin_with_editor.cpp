#include "plugin/plugin_with_editor.h"

#include "plugin/product.h"

ZPluginWithEditor::ZPluginWithEditor(std::unique_ptr<ZAudioPlugin> newPlugin)
    : module(newPlugin->GetProduct()), plugin(std::move(newPlugin)) {
    if (const ZEditorFactory create = plugin->GetProduct().createEditor) editor = create(*plugin);
}

void ZPluginWithEditor::End() {
    const auto end = [this] { plugin.reset(); };
    if (editor)
        editor->End(end);
    else
        end();
    editor.reset();
}
