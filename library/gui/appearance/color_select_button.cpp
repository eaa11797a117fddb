#include "gui/appearance/color_select_button.h"

#include "core/xml/xml_item.h"
#include "gui/appearance/color_editor.h"

ZColorButton::ZColorButton(ZControl* parentControl, const ZString& controlId, const ZValueRef<ZColor>& source)
    : ZButton(parentControl, controlId), color(source) {}

void ZColorButton::SetColor(const ZValueRef<ZColor>& source) {
    if (color.Adopt(source)) Invalidate();
}

void ZColorButton::LoadFromXml(const ZXMLItem& item) {
    ZButton::LoadFromXml(item);
    ReadColor(item);
}

void ZColorButton::Draw(ZDrawer& drawer) {
    const auto inset = [client = GetClientRect()](int by) {
        return ZRect{client.left + by, client.top + by, client.right - by, client.bottom - by};
    };
    const ZColor ink = drawer.GetStateColor(ZStdColor::Shape);
    ZColor swatch = GetColor();
    swatch.alpha = ink.alpha;
    drawer.Rectangle(inset(4), ink, ZColorOp::Alphablend);
    drawer.FillRectangle(inset(5), swatch, ZColorOp::Alphablend);
}

bool ZColorButton::SaveState(ZXMLItem& item) {
    ZControl::SaveState(item);
    item.SetAttribute("color", GetColor().ToHexText());
    return true;
}

void ZColorButton::LoadState(const ZXMLItem& item) {
    ZControl::LoadState(item);
    ReadColor(item);
}

void ZColorButton::ReadColor(const ZXMLItem& item) {
    if (const ZString* const text = item.FindAttribute("color")) SetColor(ZColor::ParseHex(*text));
}

void ZColorSelectButton::Click(int windowX, int windowY) {
    ZColorButton::Click(windowX, windowY);
    const ZColor before = GetColor();
    ZColorEditor editor(nullptr, GetId() + "Editor", before);
    editor.AddButtonBar();
    editor.InitWindow(this, ZTranslate("Select a color"));
    editor.SetControlType(ZControlType::Window);
    editor.SetCaptionType(ZCaptionType::Normal);
    editor.notifyEvent.AddHandler(this, [this, &editor] { Choose(editor.GetColor()); });

    const ZControlPointer alive(this);
    const bool isAccepted = editor.ShowModal() == static_cast<int>(ZModalValue::OK);
    if (alive) Choose(isAccepted ? editor.GetTypedColor() : before);
}

void ZColorSelectButton::Choose(ZColor chosen) {
    SetColor(chosen);
    PostNotify();
}
