#include "lines/segmentation/CutPositions.h"
#include <algorithm>

namespace {

// Whether the cut slips between two pixels of ink that touch at their corners.
bool cutsCorner(const ByteRaster& ink, const std::vector<int>& path, int y) {
    const int column = path[size_t(y)], above = path[size_t(y) - 1];
    const uint8_t *row = ink.row(y), *rowAbove = row - ink.width;
    return column != above && !rowAbove[above] && rowAbove[column] && row[above];
}

int nearestInkBefore(const uint8_t* row, int column, int reach) {
    const int farthest = std::max(column - reach, 0);
    while (column > farthest && !row[column]) --column;
    return column;
}

int nearestInkAfter(const uint8_t* row, int column, int reach, int width) {
    const int farthest = std::min(column + reach, width) - 1;
    while (column < farthest && !row[column]) ++column;
    return column;
}

bool partSameInk(const ByteRaster& ink, const CutPosition& a, const CutPosition& b) {
    if (a.crossings == 0 || a.crossings != b.crossings) return false;
    for (int y = 0; y < ink.height; ++y) {
        const auto [from, to] = std::minmax(a.path[size_t(y)], b.path[size_t(y)]);
        const uint8_t* row = ink.row(y);
        if (from != to && std::any_of(row + from, row + to + 1, [](uint8_t pixel) { return pixel != 0; })) return false;
    }
    return true;
}

}

void Wc_MeasureCutPath(const Lattice& lattice, CutPosition& cut, int reach) {
    const ByteRaster& ink = lattice.ink;
    cut.low = ink.width;
    cut.high = cut.crossings = cut.crossingRuns = 0;
    bool wasCrossing = false;
    for (int y = 0; y < ink.height; ++y) {
        const int column = cut.path[size_t(y)];
        const uint8_t* row = ink.row(y);
        const bool isInk = row[column], crosses = isInk || (y > 0 && cutsCorner(ink, cut.path, y));
        cut.crossings += crosses;
        cut.crossingRuns += crosses && !wasCrossing;
        wasCrossing = crosses;
        cut.high = std::max(cut.high, isInk ? column : nearestInkBefore(row, column, reach));
        cut.low = std::min(cut.low, isInk ? column : nearestInkAfter(row, column, reach, ink.width));
    }
    cut.mean = (cut.low + cut.high) / 2;
}

void Wc_SortAndMergeCuts(const Lattice& lattice, std::vector<std::unique_ptr<CutPosition>>& cuts) {
    std::ranges::stable_sort(cuts, [](const auto& a, const auto& b) {
        return a->mean != b->mean ? a->mean < b->mean : a->path.back() < b->path.back();
    });
    std::vector<std::unique_ptr<CutPosition>> kept;
    for (std::unique_ptr<CutPosition>& cut : cuts) {
        if (kept.empty() || !partSameInk(lattice.ink, *kept.back(), *cut))
            kept.push_back(std::move(cut));
        else if (cut->score > kept.back()->score)
            kept.back() = std::move(cut);
    }
    cuts = std::move(kept);
}
