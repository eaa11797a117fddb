#pragma once

#include "core/list.h"
#include "core/text/string.h"

class ZStoreContext;
class ZXMLItem;

// The short list of presets that a musician plays from. The user keeps it in a file for each product; the
// state remembers which one is current, and whether the editor shows all controls in place of the list.
class ZActivePresets {
public:
    // Without the file the list is empty.
    void Load(const ZString& fileName);
    void Store(const ZStoreContext& context);

    int GetCount() const { return presets.Count(); }
    const ZString& GetName(int index) const { return presets[index].name; }
    // False when the list lacks the current preset, as may happen with a state from another machine.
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
