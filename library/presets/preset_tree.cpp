#include "presets/preset_tree.h"

#include "presets/preset_document.h"

ZPresetTree::ZPresetTree(ZXMLItem& folderElement) : element(folderElement) {
    BuildFromXml();
}

void ZPresetTree::BuildFromXml() {
    for (ZXmlChildIterator walk(element, ZPresetDocument::Folder); ZXMLItem* const folder = walk.Next();)
        NewChild(*folder);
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
