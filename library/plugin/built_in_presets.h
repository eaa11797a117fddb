#pragma once

#include <memory>

#include "core/list.h"

class ZResourcePackage;
class ZString;
class ZXMLItem;

// The presets that a plug-in has from its start: the elements "preset" at the top of one document. A document
// that is missing or damaged changes nothing.
class ZBuiltInPresets {
public:
    // Those of the resource "zpresets".
    explicit ZBuiltInPresets(ZResourcePackage& resources);
    ~ZBuiltInPresets();

    void LoadFromFile(const ZString& path);
    // Good until the next load.
    const ZList<ZXMLItem*>& GetItems() const { return items; }

private:
    template <typename Read>
    void Load(Read read);

    std::unique_ptr<ZXMLItem> document;
    ZList<ZXMLItem*> items;
};
