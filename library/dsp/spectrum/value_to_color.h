#pragma once

#include <algorithm>
#include <array>

#include "values/store_context.h"

// A colour gradient for levels from 0 on. The last colour is reached at a level of (Count − 1) / Count.
template <int Count>
struct ZValueToColor {
    ZColor GetColor(double value) const {
        // NaN gets the first colour, too.
        const double position = value > 0 ? std::min<double>(Count * value, Count - 1) : 0;
        const int index = std::min(static_cast<int>(position), Count - 2);
        const int weight = static_cast<int>((position - index) * 255);
        const auto mix = [weight](int from, int to) { return (to * weight + from * (255 - weight)) >> 8; };
        const ZColor& a = colors[index];
        const ZColor& b = colors[index + 1];
        return {mix(a.red, b.red), mix(a.green, b.green), mix(a.blue, b.blue), mix(a.alpha, b.alpha)};
    }

    void Store(const ZStoreContext& context) {
        for (int i = 0; i < Count; ++i) context.Value("Color" + ZString::FromInteger(i), colors[i]);
    }

    bool operator==(const ZValueToColor&) const = default;

    std::array<ZColor, Count> colors;
};
