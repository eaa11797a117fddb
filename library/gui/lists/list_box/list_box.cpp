#include "gui/lists/list_box/list_box.h"

#include "gui/controls/content/content_drawing.h"
#include "gui/controls/markup/attributes.h"

void ZListBoxItem::LoadFromXml(const ZXMLItem& element) {
    ZLoadContent(content, element);
    LoadFeatures(element);
    ZReadAttribute(element, "selected", selected);
}

ZContent ZStringListBoxItem::GetContent() const {
    return {text, ZTextLayoutBits::VerticalCentre | ZTextLayoutBits::SingleLine};
}

// Refreshed only at the end: a list with multiSelect would select its first item before the marked ones come.
void ZListBox::LoadItems(const ZXMLItem& element) {
    for (ZXmlChildIterator walk(element, "item"); const ZXMLItem* markup = walk.Next();) {
        auto item = std::make_unique<ZListBoxItem>();
        item->LoadFromXml(*markup);
        items->Add(std::move(item));
    }
    Refresh();
}
