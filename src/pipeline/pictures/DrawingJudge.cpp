/*
 * Sorts areas of ink into text, drawings and mixtures. The page's ink under an area is split into
 * pieces, those of a letter's size are set apart from the others, and a fixed row of tests
 * follows: size, known text, a large initial, crowding, rows and lines. Chains of neighbouring
 * pieces that pass as lines of text serve both this judgement and the keeping of text blocks.
 * Areas are measured in working pixels but pieces in page pixels, so each threshold needs the
 * matching resolution.
 */
#include "pipeline/pictures/DrawingJudge.h"

#include "engine/PageImage.h"
#include "engine/Parameters.h"
#include "engine/RunControl.h"
#include "imaging/bitmap/BitCounts.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "pipeline/lightprint/ComponentNeighbours.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

// With more pieces Pg_SplitLineChains gives no answer. isCrowded holds beyond the same number, so
// verdict settles such areas without asking for lines.
constexpr size_t mostPieces = 1000; // to be compared with each other

Resolution pageResolution() { return {Eng_Page().xDpi, Eng_Page().yDpi}; }

int64_t inkOf(const ComponentList& pieces) {
    int64_t ink = 0;
    for (const CcrComponent* piece : pieces) ink += piece->pixels;
    return ink;
}

// Most of them on one line that is nearly level. A tail or a capital at the end of a short word doesn't tilt it.
bool areLevel(const std::vector<Point>& ends, int letterHeight) {
    const auto count = double(ends.size());
    std::vector<double> slopes;
    for (auto one = ends.begin(); one != ends.end(); ++one)
        for (auto other = ends.begin(); other != one; ++other)
            if (one->x != other->x) slopes.push_back(double(one->y - other->y) / (one->x - other->x));
    if (slopes.empty()) return false;
    // Ordered by steepness, with the sign only breaking ties: of -0.02, 0.5 and 0.01 the middle is
    // -0.02. One stray end therefore can't tilt the line.
    const auto middle = slopes.begin() + ptrdiff_t(slopes.size() - 1) / 2;
    std::ranges::nth_element(slopes, middle, {}, [](double slope) { return std::pair(std::abs(slope), slope); });
    // Short chains may tilt more: 0.5 for two ends, 0.125 for four, and 0.1 from five on,
    // corrected for unequal resolutions.
    const double greatestTilt = std::max(2 / (count * count), 0.1) * Eng_Page().yDpi / Eng_Page().xDpi;
    if (std::abs(*middle) >= greatestTilt) return false;
    double sum = 0, sumOfSquares = 0;
    for (const Point& end : ends) {
        // Measured from the first end. Which end is taken doesn't matter, as the variance below
        // ignores a common offset.
        const double height = end.y - ends[0].y - *middle * (end.x - ends[0].x);
        sum += height;
        sumOfSquares += height * height;
    }
    // The spread may reach a quarter of the letter height: at height 20 the variance may be 25, a
    // deviation of 5 pixels.
    return (sumOfSquares - sum * sum / count) / count <= letterHeight * letterHeight / 16;
}

// Feet or tops on one line, and heights that are alike. The tails of large print may run into the line below.
bool isLineOfText(const std::vector<int>& chain, const ComponentList& pieces, const NeighbourTable& table) {
    constexpr size_t longestLine = 199;
    if (chain.size() < 2 || chain.size() > longestLine) return false;
    size_t contained = 0;
    std::vector<int> heights;
    std::vector<Point> feet, tops;
    for (const int member : chain) {
        const CcrComponent& piece = *pieces[size_t(member)];
        const int middle = piece.left + piece.width / 2;
        tops.push_back({middle, piece.top});
        feet.push_back({middle, piece.top + piece.height});
        contained += table.contained[size_t(member)].size();
        heights.push_back(piece.height);
    }
    if (contained > chain.size()) return false;
    std::ranges::sort(heights);
    const int median = heights[heights.size() / 2];
    // With a median of 20, heights from 10 to 30 are alike. Up to half of the chain may be odd.
    const auto isOdd = [&](int height) { return height > median + median / 2 || height < median - median / 2; };
    return 2 * std::ranges::count_if(heights, isOdd) <= ptrdiff_t(chain.size()) &&
           (areLevel(feet, median) || areLevel(tops, median));
}

// Nothing for more pieces than can be compared
std::optional<ComponentsInLines> Pg_SplitLineChains(const ComponentList& pieces) {
    if (pieces.empty() || pieces.size() > mostPieces) return std::nullopt;
    const NeighbourTable table = Ccr_FindNeighbours(pieces, pageResolution());
    ComponentsInLines found;
    for (const std::vector<int>& chain : table.chains) {
        const bool isLine = isLineOfText(chain, pieces, table);
        for (const int member : chain) {
            const CcrComponent* piece = pieces[size_t(member)];
            // More than eight runs per row on average is too broken for a letter, even within a
            // line.
            const bool isLetter = isLine && piece->runCount <= 8 * piece->height;
            (isLetter ? found.inLines : found.others).push_back(piece);
        }
    }
    return found;
}

int64_t inkIn(const Bitmap& image, int left, int top, int width, int height) {
    Bm_ClipToBitmap(left, top, width, height, image);
    int64_t ink = 0;
    // After clipping nothing may be left of the box; the test of the width then keeps an empty
    // range from being counted.
    for (int y = top; width > 0 && y < top + height; y++) ink += inkInRange(image.row(y), left, left + width - 1);
    return ink;
}

// Judges one area, once: findPieces appends to the lists and counters, so a second verdict would
// count twice. The lists point to components of found, which has to live as long as they do.
class Candidate {
public:
    Candidate(const CcrComponent& component, const DrawingGround& drawingGround, const PassSettings& passSettings)
        : ground(drawingGround), settings(passSettings), wx(settings.resolution.workXDpi),
          wy(settings.resolution.workYDpi), width(component.width), height(component.height), left(component.left),
          top(component.top), area(blankLike(ground.ink)) {
        Ccr_PaintComponent(component, area, PaintAt::OwnPlace);
    }

    PictureKind verdict() {
        // Less than a third of an inch either way is too small for a drawing.
        if (3 * width < wx || 3 * height < wy) return PictureKind::Text;
        const int64_t blocked = inkIn(ground.blocked, left, top, width, height);
        // Known text must have more than twice the candidate ink: 500 blocked pixels against 200
        // make the area mixed, against 250 they don't.
        if (blocked && 2 * inkIn(ground.candidates, left, top, width, height) < blocked) return PictureKind::Mixed;
        findPieces();
        if (isInitial()) return PictureKind::Text;
        if (letters.empty()) return others.empty() ? PictureKind::Text : PictureKind::Drawing;
        if (isCrowded()) {
            if (hasRows(70, 33)) return PictureKind::Text;
            if (2 * specks <= int64_t(letters.size())) return PictureKind::Drawing;
            // Specks outnumber half the letters here, so the lowest pieces may be dirt as well. At
            // 300 dpi those up to 9 pixels high go, and what is left is tested again.
            std::erase_if(letters, [](const CcrComponent* piece) { return 32 * piece->height <= Eng_Page().yDpi; });
            if (isCrowded()) return hasRows(70, 33) ? PictureKind::Text : PictureKind::Drawing;
        }
        return isMostlyLines() || isPrintUnderStrokes() ? PictureKind::Text : PictureKind::Drawing;
    }

private:
    void findPieces() {
        const Resolution dpi = pageResolution();
        const int smallest = Eng_GetParam(Param::SmallestType), largest = Eng_GetParam(Param::LargestType);
        const auto isPiece = [&](const FoundComponent& piece) {
            // Below a third of the smallest type both ways, as 216 is 3 * 72 points. For 6 points
            // at 300 dpi that is up to 8 pixels. Specks are counted but not listed.
            const bool isSpeck = 216 * piece.width < dpi.x * smallest && 216 * piece.height < dpi.y * smallest;
            specks += isSpeck;
            return !isSpeck;
        };
        found =
            Ccr_CreateForBitmap(Eng_PageImage(), without(area, ground.rulings), {settings.shifts.x, settings.shifts.y},
                                {.connectivity = Connectivity::Eight, .filter = isPiece});
        for (const CcrComponent* piece : Ccr_ListComponents(found)) {
            constexpr int slimmest = 20;
            // Each side is multiplied by the other direction's resolution, so that the proportions
            // are those on paper.
            const int64_t across = int64_t(piece->width) * dpi.y, down = int64_t(piece->height) * dpi.x;
            const bool isLetter =
                72 * piece->height <= dpi.y * largest && across <= slimmest * down && down <= slimmest * across;
            (isLetter ? letters : others).push_back(piece);
            tall += 4 * piece->height > dpi.y;
        }
    }

    // More pieces than labels in a drawing would be
    bool isCrowded() const {
        const int64_t squareInch = int64_t(wx) * wy, count = int64_t(letters.size());
        // Areas are in units of 1/400 square inch. At 150 dpi a box of 300 by 150 pixels has 800
        // units, and more than 400 letters crowd it whatever its ink. Up to 50 letters never do.
        const int64_t inkArea = Bm_CountPixels(area) * 400 / squareInch;
        const int64_t boxArea = int64_t(width) * height * 400 / squareInch;
        return count > int64_t(mostPieces) ||
               ((100 * count > 80 * inkArea || 100 * count > 50 * boxArea) && count > 50);
    }

    bool hasRows(int strong, int beyondDiagonals) const {
        const Box part =
            Pg_BoxOnPage({.left = left, .top = top, .right = left + width - 1, .bottom = top + height - 1}, 1);
        const std::optional<RowStructure> rows = Ccr_BucketComponents(letters, part, pageResolution());
        if (!rows) return true;
        // Weaker rows need more ink in letters: with a strength of 80 and 10 beyond the diagonals,
        // the letters must just outweigh the other pieces.
        return (rows->strength > strong || rows->beyondDiagonals > beyondDiagonals) &&
               (rows->strength + 2 * rows->beyondDiagonals) * inkOf(letters) > 100 * inkOf(others);
    }

    // A large letter at the corner of its text
    bool isInitial() const {
        // One or two tall pieces among at most three, below three quarters of the largest type
        // both ways. Ink must then lie in strips an eighth of an inch wide, either right and below
        // or left and above.
        const int largest = Eng_GetParam(Param::LargestType);
        if (letters.size() + others.size() > 3 || tall < 1 || tall > 2 || 96 * width >= wx * largest ||
            96 * height >= wy * largest)
            return false;
        const int across = wx / 8, down = wy / 8;
        const auto hasText = [&](int x, int y, int w, int h) { return inkIn(ground.ink, x, y, w, h) > 0; };
        return (hasText(left + width, top, across, height) && hasText(left, top + height, width, down)) ||
               (hasText(left - across, top, across, height) && hasText(left, top - down, width, down));
    }

    bool isMostlyLines() const {
        const std::optional<ComponentsInLines> lines = Pg_SplitLineChains(letters);
        // Crowding has ruled out too many letters, so this is the case where verdict has dropped
        // them all as too low. The area then counts as text.
        if (!lines) return true;
        ComponentList rest = lines->others;
        rest.insert(rest.end(), others.begin(), others.end());
        const int64_t inLines = areaOf(lines->inLines), elsewhere = areaOf(rest);
        // Under 1.5 inches wide and 0.75 high, lines weigh three times as much.
        const bool isSmall = 2 * width < 3 * wx && 4 * height < 3 * wy;
        return (isSmall ? 3 : 1) * inLines > elsewhere;
    }

    // A stamp or pen strokes on lines of text tie them together.
    bool isPrintUnderStrokes() const {
        constexpr size_t fewestLetters = 50;
        return letters.size() > fewestLetters && inkOf(letters) > 3 * inkOf(others) && hasRows(70, 33);
    }

    // Of the pieces with the white between them closed
    int64_t areaOf(const ComponentList& pieces) const {
        // Closed at half scale, where wx / 8 pixels stand for a quarter of an inch.
        return Bm_CountPixels(joinedV(closedH(halved(reachedBy(pieces, ground.ink)), wx / 8), wy / 8));
    }

    // Has to be declared before area, whose initializer reads it.
    const DrawingGround& ground;
    const PassSettings& settings;
    const int wx, wy, width, height, left, top;
    Bitmap area;
    CcrObject found;
    ComponentList letters, others; // of a size for letters, or not
    int tall = 0;
    int64_t specks = 0;
};

} // namespace

PictureKind Pg_ClassifyCandidate(const CcrComponent& area, const DrawingGround& ground, const PassSettings& settings) {
    Eng_CheckCancelWithPoll();
    return Candidate(area, ground, settings).verdict();
}

void Pg_KeepTextBlocks(Bitmap& areas, const PassSettings& settings) {
    const int wx = settings.resolution.workXDpi, wy = settings.resolution.workYDpi;
    const int largest = Eng_GetParam(Param::LargestType);
    Bitmap texts = blankLike(areas);
    const CcrObject found = Ccr_CreateFromBitmap(areas, {.connectivity = Connectivity::Eight, .keepsRuns = true});
    for (const CcrComponent& block : found.components) {
        // Passed over, and so not kept as text: blocks of three quarters of the largest type or
        // higher, those not broader than high on paper, and those up to a quarter of an inch high.
        // At 150 dpi and 72 points, heights from 38 to 112 remain.
        if (96 * block.height >= wy * largest || int64_t(block.width) * wy <= int64_t(block.height) * wx ||
            4 * block.height <= wy)
            continue;
        const CcrObject ink = Ccr_CreateWithContext(Eng_PageImage(), block.runs, {settings.shifts.x, settings.shifts.y},
                                                    {.connectivity = Connectivity::Eight});
        const std::optional<ComponentsInLines> lines = Pg_SplitLineChains(Ccr_ListComponents(ink));
        // Equal ink still makes text. A block without pieces, or with too many to compare, is
        // dropped.
        if (lines && inkOf(lines->others) <= inkOf(lines->inLines)) Ccr_PaintComponent(block, texts, PaintAt::OwnPlace);
    }
    areas = std::move(texts);
}
