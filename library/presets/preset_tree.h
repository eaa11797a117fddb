#pragma once

#include "gui/lists/tree/tree_item.h"

// A folder of a preset document as an item of a tree, with an item for each folder below it. The document
// outlives it. Remove the item before its element, or refresh the top item before anything is drawn.
class ZPresetTree : public ZTreeItemT<ZPresetTree> {
public:
    explicit ZPresetTree(ZXMLItem& folderElement);

    // The item of that folder: this one or one below it. Null when there is none.
    ZPresetTree* FindItem(const ZXMLItem& folderElement);
    // Updates the items below to the folders that the document now has.
    void Refresh();

    // The top folder has no name, and shows as "Default".
    ZString GetText() const override;
    ZContent GetContent() const override;

    ZXMLItem& element;
};
