#include "pipeline/outlines/OutlinePainting.h"

#include "engine/RegionObject.h"
#include "imaging/Placement.h"
#include "imaging/bitmap/BitRow.h"
#include "imaging/rects/RectList.h"

#include <algorithm>

namespace {

void paintRect(const Box& rect, Bitmap& target, const Placement& place) {
    if (isEmpty(rect)) return;
    const ColumnSpan columns = placed(rect.left, rect.right, place.columnShift, place.x0, target.width);
    const ColumnSpan rows = placed(rect.top, rect.bottom, place.rowShift, place.y0, target.height);
    for (int y = rows.first; y <= rows.last; y++) Bm_SetBitRange(target.row(y), columns.first, columns.last);
}

struct Edge {
    Point upper, lower;
};

// Upright and slanted edges, and what the polygon covers in a row between them
class PolygonRows {
public:
    PolygonRows(std::span<const Point> corners, const OutlineTarget& target) : target(target) {
        for (size_t i = 0; i < corners.size(); i++) {
            const Point a = corners[i], b = corners[(i + 1) % corners.size()];
            if (a.y != b.y) edges.push_back(a.y < b.y ? Edge{a, b} : Edge{b, a});
        }
    }

    int column(int x) const { return (x >> target.columnShift) - target.x0; }
    int row(int y) const { return (y >> target.rowShift) - target.y0; }

    void paint(int y, const SpanPainter& painter) {
        crossings.clear();
        for (const Edge& edge : edges) {
            const int top = row(edge.upper.y);
            if (y < top || y >= row(edge.lower.y)) continue;
            const int64_t rise = int64_t(y - top) << target.rowShift;
            const int64_t moved = (edge.lower.x - edge.upper.x) * rise / (edge.lower.y - edge.upper.y);
            crossings.push_back(edge.upper.x + int(moved));
        }
        std::sort(crossings.begin(), crossings.end());
        for (size_t i = 0; i + 1 < crossings.size(); i += 2) paintSpan(crossings[i], crossings[i + 1], y, painter);
    }

    void paintSpan(int from, int to, int y, const SpanPainter& painter) const {
        const int first = std::max(column(from), 0), last = std::min(column(to), target.width - 1);
        if (first <= last && y >= 0 && y < target.height) painter(first, last, y);
    }

private:
    const OutlineTarget& target;
    std::vector<Edge> edges;
    std::vector<int> crossings;
};

void widen(Box& bounds, const Box& box, const PageImageDescriptor& map) {
    bounds.left = std::min(bounds.left, std::max(box.left >> map.xShift, 0));
    bounds.top = std::min(bounds.top, std::max(box.top >> map.yShift, 0));
    bounds.right = std::max(bounds.right, std::min(box.right >> map.xShift, map.width - 1));
    bounds.bottom = std::max(bounds.bottom, std::min(box.bottom >> map.yShift, map.height - 1));
}

} // namespace

int Pg_PaintRectList(const RectList& rects, Bitmap& target, int x0, int y0, int columnShift, int rowShift) {
    for (const Box& rect : rects) paintRect(rect, target, {x0, y0, columnShift, rowShift});
    return 0;
}

int Pg_PaintComponentBoxes(std::span<const CcrComponent* const> components, Bitmap& target, int x0, int y0,
                           int columnShift, int rowShift) {
    for (const CcrComponent* component : components) {
        if (!component) continue;
        const Box box{.left = component->left,
                      .top = component->top,
                      .right = component->left + component->width - 1,
                      .bottom = component->top + component->height - 1};
        paintRect(box, target, {x0, y0, columnShift, rowShift});
    }
    return 0;
}

void Pg_FillPolygon(std::span<const Point> corners, const OutlineTarget& target, const SpanPainter& painter) {
    PolygonRows rows(corners, target);
    int firstRow = target.height, lastRow = -1;
    for (size_t i = 0; i < corners.size(); i++) {
        const Point a = corners[i], b = corners[(i + 1) % corners.size()];
        firstRow = std::min(firstRow, rows.row(a.y));
        lastRow = std::max(lastRow, rows.row(a.y));
        if (a.y == b.y) rows.paintSpan(std::min(a.x, b.x), std::max(a.x, b.x), rows.row(a.y), painter);
    }
    for (int y = std::max(firstRow, 0); y < std::min(lastRow, target.height); y++) rows.paint(y, painter);
}

void Pg_FillOutlinePolygon(const Outline& outline, Bitmap& target, int columnShift, int rowShift, int x0, int y0) {
    Pg_FillPolygon(outline.corners, {target.width, target.height, columnShift, rowShift, x0, y0},
                   [&](int first, int last, int row) { Bm_SetBitRange(target.row(row), first, last); });
}

void Pg_PaintOutlineLabel(const Outline& outline, PageImageDescriptor& map, int label, int objectClass) {
    if (objectClass != Select::Excluded) widen(map.regionBounds, outline.box, map);
    if (objectClass == Select::Zone) widen(map.zoneBounds, outline.box, map);
    Pg_FillPolygon(outline.corners, {map.width, map.height, map.xShift, map.yShift}, [&](int first, int last, int row) {
        uint16_t* cells = map.plane.wordRow(row);
        std::fill(cells + first, cells + last + 1, uint16_t(label));
    });
}
