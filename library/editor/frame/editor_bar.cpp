#include "editor/frame/editor_bar.h"

#include "editor/frame/editor_frame.h"
#include "editor/morph/abcd_editor.h"
#include "gui/controls/layouts/layouts.h"
#include "gui/controls/values/selector.h"
#include "gui/controls/widgets/button.h"
#include "gui/inputs/values/switcher.h"
#include "gui/window/clipboard.h"
#include "values/store_context.h"
#include "values/value_number.h"

namespace {

constexpr int ButtonWidth = 28;

}  // namespace

ZEditorBar::ZEditorBar(ZControl* parentControl, ZEditorFrame& editorFrame)
    : ZContainer(parentControl, "container"), ZEditorListener(editorFrame) {
    auto& row = AddLayout<ZLayoutTop>();
    if (frame.GetFeatures().upsampling) AddUpsampling();
    if (frame.GetFeatures().presetSlots) AddPresetControls(row);
    OnSettingsReplaced();
}

void ZEditorBar::AddUpsampling() {
    auto factor =
        std::make_unique<ZValueNumber<int>>(&upsampling, 1, ZTarvickAudioEffectPlugin::MaxUpsampling);
    factor->format = "{0}x";
    upsamplingSwitcher = &Add<ZSwitcher>("upsampling", std::move(factor));
    upsamplingSwitcher->SetHelp(ZTranslate(
        "<name>Upsampling</name> can potentially improve sound quality by performing processing at a higher "
        "sample rate, which can avoid aliasing. However upsampling has a huge impact on the CPU "
        "requirements. Also since upsampling is essentially filtering, it can add some artifacts on its own, "
        "and for some algorithms processing at higher sampling rates can lower the audio quality, so you "
        "should use it only if you need it. Note that high-quality upsampling mode induces latency, which is "
        "reported to the host. As an alternative you can simply work at higher sampling rates. Upsampling is "
        "usually useless when processing in 96 kHz or higher. We recommend recording and processing in 96 "
        "kHz, which is absolutely sufficient without upsampling in most cases."));
    upsamplingSwitcher->notifyEvent.AddHandler(this, &ZEditorBar::OnUpsamplingChange);
    AddLabeledControl(ZTranslate("Upsampling"), *upsamplingSwitcher);
}

void ZEditorBar::AddPresetControls(ZLayout& row) {
    presetSelector = &row.Add<ZSelector>("presets");
    presetSelector->AddItems({"A", "B", "C", "D", "E", "F", "G", "H"});
    presetSelector->layoutRatioX = 200;
    presetSelector->SetFont(ZStdFont::Bold);
    presetSelector->SetHelp(ZTranslate(
        "<name>Presets selector</name> defines current preset. The plugin can handle multiple presets at "
        "once. When you change any parameter, only current preset is modified. All presets are stored in the "
        "project. This way you can easily check changes and find the best settings for your case. Hosts "
        "cannot automate the selection, but MIDI program changes 1 to 8 choose A to H, if the host passes "
        "them on."));
    presetSelector->notifyEvent.AddHandler(this, &ZEditorBar::OnPresetSelected);

    const auto addButton = [&](const char* name, const ZContent& face, void (ZEditorBar::*handler)(),
                               const char* helpText) {
        auto& button = row.Add<ZButton>(name, face, this, handler);
        button.layoutRatioX = 0;
        button.minimalClientWidth = ButtonWidth;
        button.SetHelp(ZTranslate(helpText));
    };
    addButton("AH", "A/B", &ZEditorBar::OnABClicked,
              "<name>A/B button</name> switches between this and the previous preset. You can do the same "
              "thing by clicking on a particular preset, but this makes it easier, letting you close your "
              "eyes and listen, hence avoiding prejudice.");
    addButton(
        "Morph", ZContent(ZStdIcon::Arrow, 0), &ZEditorBar::OnMorphClicked,
        "<name>Morph button</name> lets you morph between ABCD settings. Note that if you have selected e.g. "
        "the A settings, you will actually change them, so it is better to select for example the E settings "
        "and then use morphing. Also note that there are parameters which cannot be morphed.");
    addButton("copy", ZContent(ZStdIcon::ClipboardCopy, 0), &ZEditorBar::OnCopySettings,
              "<name><img icon=clipboardcopy> button</name> copies current settings to clipboard. Other "
              "presets and upsampling settings are not copied.");
    addButton("paste", ZContent(ZStdIcon::ClipboardPaste, 0), &ZEditorBar::OnPasteSettings,
              "<name><img icon=clipboardpaste> button</name> pastes settings from clipboard into current "
              "preset.");
}

void ZEditorBar::OnSettingsReplaced() {
    upsampling = shell.GetUpsampling();
    if (upsamplingSwitcher) upsamplingSwitcher->Refresh();
    if (presetSelector) presetSelector->SetSelected(shell.GetPresetSlot());
}

void ZEditorBar::OnUpsamplingChange() {
    shell.SetUpsampling(upsampling, shell.IsUpsamplingHighQuality());
}

void ZEditorBar::OnPresetSelected() {
    shell.SwitchPreset(presetSelector->GetSelected());
}

void ZEditorBar::OnABClicked() {
    const int present = shell.GetPresetSlot();
    int other = shell.GetPreviousPresetSlot();
    // A project that has just been loaded has no previous slot, or the one in which it was saved.
    if (other < 0 || other == present) other = present == 0 ? 1 : 0;
    shell.SwitchPreset(other);
}

void ZEditorBar::OnMorphClicked() {
    OnPresetMorph(frame);
}

// The format has the product's name, so other products don't see the settings.
void ZEditorBar::OnCopySettings() {
    const ZString product = shell.GetProduct().name;
    ZXMLItem settings(product);
    shell.StoreSettings(ZStoreContext::Saving(settings));
    ZClipboard::SetItem(product, settings);
}

void ZEditorBar::OnPasteSettings() {
    ZXMLItem settings;
    if (ZClipboard::FindItem(shell.GetProduct().name, settings))
        shell.StoreSettings(ZStoreContext::Loading(settings));
}
