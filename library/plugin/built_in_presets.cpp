#include "plugin/built_in_presets.h"

#include <mutex>

#include "core/exception.h"
#include "core/files/resource_package.h"

template <typename Read>
void ZBuiltInPresets::Load(Read read) {
    ZBoundary("ZAudioPlugin::LoadBuiltInPresets", [&] {
        auto loaded = std::make_unique<ZXMLItem>();
        read(*loaded);
        if (!loaded->IsComplete()) return;
        items.Clear();
        document = std::move(loaded);
        for (ZXmlChildIterator walk(*document, "preset"); ZXMLItem* const item = walk.Next();)
            items.Add(item);
    });
}

ZBuiltInPresets::ZBuiltInPresets(ZResourcePackage& resources) {
    const ZString id = "zpresets";
    if (!resources.HasResource(id)) return;
    // A resource has one reader at a time, and hosts make plug-ins on several threads.
    static std::mutex mutex;
    std::lock_guard guard(mutex);
    Load([&](ZXMLItem& item) { item.Load(resources.FindResource(id).Open()); });
}

ZBuiltInPresets::~ZBuiltInPresets() = default;

const ZList<ZXMLItem*>& ZBuiltInPresets::GetItems() {
    for (const ZString& path : std::exchange(unreadFiles, {}))
        Load([&](ZXMLItem& item) { item.LoadFromFile(path); });
    return items;
}
