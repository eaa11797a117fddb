#include "presets/preset_document.h"

#include "core/files/files.h"
#include "core/streams/file_stream.h"
#include "core/streams/memory_stream.h"
#include "core/text/formatter.h"
#include "platform/files.h"
#include "presets/preset_merge.h"

namespace {

std::string ToBytes(ZMemoryStream& stream) {
    return {reinterpret_cast<const char*>(stream.Data()), static_cast<size_t>(stream.GetSize())};
}

void Parse(const std::string& bytes, ZXMLItem& document) {
    ZMemoryStream stream(bytes.data(), static_cast<int>(bytes.size()));
    document.Load(stream);
}

void Pack(ZXMLItem& preset) {
    ZXMLItem packed(preset.GetName());
    packed.SetAttribute(ZPresetDocument::Packed, "1");
    for (const char* const outside : {ZPresetDocument::PresetName, ZPresetDocument::ExchangeIndex})
        if (const ZString* const value = preset.FindAttribute(outside)) packed.SetAttribute(outside, *value);
    ZMemoryStream bytes;
    preset.SaveCompressed(bytes);
    packed.SetText(bytes.ReadAllAsHex(true));
    preset.Assign(packed);
}

}  // namespace

ZPresetDocument::ZPresetDocument(const ZString& filePath, const ZString& rootName)
    : path(filePath), state(Read(knownBytes, root)) {
    if (!WasRead()) root.Assign(ZXMLItem(rootName));
}

ZPresetDocument::State ZPresetDocument::Read(std::string& bytes, ZXMLItem& document) const {
    return ZBoundary("ZPresetDocument", State::Damaged, [&] {
        if (!ZFileExists(path)) return State::Missing;
        ZMemoryStream contents;
        ZStdFileStream(path, ZFileMode::Read).CopyTo(contents);
        bytes = ToBytes(contents);
        if (bytes.empty()) return State::Missing;
        Parse(bytes, document);
        return document.IsComplete() ? State::Read : State::Damaged;
    });
}

void ZPresetDocument::Refuse() const {
    throw ZException(
        ZFormat(ZTranslate("The preset file \"{0}\" cannot be read, so it is left as it is."), path),
        ZError::BadData);
}

void ZPresetDocument::TakeOverChanges() {
    std::string bytes;
    ZXMLItem before, now;
    const State found = Read(bytes, now);
    if (found == State::Damaged) Refuse();
    if (found == State::Missing || bytes == knownBytes) return;
    Parse(knownBytes, before);
    ZMergePresetFolder(root, before, now);
    knownBytes = std::move(bytes);
}

void ZPresetDocument::Save() {
    RefuseIfDamaged();
    const ZString folder = ZGetPathDirectory(path);
    ZCreatePath(folder);
    const ZPlatform::FolderLock lock(folder.ToStdString());
    TakeOverChanges();
    ZMemoryStream contents;
    root.Save(contents, ZXMLFormat::Compact);
    ZReplaceFile(path, contents.Data(), contents.GetSize());
    knownBytes = ToBytes(contents);
}

ZList<ZXMLItem*> ZPresetDocument::CollectPresets() {
    ZList<ZXMLItem*> presets;
    for (ZXmlTreeIterator walk(root); ZXMLItem* const element = walk.Next();)
        if (element->GetName().EqualsNoCase(Preset)) presets.Add(element);
    return presets;
}

int ZPresetDocument::CompressPresets() {
    int count = 0;
    for (ZXmlTreeIterator walk(root); ZXMLItem* const element = walk.Next();) {
        if (!element->GetName().EqualsNoCase(Preset)) continue;
        if (!element->FindAttribute(PresetName)) return 0;
        if (element->FindAttribute(Packed)) continue;
        Pack(*element);
        ++count;
    }
    return count;
}

void ZUnpackPreset(const ZXMLItem& packed, ZXMLItem& preset) {
    ZBoundary("ZUnpackPreset", [&] {
        ZMemoryStream bytes;
        packed.GetTextToStream(bytes, false);
        preset.LoadCompressed(bytes);
    });
    if (!preset.IsComplete())
        throw ZException(ZTranslate("The preset is damaged and cannot be loaded."), ZError::BadData);
}
