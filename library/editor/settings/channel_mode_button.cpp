#include "editor/settings/channel_mode_button.h"

#include "editor/frame/editor_frame.h"
#include "editor/settings/channel_mode_texts.h"
#include "gui/controls/widgets/forms.h"
#include "gui/lists/menu/menu.h"
#include "gui/richtext/stml.h"

namespace {

int GetMode(const ZAudioPlugin& plugin) {
    return static_cast<int>(plugin.channels.mode.Get());
}

}  // namespace

ZChannelModeButton::ZChannelModeButton(ZEditorFrame& editorFrame)
    : ZEditorListener(editorFrame),
      button(ZAddCaptionButton(frame, "ChannelMode", ZChannelModeTexts[GetMode(shell)].shortName)) {
    button.help = ZTranslate(
        "<name>Channel mode button</name> shows current processing channel mode, such as L+R, which is the "
        "default and means processing left and right channels separately, or M+S, which makes the plugin "
        "process mono and stereo channels separately.");
    button.onClick.AddHandler(this, &ZChannelModeButton::ChannelModeMenu);
}

void ZChannelModeButton::ChannelModeMenu() {
    ZMenu menu(nullptr, "ChannelModeMenu");
    for (const ZChannelModeText& text : ZChannelModeTexts)
        menu.NewItem(ZStmlContent(ZString("<p><b>") + text.title + "</b><p>" + ZTranslate(text.description)),
                     menu.GetItemCount());
    if (!menu.Choose(&frame)) return;
    shell.SetChannelMode(static_cast<ZChannelMode>(menu.chosenValue));
    UpdateChannelModeButton();
}

void ZChannelModeButton::UpdateChannelModeButton() {
    const ZString name = ZChannelModeTexts[GetMode(shell)].shortName;
    if (name == button.content.GetText()) return;
    button.content = name;
    frame.UpdateLayout();
}
