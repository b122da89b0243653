#include "classify/templates/TemplateFeatures.h"

#include "imaging/rects/BoxSize.h"

#include "text/ChunkRuns.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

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

// For the rows of cells from the middle upwards, then for those from the middle downwards: how much of their ink lies
// before each column of the chunk, and before its end.
std::vector<int> inkBeforeColumns(const SChunk& chunk, int middleRow, int cellHeight, int rowsAbove, int rowsBelow) {
    const Box box = chunk.box;
    const int length = Box_Width(box) + 1;
    // At first: by how much each column has more ink than the one before.
    std::vector<int> ink(size_t((rowsAbove + rowsBelow) * length));
    forEachInkRun(chunk, [&](int row, int first, int last) {
        if (row > box.bottom || first > box.right) return;
        const auto addTo = [&](int cellRow) {
            ++ink[size_t(cellRow * length + first - box.left)];
            --ink[size_t(cellRow * length + std::min(last, box.right) + 1 - box.left)];
        };
        if (row <= middleRow) addTo((middleRow - row) / cellHeight);
        if (row >= middleRow) addTo(rowsAbove + (row - middleRow) / cellHeight);
    });
    for (int ofColumn = 0, before = 0; int& place : ink) {
        ofColumn += std::exchange(place, before);
        before += ofColumn;
    }
    return ink;
}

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

int Cls_CountCellInk(const SChunk& chunk, int cellWidth, int cellHeight, ZoneGrids& grids) {
    const std::array<Box, 4> areas = Cls_SplitQuadrants(chunk);
    for (size_t i = 0; i < grids.size(); ++i) {
        const int columns = (areas[i].right - areas[i].left) / cellWidth + 1,
                  rows = (areas[i].bottom - areas[i].top) / cellHeight + 1;
        grids[i] = {columns, rows, std::vector<uint8_t>(size_t(columns * rows))};
    }
    const int width = Box_Width(chunk.box), middle = areas[0].right - chunk.box.left;
    const std::vector<int> ink = inkBeforeColumns(chunk, areas[0].bottom, cellHeight, grids[0].rows, grids[2].rows);
    int total = 0;
    for (size_t i = 0; i < grids.size(); ++i) {
        const bool isLeft = i % 2 == 0;
        const int* before = ink.data() + (i < 2 ? 0 : grids[0].rows * (width + 1));
        uint8_t* cell = grids[i].cells.data();
        for (int row = 0; row < grids[i].rows; ++row, before += width + 1)
            for (int column = 0, inner = middle + isLeft; column < grids[i].columns; ++column) {
                const int outer = isLeft ? std::max(inner - cellWidth, 0) : std::min(inner + cellWidth, width);
                const int pixels = std::abs(before[outer] - before[inner]);
                *cell++ = uint8_t(std::min(pixels, fullestCell));
                total += pixels;
                inner = outer;
            }
    }
    return total;
}
