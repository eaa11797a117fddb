#pragma once

#include <memory>

#include "core/streams/memory_stream.h"
#include "core/streams/zlib_stream.h"
#include "core/xml/xml_item.h"

// One resource of a package. It lives until the package is loaded anew.
class ZResourceEntry {
public:
    ZResourceEntry(ZXMLItem& indexElement, const ZByteArrayRef& packData, int start, int size);

    const ZString& GetID() const { return id; }
    // The index element that describes the resource.
    ZXMLItem& GetElement() const { return element; }
    // The content from its beginning, decompressed where it is stored compressed. One reader at a time.
    ZStream& Open();
    // The stored bytes from their beginning, not copied. Throws for a compressed resource.
    ZMemoryStream& AttachMemoryStream();
    // Keeps the attached bytes alive: hold a copy of it for as long as you use them.
    const ZByteArrayRef& GetOwner() const { return owner; }

private:
    ZXMLItem& element;
    const ZString id;
    const bool compressed;
    const ZByteArrayRef owner;
    ZMemoryStream data;
    std::unique_ptr<ZZLibStream> inflating;
};

// Named resources (images, fonts, documents, a whole style) in one block of bytes behind an XML index. Each
// module carries one such pack in its own data, where it is read in place; styles are packs in files.
class ZResourcePackage {
public:
    using Entry = ZResourceEntry;

    void Clear();
    bool IsEmpty() const { return entries.IsEmpty(); }
    // Reads the pack that begins at the stream's position without copying its resources.
    void LoadFromMemory(ZMemoryStream& stream);
    void Load(ZStream& stream);
    void LoadFromFile(const ZString& fileName);
    void Save(ZStream& stream) const;
    // A pack of an index and the bytes that its offsets refer to.
    static void Write(ZStream& stream, const ZXMLItem& index, const void* data, int size);

    // The identifiers are compared without regard to case and accents.
    bool HasResource(const ZString& id) const { return Find(id); }
    // Throws when there is none.
    Entry& FindResource(const ZString& id) const;
    ZXMLItem& GetIndex() { return index; }

private:
    Entry* Find(const ZString& id) const;
    void BuildEntries();

    ZXMLItem index;
    ZByteArrayRef owner;  // the buffer with the bytes of all resources, from dataStart on
    int dataStart = 0;
    int dataSize = 0;
    ZList<std::unique_ptr<Entry>> entries;
};
