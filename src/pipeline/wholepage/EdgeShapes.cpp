// How the edges of the print run: ragged ones have many single pixels that stand out or are missing, while those of an
// enlarged image go by larger steps.

#include "engine/PageImage.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/runs/RunExtraction.h"
#include "pipeline/PageTests.h"
#include "pipeline/PipelineHooks.h"
#include "pipeline/outlines/OutlineSteps.h"
#include "pipeline/outlines/OutlineTracing.h"
#include "pipeline/wholepage/PageLevels.h"
#include "pipeline/wholepage/PageTiles.h"

#include <algorithm>
#include <array>
#include <functional>
#include <optional>
#include <vector>

namespace {

constexpr size_t mostTiles = 4;

std::optional<PrintEdges> answer; // for this page

// How often an outline turns the same way once, twice or three times in a row. Twice is a step of one pixel.
using TurnCounts = std::array<int, 4>;

// Follows the outlines of all pieces in one tile.
class OutlineFollower {
public:
    explicit OutlineFollower(const Bitmap& print) : tile(print), seen(blankLike(print)) {
        RowRuns runs;
        for (int y = 0; y < tile.height; ++y, runs.clear()) {
            Ip_AllRuns2(tile.row(y), 0, tile.width - 1, 0, runs);
            for (const ColumnSpan& run : runs)
                if (!Bm_TestPixel(seen, run.first, y)) follow({run.first, y});
        }
    }

    int singleSteps() const { // in per cent, less the other turns
        const int all = counts[1] + counts[2] + counts[3];
        return (2 * counts[2] - counts[1] - counts[3]) * 100 / std::max(all, 1);
    }

private:
    // Counterclockwise, with the ink on the left hand.
    void follow(const Point start) {
        constexpr int shortestOutline = 20;
        TurnCounts turns{};
        Point at = start;
        Heading heading = Heading::Down;
        int steps = 0, direction = -1, length = 0;
        const int most = 4 * tile.width * tile.height;
        do {
            Bm_SetBitRaw(seen, at.x + seen.margins.left, at.y + seen.margins.top, true);
            const Point next = stepped(at, heading), beside = stepped(next, turned(heading, 1));
            int taken = 2 * int(heading); // in eighths of a full turn; odd ones turn
            if (!isInk(tile, next)) {
                taken = (taken + 7) % 8;
                heading = turned(heading, -1);
            } else if (isInk(tile, beside)) {
                taken++;
                heading = turned(heading, 1);
                at = beside;
            } else {
                at = next;
            }
            if (taken != direction) {
                if (direction % 2 == 1 && length < int(turns.size())) ++turns[size_t(length)];
                direction = taken;
                length = 0;
            }
            ++length;
        } while (++steps < most && !(isSame(at, start) && heading == Heading::Down));
        if (steps >= shortestOutline) std::ranges::transform(counts, turns, counts.begin(), std::plus());
    }

    const Bitmap& tile;
    Bitmap seen;
    TurnCounts counts{};
};

std::vector<PageTile> tilesWithoutPictures(const Bitmap& pictures, const Bitmap& large) {
    const Bitmap excluded = united(openedV(openedH(halved(large), 8), 8), pictures);
    std::vector<Box> tiles = tilesOfPage(8);
    std::erase_if(tiles, [&](const Box& tile) {
        const Box cells = Pg_BoxAtLevel(tile, 1);
        return !Bm_IsEmpty(Bm_NewFromRegion(excluded, cells.left, cells.top, Box_Width(cells), Box_Height(cells), {}));
    });
    return printedTiles(tiles);
}

// Among the well-filled ones, some from all over the page.
std::vector<PageTile> sampleOf(std::vector<PageTile> tiles) {
    const auto isSparse = [&](const PageTile& tile) { return 10 * tile.ink <= tiles.front().ink; };
    tiles.erase(std::ranges::find_if(tiles, isSparse), tiles.end());
    tiles.resize(std::min(tiles.size(), 4 * mostTiles));
    if (tiles.size() <= mostTiles) return tiles;
    std::ranges::sort(tiles, {}, [](const PageTile& tile) { return std::pair(tile.box.top, tile.box.left); });
    std::vector<PageTile> sample;
    for (size_t i = 0; i < mostTiles; ++i) sample.push_back(tiles[(2 * i + 1) * tiles.size() / (2 * mostTiles)]);
    return sample;
}

PrintEdges measureEdges(const Bitmap& pictures, const Bitmap& large) {
    const std::vector<PageTile> sample = sampleOf(tilesWithoutPictures(pictures, large));
    if (sample.empty()) return PrintEdges::Unknown;
    int sum = 0;
    for (const PageTile& tile : sample) sum += OutlineFollower(partOf(Eng_PageImage(), tile.box)).singleSteps();
    const int singleSteps = sum / int(sample.size()),
              usual = std::max(Eng_Page().xDpi, Eng_Page().yDpi) >= 350 ? 40 : 30;
    constexpr int tooMany = 55;
    if (singleSteps > tooMany) return PrintEdges::Unknown;
    return singleSteps > usual ? PrintEdges::Ragged : PrintEdges::Smooth;
}

} // namespace

PrintEdges Pg_ComputePageMeasure(const Bitmap& pictures, const Bitmap& large) {
    if (!answer) answer = measureEdges(pictures, large);
    return *answer;
}

void Pg_ResetPageMeasure() { answer.reset(); }
bool Pg_PageMeasureCached() { return answer.has_value(); }
bool Pg_PageMeasureNonZero() { return answer.value_or(PrintEdges::Unknown) != PrintEdges::Unknown; }
