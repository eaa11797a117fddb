#pragma once

#include "core/threads/synchronizer.h"
#include "values/store_context.h"

// Named, coloured frequency ranges that help the user to find the way in the spectrum. They are drawn as bars
// in rows behind the equalizer's curve and do nothing to the sound.
struct ZAreaSettings {
    struct Item {
        void Store(const ZStoreContext& context);

        ZString name = "Undefined";
        double minimum = 2;  // log10 of hertz, like the maximum
        double maximum = 2;
        ZColor color{255, 0, 0, 100};
        int enabled = 3;  // 0 hides the area
        int row = 0;
        int height = 1;  // in rows
    };

    void Store(const ZStoreContext& context);

    ZList<Item> items;
    int rowHeight = 20;
    bool fromTop = false;
    bool invertRows = false;
    bool maximizeRows = false;
    double opacity = 0.5;
};

// The areas of an equalizer, behind a lock: a host may store them while they are drawn or edited.
class ZAreas {
public:
    ZAreaSettings Get() const;
    void Set(ZAreaSettings newSettings);
    void Store(const ZStoreContext& context);

private:
    mutable ZLock lock;
    ZAreaSettings settings;
};
