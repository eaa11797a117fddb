#include "core/xml/xml_item.h"

#include "core/exception.h"
#include "core/text/formatter.h"

namespace {

int CompareWithName(const ZAttribute& attribute, const ZString& name) {
    return attribute.name.CompareNoCase(name);
}

bool IsNamed(const ZXMLItem& item, const ZString& name) {
    return item.GetName().EqualsNoCase(name);
}

[[noreturn]] void ThrowMissing(const char* message, const ZString& name) {
    throw ZException(ZFormat(ZTranslate(message), name));
}

[[noreturn]] void ThrowNoCurrentItem() {
    throw ZException("XML item iterator has not been initialized.");
}

}  // namespace

ZXMLItem::ZXMLItem(ZXMLItem* parentItem, const ZString& itemName) : name(itemName) {
    if (!parentItem) return;
    parentItem->subItems.Add(this);
    parent = parentItem;
    const int count = parent->subItems.Count();
    if (count < 2) return;
    previous = parent->subItems[count - 2];
    previous->next = this;
}

ZXMLItem::~ZXMLItem() {
    DeleteSubItems();
}

void ZXMLItem::SetAttribute(const ZString& attribute, const ZString& value) {
    const int found = FindAttributeIndex(attribute);
    if (found >= 0) {
        attributes[found].value = value;
        return;
    }
    int index = attributes.Count();
    while (index > 0 && CompareWithName(attributes[index - 1], attribute) > 0) --index;
    attributes.InsertAt(index, {attribute, value});
    if (index <= cachedAttribute) ++cachedAttribute;
}

void ZXMLItem::SetIntAttribute(const ZString& attribute, int32_t value) {
    SetInt64Attribute(attribute, value);
}

void ZXMLItem::SetInt64Attribute(const ZString& attribute, int64_t value) {
    SetAttribute(attribute, ZString::FromInteger(value));
}

void ZXMLItem::SetDoubleAttribute(const ZString& attribute, double value) {
    SetAttribute(attribute, ZString::FromDouble(value, 12));
}

void ZXMLItem::SetAttributeFloat(const ZString& attribute, float value) {
    SetAttribute(attribute, ZString::FromDouble(value, 6));
}

int ZXMLItem::RemoveAttribute(const ZString& attribute) {
    const int index = FindAttributeIndex(attribute);
    if (index < 0) return index;
    attributes.RemoveAt(index);
    if (index == cachedAttribute)
        cachedAttribute = -1;
    else if (index < cachedAttribute)
        --cachedAttribute;
    return index;
}

bool ZXMLItem::HasAttribute(const ZString& attribute) {
    cachedAttribute = FindAttributeIndex(attribute);
    return cachedAttribute >= 0;
}

const ZString& ZXMLItem::GetCachedAttribute() const {
    if (cachedAttribute < 0)
        throw ZException(
            "There is no attribute in the cache. Previous call to HasAttribute probably did not succeed.");
    return attributes[cachedAttribute].value;
}

ZString ZXMLItem::GetAttribute(const ZString& attribute, const ZString& defaultValue) const {
    const int index = FindAttributeIndex(attribute);
    return index < 0 ? defaultValue : attributes[index].value;
}

const ZString& ZXMLItem::GetRequiredAttribute(const ZString& attribute) const {
    const int index = FindAttributeIndex(attribute);
    if (index < 0) ThrowMissing("Could not find required attribute ({0}).", attribute);
    return attributes[index].value;
}

int ZXMLItem::FindAttributeIndex(const ZString& attribute) const {
    return attributes.FindSorted(attribute, CompareWithName);
}

int ZXMLItem::GetSubItemCount() const {
    return subItems.Count();
}

ZXMLItem* ZXMLItem::GetSubItem(int index) const {
    if (index < 0 || index >= subItems.Count()) throw ZException("Index out of range.");
    return subItems[index];
}

bool ZXMLItem::HasSubItem(const ZString& itemName) {
    cachedSubItem = FindSubItem(itemName);
    return cachedSubItem;
}

ZXMLItem* ZXMLItem::GetCachedSubItem() const {
    if (!cachedSubItem)
        throw ZException(
            "There is no subitem in the cache. Previous call to HasSubItem probably did not succeed.");
    return cachedSubItem;
}

ZXMLItem* ZXMLItem::FindSubItem(const ZString& itemName) const {
    for (ZXMLItem* item : subItems)
        if (IsNamed(*item, itemName)) return item;
    return nullptr;
}

ZXMLItem* ZXMLItem::GetRequiredSubItem(const ZString& itemName) const {
    ZXMLItem* item = FindSubItem(itemName);
    if (!item) ThrowMissing("Could not find required subitem ({0}).", itemName);
    return item;
}

ZXMLItem* ZXMLItem::GetOrAddSubItem(const ZString& itemName) {
    ZXMLItem* item = FindSubItem(itemName);
    return item ? item : AddSubItem(itemName);
}

void ZXMLItem::DeleteSubItems() {
    cachedSubItem = nullptr;
    for (ZXMLItem* item : subItems) delete item;
    subItems.Clear();
}

void ZXMLItem::Remove() {
    if (parent) {
        if (previous) previous->next = next;
        if (next) next->previous = previous;
        if (parent->cachedSubItem == this) parent->cachedSubItem = nullptr;
        std::erase(parent->subItems, this);
    }
    delete this;
}

void ZXMLItem::Assign(const ZXMLItem& source) {
    if (&source == this) return;
    // Copied before anything is deleted: the source may lie below this item.
    ZXMLItem copy(source.name);
    copy.text = source.text;
    copy.attributes = source.attributes;
    copy.CopySubItems(source);
    TakeContents(copy);
}

void ZXMLItem::CopySubItems(const ZXMLItem& source) {
    // Copied before anything is added: the source may lie above this item.
    ZXMLItem copies;
    for (const ZXMLItem* item : source.subItems) item->CopyInto(copies);
    TakeSubItems(copies);
}

void ZXMLItem::CopyInto(ZXMLItem& target) const {
    ZXMLItem* copy = target.AddSubItem(name);
    copy->text = text;
    copy->attributes = attributes;
    copy->subItems.reserve(subItems.size());
    for (const ZXMLItem* item : subItems) item->CopyInto(*copy);
}

void ZXMLItem::TakeContents(ZXMLItem& source) {
    DeleteSubItems();
    cachedAttribute = -1;
    name = std::move(source.name);
    text = std::move(source.text);
    attributes = std::move(source.attributes);
    TakeSubItems(source);
}

void ZXMLItem::TakeSubItems(ZXMLItem& source) {
    for (ZXMLItem* item : source.subItems) item->parent = this;
    if (!subItems.IsEmpty() && !source.subItems.IsEmpty()) {
        subItems.back()->next = source.subItems.front();
        source.subItems.front()->previous = subItems.back();
    }
    source.subItems.MoveAppend(subItems);
}

ZXMLItem* ZXmlChildIterator::Next() {
    while (++index < parent->GetSubItemCount()) {
        current = parent->GetSubItem(index);
        if (IsNamed(*current, name)) return current;
    }
    return current = nullptr;
}

ZXMLItem* ZXmlChildIterator::GetItem() const {
    if (!current) ThrowNoCurrentItem();
    return current;
}

ZXmlTreeIterator::ZXmlTreeIterator(ZXMLItem& root) : current(&root) {
    levels.Add({&root, -1});
}

ZXMLItem* ZXmlTreeIterator::Next() {
    while (!levels.IsEmpty()) {
        Level& level = levels.back();
        if (++level.index < level.item->GetSubItemCount()) {
            current = level.item->GetSubItem(level.index);
            levels.Add({current, -1});
            return current;
        }
        levels.pop_back();
    }
    return current = nullptr;
}

ZXMLItem* ZXmlTreeIterator::GetItem() const {
    if (!current) ThrowNoCurrentItem();
    return current;
}

void ZXmlTreeIterator::RemoveCurrent() {
    // The root belongs to the caller and cannot be removed.
    if (!current || levels.Count() < 2) ThrowNoCurrentItem();
    levels.pop_back();
    --levels.back().index;
    std::exchange(current, nullptr)->Remove();
}
