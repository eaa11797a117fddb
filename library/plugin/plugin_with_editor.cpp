#include "plugin/plugin_with_editor.h"

#include "plugin/product.h"

ZPluginWithEditor::ZPluginWithEditor(std::unique_ptr<ZAudioPlugin> newPlugin)
    : module(newPlugin->GetProduct()), plugin(std::move(newPlugin)) {
    if (const ZEditorFactory create = plugin->GetProduct().createEditor) editor = create(*plugin);
}

void ZPluginWithEditor::End() {
    if (!editor || editor->End([this] { plugin.reset(); })) {
        editor.reset();
        plugin.reset();
        return;
    }
    static auto& remains = *new std::vector<std::pair<decltype(plugin), decltype(editor)>>;
    remains.emplace_back(std::move(plugin), std::move(editor));
}
