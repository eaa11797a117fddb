#pragma once

#include <memory>

#include "core/list.h"
#include "core/text/string.h"

class ZResourcePackage;
class ZXMLItem;

// The presets that a plug-in has from its start: the elements "preset" at the top of one document. A document
// that is missing or damaged changes nothing.
class ZBuiltInPresets {
public:
    // Takes the presets of the resource "zpresets".
    explicit ZBuiltInPresets(ZResourcePackage& resources);
    ~ZBuiltInPresets();

    // The file is read only when the presets are first needed: a musician's collection may be large, and most
    // instances never need it.
    void LoadFromFile(const ZString& path) { unreadFiles.Add(path); }
    // Good until the next load.
    const ZList<ZXMLItem*>& GetItems();

private:
    template <typename Read>
    void Load(Read read);

    std::unique_ptr<ZXMLItem> document;
    ZList<ZXMLItem*> items;
    ZList<ZString> unreadFiles;
};
