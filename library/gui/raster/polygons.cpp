// Filled polygons, scanned row by row.

#include <algorithm>

#include "gui/raster/bitmap.h"
#include "gui/raster/pixel_operations.h"

namespace {

// A side of the polygon that is not horizontal, with its place on the present row. Far points are allowed, so
// that products need more than 64 bits.
struct ZPolygonEdge {
    ZPolygonEdge(ZBitmap::Point from, ZBitmap::Point to)
        : upper(from.y < to.y ? from : to),
          lower(from.y < to.y ? to : from),
          x(upper.x),
          downward(from.y < to.y) {}

    void MoveToRow(int y) {
        const auto width = static_cast<__int128>(int64_t{lower.x} - upper.x);
        x = static_cast<int>(upper.x + width * (int64_t{y} - upper.y) / (int64_t{lower.y} - upper.y));
    }

    ZBitmap::Point upper;
    ZBitmap::Point lower;
    int x;
    bool downward;
};

using Edges = std::vector<ZPolygonEdge>;

Edges CollectEdges(const ZBitmap::Points& points) {
    Edges edges;
    edges.reserve(points.size());
    for (int i = 0; i < points.Count(); ++i) {
        const ZBitmap::Point previous = points[i ? i - 1 : points.Count() - 1];
        if (previous.y != points[i].y) edges.emplace_back(previous, points[i]);
    }
    std::sort(edges.begin(), edges.end(), [](const ZPolygonEdge& a, const ZPolygonEdge& b) {
        return a.upper.y != b.upper.y ? a.upper.y < b.upper.y : a.upper.x < b.upper.x;
    });
    return edges;
}

// The end of the span that begins at an edge, as an index. A span ends at the next edge that runs the other
// way; edges that meet at a corner without leaving the shape are passed over.
int FindSpanEnd(const Edges& edges, int start) {
    const int last = static_cast<int>(edges.size()) - 1;
    const bool direction = edges[start].downward;
    int end = start + 1;
    while (end < last) {
        if (end < last - 1 && edges[end].x == edges[end + 1].x &&
            edges[end].downward != edges[end + 1].downward)
            end += 3;
        else if (edges[end].downward != direction)
            break;
        else
            ++end;
    }
    if (end <= last && edges[end].x != edges[end - 1].x)
        while (end < last - 1 && edges[end + 1].downward != direction) ++end;
    return end;
}

}  // namespace

template <ZColorOp Op>
void ZBitmap::FillPolygon(const Points& points, ZColor color) {
    const Edges edges = CollectEdges(points);
    if (edges.empty() || clip.IsEmpty()) return;

    auto next = edges.begin();
    Edges active;
    for (int y = std::max(next->upper.y, clip.top); y <= clip.bottom; ++y) {
        std::erase_if(active, [y](const ZPolygonEdge& edge) { return edge.lower.y < y; });
        for (; next != edges.end() && next->upper.y <= y; ++next)
            if (next->lower.y >= y) active.push_back(*next);
        if (active.empty()) return;
        for (ZPolygonEdge& edge : active) edge.MoveToRow(y);
        const auto byPlace = [](const ZPolygonEdge& a, const ZPolygonEdge& b) { return a.x < b.x; };
        if (!std::is_sorted(active.begin(), active.end(), byPlace))
            std::stable_sort(active.begin(), active.end(), byPlace);

        const int count = static_cast<int>(active.size());
        int left = clip.left;
        for (int i = 0; i < count;) {
            left = std::max(left, active[i].x);
            const int end = FindSpanEnd(active, i);
            const int right = active[std::min(end, count - 1)].x;
            i = end + 1;
            if (left > clip.right || right < clip.left) continue;
            const int last = std::max(left, std::min(right, clip.right));
            ZDrawRow<Op>(Row(y) + left, last - left + 1, color, uint8_t{255});
            left = last + 1;
        }
    }
}

#define INSTANCE(Op) template void ZBitmap::FillPolygon<ZColorOp::Op>(const Points&, ZColor);
Z_FOR_EACH_COLOR_OP(INSTANCE)
