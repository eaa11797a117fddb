#pragma once

#include "gui/lists/tree/tree_item.h"

// A folder of a preset document as an item of a tree, with an item for each folder below it. The document
// outlives it; whoever removes an element removes its item first.
class ZPresetTree : public ZTreeItemT<ZPresetTree> {
public:
    explicit ZPresetTree(ZXMLItem& folderElement);

    // The item of that folder: this one or one below it. Null when there is none.
    ZPresetTree* FindItem(const ZXMLItem& folderElement);
    // Makes the items below it, of which it must have none.
    void BuildFromXml();

    // The top folder has no name, and shows as "Default".
    ZString GetText() const override;
    ZContent GetContent() const override;

    ZXMLItem& element;
};
