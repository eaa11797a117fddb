// Filled polygons, scanned row by row.

#include <algorithm>
#include <tuple>

#include "gui/raster/bitmap.h"
#include "gui/raster/pixel_operations.h"

namespace {

// A side of the polygon that is not horizontal, with its place on the present row. Far points are allowed, so
// that products need more than 64 bits.
struct ZPolygonEdge {
    ZPolygonEdge(ZBitmap::Point from, ZBitmap::Point to)
        : upper(from.y < to.y ? from : to), lower(from.y < to.y ? to : from), downward(from.y < to.y) {}

    void MoveToRow(int y) {
        const int64_t width = int64_t{lower.x} - upper.x, height = int64_t{lower.y} - upper.y;
        const int64_t row = int64_t{y} - upper.y;
        x = static_cast<int>(upper.x + __int128{width} * row / height);
        isNew = row == 0;
        const double slope = static_cast<double>(width) / static_cast<double>(height);
        beside = upper.x + slope * (static_cast<double>(row) + (isNew ? 0.5 : -0.5));
    }

    // From left to right. Of edges that meet in a pixel, those from above come first.
    bool operator<(const ZPolygonEdge& other) const {
        return std::tie(x, isNew, beside) < std::tie(other.x, other.isNew, other.beside);
    }

    ZBitmap::Point upper;
    ZBitmap::Point lower;
    bool downward;
    int x = 0;
    bool isNew = true;  // begins on this row
    double beside = 0;  // the place half a row away, where edges that meet have not met yet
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
        if (!std::is_sorted(active.begin(), active.end())) std::sort(active.begin(), active.end());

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
