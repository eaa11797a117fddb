#pragma once

#include "gui/lists/tree/tree_control_base.h"

// A tree control that owns items of one type, which derives from ZTreeItemT.
//
//     auto& tree = panel.Add<ZTreeControl>("folders");
//     tree.GetRoot()->NewChild("Drums").NewChild("Snares");
//     tree.onSelect.AddHandler(this, &Editor::OnFolder);
template <typename Item>
class ZTreeControlT : public ZTreeControlBase {
public:
    explicit ZTreeControlT(ZControl* parentControl, const ZString& controlId = {})
        : ZTreeControlBase(parentControl, controlId) {}

    // Deletes the previous root with all its items.
    void SetRoot(std::unique_ptr<Item> item) { ReplaceRoot(std::move(item)); }
    // Null when there is none.
    Item* GetRoot() const { return static_cast<Item*>(root.get()); }
    Item* GetSelectedItem() const { return static_cast<Item*>(selected); }

    ZEvent<ZOnItemParams<Item*>> onItemCheck;
    ZEvent<ZOnItemParams<Item*>> onItemOpen;  // fired for opening and closing

private:
    void FireChange(Change change, ZTreeItem& item) override {
        auto& event = change == Change::Check ? onItemCheck : onItemOpen;
        event.Fire({&GetEventProcessor(), this, static_cast<Item*>(&item)});
    }
};

// An item that shows any content.
class ZTreeControlItem : public ZTreeItemT<ZTreeControlItem> {
public:
    explicit ZTreeControlItem(const ZContent& rowContent = ZMakeRowContent()) : content(rowContent) {}

    ZContent GetContent() const override { return content; }

    ZContent content;
};

// A tree that begins with an empty root. In markup, the first "item" element is the root.
class ZTreeControl : public ZTreeControlT<ZTreeControlItem> {
public:
    explicit ZTreeControl(ZControl* parentControl, const ZString& controlId = {});

    void LoadFromXml(const ZXMLItem& element) override;
};
