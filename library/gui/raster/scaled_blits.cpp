// Pictures drawn at another size, with bilinear sampling.

#include <algorithm>
#include <cmath>

#include "gui/raster/bitmap.h"
#include "gui/raster/pixel_operations.h"

namespace {

// Which source positions the pixels of the target show, for one direction. The arithmetic is single precision
// throughout, and positions are multiplied, not added up, so that a clipped picture shows the same samples as
// a whole one.
struct SourceAxis {
    // The first and the last pixel of the source lie exactly on the first and the last pixel of the target.
    static SourceAxis Scaled(int first, int last, int clipFirst, int clipLast, float start, float end,
                             int size) {
        if (first > last || !(start <= end) || start >= static_cast<float>(size)) return {};
        const float step = first == last ? 0 : (end - start) / static_cast<float>(int64_t{last} - first);
        const float pixelsPerStep = step == 0 ? 0 : 1 / step;
        SourceAxis axis{first, last, start, step};
        if (axis.first < clipFirst) {
            axis.start += static_cast<float>(clipFirst - axis.first) * step;
            axis.first = clipFirst;
        }
        if (axis.start < 0) {
            axis.first -= static_cast<int64_t>(axis.start * pixelsPerStep);
            axis.start = 0;
        }
        if (axis.last > clipLast) {
            end -= static_cast<float>(axis.last - clipLast) * step;
            axis.last = clipLast;
        }
        if (end >= static_cast<float>(size)) {
            const float pixelsLeft = (static_cast<float>(size - 1) - axis.start) * pixelsPerStep;
            axis.last = std::min(axis.last, axis.first + static_cast<int64_t>(pixelsLeft));
        }
        return axis;
    }

    // Repeats the part from start to end without scaling it. Clipping does not move the tiles.
    static SourceAxis Tiled(int first, int last, int clipFirst, int clipLast, int start, int end, int size) {
        if (first > last || start > end) return {};
        start = std::max(start, 0);
        end = std::min(end, size - 1);
        if (start > end) return {};
        SourceAxis axis{std::max(first, clipFirst), std::min(last, clipLast), static_cast<float>(start), 1};
        axis.period = end - start + 1;
        axis.phase = axis.first - first;
        return axis;
    }

    float At(int index) const {
        const int64_t steps = period ? (phase + index) % period : index;
        return start + step * static_cast<float>(steps);
    }

    int64_t first = 0;
    int64_t last = -1;
    float start = 0;
    float step = 0;
    int64_t period = 0;
    int64_t phase = 0;
};

// Between which two pixels a position lies, and how much the second one counts. Where the source has only one
// pixel, both are the same.
struct Neighbours {
    Neighbours() = default;
    Neighbours(float position, int size) {
        first = std::clamp(static_cast<int>(position), 0, std::max(size - 2, 0));
        weight = static_cast<uint16_t>(std::clamp((position - static_cast<float>(first)) * 255, 0.f, 255.f));
    }

    int first;
    uint16_t weight;
};

// Samples a row between two source rows. Each mix of two pixels loses up to one level of each channel, so
// a source with a single row or column is mixed less often.
class RowSampler {
public:
    RowSampler(const ZBitmap& source, Neighbours row)
        : upper(source.Row(row.first)),
          lower(source.Row(std::min(row.first + 1, source.Height() - 1))),
          singleColumn(source.Width() == 1),
          singleRow(source.Height() == 1),
          rowWeights(Weights(row.weight)) {}

    void Sample(const Neighbours* columns, int count, ZColor* samples) const {
        if (singleColumn || singleRow) {
            for (int i = 0; i < count; ++i) samples[i] = SampleThin(columns[i]);
            return;
        }
        for (int i = 0; i < count; ++i) {
            const __m128i up = LoadTwo(upper + columns[i].first);
            const __m128i low = LoadTwo(lower + columns[i].first);
            const __m128i pairs = _mm_unpacklo_epi32(up, low);
            const __m128i zero = _mm_setzero_si128();
            // The left pixels of both rows, and the right ones.
            const auto left = ZLanes(_mm_unpacklo_epi8(pairs, zero));
            const auto right = ZLanes(_mm_unpackhi_epi8(pairs, zero));
            const auto weight = ZLanes(_mm_set1_epi16(static_cast<short>(columns[i].weight)));
            const ZLanes weighted = ((right * weight + left * (255 - weight)) >> 8) * rowWeights;
            const ZLanes sum = weighted + ZLanes(_mm_unpackhi_epi64(__m128i(weighted), __m128i(weighted)));
            const auto sample = __m128i(sum >> 8);
            samples[i] = std::bit_cast<ZColor>(_mm_cvtsi128_si32(_mm_packus_epi16(sample, sample)));
        }
    }

private:
    static __m128i LoadTwo(const ZColor* pixels) {
        return _mm_loadl_epi64(reinterpret_cast<const __m128i*>(pixels));
    }

    static ZLanes Weights(uint16_t weight) {
        const uint16_t rest = 255 - weight;
        return ZLanes{rest, rest, rest, rest, weight, weight, weight, weight};
    }

    static ZColor Mix(ZColor first, ZColor second, int weight) {
        const auto mix = [weight](int a, int b) { return (b * weight + a * (255 - weight)) >> 8; };
        return ZColor(mix(first.red, second.red), mix(first.green, second.green),
                      mix(first.blue, second.blue), mix(first.alpha, second.alpha));
    }

    ZColor SampleThin(Neighbours column) const {
        const int next = singleColumn ? column.first : column.first + 1;
        const ZColor up = singleColumn ? upper[0] : Mix(upper[column.first], upper[next], column.weight);
        const ZColor low =
            singleRow ? upper[column.first] : Mix(lower[column.first], lower[next], column.weight);
        return Mix(up, low, rowWeights[4]);
    }

    const ZColor* upper;
    const ZColor* lower;
    bool singleColumn;
    bool singleRow;
    ZLanes rowWeights;
};

template <ZColorOp Op>
void Stretch(ZBitmap& target, const ZBitmap& source, const SourceAxis& across, const SourceAxis& down,
             uint8_t opacity) {
    if (across.first > across.last || down.first > down.last) return;
    constexpr int stripWidth = 256;
    Neighbours columns[stripWidth];
    ZColor samples[stripWidth];
    const int width = static_cast<int>(across.last - across.first) + 1;
    for (int strip = 0; strip < width; strip += stripWidth) {
        const int count = std::min(stripWidth, width - strip);
        for (int i = 0; i < count; ++i) columns[i] = Neighbours(across.At(strip + i), source.Width());
        for (int64_t y = down.first; y <= down.last; ++y) {
            const Neighbours row(down.At(static_cast<int>(y - down.first)), source.Height());
            RowSampler(source, row).Sample(columns, count, samples);
            ZDrawRow<Op>(target.Row(static_cast<int>(y)) + across.first + strip, count,
                         static_cast<const ZColor*>(samples), opacity);
        }
    }
}

}  // namespace

ZColor ZBitmap::GetPixelBilinear(float x, float y) const {
    if (IsIndexed()) return ToTrueColor().GetPixelBilinear(x, y);
    const Neighbours column(x, width), row(y, height);
    ZColor sample;
    RowSampler(*this, row).Sample(&column, 1, &sample);
    return sample;
}

template <ZColorOp Op>
void ZBitmap::StretchBlt(const ZRect& rect, const ZBitmap& source, float left, float top, float right,
                         float bottom, uint8_t opacity) {
    if (source.IsIndexed())
        return StretchBlt<Op>(rect, source.ToTrueColor(), left, top, right, bottom, opacity);
    Stretch<Op>(*this, source,
                SourceAxis::Scaled(rect.left, rect.right, clip.left, clip.right, left, right, source.width),
                SourceAxis::Scaled(rect.top, rect.bottom, clip.top, clip.bottom, top, bottom, source.height),
                opacity);
}

template <ZColorOp Op>
void ZBitmap::StretchBltH(const ZRect& rect, const ZBitmap& source, float left, int top, float right,
                          int bottom, uint8_t opacity) {
    if (source.IsIndexed())
        return StretchBltH<Op>(rect, source.ToTrueColor(), left, top, right, bottom, opacity);
    Stretch<Op>(*this, source,
                SourceAxis::Scaled(rect.left, rect.right, clip.left, clip.right, left, right, source.width),
                SourceAxis::Tiled(rect.top, rect.bottom, clip.top, clip.bottom, top, bottom, source.height),
                opacity);
}

template <ZColorOp Op>
void ZBitmap::StretchBltV(const ZRect& rect, const ZBitmap& source, int left, float top, int right,
                          float bottom, uint8_t opacity) {
    if (source.IsIndexed())
        return StretchBltV<Op>(rect, source.ToTrueColor(), left, top, right, bottom, opacity);
    Stretch<Op>(*this, source,
                SourceAxis::Tiled(rect.left, rect.right, clip.left, clip.right, left, right, source.width),
                SourceAxis::Scaled(rect.top, rect.bottom, clip.top, clip.bottom, top, bottom, source.height),
                opacity);
}

#define INSTANCE(Op)                                                                                       \
    template void ZBitmap::StretchBlt<ZColorOp::Op>(const ZRect&, const ZBitmap&, float, float, float,     \
                                                    float, uint8_t);                                       \
    template void ZBitmap::StretchBltH<ZColorOp::Op>(const ZRect&, const ZBitmap&, float, int, float, int, \
                                                     uint8_t);                                             \
    template void ZBitmap::StretchBltV<ZColorOp::Op>(const ZRect&, const ZBitmap&, int, float, int, float, \
                                                     uint8_t);
Z_FOR_EACH_COLOR_OP(INSTANCE)
#undef INSTANCE
