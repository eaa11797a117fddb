#pragma once

#include <memory>

#include "core/list.h"
#include "core/object.h"
#include "core/text/string.h"

class ZStream;

// A named text: an attribute of an element, a field of a form, a header of a reply.
struct ZAttribute {
    ZString name;
    ZString value;
};

enum class ZXMLFormat { Compact, Indented };

// One element of an XML tree. Host state, presets, configuration, styles and markup are all such trees. Names
// of elements and attributes are found without regard to case and accents. Sub-items belong to their parent.
class ZXMLItem {
public:
    ZXMLItem() = default;
    explicit ZXMLItem(const ZString& itemName) : name(itemName) {}
    // A new last sub-item of the parent, which owns it.
    ZXMLItem(ZXMLItem* parentItem, const ZString& itemName);
    ~ZXMLItem();
    ZXMLItem(const ZXMLItem&) = delete;
    ZXMLItem& operator=(const ZXMLItem&) = delete;

    const ZString& GetName() const { return name; }
    void SetName(const ZString& newName) { name = newName; }
    const ZString& GetText() const { return text; }
    void SetText(const ZString& newText) { text = newText; }

    void SetAttribute(const ZString& attribute, const ZString& value);
    void SetIntAttribute(const ZString& attribute, int32_t value);
    void SetInt64Attribute(const ZString& attribute, int64_t value);
    // 12 decimals; SetAttributeFloat: 6.
    void SetDoubleAttribute(const ZString& attribute, double value);
    void SetAttributeFloat(const ZString& attribute, float value);
    int RemoveAttribute(const ZString& attribute);
    // Null when it is absent.
    const ZString* FindAttribute(const ZString& attribute) const {
        const int index = FindAttributeIndex(attribute);
        return index < 0 ? nullptr : &attributes[index].value;
    }
    // Remembers what it found for GetCachedAttribute.
    bool HasAttribute(const ZString& attribute);
    const ZString& GetCachedAttribute() const;
    ZString GetAttribute(const ZString& attribute, const ZString& defaultValue = {}) const;
    const ZString& GetRequiredAttribute(const ZString& attribute) const;
    const ZList<ZAttribute>& GetAttributes() const { return attributes; }

    ZXMLItem* GetParent() const { return parent; }
    ZXMLItem* GetNext() const { return next; }
    ZXMLItem* GetPrevious() const { return previous; }
    int GetSubItemCount() const;
    ZXMLItem* GetSubItem(int index) const;
    bool HasSubItem(const ZString& itemName);
    ZXMLItem* GetCachedSubItem() const;
    ZXMLItem* FindSubItem(const ZString& itemName) const;
    ZXMLItem* GetRequiredSubItem(const ZString& itemName) const;
    ZXMLItem* GetOrAddSubItem(const ZString& itemName);
    ZXMLItem* AddSubItem(const ZString& itemName) { return new ZXMLItem(this, itemName); }
    void DeleteSubItems();
    // Deletes the item, taking it out of its parent.
    void Remove();
    // Becomes a deep copy of the other item, but keeps its own place in the tree.
    void Assign(const ZXMLItem& source);
    // Adds deep copies of the other item's sub-items behind its own.
    void CopySubItems(const ZXMLItem& source);

    // Attaches an object, which is deleted with the item and never copied.
    void Attach(std::unique_ptr<ZObject> object) { attached = std::move(object); }
    ZObject* GetAttached() const { return attached.get(); }

    // False when the stream held no markup at all.
    bool Load(ZStream& stream);
    void LoadFromFile(const ZString& fileName);
    // Loads a compressed or a plain document.
    void LoadCompressed(ZStream& stream);
    // Whether the last load has read a whole document. Loading itself accepts empty data, and data that ends
    // inside open elements.
    bool IsComplete() const { return complete; }
    void Save(ZStream& stream, ZXMLFormat format, const ZString& encoding = "utf-8") const;
    void SaveToFile(const ZString& fileName, ZXMLFormat format, const ZString& encoding = "utf-8") const;
    void SaveCompressed(ZStream& stream, const ZString& encoding = "utf-8") const;
    void SaveCompressedToFile(const ZString& fileName, const ZString& encoding = "utf-8") const;

    // Binary data in the item's text: hexadecimal digits, compressed first when asked for.
    void SetTextFromStream(ZStream& source, bool compressed);
    void GetTextToStream(ZStream& target, bool compressed) const;
    void SetTextFromItem(const ZXMLItem& item, bool compressed);

private:
    friend class ZXMLParser;
    int FindAttributeIndex(const ZString& attribute) const;
    void CopyInto(ZXMLItem& target) const;
    void TakeContents(ZXMLItem& source);
    void TakeSubItems(ZXMLItem& source);

    ZString name;
    ZString text;
    ZList<ZAttribute> attributes;  // sorted by name
    ZXMLItem* parent = nullptr;
    ZXMLItem* next = nullptr;
    ZXMLItem* previous = nullptr;
    ZList<ZXMLItem*> subItems;  // owned
    int cachedAttribute = -1;
    ZXMLItem* cachedSubItem = nullptr;
    std::unique_ptr<ZObject> attached;
    bool complete = false;
};

// The direct sub-items of one name.
class ZXmlChildIterator {
public:
    ZXmlChildIterator(const ZXMLItem& item, const ZString& itemName) : parent(&item), name(itemName) {}
    ZXMLItem* Next();
    ZXMLItem* GetItem() const;

private:
    const ZXMLItem* parent;
    ZString name;
    int index = -1;
    ZXMLItem* current = nullptr;
};

// All descendants in document order; the root is the first current item.
class ZXmlTreeIterator {
public:
    explicit ZXmlTreeIterator(ZXMLItem& root);
    ZXMLItem* Next();
    ZXMLItem* GetItem() const;
    // Deletes the current item with all below it; Next goes on behind it.
    void RemoveCurrent();

private:
    struct Level {
        ZXMLItem* item;
        int index;
    };
    ZList<Level> levels;
    ZXMLItem* current = nullptr;
};
