#include "gui/appearance/base_style_configuration.h"

#include "core/streams/file_stream.h"
#include "core/text/formatter.h"
#include "gui/appearance/color_select_button.h"
#include "gui/controls/content/content_drawing.h"
#include "gui/controls/layouts/layouts.h"
#include "gui/dialogs/files/file_dialog.h"
#include "gui/inputs/boxes/messages.h"

namespace {

constexpr const char* ColorUses[] = {"General control background", "Control title background", "Accent",
                                     "Highlight of selectors"};
constexpr const char* FileDialogId = "BaseStyleLoadDialog";

ZString GetPresetKey(int index) {
    return "value" + ZString::FromInteger(index);
}

ZFileTypes GetDefinitionTypes() {
    return {{ZTranslate("Style definition files"), {"zrf"}}};
}

ZButton& AddButton(ZLayout& row, const char* id, const ZContent& face, const char* help) {
    auto& button = row.Add<ZButton>(id, face);
    button.SetHelp(ZTranslate(help));
    return button;
}

}  // namespace

void ZInstallStyleConfiguration(ZBaseStyle& style) {
    style.showConfiguration = [&style](ZControl* owner) {
        ZBaseStyleConfiguration window(owner, style);
        window.ShowModal();
        return window.HasChanged();
    };
}

ZBaseStyleConfiguration::ZBaseStyleConfiguration(ZControl* ownerControl, ZBaseStyle& configuredStyle,
                                                 WithoutContent)
    : ZWindow(ownerControl, "ZBaseStyleConfiguration", ZTranslate("Style configuration")),
      configured(configuredStyle),
      colors(configured.GetMainColors()) {
    saveSubControlState = false;
    shortcutEvent.AddHandler({.key = ZKey::Escape, .beforeChildren = true}, this,
                             &ZBaseStyleConfiguration::OnEscape);
    configured.StoreSettings(initialSettings);
}

ZBaseStyleConfiguration::ZBaseStyleConfiguration(ZControl* ownerControl, ZBaseStyle& configuredStyle)
    : ZBaseStyleConfiguration(ownerControl, configuredStyle, WithoutContent()) {
    AddColors(*this);
    auto& row = AddLayout<ZLayoutHorizontal>();
    AddDefinitionButtons(row);
    AddOkAndCancel(row);
}

void ZBaseStyleConfiguration::AddColors(ZControl& panel) {
    presets.AddPresetButtons(panel);
    presets.changeEvent.AddHandler(this, &ZBaseStyleConfiguration::PostNotify);
    panel.AddLayout<ZLayoutGrid>(4);
    for (int i = 0; i < std::ssize(colors); ++i) {
        auto& button = panel.Add<ZColorSelectButton>("maincoloreditor" + ZString::FromInteger(i), &colors[i]);
        panel.AddLabeledControl(ZTranslate(ColorUses[i]), button);
        button.SetCaption(ZFormat(ZTranslate("Main color {0}"), i));
        button.SetHelp(
            ZTranslate("<name>Color button</name> shows a color editor to configure a particular color."));
        button.minimalClientHeight = 32;
        button.enableSaveState = false;
        button.notifyEvent.AddHandler(this, &ZBaseStyleConfiguration::OnColorChanged);
    }
}

void ZBaseStyleConfiguration::AddDefinitionButtons(ZLayout& row) {
    AddButton(row, "loaddef", ZTranslate("Load definition"),
              "<name>Load definition button</name> loads style resource from a file.")
        .clickEvent.AddHandler(this, &ZBaseStyleConfiguration::OnLoadDefinition);
    AddButton(row, "savedef", ZTranslate("Save definition"),
              "<name>Save definition button</name> saves current style resource into a file.")
        .clickEvent.AddHandler(this, &ZBaseStyleConfiguration::OnSaveDefinition);
}

void ZBaseStyleConfiguration::AddOkAndCancel(ZLayout& row) {
    auto& ok = AddButton(row, "ok", ZStdIcon::Ok,
                         "<name><img icon=ok> button</name> accepts the settings and closes the window.");
    auto& cancel = AddButton(row, "cancel", ZStdIcon::Cancel,
                             "<name><img icon=cancel> button</name> cancels any changes.");
    ok.modalValue = ZModalValue::OK;
    cancel.clickEvent.AddHandler(this, &ZBaseStyleConfiguration::OnCancel);
    ok.layoutRatioY = cancel.layoutRatioY = 0;
}

bool ZBaseStyleConfiguration::Apply(const std::function<void()>& change) {
    try {
        configured.Change(change);
    } catch (const ZException&) {
        return false;
    }
    changed = true;
    colors = configured.GetMainColors();
    const Size before = GetSize();
    configured.RelayoutWindows();
    // The window may have grown beyond the edge of the screen, where its buttons could not be reached.
    if (GetSize() != before) MoveWindowTo({x, y});
    return true;
}

void ZBaseStyleConfiguration::ShowLoadingError() {
    ZShowErrorMessage(ZTranslate("Error loading specified style definition."), this);
}

void ZBaseStyleConfiguration::OnColorChanged() {
    Apply([this] { configured.SetMainColors(colors); });
}

void ZBaseStyleConfiguration::OnCancel() {
    if (!Apply([this] { configured.LoadSettings(initialSettings); }))
        Apply([this] { configured.LoadBuiltIn(initialSettings); });
    EndModal(ZModalValue::Cancel);
}

void ZBaseStyleConfiguration::OnLoadDefinition() {
    const auto path =
        ZAskForFileToOpen(this, FileDialogId, ZTranslate("Load style definition"), GetDefinitionTypes());
    if (!path) return;
    const bool isLoaded = Apply([&] {
        ZStdFileStream file(*path, ZFileMode::Read);
        configured.LoadResources(file);
    });
    if (!isLoaded) ShowLoadingError();
}

void ZBaseStyleConfiguration::OnSaveDefinition() {
    const auto path =
        ZAskForFileToSave(this, FileDialogId, ZTranslate("Save style definition"), GetDefinitionTypes());
    if (!path) return;
    try {
        ZReplacementStream file(*path);
        configured.SaveResources(file);
        file.Finish();
    } catch (const ZException& failure) {
        ZShowErrorMessage(ZTranslate("Error saving style definition.") + " " + failure.message, this);
    }
}

bool ZBaseStyleConfiguration::StorePreset(ZXMLItem& preset, int, ZControl&, bool) {
    for (int i = 0; i < std::ssize(colors); ++i) preset.SetAttribute(GetPresetKey(i), colors[i].ToHexText());
    return true;
}

bool ZBaseStyleConfiguration::LoadPreset(ZXMLItem& preset, ZControl&) {
    for (int i = 0; i < std::ssize(colors); ++i)
        if (const ZString* const text = preset.FindAttribute(GetPresetKey(i)))
            colors[i] = ZColor::ParseHex(*text);
    OnColorChanged();
    return true;
}

bool ZBaseStyleConfiguration::CreatePresetItem(const ZXMLItem& preset, ZContent& item, ZControl&) {
    const Size square{ScaleX(24), ScaleY(24)};
    const int count = std::ssize(colors);
    const auto squares = std::make_shared<ZBitmap>(count * square.x, square.y);
    for (int i = 0; i < count; ++i)
        squares->FillRectDirect(ZRect::At({i * square.x, 0}, square),
                                ZColor::ParseHex(preset.GetAttribute(GetPresetKey(i))));
    item = ZOwnedBitmapContent(squares);
    return true;
}
