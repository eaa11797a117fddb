#include "plugin/shell/active_presets.h"

#include "core/streams/memory_stream.h"
#include "values/store_context.h"

void ZActivePresets::Load(const ZString& fileName) {
    presets.Clear();
    ZXMLItem document;
    try {
        document.LoadFromFile(fileName);
    } catch (const ZException&) {
        return;
    }
    ZXmlChildIterator items(document, "preset");
    while (const ZXMLItem* item = items.Next()) presets.Add({item->GetAttribute("Name"), item->GetText()});
}

void ZActivePresets::Store(const ZStoreContext& context) {
    if (!context.HasChild("ActivePreset")) {
        editing = true;
        return;
    }
    const ZStoreContext item = context.Child("ActivePreset");
    item.Value("Edit", editing, false);
    item.Value("CurrentActivePreset", current, 0);
}

bool ZActivePresets::GetCurrentSettings(ZXMLItem& settings) const {
    if (current < 0 || current >= presets.Count()) return false;
    ZXMLItem digits;
    digits.SetText(presets[current].settings);
    ZMemoryStream document;
    digits.GetTextToStream(document, false);
    return settings.Load(document);
}
