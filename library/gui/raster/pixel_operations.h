#pragma once

#include <emmintrin.h>

#include <algorithm>
#include <bit>

#include "gui/raster/color_model.h"
#include "gui/raster/color_op.h"

// The formulas of the blend modes, called laws here, one for each ZColorOp. Every primitive draws through
// ZDrawPixel and ZDrawRow and is compiled once per operation.
//
// A colour takes part with a weight of 0 to 255: its alpha times how much of the pixel is covered, or times
// the opacity of a blit. Most laws are plain arithmetic on 16-bit lanes, which hold the channels of two
// pixels; the few that divide or compare whole colours take one pixel at a time. Shifts by 8 stand for
// divisions by 255, so 255 at full weight becomes 254.

using ZLanes = uint16_t __attribute__((vector_size(16)));

// The alpha of each pixel in all of its lanes.
inline ZLanes ZAlphaLanes(ZLanes pixels) {
    return ZLanes(_mm_shufflehi_epi16(_mm_shufflelo_epi16(__m128i(pixels), 0xFF), 0xFF));
}

constexpr int ZPixelWeight(int alpha, int factor) {
    return (alpha + 1) * factor >> 8;
}

// A weight of 0 changes nothing.
constexpr int ZMix(int drawn, int target, int weight) {
    return (drawn * weight + target * (weight ? 255 - weight : 256)) >> 8;
}
inline ZLanes ZMix(ZLanes drawn, ZLanes target, ZLanes weight) {
    return (drawn * weight + target * (255 - weight - ZLanes(weight == 0))) >> 8;
}
constexpr ZColor ZMix(ZColor drawn, ZColor target, int weight) {
    return ZColor(ZMix(drawn.red, target.red, weight), ZMix(drawn.green, target.green, weight),
                  ZMix(drawn.blue, target.blue, weight), target.alpha);
}

template <ZColorOp Op>
inline constexpr bool ZIsPixelLaw =
    Op == ZColorOp::Color || Op == ZColorOp::Lighten || Op == ZColorOp::Darken ||
    Op == ZColorOp::IncContrast || Op == ZColorOp::DecContrast || Op == ZColorOp::LightenByContrast ||
    Op == ZColorOp::DarkenByContrast;

template <ZColorOp Op>
constexpr ZColor ZPixelLaw(ZColor drawn, ZColor target, int weight) {
    const auto eachChannel = [&](auto law) {
        return ZColor(law(drawn.red, target.red), law(drawn.green, target.green),
                      law(drawn.blue, target.blue), target.alpha);
    };
    const auto byte = [](int value) { return std::clamp(value, 0, 255); };

    if constexpr (Op == ZColorOp::Color) {
        const ZHSV old = ZGetHSV(target);
        return ZMix(ZSetHSV(drawn, {ZGetHSV(drawn).hue, old.saturation, old.value}), target, weight);
    } else if constexpr (Op == ZColorOp::Lighten || Op == ZColorOp::Darken) {
        const int strength = std::max({drawn.red, drawn.green, drawn.blue});
        const int value = std::max({target.red, target.green, target.blue});
        const int newValue = Op == ZColorOp::Lighten
                                 ? std::min(255, value + ZPixelWeight(strength, weight))
                                 : std::max(0, value - ZPixelWeight(255 - strength, weight));
        return eachChannel([&](int, int d) { return value ? d * newValue / value : newValue; });
    } else if constexpr (Op == ZColorOp::IncContrast) {
        return eachChannel(
            [&](int c, int d) { return ZMix(byte(127 + (4335 - 16 * c) * (d - 127) / 255), d, weight); });
    } else if constexpr (Op == ZColorOp::DecContrast) {
        return eachChannel([&](int c, int d) { return ZMix(byte(127 + c * (d - 127) / 255), d, weight); });
    } else if constexpr (Op == ZColorOp::LightenByContrast) {
        return eachChannel([&](int c, int d) {
            const int dodge = ZPixelWeight(c, weight);
            return dodge == 255 ? 255 : std::min(255, d * 255 / (255 - dodge));
        });
    } else {
        static_assert(Op == ZColorOp::DarkenByContrast);
        return eachChannel([&](int c, int d) {
            const int burn = ZPixelWeight(255 - c, weight);
            return burn == 255 ? 0 : byte((d - burn) * 255 / (255 - burn));
        });
    }
}

// Lanes in the order blue, green, red, alpha, blue … Most laws keep the target's alpha: it takes part with
// weight 0. A result above 255 is clamped when the lanes become bytes again.
template <ZColorOp Op>
inline ZLanes ZLaneLaw(ZLanes drawn, ZLanes target, ZLanes weight) {
    constexpr ZLanes colorLanes = {0xFFFF, 0xFFFF, 0xFFFF, 0, 0xFFFF, 0xFFFF, 0xFFFF, 0};
    const ZLanes colorWeight = weight & colorLanes;
    const auto subtract = [](ZLanes a, ZLanes b) { return ZLanes(_mm_subs_epu16(__m128i(a), __m128i(b))); };

    if constexpr (Op == ZColorOp::Alphablend) {
        return ZMix(drawn, target, colorWeight);
    } else if constexpr (Op == ZColorOp::Modulate) {
        return ZMix((target + 1) * drawn >> 8, target, colorWeight);
    } else if constexpr (Op == ZColorOp::Copy) {
        return (drawn & colorLanes) | (weight & ~colorLanes);
    } else if constexpr (Op == ZColorOp::Overlay) {
        const auto transparent = ZLanes(ZAlphaLanes(target) == 0);
        const ZLanes mixed = ZMix(drawn, target, colorWeight) + (weight & ~colorLanes);
        return (ZLaneLaw<ZColorOp::Copy>(drawn, target, weight) & transparent) | (mixed & ~transparent);
    } else if constexpr (Op == ZColorOp::Invert) {
        return ZMix(255 - target, target, colorWeight);
    } else if constexpr (Op == ZColorOp::Add) {
        return target + ((drawn + 1) * colorWeight >> 8);
    } else if constexpr (Op == ZColorOp::Subtract) {
        return subtract(target, (drawn + 1) * colorWeight >> 8);
    } else if constexpr (Op == ZColorOp::Difference) {
        return ZMix(subtract(drawn, target), target, colorWeight);
    } else {
        static_assert(Op == ZColorOp::AddAndOverflow);
        return (target + (drawn & colorLanes)) & 255;
    }
}

// Draws four neighbouring pixels. There is one factor for each byte.
template <ZColorOp Op>
inline __m128i ZDrawFour(__m128i drawn, __m128i target, __m128i factors) {
    const __m128i zero = _mm_setzero_si128();
    const auto two = [](__m128i c, __m128i d, __m128i factor) {
        return __m128i(
            ZLaneLaw<Op>(ZLanes(c), ZLanes(d), (ZAlphaLanes(ZLanes(c)) + 1) * ZLanes(factor) >> 8));
    };
    return _mm_packus_epi16(two(_mm_unpacklo_epi8(drawn, zero), _mm_unpacklo_epi8(target, zero),
                                _mm_unpacklo_epi8(factors, zero)),
                            two(_mm_unpackhi_epi8(drawn, zero), _mm_unpackhi_epi8(target, zero),
                                _mm_unpackhi_epi8(factors, zero)));
}

// Draws a colour into one pixel. The factor is the coverage of a shape or the opacity of a blit.
template <ZColorOp Op>
inline void ZDrawPixel(ZColor& target, ZColor drawn, uint8_t factor) {
    const int weight = ZPixelWeight(drawn.alpha, factor);
    if constexpr (ZIsPixelLaw<Op>) {
        target = ZPixelLaw<Op>(drawn, target, weight);
    } else {
        const auto lanes = [](ZColor color) {
            return ZLanes(
                _mm_unpacklo_epi8(_mm_cvtsi32_si128(std::bit_cast<int>(color)), _mm_setzero_si128()));
        };
        const auto result = __m128i(
            ZLaneLaw<Op>(lanes(drawn), lanes(target), ZLanes(_mm_set1_epi16(static_cast<short>(weight)))));
        target = std::bit_cast<ZColor>(_mm_cvtsi128_si32(_mm_packus_epi16(result, result)));
    }
}

// The colours and the factors of a row: one for all pixels, or an array with one for each.
inline ZColor ZPixelAt(ZColor color, int) {
    return color;
}
inline ZColor ZPixelAt(const ZColor* colors, int index) {
    return colors[index];
}
inline __m128i ZFourAt(ZColor color, int) {
    return _mm_set1_epi32(std::bit_cast<int>(color));
}
inline __m128i ZFourAt(const ZColor* colors, int index) {
    return _mm_loadu_si128(reinterpret_cast<const __m128i*>(colors + index));
}
inline uint8_t ZFactorAt(uint8_t factor, int) {
    return factor;
}
inline uint8_t ZFactorAt(const uint8_t* factors, int index) {
    return factors[index];
}
inline __m128i ZFourFactorsAt(uint8_t factor, int) {
    return _mm_set1_epi8(static_cast<char>(factor));
}
inline __m128i ZFourFactorsAt(const uint8_t* factors, int index) {
    const __m128i four = _mm_loadu_si32(factors + index);
    const __m128i pairs = _mm_unpacklo_epi8(four, four);
    return _mm_unpacklo_epi16(pairs, pairs);
}

// Draws into neighbouring pixels of a row: one colour or a row of colours, with one factor or a row of
// factors.
template <ZColorOp Op, typename Drawn, typename Factors>
inline void ZDrawRow(ZColor* target, int count, Drawn drawn, Factors factors) {
    int x = 0;
    if constexpr (!ZIsPixelLaw<Op>) {
        for (; x + 4 <= count; x += 4) {
            __m128i* const four = reinterpret_cast<__m128i*>(target + x);
            _mm_storeu_si128(
                four, ZDrawFour<Op>(ZFourAt(drawn, x), _mm_loadu_si128(four), ZFourFactorsAt(factors, x)));
        }
    }
    for (; x < count; ++x) ZDrawPixel<Op>(target[x], ZPixelAt(drawn, x), ZFactorAt(factors, x));
}

// Instantiates a primitive for all blend modes: INSTANCE is a macro that takes the name of one.
#define Z_FOR_EACH_COLOR_OP(INSTANCE) \
    INSTANCE(Alphablend)              \
    INSTANCE(Modulate)                \
    INSTANCE(Copy)                    \
    INSTANCE(Overlay)                 \
    INSTANCE(Color)                   \
    INSTANCE(Invert)                  \
    INSTANCE(Add)                     \
    INSTANCE(Subtract)                \
    INSTANCE(Lighten)                 \
    INSTANCE(Darken)                  \
    INSTANCE(Difference)              \
    INSTANCE(IncContrast)             \
    INSTANCE(DecContrast)             \
    INSTANCE(LightenByContrast)       \
    INSTANCE(DarkenByContrast)        \
    INSTANCE(AddAndOverflow)
