#include "editor/create_editor.h"

#include "editor/frame/editor_frame.h"
#include "editor/hosting/hosted_editor.h"

std::unique_ptr<ZPluginEditor> ZCreateEditor(ZAudioPlugin& plugin) {
    auto& shell = static_cast<ZTarvickAudioEffectPlugin&>(plugin);
    return std::make_unique<ZHostedEditor>(
        [&shell] { return ZEditorFrame::Create(shell); },
        [&shell](ZPluginEditor::Size size) { shell.ChangeEditorSize(size.width, size.height); });
}
