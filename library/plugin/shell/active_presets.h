#pragma once

#include "core/list.h"
#include "core/text/string.h"

class ZStoreContext;
class ZXMLItem;

// The short list of presets that a musician plays from. The user keeps it in a file for each product; the
// state remembers which one is current, and whether the settings have left it to be edited freely.
class ZActivePresets {
public:
    // Without the file the list is empty.
    void Load(const ZString& fileName);
    void Store(const ZStoreContext& context);

    int GetCount() const { return presets.Count(); }
    const ZString& GetName(int index) const { return presets[index].name; }
    // False when there is no current preset, which a state from another machine may lead to.
    bool GetCurrentSettings(ZXMLItem& settings) const;

    int current = 0;
    bool editing = false;

private:
    struct Preset {
        ZString name;
        ZString settings;  // a document in hexadecimal digits
    };
    ZList<Preset> presets;
};
