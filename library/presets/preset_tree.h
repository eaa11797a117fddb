#pragma once

#include "gui/lists/tree/tree_item.h"

// A folder of a preset document as an item of a tree, with an item for each folder below it. The document
// outlives it; whoever removes elements removes their items first, or refreshes the top item before anything
// is drawn.
class ZPresetTree : public ZTreeItemT<ZPresetTree> {
public:
    explicit ZPresetTree(ZXMLItem& folderElement);

    // The item of that folder: this one or one below it. Null when there is none.
    ZPresetTree* FindItem(const ZXMLItem& folderElement);
    // Brings the items below it in step with the document, in which folders may have gone and come.
    void Refresh();

    // The top folder has no name, and shows as "Default".
    ZString GetText() const override;
    ZContent GetContent() const override;

    ZXMLItem& element;
};
