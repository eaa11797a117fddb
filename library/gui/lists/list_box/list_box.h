#pragma once

#include "gui/lists/list_box/list_box_base.h"

// A list box that owns items of one type, which derives from ZListItem.
//
//     auto& names = panel.Add<ZStringListBox>("names");
//     names.NewItem("Bass").value = 3;
//     names.onSelect.AddHandler(this, &Editor::OnName);
template <typename Item>
class ZListBoxT : public ZListBoxBase {
public:
    explicit ZListBoxT(ZControl* parentControl, const ZString& controlId = {})
        : ZListBoxBase(parentControl, controlId) {}

    Item& AddItem(std::unique_ptr<Item> item) {
        Item& added = *item;
        Append(std::move(item));
        return added;
    }
    // Lays the rows out only once, which saves time where they are as high as their content.
    void AddItems(ZList<std::unique_ptr<Item>> added) {
        for (auto& item : added) items->Add(std::move(item));
        Refresh();
    }
    // Adds the item that the arguments construct.
    template <typename... Arguments>
    Item& NewItem(Arguments&&... arguments) {
        return AddItem(std::make_unique<Item>(std::forward<Arguments>(arguments)...));
    }
    // Afterwards both lists show the same items. When they are changed through one list, refresh the other.
    void ShareItems(ZListBoxT& other) {
        items = other.items;
        Refresh();
    }

    // Null when there is none.
    Item* GetItem(int index) const {
        return IsValidIndex(index) ? static_cast<Item*>(&ItemAt(index)) : nullptr;
    }
    Item* GetSelectedItem() const { return GetItem(GetSelectedIndex()); }

    ZEvent<ZOnItemParams<Item*>> onItemCheck;

private:
    void FireItemCheck(ZListItem& item) override {
        onItemCheck.Fire({&GetEventProcessor(), this, static_cast<Item*>(&item)});
    }
};

// An item that shows any content.
class ZListBoxItem : public ZListItem {
public:
    explicit ZListBoxItem(const ZContent& rowContent = ZMakeRowContent()) : content(rowContent) {}

    ZContent GetContent() const override { return content; }
    void LoadFromXml(const ZXMLItem& element);

    ZContent content;
};

// An item that is a line of plain text.
class ZStringListBoxItem : public ZListItem {
public:
    explicit ZStringListBoxItem(const ZString& itemText) : text(itemText) {}

    ZContent GetContent() const override;
    ZString GetText() const override { return text; }

    ZString text;
};

using ZStringListBox = ZListBoxT<ZStringListBoxItem>;

// The list box that markup creates. The "item" elements in it are its items.
class ZListBox : public ZListBoxT<ZListBoxItem> {
public:
    using ZListBoxT::ZListBoxT;

protected:
    void LoadItems(const ZXMLItem& element) override;
};
