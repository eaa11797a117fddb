#include "presets/preset_tree.h"

#include <algorithm>

#include "presets/preset_document.h"

ZPresetTree::ZPresetTree(ZXMLItem& folderElement) : element(folderElement) {
    Refresh();
}

void ZPresetTree::Refresh() {
    ZList<ZXMLItem*> folders;
    for (ZXmlChildIterator walk(element, ZPresetDocument::Folder); ZXMLItem* const folder = walk.Next();)
        folders.Add(folder);
    for (int i = GetChildCount() - 1; i >= 0; --i) {
        // Compares addresses only, since the element may have been deleted.
        const auto found = std::ranges::find(folders, &GetChild(i)->element);
        if (found == folders.end()) {
            RemoveChildAt(i);
        } else {
            GetChild(i)->Refresh();
            folders.erase(found);
        }
    }
    for (ZXMLItem* const folder : folders) NewChild(*folder);
}

ZPresetTree* ZPresetTree::FindItem(const ZXMLItem& folderElement) {
    if (&element == &folderElement) return this;
    for (int i = 0; i < GetChildCount(); ++i)
        if (ZPresetTree* const found = GetChild(i)->FindItem(folderElement)) return found;
    return nullptr;
}

ZString ZPresetTree::GetText() const {
    return GetParent() ? element.GetAttribute(ZPresetDocument::FolderName) : ZString();
}

ZContent ZPresetTree::GetContent() const {
    if (GetParent()) return ZMakeRowContent(GetText());
    ZContent content = ZMakeRowContent(ZTranslate("Default"));
    content.Edit().font = static_cast<int>(ZStdFont::Italic);
    return content;
}
