// How tall, how heavy and how slanted the print of each region is, and how many lines it has.

#include "engine/ObjectTable.h"
#include "engine/PageImage.h"
#include "imaging/bitmap/BitCounts.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/BitmapMeasures.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/bitmap/Morphology.h"
#include "imaging/bitmap/StructuringElement.h"
#include "pipeline/LayoutSteps.h"
#include "pipeline/PipelineHooks.h"
#include "pipeline/regions/ObjectPainting.h"
#include "pipeline/regions/RegionMasks.h"
#include "pipeline/regions/RegionSearch.h"
#include "pipeline/text/ObjectRunStats.h"
#include "pipeline/wholepage/PageLevels.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <optional>
#include <utility>

namespace {

using Histogram = std::vector<uint32_t>;

// The first entry by which half of the counts are reached.
int medianOf(const Histogram& histogram) {
    const uint64_t half = std::accumulate(histogram.begin(), histogram.end(), uint64_t{0}) / 2;
    uint64_t passed = 0;
    for (size_t length = 1; length < histogram.size(); ++length)
        if ((passed += histogram[length]) >= half) return int(length);
    return 1;
}

int medianColumnRun(const Bitmap& image, int colour) {
    Histogram lengths(image.height + 1);
    Bm_RunHistogram2(image, lengths, {.colour = colour, .countsCutRuns = colour == RunColour::Ink});
    return medianOf(lengths);
}

// What is printed in the region, dark on blank. The shifts tell the image's scale.
Bitmap printOf(const RegionObject& region, const Bitmap& image, const ReductionShifts& shifts) {
    const Box& box = region.outline.box;
    const int left = (box.left >> shifts.x) / 8 * 8, width = (box.right >> shifts.x) / 8 * 8 + 8 - left;
    const int top = box.top >> shifts.y, height = (box.bottom >> shifts.y) - top + 1;
    const Bitmap area = Bm_NewFromRegion(image, left, top, width, height, {});
    Bitmap mask = blankLike(area);
    Pg_PaintObject(mask, region.handle, {left, top, -shifts.x, -shifts.y});
    Bm_RasterOp(area, mask, region.mark == ObjectMark::Inverted ? RasterCode::AndNot : RasterCode::And);
    return mask;
}

// None where white rows part the print, or where it is too high for a line.
std::optional<int> heightOfSingleLine(const Bitmap& print, int highest) {
    int lines = 0, height = 0;
    for (int y = 0; y < print.height; ++y) {
        const bool hasInk = inkInRange(print.row(y), 0, print.width - 1);
        lines += hasInk && (y == 0 || !inkInRange(print.row(y - 1), 0, print.width - 1));
        height += hasInk;
    }
    return lines == 1 && height <= highest ? std::optional(height) : std::nullopt;
}

// Letters grow together along their line, as far as twice the white between lines. A single line has white in and
// between its letters only, and very large letters may have none above each other.
Bitmap linesOf(const Bitmap& print, int strokeLength, const ReductionShifts& shifts) {
    const int inch = Eng_Page().xDpi >> shifts.x;
    if (strokeLength > Eng_Page().xDpi / 20) return joinedH(print, std::min(inch, print.width - 1));
    const std::optional<int> singleLine = heightOfSingleLine(print, Eng_Page().yDpi / 3 >> shifts.y);
    const int white =
        singleLine ? (3 * *singleLine << shifts.y) >> shifts.x : 2 * medianColumnRun(print, RunColour::Blank);
    return joinedH(print, std::min({white, inch, print.width - 1}));
}

std::vector<int> runsInColumns(const Bitmap& image) {
    std::vector<int> runs(image.width);
    for (int y = 0; y < image.height; ++y)
        for (int x = 0; x < image.width; ++x)
            runs[x] += Bm_TestPixel(image, x, y) && (y == 0 || !Bm_TestPixel(image, x, y - 1));
    return runs;
}

// The most lines that a stretch of the region has, five line heights wide.
int countLines(const Bitmap& lines, int lineHeight, const ReductionShifts& shifts) {
    const std::vector<int> runs = runsInColumns(Bm_DropShortRunsV(lines, std::max(lineHeight / 3, 1) - 1));
    const int stretch = std::max((lineHeight << shifts.y) * 5 >> shifts.x, 1);
    int most = 0;
    for (size_t start = 0; start < runs.size(); start += stretch) {
        std::vector<int> counts(runs.begin() + start, runs.begin() + std::min(start + stretch, runs.size()));
        std::erase(counts, 0);
        if (counts.empty()) continue;
        const auto middle = counts.begin() + (counts.size() - 1) / 2;
        std::ranges::nth_element(counts, middle);
        most = std::max(most, *middle);
    }
    return most;
}

// The most frequent run of ink, or the median where there is no clear favourite.
int strokeLength(const Bitmap& print, int dpi) {
    constexpr int everyRow = 4, favourite = 4, nearMedian = 10; // percent
    Histogram lengths(std::min(dpi / 2, 1023) + 1);
    Bm_RunHistogram(print, lengths, {.step = everyRow, .countsCutRuns = true});
    const int binWidth = std::max((dpi + 100) / 200, 1);
    Histogram bins(lengths.size() / binWidth + 1);
    for (size_t length = 1; length < lengths.size(); ++length) bins[length / binWidth] += lengths[length];
    const int mode = int(std::ranges::max_element(bins) - bins.begin()), median = medianOf(bins);
    const uint64_t total = std::accumulate(bins.begin(), bins.end(), uint64_t{0});
    const bool isFavourite = mode < median && uint64_t{bins[mode]} * favourite > total;
    const bool isNear = std::abs(mode - median) * 100 < median * nearMedian;
    return (isFavourite || isNear ? mode : median) * binWidth;
}

// Three quarters are no greater; 0 without any.
int upperQuartile(std::vector<int> values) {
    if (values.empty()) return 0;
    const auto quartile = values.begin() + 3 * values.size() / 4;
    std::ranges::nth_element(values, quartile);
    return *quartile;
}

// Of tall letters. Most strokes of a line stand between its baseline and the upper edge of small letters, if it has
// any, and some reach higher. Leaders have more, in few rows.
int letterHeight(const Bitmap& image) {
    const Bitmap print = openedH(image, std::max(Eng_Page().xDpi / 150, 1)); // without specks
    const Bitmap ends = without(print, erodedH(print, 2));                   // a pixel for each stroke in a row
    std::vector<int> strokes;
    for (int y = 0; y < print.height; ++y) strokes.push_back(countInk(ends.row(y), ends.width));
    std::vector<int> rows = strokes, heights;
    std::erase(rows, 0);
    const int many = upperQuartile(std::move(rows));
    strokes.push_back(0);
    for (int y = 0, top = 0; y <= print.height; ++y) {
        if (many > 0 && 2 * strokes[y] >= many) continue;
        const int small = y - top;
        int above = 0;
        while (above < std::min(small / 2, top) && 16 * strokes[top - above - 1] >= many) ++above;
        if (small > 0) heights.push_back(small + above);
        top = y + 1;
    }
    return upperQuartile(std::move(heights));
}

struct EdgePatterns {
    int slanted, upright;
    bool doublesColumns = false;
};

// None for pixels of other shapes
std::optional<EdgePatterns> edgePatterns(int xDpi, int yDpi) {
    constexpr int fine = 250;
    const int shape = 100 * xDpi / yDpi;
    const bool isSquare = shape >= 96 && shape <= 104;
    if (xDpi >= fine || yDpi >= fine) return isSquare ? std::optional(EdgePatterns{43, 44}) : std::nullopt;
    if (shape >= 191 && shape <= 209) return EdgePatterns{47, 48};
    if (shape >= 49 && shape <= 52) return EdgePatterns{45, 46, true};
    return isSquare ? std::optional(EdgePatterns{45, 46}) : std::nullopt;
}

void measureSlant(Bitmap print, ObjectRunStats& stats) {
    constexpr int corners = 40, mostCorners = 21, uprightType = 40; // percent of slanted edges that upright type has
    const std::optional<EdgePatterns> patterns = edgePatterns(Eng_Page().xDpi, Eng_Page().yDpi);
    if (!patterns) return;
    if (patterns->doublesColumns) print = doubledColumns(print, 2 * print.width);
    Bitmap edges = eroded(print, builtinPattern(BuiltinPattern{patterns->slanted}));
    Bm_ErodeStrel(print, print, builtinPattern(BuiltinPattern{patterns->upright}));
    const int64_t slantedEdges = Bm_CountPixels(edges), uprightEdges = Bm_CountPixels(print);
    add(edges, print);
    Bm_ErodeStrel(edges, edges, builtinPattern(BuiltinPattern{corners}));
    stats.cornerCount = int(Bm_CountPixels(edges));
    if (slantedEdges > 0) stats.slantPercent = int(100 * slantedEdges / (slantedEdges + uprightEdges));
    const double doubt = 210.0 / (std::abs(uprightType - stats.slantPercent) + 10);
    stats.slantScore = int(100 / (std::exp(doubt - std::min(stats.cornerCount, mostCorners)) + 1));
}

Bitmap reduced(const Bitmap& print, const ReductionShifts& shifts) {
    Bitmap small = copyOf(print);
    for (int i = 0; i < shifts.x; ++i) small = halvedColumns(small, RasterCode::Or);
    for (int i = 0; i < shifts.y; ++i) small = halvedRows(small, RasterCode::Or);
    return small;
}

void measureLines(const Bitmap& print, const ReductionShifts& shifts, ObjectRunStats& stats) {
    const Bitmap lines = linesOf(print, stats.strokeLength, shifts);
    const int lineHeight = medianColumnRun(lines, RunColour::Ink);
    stats.lineHeight = lineHeight << shifts.y;
    stats.lineCount = countLines(lines, lineHeight, shifts);
}

constexpr int notMeasured = -1;
int measuredLines = notMeasured;

} // namespace

void Pg_ResetFragmentMeasureCount() { measuredLines = notMeasured; }
int Pg_GetFragmentMeasureCount() { return measuredLines; }

void Pg_MeasureFragmentRuns(const Bitmap& large) {
    measuredLines = 0;
    constexpr int largeImage = 2;
    const Bitmap narrow = halvedColumns(halvedColumns(large, RasterCode::Or), RasterCode::Or);
    const ReductionShifts shifts{Pg_ScaleLevelX(largeImage) + 2, Pg_ScaleLevelY(largeImage)};
    const std::vector<int> regions = Obj_Handles(Select::ZonesInOrder);
    for (const int handle : regions) {
        RegionObject& region = *Obj_At(handle);
        const Box& box = region.outline.box;
        if (region.type == ObjectType::HorizontalRuling || region.type == ObjectType::VerticalRuling || box.top < 0 ||
            box.bottom < 0)
            continue;
        region.runStats = std::make_shared<ObjectRunStats>();
        ObjectRunStats& stats = *region.runStats;
        Bitmap print = printOf(region, Eng_PageImage(), {});
        stats.letterHeight = letterHeight(print);
        stats.strokeLength = strokeLength(print, Eng_Page().xDpi);
        const bool isLight = region.mark == ObjectMark::Inverted; // which the large image lacks
        measureLines(isLight ? reduced(print, shifts) : printOf(region, narrow, shifts), shifts, stats);
        measuredLines += stats.lineCount;
        if (regions.size() > 1) measureSlant(std::move(print), stats); // tells one region's type from another's
    }
}

void Pg_MeasureFragmentObjects() {
    bool wasMeasured = false;
    for (const int handle : Obj_Handles(Select::ZonesInOrder)) {
        const RegionObject& region = *Obj_At(handle);
        if (!region.runStats) continue;
        measureSlant(printOf(region, Eng_PageImage(), {}), *region.runStats);
        wasMeasured = true;
    }
    if (!wasMeasured) return;
    const RegionMaskScope masks;
    Pg_LayoutSteps().analysePage(false);
}
