#include "plugins/equalizer/areas.h"

#include <algorithm>

#include "plugins/equalizer/equalizer_base.h"

void ZAreas::Item::Store(const ZStoreContext& context) {
    context.Child("Min").AlwaysValue("value", minimum, 2);
    context.Child("Max").AlwaysValue("value", maximum, 2);
    context.AlwaysValue("Color", color, ZColor::ParseHex({}));
    context.AlwaysValue("Enabled", enabled, 1);
    context.Value("Row", row);
    context.Value("Height", height);
    context.Value("Name", name);

    minimum = std::clamp(minimum, ZEqualizerBase::MinFrequency, ZEqualizerBase::MaxFrequency);
    maximum = std::clamp(maximum, ZEqualizerBase::MinFrequency, ZEqualizerBase::MaxFrequency);
    enabled &= 3;
    row = std::clamp(row, 0, 16);
    height = std::clamp(height, 1, 16);
}

void ZAreas::Store(const ZStoreContext& context) {
    ZLockGuard guard(lock);
    context.Children("Item", items, [](const ZStoreContext& element, Item& item) { item.Store(element); });
    context.Value("RowHeight", rowHeight, 20);
    context.Value("FromTop", fromTop, false);
    context.Value("InvertRows", invertRows, false);
    context.Value("MaximizeRows", maximizeRows, false);
    context.Value("Alpha", opacity, 0.5);

    rowHeight = std::clamp(rowHeight, 2, 64);
    opacity = std::clamp(opacity, 0.0, 1.0);
}
