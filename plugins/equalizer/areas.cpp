#include "plugins/equalizer/areas.h"

#include "plugins/equalizer/equalizer_base.h"

void ZAreaSettings::Item::Store(const ZStoreContext& context) {
    context.Child("Min")
        .Within(ZEqualizerBase::MinFrequency, ZEqualizerBase::MaxFrequency)
        .AlwaysValue("value", minimum, 2);
    context.Child("Max")
        .Within(ZEqualizerBase::MinFrequency, ZEqualizerBase::MaxFrequency)
        .AlwaysValue("value", maximum, 2);
    context.AlwaysValue("Color", color, ZColor::ParseHex({}));
    context.AlwaysValue("Enabled", enabled, 1);
    enabled &= 3;
    context.Within(0, 16).Value("Row", row);
    context.Within(1, 16).Value("Height", height);
    context.Value("Name", name);
}

void ZAreaSettings::Store(const ZStoreContext& context) {
    context.Children("Item", items, [](const ZStoreContext& element, Item& item) { item.Store(element); });
    context.Within(2, 64).Value("RowHeight", rowHeight, 20);
    context.Value("FromTop", fromTop, false);
    context.Value("InvertRows", invertRows, false);
    context.Value("MaximizeRows", maximizeRows, false);
    context.Within(0, 1).Value("Alpha", opacity, 0.5);
}

ZAreaSettings ZAreas::Get() const {
    ZLockGuard guard(lock);
    return settings;
}

void ZAreas::Set(ZAreaSettings newSettings) {
    ZLockGuard guard(lock);
    settings = std::move(newSettings);
}

void ZAreas::Store(const ZStoreContext& context) {
    ZLockGuard guard(lock);
    settings.Store(context);
}
