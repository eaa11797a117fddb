#include "presets/preset_merge.h"

#include <algorithm>
#include <string>
#include <vector>

#include "core/streams/memory_stream.h"
#include "presets/preset_document.h"

namespace {

std::string GetFolderKey(const ZXMLItem& folder) {
    return folder.GetAttribute(ZPresetDocument::FolderName).ToStdString();
}

// The mark of an online exchange does not count as a change.
std::string GetPresetKey(const ZXMLItem& preset) {
    ZXMLItem content;
    content.Assign(preset);
    content.RemoveAttribute(ZPresetDocument::ExchangeIndex);
    ZMemoryStream bytes;
    content.Save(bytes, ZXMLFormat::Compact);
    return {reinterpret_cast<const char*>(bytes.Data()), static_cast<size_t>(bytes.GetSize())};
}

// The presets or the subfolders of one folder.
class Entries {
public:
    struct Entry {
        std::string key;
        ZXMLItem* element;
    };

    Entries(const ZXMLItem& folder, const char* elementName, std::string (*getKey)(const ZXMLItem&)) {
        for (ZXmlChildIterator walk(folder, elementName); ZXMLItem* const element = walk.Next();) {
            std::string key = getKey(*element);
            // Equal elements get different keys, so that the second one matches the second in another list.
            while (Find(key)) key += '\0';
            entries.push_back({std::move(key), element});
        }
    }

    ZXMLItem* Find(const std::string& key) const {
        const auto found = std::ranges::find(entries, key, &Entry::key);
        return found == entries.end() ? nullptr : found->element;
    }
    auto begin() const { return entries.begin(); }
    auto end() const { return entries.end(); }

private:
    std::vector<Entry> entries;
};

void MergeAttributes(ZXMLItem& ours, const ZXMLItem& before, const ZXMLItem& now) {
    for (const ZAttribute& attribute : now.GetAttributes())
        if (ours.GetAttribute(attribute.name) == before.GetAttribute(attribute.name))
            ours.SetAttribute(attribute.name, attribute.value);
}

void MergePresets(ZXMLItem& ours, const ZXMLItem& before, const ZXMLItem& now) {
    const auto list = [](const ZXMLItem& folder) {
        return Entries(folder, ZPresetDocument::Preset, GetPresetKey);
    };
    const Entries own = list(ours), old = list(before), current = list(now);
    const ZXMLItem nothing;
    for (const auto& [key, preset] : current) {
        const ZXMLItem* const known = old.Find(key);
        if (ZXMLItem* const same = own.Find(key))
            MergeAttributes(*same, known ? *known : nothing, *preset);
        else if (!known)
            ours.AddSubItem({})->Assign(*preset);
    }
    for (const auto& [key, preset] : own)
        if (old.Find(key) && !current.Find(key)) preset->Remove();
}

void MergeSubfolders(ZXMLItem& ours, const ZXMLItem& before, const ZXMLItem& now) {
    const auto list = [](const ZXMLItem& folder) {
        return Entries(folder, ZPresetDocument::Folder, GetFolderKey);
    };
    const Entries own = list(ours), old = list(before), current = list(now);
    const ZXMLItem nothing;
    for (const auto& [key, folder] : current) {
        const ZXMLItem* const known = old.Find(key);
        ZXMLItem* merged = own.Find(key);
        const bool isHere = merged;
        if (!isHere) {
            merged = ours.AddSubItem({});
            merged->Assign(*folder);
            merged->DeleteSubItems();
        }
        ZMergePresetFolder(*merged, known ? *known : nothing, *folder);
        // A folder that was deleted here comes back only with what the other instance has added to it since.
        if (!isHere && known && merged->GetSubItemCount() == 0) merged->Remove();
    }
    for (const auto& [key, folder] : own) {
        if (!old.Find(key) || current.Find(key)) continue;
        ZMergePresetFolder(*folder, *old.Find(key), {});
        if (folder->GetSubItemCount() == 0) folder->Remove();
    }
}

}  // namespace

void ZMergePresetFolder(ZXMLItem& ours, const ZXMLItem& before, const ZXMLItem& now) {
    MergeAttributes(ours, before, now);
    MergePresets(ours, before, now);
    MergeSubfolders(ours, before, now);
}
