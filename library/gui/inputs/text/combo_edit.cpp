#include "gui/inputs/text/combo_edit.h"

#include "core/xml/xml_item.h"
#include "gui/controls/layouts/layout_strips.h"
#include "gui/controls/usage.h"
#include "gui/controls/widgets/button.h"
#include "gui/lists/menu/menu.h"

ZComboEdit::ZComboEdit(ZControl* parentControl, const ZString& controlId, const ZString& initialText)
    : ZEdit(parentControl, controlId, initialText) {
    auto& button =
        AddLayout<ZLayoutRight>().Add<ZButton>("Menu", ZStdIcon::Down, this, &ZComboEdit::ShowMenu);
    button.useParentHelp = true;
}

ZComboEdit::~ZComboEdit() = default;

void ZComboEdit::ShowMenu() {
    menu = std::make_unique<ZMenu>();
    for (const ZString& item : items) menu->NewItem(ZContent(item), 0);
    menu->closeEvent.AddHandler(this, &ZComboEdit::OnMenuItem);
    menu->Show(this);
}

void ZComboEdit::OnMenuItem() {
    if (!menu->chosenItem) return;
    ReplaceText(menu->chosenItem->GetText());
    // The press on the button has taken the focus.
    SetFocus();
}

void ZComboEdit::LoadFromXml(const ZXMLItem& item) {
    ZEdit::LoadFromXml(item);
    ZStringList texts;
    if (const ZXMLItem* list = item.FindSubItem("items"))
        for (ZXmlChildIterator elements(*list, "item"); const ZXMLItem* element = elements.Next();)
            texts.Add(element->GetRequiredAttribute("text"));
    SetItems(texts);
}

bool ZComboEdit::OnEvent(const ZSystemEvent& event) {
    const bool isKey = event.type == ZSystemEvent::KeyDown || event.type == ZSystemEvent::KeyUp;
    if (!isKey || (event.keyCode != ZKey::Up && event.keyCode != ZKey::Down)) return ZEdit::OnEvent(event);
    if (event.type == ZSystemEvent::KeyDown) ShowMenu();
    return true;
}

void ZComboEdit::DescribeUsage(ZXMLItem& item) {
    ZEdit::DescribeUsage(item);
    ZDescribeControl(item, "Combo-edit",
                     "Combo-edit control is editable like a normal editor, however you can use the button "
                     "located on the right side to show a menu containing predefined values.");
    ZAddUsageLines(item,
                   {"<control>Up, Down or Space key</control> or a click on the button shows the menu."});
}
