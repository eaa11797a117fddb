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

// Refreshes only at the end: with multiSelect, Refresh selects the first item while no marked one is loaded.
void ZListBox::LoadItems(const ZXMLItem& element) {
    for (ZXmlChildIterator walk(element, "item"); const ZXMLItem* markup = walk.Next();) {
        auto item = std::make_unique<ZListBoxItem>();
        item->LoadFromXml(*markup);
        items->Add(std::move(item));
    }
    Refresh();
}
