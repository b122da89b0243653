/*
 * Turns the ink of a chunk into a grid of cells and measures how far two such grids differ. A
 * picture is one block, a header with the cells of its four quadrants behind it, each quadrant
 * found by its firstCell. A chunk's picture is made on first demand and then reused.
 */
#include "lines/learning/LetterTemplates.h"

#include "classify/templates/TemplateFeatures.h"
#include "engine/PageGeometry.h"
#include "text/SChunk.h"

#include <algorithm>
#include <array>
#include <cstring>

namespace {

uint8_t* cellsOf(MpdTemplate& image) { return reinterpret_cast<uint8_t*>(&image + 1); }
const uint8_t* cellsOf(const MpdTemplate& image) { return reinterpret_cast<const uint8_t*>(&image + 1); }

// The quadrants lie in order without gaps, so the end of the last is the total.
int cellCount(const MpdTemplate& image) {
    const auto& last = image.quadrants[3];
    return last.firstCell + last.columns * last.rows;
}

Profile2D profile(const MpdTemplate& image, int quadrant) {
    const auto& part = image.quadrants[quadrant];
    return {part.rows, part.columns, cellsOf(image) + part.firstCell};
}

MpdTemplate* makeTemplate(const SChunk& chunk) {
    ZoneGrids grids;
    const int ink = Cls_CountCellInk(chunk, cellWidth(), cellHeight(), grids);
    int cells = 0;
    for (const ZoneGrid& grid : grids) cells += int(grid.cells.size());
    MpdTemplate* image = Mpd_NewTemplate(cells, false);
    const int64_t area = int64_t(cellWidth()) * cellHeight() * cells;
    // Ink per area in 512ths, rounded: 300 of 1000 gives 154.
    image->inkMeasure = int((int64_t(ink) * 512 + area / 2) / area);
    uint8_t* place = cellsOf(*image);
    for (int i = 0; i < 4; ++i) {
        image->quadrants[i] = {grids[i].columns, grids[i].rows, int(place - cellsOf(*image))};
        place = std::ranges::copy(grids[i].cells, place).out;
    }
    return image;
}

// Rounds to the nearest pixel, but never to 0: 300 dpi gives 5, 200 gives 3.
int cellSide(int dpi) {
    constexpr int cellsPerInch = 65;
    return std::max((dpi + cellsPerInch / 2) / cellsPerInch, 1);
}

} // namespace

int cellWidth() { return cellSide(Eng_Page().xDpi); }
int cellHeight() { return cellSide(Eng_Page().yDpi); }

const MpdTemplate& templateOf(SChunk& chunk) {
    if (!chunk.image) chunk.image = makeTemplate(chunk);
    return *chunk.image;
}

MpdTemplate* keptCopy(const MpdTemplate& image) {
    const int cells = cellCount(image);
    MpdTemplate* copy = Mpd_NewTemplate(cells, true);
    *copy = image;
    // The assignment brings the source's flag along, so this must follow it. The cells lie outside
    // the struct and are copied apart.
    copy->isDocument = true;
    std::memcpy(cellsOf(*copy), cellsOf(image), size_t(cells));
    return copy;
}

std::optional<int> templateDistance(const MpdTemplate& a, const MpdTemplate& b, DistanceLimits limits) {
    int largest = 0;
    for (const auto& part : a.quadrants) largest = std::max(largest, part.columns * part.rows);
    // With 40 cells in a's largest quadrant, scale 1000 and acceptable 300, this is 18.
    const int64_t worstQuadrant = int64_t(largest) * 3 / 2 * limits.acceptable / limits.scale;
    int64_t sum = 0, count = 0;
    int distance = 0;
    for (int i = 0; i < 4; ++i) {
        const ProfileDistance part = Cls_CompareProfiles(profile(a, i), profile(b, i), true);
        if (part.sum > worstQuadrant) return {};
        sum += part.sum;
        count += part.count;
        distance = int((limits.scale * sum + count / 2) / std::max<int64_t>(count, 1));
        // The mean so far is judged after each quadrant, so a bad first one refuses the pair
        // whatever the later ones hold.
        if (distance > limits.acceptable) return {};
    }
    return distance;
}
