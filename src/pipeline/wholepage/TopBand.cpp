// The line that a fax machine prints at the top of a page: heavy or thin, apart from the text, and cut by the edge.

#include "engine/ImagePools.h"
#include "engine/PageImage.h"
#include "engine/Parameters.h"
#include "engine/ResolutionClass.h"
#include "engine/Rulings.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/BitmapMeasures.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/rects/RowRange.h"
#include "imaging/runs/RunExtraction.h"
#include "pipeline/PageTests.h"
#include "pipeline/regions/RegionObjects.h"
#include "pipeline/regions/RegionSearch.h"
#include "pipeline/wholepage/PageLevels.h"

#include <algorithm>
#include <numeric>
#include <optional>
#include <vector>

namespace {

int longestWhite(const uint8_t* row, int width) {
    RowRuns white;
    appendBlankRuns(row, 0, width - 1, 0, white);
    int longest = 0;
    for (const ColumnSpan& run : white) longest = std::max(longest, run.last - run.first + 1);
    return longest;
}

// Rows that are white over four fifths of the width, less those at both ends that are clearly less white than the best
std::vector<RowRange> findBlankRows(const Bitmap& top) {
    std::vector<int> white;
    for (int y = 0; y < top.height; ++y) white.push_back(longestWhite(top.row(y), top.width));
    std::vector<RowRange> found;
    for (int y = 0; y < top.height; ++y) {
        const int first = y;
        while (y < top.height && 5 * white[size_t(y)] >= 4 * (top.width - 1)) ++y;
        if (y == first) continue;
        const auto start = white.begin() + first, end = white.begin() + y;
        // With a longest white of 100 the limit is 95, so rows of 80, 98, 100, 97 and 90 keep the
        // middle three. The range ends at the first row under the limit, and rows after such a dip
        // are left out even if they are white enough.
        const int enough = *std::max_element(start, end) * 95 / 100;
        const auto from = std::find_if(start, end, [&](int length) { return length >= enough; });
        const auto to = std::find_if(from, end, [&](int length) { return length < enough; });
        found.push_back({int(from - white.begin()), int(to - white.begin()) - 1});
    }
    return found;
}

// Strokes of one direction
struct Strokes {
    int64_t fine = 0, medium = 0, wide = 0;
    int usual = 0; // width of the fine ones

    int64_t all() const { return fine + medium + wide; }
    bool areFine() const { return fine > medium + wide && usual >= 1; }
};

// Sorts the runs by length: at 300 dpi up to 3 pixels are fine, 4 to 7 medium, and longer ones
// wide. The limits are held within the histogram, so a class that lies beyond its end counts zero.
Strokes strokesOf(const std::vector<uint32_t>& histogram, int dpi) {
    const auto sum = [&](int first, int last) { // of lengths, both included
        const auto end = histogram.begin() + std::min(last + 1, int(histogram.size()));
        return std::accumulate(std::min(histogram.begin() + first, end), end, int64_t(0));
    };
    const int fine = std::min(dpi / 100, int(histogram.size()) - 1), medium = dpi / 40;
    // The end is at least 2, so that there is an entry to look at below 100 dpi, too. Of equally
    // frequent widths the smallest wins, and without fine strokes the width is 0.
    const auto usual = std::max_element(histogram.begin() + 1, histogram.begin() + std::max(fine + 1, 2));
    return {sum(1, fine), sum(fine + 1, medium), sum(medium + 1, int(histogram.size())),
            *usual ? int(usual - histogram.begin()) : 0};
}

struct TopBand {
    RowRange rows;                      // of the page
    int nextPrint;                      // the last blank row below it
    int left, right;                    // columns that hold ink
    int widenAcross = 0, widenDown = 0; // by so many pixels strokes are too fine
    Strokes across{}, down{};

    int height() const { return rows.bottom - rows.top + 1; }
};

// Takes the stroke widths from the middle three quarters of the band, for 40 rows the 30 from the
// sixth on, and derives from them how far to widen. At 300 dpi fine strokes of 2 pixels give 4
// across and 5 down.
void measure(TopBand& band) {
    const PageGeometry& page = Eng_Page();
    const int height = 3 * band.height() / 4, top = band.rows.top + (band.height() - height) / 2;
    const Bitmap middle = Bm_NewFromRegion(Eng_PageImage(), 0, top, page.width, height, {});
    // Never fewer than two entries, because strokesOf reads entry 1 at any resolution.
    std::vector<uint32_t> histogram(size_t(std::max({page.xDpi, page.yDpi, 8}) / 4));
    Bm_RunHistogram(middle, histogram);
    band.across = strokesOf(histogram, page.xDpi);
    std::ranges::fill(histogram, 0);
    Bm_RunHistogram2(middle, histogram);
    band.down = strokesOf(histogram, page.yDpi);
    if (band.across.areFine()) band.widenAcross = page.xDpi / 60 - (band.across.usual - 1);
    if (band.down.areFine()) band.widenDown = page.yDpi / 50 - (band.down.usual - 1);
    if (band.widenDown < 2) return;
    // Strokes that are widened downwards need room, so the band grows by half of it at both ends,
    // but not beyond the page or into the print below. From here on height() includes these rows.
    band.rows.top = std::max(band.rows.top - band.widenDown / 2, 0);
    band.rows.bottom = std::min(band.rows.bottom + band.widenDown / 2, band.nextPrint);
}

// In hundredths of an inch
struct Margins {
    int left, right;
    bool areLike(const Margins& other, int difference) const {
        return std::abs(left - other.left) < difference || std::abs(right - other.right) < difference;
    }
};

Margins marginsOf(int left, int right) {
    const PageGeometry& page = Eng_Page();
    return {left * 100 / page.xDpi, (page.width - right - 1) * 100 / page.xDpi};
}

// The top of the page as words and blocks without specks, at half the middle scale
Bitmap wordsOf(const Bitmap& top) {
    constexpr int shortestWord = 4;
    // Closing comes first, to join letters into words. Opening then drops what is still shorter
    // than four pixels; the other way round it would take letters that stand alone.
    return openedH(closedH(halved(halved(top, 2)), shortestWord), shortestWord);
}

// The columns of the page that words take in so many of its rows
std::optional<ColumnSpan> columnsIn(const Bitmap& words, int firstRow, int rows) {
    const Box place{.left = 0, .top = firstRow, .right = Eng_Page().width - 1, .bottom = firstRow + rows - 1};
    // The part begins at column 0, so its columns need no offset on the way back to the page. Its
    // rows would, but they are not used.
    const Box ink = Bm_InkBounds(partOf(words, Pg_BoxAtLevel(place, 0)));
    if (ink.right < 0) return std::nullopt;
    const Box columns = Pg_BoxOnPage(ink, 0);
    return ColumnSpan{columns.left, columns.right};
}

// The first line of a text begins or ends where the next ones do.
bool belongsToTextBelow(const TopBand& band, const Bitmap& words, int difference) {
    // Looks at the quarter of an inch that follows the blank rows, 75 rows at 300 dpi. Without
    // words there, nothing can be aligned.
    const std::optional<ColumnSpan> text = columnsIn(words, band.nextPrint + 1, Eng_Page().yDpi / 4);
    return text && marginsOf(text->first, text->last).areLike(marginsOf(band.left, band.right), difference);
}

PrintEdges edgesOf(const PassImages& images) {
    return readsPoorPrint() ? PrintEdges::Ragged : Pg_ComputePageMeasure(images.pictures, images.page.large);
}

// Ragged print may be worn, and its first line no line of a fax machine: that has to stand further apart.
bool standsApart(const TopBand& band, const Bitmap& words, const PassImages& images) {
    const int dpi = Eng_Page().yDpi, gap = (band.nextPrint - band.rows.bottom) * 100 / dpi;
    const auto isAligned = [&](int difference) { return gap < 50 && belongsToTextBelow(band, words, difference); };
    if (isAligned(10)) return false;
    const PrintEdges edges = edgesOf(images);
    if (edges != PrintEdges::Ragged) return edges == PrintEdges::Smooth;
    return band.rows.top * 100 / dpi < 15 && gap > 25 && !isAligned(25);
}

// At least two inches wide and at most a sixth of an inch high, which is 50 rows at 300 dpi. One
// margin must be under half an inch, or both under an inch.
bool isWideAndLow(const TopBand& band, int width) {
    const Margins margins = marginsOf(band.left, band.right);
    return width >= 200 && 6 * band.height() <= Eng_Page().yDpi &&
           (std::min(margins.left, margins.right) < 50 || std::max(margins.left, margins.right) < 100);
}

// A band over a third of an inch high is refused even where one is expected. An expected band that
// starts within 0.15 inch of the top passes without a look at its strokes. Others must be an inch
// wide and have no more wide strokes than fine and medium ones in either direction; if unexpected,
// they must also stand apart from the text.
bool isFaxLine(const TopBand& band, const Bitmap& words, const PassImages& images, bool isExpected) {
    const PageGeometry& page = Eng_Page();
    const int top = band.rows.top * 100 / page.yDpi, width = (band.right - band.left) * 100 / page.xDpi;
    if (3 * band.height() > page.yDpi) return false;
    if (isExpected && top < 15) return true;
    const auto isPrint = [](const Strokes& strokes) { return strokes.fine + strokes.medium >= strokes.wide; };
    if (!isPrint(band.across) || !isPrint(band.down) || width < 100) return false;
    if (isExpected) return top < 20 || isWideAndLow(band, width);
    return top < 20 && standsApart(band, words, images);
}

void widenStrokes(const TopBand& band) {
    if (band.widenAcross < 2 && band.widenDown < 2) return;
    Bitmap& page = Eng_PageImage();
    // This view shares the memory of the page, so that copying into it changes the page image. The
    // strokes are widened in a copy, and rows outside the band stay as they are.
    Bitmap rows = Bm_NewBandView(page, page.margins.top + band.rows.top, band.height());
    const ImageLevelScope level(ImageLevel::Run);
    Bm_CopyWords(dilatedV(dilatedH(copyOf(rows), band.widenAcross), band.widenDown), rows);
}

// Tries the print between one blank stretch and the next, from the top down, and returns the first
// that passes. Print with no blank stretch below it among the rows looked at is not tried. Starts
// are limited to 0.6 of workYDpi if a band is expected and to 0.2 otherwise: rows 60 and 20 at
// 100.
std::optional<TopBand> findBand(const PassImages& images, bool isExpected) {
    const Bitmap& large = images.page.large;
    const PageGeometry& page = Eng_Page();
    const ResolutionClass resolution = Eng_PageResolution();
    const int lastStart = std::min((isExpected ? 6 : 2) * resolution.workYDpi / 10, large.height - 1);
    const int rows = std::min(3 * resolution.workYDpi, large.height - 1), lowest = std::max(page.yDpi / 16, 1);
    const Bitmap topOfPage = Bm_NewFromRegion(large, 0, 0, large.width, rows, {});
    const Bitmap words = wordsOf(topOfPage);
    int top = 0;
    for (const RowRange& blank : findBlankRows(topOfPage)) {
        if (top > lastStart) break;
        // Rows of the large image become rows of the page here: with a shift of 1, print from row
        // 10 up to a blank row 30 starts at page row 20 and is 40 high.
        const int first = top << resolution.yShift, height = (blank.top - top) << resolution.yShift;
        // Moves on before any test can skip the rest, so that print that is refused does not
        // become part of the next candidate.
        top = blank.bottom + 1;
        if (height <= lowest || first + height > page.height) continue;
        const std::optional<ColumnSpan> columns = columnsIn(words, first, height);
        if (!columns) continue;
        TopBand band{.rows = {first, first + height - 1},
                     .nextPrint = std::min(top << resolution.yShift, page.height) - 1,
                     .left = columns->first,
                     .right = columns->last};
        measure(band);
        // Asks for more than seven vertical runs for each row of height, over 280 for 40 rows, so
        // that a few marks do not pass for a line of print. It has to follow measure, which fills
        // in the strokes.
        if (band.down.all() > 7 * int64_t(band.height()) && isFaxLine(band, words, images, isExpected)) return band;
    }
    return std::nullopt;
}

} // namespace

// Low resolution makes a band expected even if nobody asked for one. The bottom row that is stored
// is the one after measure has made room for wider strokes, so the zone made later covers them.
// Ragged edges mark the whole page as poor print only if the band was not expected.
void Pg_FindTopBand(const PassImages& images, bool isAsked) {
    const bool isExpected = isAsked || Eng_IsLowResolution();
    const std::optional<TopBand> band = findBand(images, isExpected);
    if (!band) return;
    widenStrokes(*band);
    Eng_SetBandTop(band->rows.bottom);
    if (!isExpected && edgesOf(images) == PrintEdges::Ragged) Eng_EditPage().isPoorPrint = true;
}

// Has to run after Pg_FindTopBand, whose bottom row it reads; a value below 1 adds no zone. The
// zone starts at the first row of the page and takes its full width, so it also covers what stands
// above the band.
void Pg_AddTopBandZone() {
    const int bottom = Eng_GetBandTop();
    if (bottom < 1) return;
    const Box top{.left = 0, .top = 0, .right = Eng_Page().width - 1, .bottom = bottom};
    newRegion({Select::Zone, ObjectType::TimeStamp}, {.corners = cornersOf(top)});
}
