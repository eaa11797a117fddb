// Filled polygons, scanned row by row.

#include <algorithm>

#include "gui/raster/bitmap.h"
#include "gui/raster/pixel_operations.h"

namespace {

// A side of the polygon that is not horizontal, with its place on the present row. Far points are allowed, so
// that products need more than 64 bits.
struct ZPolygonEdge {
    ZPolygonEdge(ZBitmap::Point from, ZBitmap::Point to)
        : upper(from.y < to.y ? from : to), lower(from.y < to.y ? to : from) {}

    void MoveToRow(int y) {
        const int64_t width = int64_t{lower.x} - upper.x, height = int64_t{lower.y} - upper.y;
        const int64_t row = int64_t{y} - upper.y;
        x = static_cast<int>(upper.x + __int128{width} * row / height);
    }

    bool operator<(const ZPolygonEdge& other) const { return x < other.x; }

    ZBitmap::Point upper;
    ZBitmap::Point lower;
    int x = 0;
};

using Edges = std::vector<ZPolygonEdge>;

Edges CollectEdges(const ZBitmap::Points& points) {
    Edges edges;
    edges.reserve(points.size());
    for (int i = 0; i < points.Count(); ++i) {
        const ZBitmap::Point previous = points[i ? i - 1 : points.Count() - 1];
        if (previous.y != points[i].y) edges.emplace_back(previous, points[i]);
    }
    std::sort(edges.begin(), edges.end(),
              [](const ZPolygonEdge& a, const ZPolygonEdge& b) { return a.upper.y < b.upper.y; });
    return edges;
}

struct Span {
    int left;
    int right;
    auto operator<=>(const Span&) const = default;
};

// Adds a span between each pair of chosen edges. The edges are sorted from left to right.
template <typename Choice>
void AddSpans(const Edges& edges, Choice isChosen, std::vector<Span>& spans) {
    bool isInside = false;
    for (const ZPolygonEdge& edge : edges) {
        if (!isChosen(edge)) continue;
        if (isInside)
            spans.back().right = edge.x;
        else
            spans.push_back({edge.x, edge.x});
        isInside = !isInside;
    }
}

}  // namespace

template <ZColorOp Op>
void ZBitmap::FillPolygon(const Points& points, ZColor color) {
    const Edges edges = CollectEdges(points);
    if (edges.empty() || clip.IsEmpty()) return;

    auto next = edges.begin();
    Edges active;
    std::vector<Span> spans;
    for (int y = std::max(next->upper.y, clip.top); y <= clip.bottom; ++y) {
        std::erase_if(active, [y](const ZPolygonEdge& edge) { return edge.lower.y < y; });
        for (; next != edges.end() && next->upper.y <= y; ++next)
            if (next->lower.y >= y) active.push_back(*next);
        if (active.empty()) return;
        for (ZPolygonEdge& edge : active) edge.MoveToRow(y);
        if (!std::is_sorted(active.begin(), active.end())) std::sort(active.begin(), active.end());

        // At a corner the shape differs just above and just below the row; the row shows both.
        spans.clear();
        AddSpans(
            active, [y](const ZPolygonEdge& edge) { return edge.lower.y > y; }, spans);
        AddSpans(
            active, [y](const ZPolygonEdge& edge) { return edge.upper.y < y; }, spans);
        std::sort(spans.begin(), spans.end());

        int undrawn = clip.left;
        for (const Span& span : spans) {
            const int left = std::max(span.left, undrawn), right = std::min(span.right, clip.right);
            if (left > right) continue;
            ZDrawRow<Op>(Row(y) + left, right - left + 1, color, uint8_t{255});
            undrawn = right + 1;
        }
    }
}

#define INSTANCE(Op) template void ZBitmap::FillPolygon<ZColorOp::Op>(const Points&, ZColor);
Z_FOR_EACH_COLOR_OP(INSTANCE)
#undef INSTANCE
