/*
 * Measures how words are printed and copies their ink from the page into one raster with a level
 * baseline, from which strips for the network are made. Letters that stand on the line are
 * gathered first; medians over them give the capital height and, near each word, the baseline. The
 * constructor settles which columns belong to which word, and copyInk shifts each word's rows so
 * that its baseline falls on the same raster row. The base row kept for each column is what later
 * leads from raster rows back to page rows, so both must be filled together.
 */
#include "lines/proofreading/Passage.h"

#include "classify/languages/CharTables.h"
#include "classify/strips/LineNetworkPlan.h"
#include "engine/PageGeometry.h"
#include "engine/PageImage.h"
#include "engine/Rulings.h"
#include "imaging/Median.h"
#include "imaging/bitmap/BitCounts.h"
#include "imaging/bitmap/BitRow.h"
#include "imaging/rects/BoxSize.h"
#include "lines/PageLore.h"
#include "lines/proofreading/ZoneInk.h"
#include "text/ChunkReadings.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/TextLine.h"

#include <algorithm>
#include <climits>
#include <cmath>

namespace {

// Of old-style figures, 0, 1 and 2 are as low as small letters, and 3, 4, 5, 7 and 9 hang below the line.
bool isOldFigure(const SChunk& chunk, std::string_view figures) {
    return pageLore().hasOldFigures() && isOneOf(figures, firstCharacter(&chunk));
}

// Lifts the foot of a hanging figure by three tenths of its height, so that it votes for the same
// baseline as its neighbours: 30 rows high with its bottom at 109, it counts as standing on 100.
int footOf(const SChunk* chunk) {
    return chunk->box.bottom - (isOldFigure(*chunk, "34579") ? 3 * Box_Height(chunk->box) / 10 : 0);
}

// A letter or a digit that stands on the baseline and reaches one of the usual heights.
bool isMeasure(const SChunk& chunk) {
    const int code = firstCharacter(&chunk);
    const bool hasAccent = code >= 0x80 && (Lang_IsLatinScript() || Lang_CharHasAttr(code, Look::Stacked));
    return beginsWith(&chunk, Char::Letter | Char::Digit) && !(chunk.guesses->marks & (Mark::Raised | Mark::Lowered)) &&
           !Lang_CharHasShapeClass(code, Shape::Descends) && code != 't' && code != 'i' && !hasAccent;
}

// "er" behind "1" and "me" behind "M": where many follow each other, they would lift the baseline.
bool isRaisedBehind(const SChunk* standing, const SChunk& chunk) {
    // More than a quarter of the standing letter's height: behind one 40 rows high with its foot
    // at 200, a letter that ends at 189 is raised, one at 190 is not.
    return standing && beginsWith(&chunk, Char::Letter) &&
           4 * (standing->box.bottom - chunk.box.bottom) > Box_Height(standing->box);
}

// Without what stands apart above it: the dashes of a ruling may have been taken for accents.
int heightOfBody(const Box& box) {
    const Bitmap& page = Eng_PageImage();
    const int height = Box_Height(box), blankRows = height / 10 + 1;
    if (!Box_Contains(wholeOf(page), box)) return height;
    // From below, ink is sought first where it leaves no room for as many blank rows as part the two.
    for (int top = box.bottom + 1 - height / 3, inked; top - blankRows > box.top; top = inked) {
        inked = top - blankRows;
        while (inked < top && !inkInRange(page.row(inked), box.left, box.right)) ++inked;
        if (inked == top) return box.bottom + 1 - top;
    }
    return height;
}

// In tenths of a pixel
int capitalHeightBy(const SChunk* chunk) {
    const int code = firstCharacter(chunk);
    const bool isLow =
        (beginsWith(chunk, Char::Small) && !Lang_CharHasShapeClass(code, Shape::TopCap)) || isOldFigure(*chunk, "012");
    // A capital counts as 1.4 times as high as a small letter, so an x of 20 rows and an H of 28
    // both give 280, and one median serves for both.
    return heightOfBody(chunk->box) * (isLow ? 14 : 10);
}

// Room for a mark or a letter that was taken for dirt. Behind a part of a line, the next one may begin at once.
int marginOf(const WordChunk& word, const LineScale& scale) {
    return word.line->partOf ? 0 : int(0.75F * scale.capitalHeight);
}

struct Columns {
    int first, last;
};

// Those columns around the word that no upright ruling parts from it: one looks like a bracket. Where words touch, the
// columns may begin or end within its box.
Columns shortOfRulings(const Box& box, Columns columns) {
    auto [first, last] = columns;
    for (const RulingRecord& ruling : Eng_GetVerticalRulings()) {
        // Half the thickness, rounded up, and a hundredth of an inch more: 2 + 3 columns for a
        // ruling 4 thick at 300 dpi. The limits below stop at the word's own box, so a ruling
        // close to it takes away none of its columns.
        const int rim = (ruling.thickness + 1) / 2 + Eng_Page().xDpi / 100, column = ruling.box.left;
        if (sharedRows(box, ruling.box) < 0) continue;
        if (column < box.left) first = std::max(first, std::min(column + rim, box.left));
        if (column > box.right) last = std::min(last, std::max(column - rim, box.right));
    }
    return {first, last};
}

// From the column on, to the white behind the letters: where these touch, the word may have lost some.
int endOfLetters(int column, int step, int baseRow, const LineScale& scale) {
    constexpr float mostLost = 4;
    const Bitmap& page = Eng_PageImage();
    const int top = std::max(baseRow - int(scale.capitalHeight) + 1, 0), bottom = std::min(baseRow, page.height - 1);
    const auto isWhite = [&](int x) {
        for (int y = top; y <= bottom; ++y)
            if (Bm_TestBit(page.row(y), x)) return false;
        return true;
    };
    const int reach = int(mostLost * scale.pitch);
    // Without a white column within reach or before the page's edge, the search gives back where
    // it began instead of running on through the picture.
    for (int x = column; x >= 0 && x < page.width && std::abs(x - column) <= reach; x += step)
        if (isWhite(x)) return x;
    return column; // a picture, or a frame
}

// Short of the next words
Columns columnsAround(const WordChunk& word, int baseRow, const LineScale& scale) {
    const Box& box = word.box;
    int first = endOfLetters(box.left - marginOf(word, scale), -1, baseRow, scale);
    int last = endOfLetters(box.right + marginOf(word, scale), 1, baseRow, scale);
    // The searches only move outwards from the box, so the bounds of both clamps are in order. If
    // the previous word ends at 80 and the search reached 78, this one begins at 81; if they
    // overlap, it begins at its own left edge.
    if (word.prev) first = std::clamp(word.prev->box.right + 1, first, box.left);
    if (word.next) last = std::clamp(word.next->box.left - 1, box.right, last);
    return {first, last};
}

}

std::vector<const SChunk*> measuresOf(Words words) {
    std::vector<const SChunk*> all, measures;
    for (const WordChunk* word : words) {
        const SChunk* standing = nullptr;
        for (const SChunk& chunk : chunksOf(*word)) {
            all.push_back(&chunk);
            const bool isPower = word->wordFlags & Word::Raised && beginsWith(&chunk, Char::Digit);
            // Only accepted letters become the standing one, so a whole run of raised letters is
            // held against the same letter before it.
            if (isPower || !isMeasure(chunk) || isRaisedBehind(standing, chunk)) continue;
            measures.push_back(standing = &chunk);
        }
    }
    // Two measures among 16 chunks are too few and all chunks are taken; three are enough.
    if (8 * measures.size() <= all.size()) measures = std::move(all);
    // baseRowNear seeks by the left edge with a binary search and needs this order.
    std::ranges::sort(measures, {}, [](const SChunk* chunk) { return std::pair(chunk->box.left, chunk->box.bottom); });
    return measures;
}

// Unlike measuresOf, this doesn't fall back on other chunks: a word of nothing but commas or
// hanging letters gives no row.
std::optional<int> baseRowOf(const WordChunk& word) {
    std::vector<int> feet;
    for (const SChunk& chunk : chunksOf(word))
        if (isMeasure(chunk)) feet.push_back(footOf(&chunk));
    return feet.empty() ? std::optional<int>() : medianOf(std::move(feet));
}

LineScale scaleOf(Words words) {
    int width = 0, letters = 0;
    for (const WordChunk* word : words) {
        // An eighth of the height stands for the blank behind each word. Words 200 and 120 wide,
        // both 40 high, give 205 + 125 = 330 columns; with 11 letters the pitch is 30. An unread
        // chunk counts as one letter.
        width += Box_Width(word->box) + Box_Height(word->box) / 8;
        for (const SChunk& chunk : chunksOf(*word)) letters += chunk.guesses ? int(nameOf(*chunk.guesses).size()) : 1;
    }
    return {float(medianOf(measuresOf(words), capitalHeightBy)) / 10, float(width) / float(std::max(letters, 1))};
}

int baseRowNear(const Box& box, const std::vector<const SChunk*>& measures) {
    constexpr ptrdiff_t enough = 9;
    const auto from = [&](int column) {
        return std::ranges::lower_bound(measures, column, {}, [](const SChunk* chunk) { return chunk->box.left; });
    };
    auto first = from(box.left), end = from(box.right + 1);
    // Widens by one on each side until nine letters vote, or all there are if fewer. The smaller
    // of the two numbers is what ends the loop for short rows. From eight it goes to ten, as both
    // sides grow at once.
    while (end - first < std::min(enough, std::ssize(measures))) {
        if (first != measures.begin()) --first;
        if (end != measures.end()) ++end;
    }
    return medianOf(std::vector(first, end), footOf);
}

// Raised print and parts of a line stand close to others, but the network wants some white on both sides.
Passage::Passage(Words words, Words row, const LineScale& scale)
    : scale(scale), rowsAbove(int(std::ceil(scale.rowHeight() * stripRowsAboveBase))) {
    const bool standsClose = words.front()->wordFlags & Word::Raised || words.front()->line->partOf;
    const int white = standsClose ? int(0.3F * scale.capitalHeight) : 0;
    const std::vector<const SChunk*> measures = measuresOf(row);
    const auto columnsOf = [&](const WordChunk& word) {
        return columnsAround(word, baseRowNear(word.box, measures), scale);
    };
    int first = columnsOf(*words.front()).first;
    const int lastColumn = std::max(columnsOf(*words.back()).last, first);
    firstColumn = std::min(first, words.front()->box.left - white);
    const int width = std::max(lastColumn, words.back()->box.right + white) - firstColumn + 1;
    // Columns of the white margins belong to no word and keep this row; copyInk overwrites it for
    // the others.
    baseRows.assign(size_t(width), baseRowNear(words.back()->box, measures));
    ink = {width, rowsAbove + int(std::ceil(scale.rowHeight() * (stripRows - stripRowsAboveBase)))};
    ink.pixels.resize(size_t(ink.width) * size_t(ink.height));
    for (size_t i = 0; i < words.size(); ++i) {
        const int border = i + 1 < words.size() ? (words[i]->box.right + words[i + 1]->box.left) / 2 : lastColumn;
        // Words share out the columns without overlap: with edges at 100 and 111, one ends at
        // column 105 and the next begins at 106. Where words overlap so far that nothing is left,
        // last becomes first - 1 and copyInk does nothing.
        const int last = std::clamp(border, first - 1, lastColumn);
        copyInk(*words[i], first, last, baseRowNear(words[i]->box, measures));
        first = last + 1;
    }
}

// Row rowsAbove - 1 of the raster receives the word's base row: with 40 rows above and a base row
// of 500, raster row 39 is page row 500. Base rows are set even for columns that a ruling cuts
// off, whose ink isn't copied.
void Passage::copyInk(const WordChunk& word, int first, int last, int baseRow) {
    if (first > last) return;
    std::fill_n(baseRows.begin() + (first - firstColumn), last - first + 1, baseRow);
    const ZoneInk zone(word.region);
    const Columns own = shortOfRulings(word.box, {first, last});
    for (int y = 0; y < ink.height; ++y)
        zone.copy(baseRow + 1 - rowsAbove + y, own.first, own.last, ink.row(y) + (own.first - firstColumn));
}

LineStrip Passage::strip(const LineScale& asIf, float rowsUp) const {
    return stripOf(ink, float(rowsAbove) + rowsUp * scale.rowHeight(), asIf);
}

// If a frame is 6 columns wide and the passage begins at 200, frame 10.5 lies at column 263, and
// frameAt leads from there back to frame 10.
int Passage::columnOf(float frame) const { return firstColumn + int(frame * columnsPerFrame * scale.columnWidth()); }

int Passage::frameAt(int column) const { return int(float(placeOf(column)) / (columnsPerFrame * scale.columnWidth())); }

// Columns outside the passage are taken for its first or last one, so lookups by page column stay
// within the raster.
size_t Passage::placeOf(int column) const { return size_t(std::clamp(column - firstColumn, 0, ink.width - 1)); }

int Passage::baseRowAt(int column) const { return baseRows[placeOf(column)]; }

// Old-style figures hang below the line, too, but reach up as far as small letters.
void Passage::markShift(SChunk& chunk) const {
    if (!beginsWith(&chunk, Char::Letter | Char::Digit)) return;
    const int base = baseRowAt(centreColumn(chunk.box)), drop = chunk.box.bottom - base;
    uint32_t& marks = chunk.guesses->marks;
    // With capitals of 30 rows, a foot 11 rows above the line is raised, 10 is not. Raised is only
    // ever added here, while Lowered is also cleared, from whatever hangs by 3 rows or less.
    if (-3 * drop > capitalHeight()) marks |= Mark::Raised;
    if (10 * drop <= capitalHeight())
        marks &= ~uint32_t(Mark::Lowered);
    else if (beginsWith(&chunk, Char::Digit) && 2 * (base - chunk.box.top) < capitalHeight())
        marks |= Mark::Lowered;
}

// With capitals of 30 rows and the base at 50, letters are sought in rows 16 to 58: room for
// accents above and for descenders below.
int Passage::firstLetterRow() const { return std::max(0, rowsAbove - int(1.15F * scale.capitalHeight)); }

int Passage::lastLetterRow() const { return std::min(ink.height, rowsAbove + int(0.33F * scale.capitalHeight)) - 1; }

int Passage::cutBetween(int left, int right) const {
    const int middle = (left + right) / 2;
    int cut = middle, least = INT_MAX;
    for (int x = left + 1; x < right; ++x) {
        // Each inked pixel weighs as much as two columns of distance: three of them in the middle
        // lose to a white column 5 away, but not to one 7 away. Without a column between the two,
        // the middle is returned.
        int cost = std::abs(x - middle);
        for (int y = firstLetterRow(); y <= lastLetterRow(); ++y) cost += 2 * ink.row(y)[placeOf(x)];
        if (cost >= least) continue;
        least = cost;
        cut = x;
    }
    return cut;
}

int Passage::whiteBetween(int left, int right) const {
    int white = 0, gaps = 0;
    bool wasWhite = false;
    for (int x = left; x <= right; ++x) {
        bool isWhite = true;
        for (int y = firstLetterRow(); y <= lastLetterRow(); ++y) isWhite &= !ink.row(y)[placeOf(x)];
        gaps += isWhite && !wasWhite;
        white += isWhite;
        wasWhite = isWhite;
    }
    // Touching letters have no white run, and a comma between them makes two; both give 0.
    return gaps == 1 ? white : 0;
}

Box Passage::inkBox(int left, int right) const {
    const Bitmap& page = Eng_PageImage();
    const int middle = std::clamp((left + right) / 2, 0, page.width - 1);
    Box box;
    for (int x = std::max(left, firstColumn); x <= std::min(right, firstColumn + ink.width - 1); ++x)
        for (int y = firstLetterRow(); y <= lastLetterRow(); ++y) {
            if (!ink.row(y)[placeOf(x)]) continue;
            const int row = baseRowAt(x) + 1 - rowsAbove + y;
            // Columns are visited from left to right, so the latest one with ink is the right
            // edge.
            box = {.left = std::min(box.left, x),
                   .top = std::min(box.top, row),
                   .right = x,
                   .bottom = std::max(box.bottom, row)};
        }
    const int baseRow = std::clamp(baseRowAt(middle), 0, page.height - 1);
    return Box_Height(box) ? box : Box{.left = middle, .top = baseRow, .right = middle, .bottom = baseRow};
}
