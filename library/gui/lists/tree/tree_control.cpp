#include "gui/lists/tree/tree_control.h"

#include "gui/controls/content/content_drawing.h"
#include "gui/controls/markup/attributes.h"

namespace {

// Answers the last item that is marked as selected, or null.
ZTreeControlItem* LoadItem(ZTreeControlItem& item, const ZXMLItem& element) {
    ZLoadContent(item.content, element);
    item.LoadFeatures(element);
    ZReadAttribute(element, "open", item.open);
    ZTreeControlItem* marked = ZFindAttribute<bool>(element, "selected").value_or(false) ? &item : nullptr;
    for (ZXmlChildIterator walk(element, "item"); const ZXMLItem* markup = walk.Next();)
        if (ZTreeControlItem* const below = LoadItem(item.NewChild(), *markup)) marked = below;
    return marked;
}

}  // namespace

ZTreeControl::ZTreeControl(ZControl* parentControl, const ZString& controlId)
    : ZTreeControlT(parentControl, controlId) {
    SetRoot(std::make_unique<ZTreeControlItem>());
}

void ZTreeControl::LoadFromXml(const ZXMLItem& element) {
    ZTreeControlT::LoadFromXml(element);
    auto top = std::make_unique<ZTreeControlItem>();
    const ZXMLItem* const markup = element.FindSubItem("item");
    ZTreeControlItem* const marked = markup ? LoadItem(*top, *markup) : nullptr;
    SetRoot(std::move(top));
    if (marked) SetSelectedItem(marked);
}
