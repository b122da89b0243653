// How the edges of the print run: ragged ones have many single pixels that stand out or are missing, while those of an
// enlarged image go by larger steps.

#include "engine/PageImage.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "pipeline/PageTests.h"
#include "pipeline/PipelineHooks.h"

#include <algorithm>
#include <array>
#include <optional>
#include <vector>

namespace {

constexpr size_t mostCells = 4;

std::optional<PrintEdges> answer; // for this page

struct Cell {
    int x, y;
    int64_t ink;
};

// How often an outline turns the same way once, twice or three times in a row. Twice is a step of one pixel.
using TurnCounts = std::array<int, 4>;

// Follows the outlines of all pieces in one cell.
class OutlineFollower {
public:
    explicit OutlineFollower(const Bitmap& cell) : cell(cell), seen(blankLike(cell)) {
        for (int y = 0; y < cell.height; ++y)
            for (int x = 0; x < cell.width; ++x)
                if (isInk(x, y) && !isInk(x - 1, y) && !Bm_TestPixel(seen, x, y)) follow(x, y);
    }

    int singleSteps() const { // in per cent, less the other turns
        const int all = counts[1] + counts[2] + counts[3];
        return (2 * counts[2] - counts[1] - counts[3]) * 100 / std::max(all, 1);
    }

private:
    enum Heading { Right, Up, Left, Down };
    static constexpr int headings = 4;

    bool isInk(int x, int y) const {
        return x >= 0 && y >= 0 && x < cell.width && y < cell.height && Bm_TestPixel(cell, x, y);
    }

    // Counterclockwise, with the ink on the left hand.
    void follow(const int startX, const int startY) {
        constexpr int ahead[headings][2] = {{1, 0}, {0, -1}, {-1, 0}, {0, 1}};
        constexpr int shortestOutline = 20;
        std::vector<int> runs; // turns in a row
        int x = startX, y = startY, heading = Down, steps = 0, direction = -1, length = 0;
        const int most = 4 * cell.width * cell.height;
        do {
            Bm_SetBitRaw(seen, x + seen.margins.left, y + seen.margins.top, true);
            const int onRight = (heading + headings - 1) % headings;
            const int nextX = x + ahead[heading][0], nextY = y + ahead[heading][1];
            const int besideX = nextX + ahead[onRight][0], besideY = nextY + ahead[onRight][1];
            int taken = 2 * heading; // in eighths of a full turn; odd ones turn
            if (!isInk(nextX, nextY)) {
                taken = 2 * heading + 1;
                heading = (heading + 1) % headings;
            } else if (isInk(besideX, besideY)) {
                taken = (2 * heading + 7) % 8;
                heading = onRight;
                x = besideX;
                y = besideY;
            } else {
                x = nextX;
                y = nextY;
            }
            if (taken != direction) {
                if (direction % 2 == 1) runs.push_back(length);
                direction = taken;
                length = 0;
            }
            ++length;
        } while (++steps < most && !(x == startX && y == startY && heading == Down));
        if (steps < shortestOutline) return;
        for (const int run : runs)
            if (run < int(counts.size())) ++counts[size_t(run)];
    }

    const Bitmap& cell;
    Bitmap seen;
    TurnCounts counts{};
};

// Squares of an inch, less the page's edges, without those that hold pictures. From the darkest to the lightest.
std::vector<Cell> printedCells(const Bitmap& pictures, const Bitmap& large, int width, int height) {
    const Bitmap solid = openedV(openedH(halved(large), 8), 8), excluded = united(solid, pictures);
    const auto [shiftX, shiftY] = Pg_GetReductionShifts();
    const PageGeometry& page = Eng_Page();
    const int left = page.width > 3 * width ? width : 64, top = page.height > 3 * height ? height : 64;
    std::vector<Cell> cells;
    for (int y = top; y + height <= page.height - top; y += height)
        for (int x = left; x + width <= page.width - left; x += width) {
            if (!Bm_IsEmpty(
                    Bm_NewFromRegion(excluded, x >> shiftX, y >> shiftY, width >> shiftX, height >> shiftY, {})))
                continue;
            const int64_t ink = Bm_CountPixels(Bm_NewFromRegion(Eng_PageImage(), x, y, width, height, {}));
            if (ink) cells.push_back({x, y, ink});
        }
    std::ranges::stable_sort(cells, std::greater(), &Cell::ink);
    return cells;
}

// Among the well-filled ones, some from all over the page.
std::vector<Cell> sampleOf(std::vector<Cell> cells) {
    const auto isSparse = [&](const Cell& cell) { return 10 * cell.ink <= cells.front().ink; };
    cells.erase(std::ranges::find_if(cells, isSparse), cells.end());
    cells.resize(std::min(cells.size(), 4 * mostCells));
    if (cells.size() <= mostCells) return cells;
    std::ranges::sort(cells, {}, [](const Cell& cell) { return std::pair(cell.y, cell.x); });
    std::vector<Cell> sample;
    for (size_t i = 0; i < mostCells; ++i) sample.push_back(cells[(2 * i + 1) * cells.size() / (2 * mostCells)]);
    return sample;
}

PrintEdges measureEdges(const Bitmap& pictures, const Bitmap& large) {
    const PageGeometry& page = Eng_Page();
    const int width = (page.xDpi + 7) / 8 * 8, height = (page.yDpi + 7) / 8 * 8;
    const std::vector<Cell> sample = sampleOf(printedCells(pictures, large, width, height));
    if (sample.empty()) return PrintEdges::Unknown;
    int sum = 0;
    for (const Cell& cell : sample)
        sum += OutlineFollower(Bm_NewFromRegion(Eng_PageImage(), cell.x, cell.y, width, height, {})).singleSteps();
    const int singleSteps = sum / int(sample.size()), usual = std::max(page.xDpi, page.yDpi) >= 350 ? 40 : 30;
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
