#include "classify/templates/TemplateFeatures.h"

#include "imaging/rects/BoxSize.h"

#include "text/ChunkRuns.h"

#include <algorithm>

namespace {

constexpr int fullestCell = 127;

class DistanceSum {
public:
    void add(int difference) {
        result.sum += difference * difference;
        ++result.count;
    }
    void addAll(const uint8_t* cells, int count) {
        for (int i = 0; i < count; ++i) add(cells[i]);
    }
    ProfileDistance result;
};

}

ProfileDistance Cls_CompareProfiles(const Profile2D& a, const Profile2D& b, bool countsExtraOfA) {
    DistanceSum distance;
    const int rows = std::min(a.rows, b.rows), columns = std::min(a.columns, b.columns);
    const auto row = [](const Profile2D& profile, int y) { return profile.cells + ptrdiff_t(y) * profile.columns; };
    for (int y = 0; y < rows; ++y) {
        for (int x = 0; x < columns; ++x) distance.add(row(a, y)[x] - row(b, y)[x]);
        distance.addAll(row(b, y) + columns, b.columns - columns - 1);
        if (countsExtraOfA) distance.addAll(row(a, y) + columns, a.columns - columns - 1);
    }
    for (int y = rows; y < b.rows - 1; ++y) distance.addAll(row(b, y), b.columns - 1);
    for (int y = rows; countsExtraOfA && y < a.rows - 1; ++y) distance.addAll(row(a, y), a.columns - 1);
    return distance.result;
}

std::array<Box, 4> Cls_SplitQuadrants(const SChunk& chunk) {
    const Box& all = chunk.box;
    const int midY = (all.top + all.bottom) / 2, midX = centreColumn(all);
    return {{{.left = all.left, .top = all.top, .right = midX, .bottom = midY},
             {.left = midX, .top = all.top, .right = all.right, .bottom = midY},
             {.left = all.left, .top = midY, .right = midX, .bottom = all.bottom},
             {.left = midX, .top = midY, .right = all.right, .bottom = all.bottom}}};
}

int Cls_CountCellInk(const SChunk& chunk, ZoneGrid& grid) {
    const Box& area = grid.area;
    const int columns = grid.columns();
    grid.cells.assign(size_t(columns * grid.rows()), 0);
    int total = 0;
    forEachInkRun(chunk, [&](int row, int first, int last) {
        if (row < area.top || row > area.bottom) return;
        const int cellRow = (grid.startsBelow ? area.bottom - row : row - area.top) / grid.cellHeight;
        uint8_t* cells = grid.cells.data() + cellRow * columns;
        first = std::max(first, area.left);
        last = std::min(last, area.right);
        if (first > last) return;
        total += last - first + 1;
        int start = grid.startsRight ? area.right - last : first - area.left;
        const int end = start + last - first + 1;
        for (int cell = start / grid.cellWidth; start < end; ++cell) {
            const int next = std::min((cell + 1) * grid.cellWidth, end);
            cells[cell] = uint8_t(std::min(cells[cell] + next - start, fullestCell));
            start = next;
        }
    });
    return total;
}
