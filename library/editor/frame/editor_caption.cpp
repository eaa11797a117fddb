#include "editor/frame/editor_caption.h"

#include "editor/frame/editor_frame.h"
#include "gui/controls/widgets/forms.h"
#include "gui/richtext/stml.h"
#include "values/store_context.h"

ZEditorCaption::ZEditorCaption(ZEditorFrame& editorFrame)
    : ZEditorListener(editorFrame), bypassButtonState(shell.IsBypassed()), knownBypass(bypassButtonState) {
    const ZString name = shell.GetProduct().name;
    frame.SetCaption(name, ZCaptionType::Normal);
    ZContent title = ZStmlContent(name + " <normal>(" + ZProduct::Version + ")");
    title.Edit().alignment = static_cast<uint8_t>(ZAlignment::Left);  // and vertically centred
    frame.SetCaptionContent(title);
    AddBypassButton();
    if (frame.GetFeatures().randomButton) AddRandomButton();
}

void ZEditorCaption::AddBypassButton() {
    ZAddCaptionSwitch(frame, "Bypass", ZTranslate("Bypass"), &bypassButtonState,
                      "<name>Bypass button</name> lets the sound pass unchanged, so that you can hear what "
                      "the plugin does.")
        .onClick.AddHandler(this, &ZEditorCaption::OnBypassButton);
}

void ZEditorCaption::AddRandomButton() {
    auto button = std::make_unique<ZCaptionButton>("random", ZTranslate("Random"));
    button->help = ZTranslate(
        "<name>Random button</name> generates random settings. If you hold <control>Ctrl</control>, "
        "parameters will only be slightly modified rather than completely randomized. This is suitable to "
        "modify already interesting settings. If you hold <control>Shift</control>, the plugin will undo the "
        "previous randomization. Note that some parameters cannot be randomized.");
    button->onClick.AddHandler(this, &ZEditorCaption::OnRandomButton);
    frame.InsertCaptionButton(0, std::move(button));
}

void ZEditorCaption::OnBypassButton() {
    knownBypass = bypassButtonState;
    shell.SetBypass(bypassButtonState);
    shell.SendBypass();
}

void ZEditorCaption::OnTick() {
    if (shell.IsBypassed() == knownBypass) return;
    bypassButtonState = knownBypass = !knownBypass;
    frame.UpdateLayout();
}

void ZEditorCaption::OnRandomButton() {
    const uint8_t modifiers = ZControl::GetKeyModifiers();
    std::optional<ZXMLItem>& before = settingsBeforeRandom[shell.GetPresetSlot()];
    if (modifiers & ZModifier::Shift) {
        if (before) shell.StoreSettings(ZStoreContext::Loading(*before));
        before.reset();
        return;
    }
    shell.StoreSettings(ZStoreContext::Saving(before.emplace()));
    shell.GenerateRandomSettings(modifiers & ZModifier::Control ? 0.1 : 1.0);
}
