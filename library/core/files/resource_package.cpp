#include "core/files/resource_package.h"

#include "core/streams/file_stream.h"
#include "core/text/formatter.h"

namespace {

struct Header {
    uint32_t reserved;
    uint32_t indexSize;
    uint32_t dataSize;
};

[[noreturn]] void ThrowDamaged() {
    throw ZException(ZTranslate("Could not read required data from stream."), ZError::BadData);
}

Header ReadHeader(ZStream& stream) {
    Header header;
    stream.ReadRequired(&header, sizeof header);
    if (header.indexSize > INT_MAX || header.dataSize > INT_MAX) ThrowDamaged();
    return header;
}

// Allocates memory only as data arrives, so that a damaged size cannot exhaust it.
ZByteArrayRef ReadBytes(ZStream& stream, int count) {
    ZMemoryStream bytes;
    uint8_t block[16384];
    while (count > 0) {
        const int part = std::min<int>(count, sizeof block);
        stream.ReadRequired(block, part);
        bytes.Write(block, part);
        count -= part;
    }
    bytes.Compact();
    return bytes.ShareBuffer();
}

int GetRequiredNumber(const ZXMLItem& element, const char* attribute, int limit) {
    const int64_t number = element.GetRequiredAttribute(attribute).ToInt64();
    if (number < 0 || number > limit) ThrowDamaged();
    return static_cast<int>(number);
}

}  // namespace

ZResourceEntry::ZResourceEntry(ZXMLItem& indexElement, const ZByteArrayRef& packData, int start, int size)
    : element(indexElement),
      id(indexElement.GetRequiredAttribute("id")),
      compressed(static_cast<uint8_t>(indexElement.GetAttribute("compressed", "0").ToInt64())),
      owner(packData),
      data(packData.Data() + start, size) {}

ZStream& ZResourceEntry::Open() {
    data.Seek(0, ZSeekOrigin::Start);
    if (!compressed) return data;
    inflating = std::make_unique<ZZLibStream>(data, false);
    return *inflating;
}

ZMemoryStream& ZResourceEntry::AttachMemoryStream() {
    if (compressed)
        throw ZException(ZTranslate("Attempt to attach compressed resource using memory-stream."));
    data.Seek(0, ZSeekOrigin::Start);
    return data;
}

void ZResourcePackage::Clear() {
    entries.Clear();
    index.Assign({});
    owner = {};
    dataStart = dataSize = 0;
}

void ZResourcePackage::LoadFromMemory(ZMemoryStream& stream) {
    Clear();
    const Header header = ReadHeader(stream);
    if (stream.GetSize() - stream.GetPosition() < int64_t{header.indexSize} + header.dataSize) ThrowDamaged();
    ZMemoryStream indexText(stream.GetCurrentPointer(), static_cast<int>(header.indexSize));
    index.LoadCompressed(indexText);
    stream.Seek(header.indexSize, ZSeekOrigin::Current);
    owner = stream.ShareBuffer();
    dataStart = static_cast<int>(stream.GetPosition());
    dataSize = static_cast<int>(header.dataSize);
    BuildEntries();
}

void ZResourcePackage::Load(ZStream& stream) {
    Clear();
    const Header header = ReadHeader(stream);
    ZMemoryStream indexText;
    indexText.SetBuffer(ReadBytes(stream, static_cast<int>(header.indexSize)));
    index.LoadCompressed(indexText);
    owner = ReadBytes(stream, static_cast<int>(header.dataSize));
    dataSize = owner.Size();
    BuildEntries();
}

void ZResourcePackage::LoadFromFile(const ZString& fileName) {
    ZStdFileStream file(fileName, ZFileMode::Read);
    Load(file);
}

void ZResourcePackage::Save(ZStream& stream) const {
    Write(stream, index, owner.Data() + dataStart, dataSize);
}

void ZResourcePackage::Write(ZStream& stream, const ZXMLItem& index, const void* data, int size) {
    ZMemoryStream indexText;
    index.SaveCompressed(indexText);
    const int indexSize = static_cast<int>(indexText.GetSize());
    const Header header{0, static_cast<uint32_t>(indexSize), static_cast<uint32_t>(size)};
    stream.Write(&header, sizeof header);
    stream.Write(indexText.Data(), indexSize);
    stream.Write(data, size);
}

ZResourceEntry& ZResourcePackage::FindResource(const ZString& id) const {
    Entry* entry = Find(id);
    if (!entry) throw ZException(ZFormat(ZTranslate("Cannot find requested resource ({0})."), id));
    return *entry;
}

ZResourceEntry* ZResourcePackage::Find(const ZString& id) const {
    for (const auto& entry : entries) {
        if (entry->GetID().EqualsNoCase(id)) return entry.get();
    }
    return nullptr;
}

void ZResourcePackage::BuildEntries() {
    static constexpr const char* Prefix = "resource";
    const ZXMLItem* resources = index.GetOrAddSubItem("resources");
    for (int i = 0; i < resources->GetSubItemCount(); ++i) {
        ZXMLItem* element = resources->GetSubItem(i);
        if (element->GetName().CompareNoCase(0, Prefix, 0, 8) != 0) continue;
        const int start = GetRequiredNumber(*element, "offset", dataSize);
        const int size = GetRequiredNumber(*element, "size", dataSize - start);
        entries.Add(std::make_unique<Entry>(*element, owner, dataStart + start, size));
    }
}
