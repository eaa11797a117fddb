#pragma once

#include <cstdint>
#include <memory>

#include "core/content/content.h"
#include "core/list.h"

class ZXMLItem;

// The base of items in lists, menus and trees. A derived item says what its row shows; the control does the
// rest. Fields that are changed directly show at the next Refresh of the control.
class ZItem : public ZObject {
public:
    enum Check : uint8_t { Unchecked, Checked, Grayed };

    virtual ZContent GetContent() const = 0;
    // Identifies the item in searches and in saved states.
    virtual ZString GetText() const { return GetContent().GetText(); }

    // Reads "check", "hascheckbox" and "enabled".
    void LoadFeatures(const ZXMLItem& element);
    // Only the two lowest bits count; 3 looks like Checked.
    void SetCheck(int number) { check = static_cast<uint8_t>(number & 3); }
    uint8_t GetToggledCheck() const { return check == Unchecked ? Checked : Unchecked; }

    uint8_t check = Unchecked;
    bool hasCheckBox = true;  // shown only while the control has itemChecks
    bool enabled = true;

    // For the code that creates the item.
    int value = 0;
    void* userData = nullptr;
    std::unique_ptr<ZObject> userObject;
};

// The usual look of a row: one line, at the left.
ZContent ZMakeRowContent(const ZString& text = {});

// The first item with exactly this text, since "Bass" and "bass" may be two files; otherwise the first one
// that differs only in case or accents; -1 when there is none.
template <typename Pointer>
int ZFindItemByText(const ZList<Pointer>& items, const ZString& text) {
    if (text.IsEmpty()) return -1;
    const auto exact = std::ranges::find(items, text, &ZItem::GetText);
    if (exact != items.end()) return static_cast<int>(exact - items.begin());
    return items.FindByName(text, &ZItem::GetText);
}

// Sorts pointers by a name of what they point to, without regard to case and accents; equal names keep their
// order. The name is a field or a method.
template <typename Pointer, typename Name>
void ZSortItemsByName(ZList<Pointer>& items, Name name) {
    items.Sort([&](const Pointer& a, const Pointer& b) {
        return std::invoke(name, *a).CompareNoCase(std::invoke(name, *b));
    });
}
