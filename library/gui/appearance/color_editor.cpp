#include "gui/appearance/color_editor.h"

#include "gui/appearance/color_select_button.h"
#include "gui/controls/content/content_drawing.h"
#include "gui/controls/layouts/layouts.h"
#include "gui/controls/widgets/forms.h"
#include "gui/controls/widgets/static.h"
#include "gui/inputs/text/edit.h"
#include "gui/inputs/values/tracker.h"
#include "gui/window/clipboard.h"
#include "values/value_number.h"

namespace {

constexpr const char* ClipboardFormat = "Tarvick Color";

constexpr const char* Palette[] = {
    "808080", "FF0000", "FFFF00", "00FF00", "00FFFF", "0000FF", "FF00FF", "FFFFFF",
    "000000", "800000", "808000", "008000", "008080", "000080", "800080", "404040",
};
constexpr const char* ChannelNames[] = {"Red", "Green", "Blue", "Alpha"};
constexpr const char* ComponentNames[] = {"Hue", "Saturation", "Value"};

ZColor GetPresetColor(const ZXMLItem& preset) {
    return ZColor::ParseHex(preset.GetAttribute("value"));
}

}  // namespace

ZColorEditor::ZColorEditor(ZControl* parentControl, const ZString& controlId, const ZValueRef<ZColor>& source)
    : ZPanel(parentControl, controlId) {
    tabStop = false;
    saveSubControlState = false;
    captionButtons &= ~HelpButton;
    AddCaptionButtons();
    AddPalette();
    AddField();
    AddSliders();
    if (source.IsOutside() || source.assigned) SetColor(source);
}

void ZColorEditor::AddCaptionButtons() {
    ZAddCaptionButton(*this, "copy", ZStdIcon::ClipboardCopy).onClick.AddHandler(this, &ZColorEditor::OnCopy);
    ZAddCaptionButton(*this, "paste", ZStdIcon::ClipboardPaste)
        .onClick.AddHandler(this, &ZColorEditor::OnPaste);
    presets.AddPresetButtons(*this);
    presets.changeEvent.AddHandler(this, &ZColorEditor::PostNotify);
}

void ZColorEditor::AddPalette() {
    auto& grid = AddLayout<ZLayoutGrid>(8);
    for (const char* const text : Palette) {
        const ZColor swatch = ZColor::ParseHex(text);
        auto& button = grid.Add<ZColorButton>("", swatch);
        button.minimalClientHeight = 24;
        button.clickEvent.AddHandler(this, [this, swatch] { Choose(swatch); });
    }
}

void ZColorEditor::AddField() {
    field = &AddLayout<ZLayoutLeft>().Add<ZColorEditorField>("field");
    field->notifyEvent.AddHandler(this, [this] { ChooseHSV(field->GetHSV()); });
}

void ZColorEditor::AddSliders() {
    auto& grid = AddLayout<ZLayoutGrid>(2);
    for (int i = 0; const char* const name : ChannelNames) {
        grid.Add<ZStatic>(ZString(name) + "label", ZTranslate(name));
        AddSlider(grid, name, channels[i++]).notifyEvent.AddHandler(this, [this] { Choose(GetColor()); });
    }
    for (int i = 0; const char* const name : ComponentNames) {
        auto& axis = grid.Add<ZCheckBox>(ZString(name) + "label", ZTranslate(name), i == 0);
        axis.layoutRatioX = 0;
        axis.notifyEvent.AddHandler(this, &ZColorEditor::ShowAxis);
        axes.Add(axis);
        AddSlider(grid, name, components[i++]).notifyEvent.AddHandler(this, [this] { ChooseHSV(GetHSV()); });
    }
    hexEdit = &Add<ZEdit>("hex");
    hexEdit->minimalClientWidth = 120;
    hexEdit->enterEvent.AddHandler(this, [this] { Choose(GetTypedColor()); });
    AddLabeledControl(ZTranslate("Hex"), *hexEdit);
}

ZControl& ZColorEditor::AddSlider(ZLayout& grid, const char* name, int& number) {
    auto value = std::make_unique<ZValueNumber<int>>(&number, 0, 255);
    value->defaultValue = 128;
    auto& slider = grid.Add<ZTracker>(name, std::move(value));
    slider.minimalClientWidth = 64;
    slider.useParentHelp = true;
    sliders.Add(&slider);
    return slider;
}

void ZColorEditor::SetColor(const ZValueRef<ZColor>& source) {
    color.Adopt(source);
    const ZColor shown = color.Get();
    channels = {shown.red, shown.green, shown.blue, shown.alpha};
    SetHSV(ZFollowColor(GetHSV(), shown));
    RefreshAll(sliders);
    field->SetHSV(GetHSV());
    hexEdit->ReplaceText(shown.ToHexText());
    Invalidate();
}

ZColor ZColorEditor::GetTypedColor() const {
    const ZString text = hexEdit->GetText().Trim();
    return text.IsEmpty() ? GetColor() : ZColor::ParseHex(text);
}

ZHSV ZColorEditor::GetHSV() const {
    const auto [hue, saturation, value] = components;
    return {static_cast<uint8_t>(hue), static_cast<uint8_t>(saturation), static_cast<uint8_t>(value)};
}

void ZColorEditor::ShowAxis() {
    field->SetAxis(static_cast<ZColorEditorField::Axis>(std::max(axes.GetCurrentIndex(), 0)));
}

void ZColorEditor::Choose(ZColor chosen) {
    SetColor(chosen);
    PostNotify();
}

void ZColorEditor::ChooseHSV(ZHSV hsv) {
    SetHSV(hsv);
    Choose(ZSetHSV(GetColor(), hsv));
}

void ZColorEditor::OnCopy() {
    ZXMLItem element("ZColor");
    element.SetText(GetColor().ToHexText());
    ZBoundary("ZColorEditor::OnCopy", [&] { ZClipboard::SetItem(ClipboardFormat, element); });
}

// Does nothing when the clipboard holds no colour.
void ZColorEditor::OnPaste() {
    const ZControlPointer alive(this);
    ZXMLItem element;
    if (ZClipboard::FindItem(ClipboardFormat, element) && alive) Choose(ZColor::ParseHex(element.GetText()));
}

bool ZColorEditor::StorePreset(ZXMLItem& preset, int, ZControl&, bool) {
    preset.SetAttribute("value", GetColor().ToHexText());
    return true;
}

bool ZColorEditor::LoadPreset(ZXMLItem& preset, ZControl&) {
    SetColor(GetPresetColor(preset));
    return true;
}

bool ZColorEditor::CreatePresetItem(const ZXMLItem& preset, ZContent& item, ZControl&) {
    const auto swatch = std::make_shared<ZBitmap>(ScaleX(48), ScaleY(24));
    swatch->Fill(GetPresetColor(preset));
    item = ZOwnedBitmapContent(swatch);
    return true;
}

void ZColorEditor::LoadFromXml(const ZXMLItem& item) {
    ZPanel::LoadFromXml(item);
    ReadColor(item);
}

void ZColorEditor::Draw(ZDrawer& drawer) {
    drawer.FillRectangle(GetClientRect(), GetColor(), ZColorOp::Alphablend);
}

bool ZColorEditor::SaveState(ZXMLItem& item) {
    ZPanel::SaveState(item);
    item.SetAttribute("color", GetColor().ToHexText());
    return true;
}

void ZColorEditor::LoadState(const ZXMLItem& item) {
    ZPanel::LoadState(item);
    if (!saveSubControlState) return;
    ReadColor(item);
    ShowAxis();
}

void ZColorEditor::ReadColor(const ZXMLItem& item) {
    if (const ZString* const text = item.FindAttribute("color")) SetColor(ZColor::ParseHex(*text));
}
