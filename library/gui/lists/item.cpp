#include "gui/lists/item.h"

#include "gui/controls/markup/attributes.h"
#include "values/enums.h"

void ZItem::LoadFeatures(const ZXMLItem& element) {
    if (const auto number = ZFindAttribute<int>(element, "check")) SetCheck(*number);
    ZReadAttribute(element, "hascheckbox", hasCheckBox);
    ZReadAttribute(element, "enabled", enabled);
}

ZContent ZMakeRowContent(const ZString& text) {
    ZContent content;
    ZContentData& data = content.Edit();
    if (!text.IsEmpty()) data.SetText(text);
    data.textOptions |= ZTextLayoutBits::SingleLine;
    data.alignment = static_cast<uint8_t>(ZAlignment::Left);
    return content;
}
