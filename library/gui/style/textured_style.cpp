#include "gui/style/textured_style.h"

#include "core/files/files.h"
#include "core/streams/file_stream.h"
#include "gui/style/rendering/bitmap_renderer.h"

namespace {

constexpr const char* DefaultName = "Default";

const ZString* FindFile(const ZStringList& files, const ZString& name) {
    for (const ZString& file : files)
        if (ZRemoveExtension(file).EqualsNoCase(name)) return &file;
    return nullptr;
}

// Looks the name up in the list and never makes a path of it, because it comes from a file that anybody may
// edit. Null for the built-in pack.
const ZString* ChooseFile(const ZStringList& files, const ZString& wanted) {
    const ZString* const named = FindFile(files, wanted);
    if (named || files.IsEmpty() || wanted.EqualsNoCase(DefaultName)) return named;
    const ZString* const usual = FindFile(files, DefaultName);
    return usual ? usual : &files[0];
}

}  // namespace

ZTexturedStyle::ZTexturedStyle(std::span<const uint8_t> builtInPack)
    : ZBaseStyle(builtInPack, std::make_unique<ZRenderer_ZBitmap>()) {}

ZStyleInfo ZTexturedStyle::GetInfo() const {
    return {"ZTexturedStyle", "Universal textured style using XML definition", "Tarvick"};
}

ZString ZTexturedStyle::GetDataPath() const {
    if (!dataPath.IsEmpty()) return dataPath;
    constexpr const char* Folder = "ZTexturedStyles";
    const ZString own = ZCombinePath(ZGetSystemPath(ZSystemPath::UserData), Folder);
    return ZDirectoryExists(own) ? own : ZCombinePath(ZGetSystemPath(ZSystemPath::SharedData), Folder);
}

ZStringList ZTexturedStyle::GetStyleFiles() const {
    const ZString folder = GetDataPath();
    const ZList<ZFileFilter> filters{{"", {"zrf"}}};
    ZStringList files;
    if (ZDirectoryExists(folder)) ZGetFileList({.base = folder, .path = folder, .filters = &filters}, files);
    return files;
}

ZStringList ZTexturedStyle::GetStyleNames() const {
    ZStringList names = GetStyleFiles();
    for (ZString& name : names) name = ZRemoveExtension(name);
    if (names.FindNoCase(DefaultName) < 0) names.Add(DefaultName);
    names.Sort();
    return names;
}

void ZTexturedStyle::LoadSettings(const ZXMLItem& settings) {
    const ZStringList files = GetStyleFiles();
    const ZString* const file = ChooseFile(files, settings.GetAttribute("Style"));
    if (!file) return LoadBuiltIn(settings);

    ZStdFileStream stream(ZCombinePath(GetDataPath(), *file), ZFileMode::Read);
    LoadResources(stream);
    styleName = ZRemoveExtension(*file);
    ZBaseStyle::LoadSettings(settings);
}

void ZTexturedStyle::LoadBuiltIn(const ZXMLItem& settings) {
    ZBaseStyle::LoadBuiltIn(settings);
    styleName = DefaultName;
}

void ZTexturedStyle::Change(const std::function<void()>& load) {
    const ZString before = styleName;
    try {
        ZBaseStyle::Change(load);
    } catch (...) {
        styleName = before;
        throw;
    }
}

void ZTexturedStyle::StoreSettings(ZXMLItem& settings) {
    ZBaseStyle::StoreSettings(settings);
    settings.SetAttribute("Style", styleName);
}

void ZTexturedStyle::LoadElements(ZStyleDefinition& newDefinition) {
    elements = ZStyleElements(GetResources(), newDefinition);
    elements.RegisterSizes(newDefinition);
}

std::unique_ptr<ZTexturedStyle> ZCreateTexturedStyle(std::span<const uint8_t> builtInPack,
                                                     const ZMainColors& colors, const ZXMLItem* settings) {
    ZXMLItem chosen;
    if (settings) chosen.Assign(*settings);
    for (int i = 0; i < std::ssize(colors); ++i) {
        const ZString key = ZGetMainColorKey(i);
        if (chosen.GetAttribute(key).IsEmpty()) chosen.SetAttribute(key, colors[i].ToHexText());
    }

    auto style = std::make_unique<ZTexturedStyle>(builtInPack);
    // A damaged file must not keep every editor from opening.
    const bool isLoaded = settings && ZBoundary("ZCreateTexturedStyle", false, [&] {
                              style->LoadSettings(chosen);
                              style->LoadDefinition();
                              return true;
                          });
    if (!isLoaded) {
        style->LoadBuiltIn(chosen);
        style->LoadDefinition();
    }
    return style;
}
