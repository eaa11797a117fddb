#include "presets/preset_document.h"

#include "core/files/files.h"
#include "core/streams/file_stream.h"
#include "core/streams/memory_stream.h"
#include "core/text/formatter.h"

namespace {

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
    : path(filePath), emptyRootName(rootName) {
    Reread();
}

void ZPresetDocument::Reread() {
    root.Assign(ZXMLItem());
    state = ZBoundary("ZPresetDocument", State::Damaged, [this] { return Read(); });
    if (!WasRead()) root.Assign(ZXMLItem(emptyRootName));
}

ZPresetDocument::State ZPresetDocument::Read() {
    if (!ZFileExists(path)) return State::Missing;
    ZStdFileStream file(path, ZFileMode::Read);
    if (file.GetSize() == 0) return State::Missing;
    root.Load(file);
    return root.IsComplete() ? State::Read : State::Damaged;
}

void ZPresetDocument::RefuseIfDamaged() const {
    if (!IsDamaged()) return;
    throw ZException(
        ZFormat(ZTranslate("The preset file \"{0}\" cannot be read, so it is left as it is."), path),
        ZError::BadData);
}

void ZPresetDocument::Save() const {
    RefuseIfDamaged();
    ZCreatePath(ZGetPathDirectory(path));
    root.SaveToFile(path, ZXMLFormat::Compact);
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
