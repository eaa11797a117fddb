#include "gui/graphs/colors/value_to_color_editor.h"

#include "gui/appearance/color_select_button.h"
#include "gui/controls/content/content_drawing.h"
#include "gui/controls/layouts/layout_strips.h"
#include "gui/raster/color_model.h"
#include "gui/raster/drawer_to_bitmap.h"

void ZSetDefaultColors(ZColorMap& map) {
    const int count = std::ssize(map.colors);
    for (int i = 0; i < count; ++i)
        map.colors[i] = ZSetHSVf(map.colors[i], static_cast<float>(count - 1 - i) / count, 1, 0.5f);
}

void ZDrawColorMapPreview(ZDrawer& drawer, const ZColorMap& map, const ZRect& full, const ZRect& drawn) {
    drawer.FillRectangle(drawn, {0, 0, 0}, ZColorOp::Alphablend);
    for (int y = drawn.top | 1; y <= drawn.bottom; y += 2)
        for (int x = drawn.left | 1; x <= drawn.right; x += 2) drawer.SetPixel({x, y}, {255, 255, 255});
    for (int x = drawn.left; x <= drawn.right; ++x)
        drawer.DrawVerticalLine(x, drawn.top, drawn.bottom,
                                map.GetColor(static_cast<double>(x - full.left) / full.Width()),
                                ZColorOp::Alphablend);
}

ZValueToColorEditor::ZValueToColorEditor(ZControl* parentControl, const ZString& controlId, ZColorMap& edited)
    : ZControl(parentControl, controlId), map(edited) {
    saveSubControlState = false;
    auto& row = AddLayout<ZLayoutTop>();
    for (int i = 0; i < std::ssize(map.colors); ++i)
        row.Add<ZColorSelectButton>(ZString::FromInteger(i), &map.colors[i])
            .notifyEvent.AddHandler(this, &ZValueToColorEditor::OnChanged);
    presets.changeEvent.AddHandler(this, &ZValueToColorEditor::OnChanged);
}

void ZValueToColorEditor::Draw(ZDrawer& drawer) {
    const ZRect full = GetClientRect();
    ZDrawColorMapPreview(drawer, map, full, {full.left + 4, full.top + 4, full.right - 4, full.bottom - 4});
}

void ZValueToColorEditor::OnChanged() {
    Refresh();
    Notify();
}

bool ZValueToColorEditor::StorePreset(ZXMLItem& preset, int, ZControl&, bool) {
    map.Store(ZStoreContext::Saving(preset));
    return true;
}

bool ZValueToColorEditor::LoadPreset(ZXMLItem& preset, ZControl&) {
    map.Store(ZStoreContext::Loading(preset));
    return true;
}

bool ZValueToColorEditor::CreatePresetItem(const ZXMLItem& preset, ZContent& item, ZControl& presetWindow) {
    ZXMLItem element;
    element.Assign(preset);
    ZColorMap shown;
    ZSetDefaultColors(shown);
    shown.Store(ZStoreContext::Loading(element));

    const auto picture = std::make_shared<ZBitmap>(presetWindow.ScaleX(200), presetWindow.ScaleY(24));
    ZDrawerToZBitmap drawer(*picture);
    ZDrawColorMapPreview(drawer, shown, picture->GetArea(), picture->GetArea());
    item = ZOwnedBitmapContent(picture);
    item.Edit().SetBorders(1, 1);
    return true;
}
