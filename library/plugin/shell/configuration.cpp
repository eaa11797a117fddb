#include "plugin/shell/configuration.h"

#include "core/files/files.h"
#include "core/streams/file_stream.h"
#include "core/streams/memory_stream.h"
#include "core/text/formatter.h"
#include "platform/files.h"
#include "plugin/module.h"
#include "values/format.h"

namespace {

// Leaves the document empty when it cannot be read: the defaults hold.
void Load(const ZString& path, ZXMLItem& document) {
    try {
        document.LoadFromFile(path);
    } catch (const ZException&) {
        ZXMLItem empty;
        document.Assign(empty);
    }
}

// An empty file counts as missing, not as damaged.
bool IsReadable(const ZString& path, ZXMLItem& document) {
    return ZBoundary("ZConfiguration", false, [&] {
        ZStdFileStream file(path, ZFileMode::Read);
        document.Load(file);
        return document.IsComplete() || file.GetSize() == 0;
    });
}

template <typename Change>
void ChangeDocument(const ZString& path, Change change) {
    const ZPlatform::FolderLock lock(ZGetPathDirectory(path).ToStdString());
    ZXMLItem document;
    if (ZFileExists(path) && !IsReadable(path, document))
        throw ZException(
            ZFormat(ZTranslate("The settings file \"{0}\" cannot be read, so it is left as it is."), path),
            ZError::BadData);
    document.SetName("Configuration");
    change(document);
    document.SaveToFile(path, ZXMLFormat::Compact);
}

}  // namespace

ZGlobalConfiguration::ZGlobalConfiguration(const ZString& productName)
    : path(ZCombinePath(ZModule::Get()->GetDataPath(), "GlobalConfiguration.xml")),
      sizeAttribute("DefaultSize" + productName) {
    sizeAttribute.RemoveWhiteSpace();
}

ZVector2DT<int> ZGlobalConfiguration::GetDefaultSize() const {
    ZXMLItem document;
    Load(path, document);
    return document.HasAttribute(sizeAttribute) ? ZReadVector(document.GetCachedAttribute())
                                                : ZVector2DT<int>{};
}

void ZGlobalConfiguration::SetDefaultSize(ZVector2DT<int> size) const {
    ChangeDocument(path,
                   [&](ZXMLItem& document) { document.SetAttribute(sizeAttribute, ZFormatVector(size)); });
}

bool ZGlobalConfiguration::LoadDefaultSettings(ZXMLItem& settings) const {
    ZXMLItem document;
    Load(path, document);
    const ZXMLItem* const item = document.FindSubItem("DefaultSettings");
    if (!item) return false;
    ZMemoryStream text;
    item->GetTextToStream(text, true);
    return settings.Load(text);
}

void ZGlobalConfiguration::SetDefaultSettings(const ZXMLItem& settings) const {
    ChangeDocument(path, [&](ZXMLItem& document) {
        document.GetOrAddSubItem("DefaultSettings")->SetTextFromItem(settings, true);
    });
}

ZPluginConfiguration::ZPluginConfiguration()
    : path(ZCombinePath(ZGetSystemPath(ZSystemPath::UserData), "ZPluginConfiguration.xml")) {}

void ZPluginConfiguration::IntroduceOnlineExchange() const {
    // Read with the defaults true and false: the results differ only if the file lacks the switch.
    if (Get("OnlinePresetExchange", true) != IsOnlineExchangeEnabled()) SetOnlineExchangeEnabled(false);
}

ZString ZPluginConfiguration::GetText(const ZString& attribute) const {
    ZXMLItem document;
    Load(path, document);
    return document.GetAttribute(attribute).Trim();
}

bool ZPluginConfiguration::Get(const ZString& attribute, bool defaultValue) const {
    ZXMLItem document;
    Load(path, document);
    return document.GetAttribute(attribute, defaultValue ? "1" : "0").ToInt64() != 0;
}

void ZPluginConfiguration::Set(const ZString& attribute, bool value) const {
    ZCreatePath(ZGetSystemPath(ZSystemPath::UserData));
    ChangeDocument(path, [&](ZXMLItem& document) { document.SetIntAttribute(attribute, value); });
}
