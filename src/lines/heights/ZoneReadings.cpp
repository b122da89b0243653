/*
 * Estimates where a word's x-line and baseline run by combining the boxes of its chunks with what
 * their readings say about letter shape. Ln_MeasureWord leads: agreedShape intersects the shapeOf
 * bits of a chunk's readings, and each chunk whose place is thus settled adds to a mean of tops or
 * bottoms. If no chunk does, measureTallest tries the tallest characters, and plain box edges fill
 * what is still zero. Ln_ChunkTop answers a separate question, the top of one chunk without its
 * accents. The word is only read here, and y grows downwards.
 */
#include "lines/heights/ZoneReadings.h"

#include "fragments/ScanFragment.h"
#include "imaging/bitmap/ByteRaster.h"
#include "imaging/rects/BoxSize.h"
#include "text/ChunkReadings.h"
#include "text/Ranges.h"

#include <algorithm>
#include <cstdlib>
#include <optional>

namespace {

constexpr uint32_t shapeBits = Shape::Top | Shape::Bottom;

// Accents are pieces of their own: the letter is what ends lowest.
int topBelowAccents(const SChunk& chunk) {
    int lowest = 0;
    for (const Comb* comb = chunk.combs; comb; comb = comb->next) {
        if (comb->item) lowest = std::max(lowest, comb->item->box.bottom);
    }
    // A chunk 40 high gives a tolerance of 6: pieces that end within 6 of the lowest bottom belong
    // to the letter, and an accent that ends higher is left out.
    const int tolerance = Box_Height(chunk.box) / 8 + 1;
    int top = INT32_MAX;
    for (const Comb* comb = chunk.combs; comb; comb = comb->next) {
        if (comb->item && std::abs(comb->item->box.bottom - lowest) <= tolerance)
            top = std::min(top, comb->item->box.top);
    }
    // Without a single piece holding ink nothing lowered `top`, so the box has to do.
    return top == INT32_MAX ? chunk.box.top : top;
}

// The same for ink that was cut out of touching letters: the letter is what lies below the lowest blank row.
int topBelowBlankRow(const SChunk& chunk) {
    const ByteRaster& raster = *chunk.raster;
    // Searching upwards finds the gap next to the letter, not one between two accents. If row 9 is
    // the lowest blank one, the letter starts at row 10 of the box.
    for (int y = raster.height - 1; y > 0; --y) {
        const uint8_t* row = raster.row(y);
        if (std::all_of(row, row + raster.width, [](uint8_t pixel) { return pixel == 0; }))
            return chunk.box.top + y + 1;
    }
    return chunk.box.top;
}

// Footnote signs and the like would pull the baseline up. At least four bottoms must have been
// taken before, so the answer depends on the chunk's place in the word. One shiftable reading is
// enough, but a mark 12 high must also end more than 7 above the word's bottom and start close to
// its top.
bool isSmallRaisedMark(const SChunk& chunk, const WordChunk& word, int bottomsTaken) {
    if (bottomsTaken < 4) return false;
    bool mayShift = false;
    for (const Guess& guess : readingsOf(chunk)) mayShift |= startsWith(guess, Char::Shifts);
    const int height = Box_Height(chunk.box);
    return mayShift && height < topToBottom(word.box) / 2 && word.box.bottom - chunk.box.bottom > height / 2 + 1 &&
           chunk.box.top - word.box.top < (word.line ? word.line->groupStats.strokeWidth / 2 : 0);
}

// The Shape bits on which all readings agree; none when one of them is no letter.
std::optional<uint32_t> agreedShape(const SChunk& chunk) {
    // Starts with all bits and lets each reading strike out those it lacks. Readings that differ
    // about the top but share the baseline still leave a usable bottom.
    uint32_t shape = shapeBits;
    for (const Guess& guess : readingsOf(chunk)) {
        if (!startsWith(guess, Char::Letter)) return {};
        shape &= shapeOf(guess);
    }
    return shape;
}

// The mean is 0 when nothing was added, which Ln_MeasureWord takes as "not found". `least` and
// `most` mean something only after the first add.
struct Mean {
    int sum = 0, count = 0, least = INT32_MAX, most = INT32_MIN;
    void add(int value) {
        sum += value;
        ++count;
        least = std::min(least, value);
        most = std::max(most, value);
    }
    int value() const { return count ? sum / count : 0; }
};

// Old-style figures reach below the baseline with 3, 4, 5, 7 and 9.
bool standsOnBaseline(const Guess& reading) {
    return startsWith(reading, Char::Letter) || isOneOf("01268", reading.name[0]);
}

// Of "II" and "1951" no letter tells the lines, since I may be a 1. Footnote marks behind them are smaller.
void measureTallest(const WordChunk& word, Mean& tops, Mean& bottoms) {
    // With a tallest character of 40, chunks from 35 upwards count. Their tops are lowered by an
    // eighth, as Ln_MeasureWord does for capitals, to come near the x-line.
    const int tallest = tallestCharacter(word);
    for (const SChunk& chunk : chunksOf(word)) {
        const int height = topToBottom(chunk.box);
        if (!chunk.guesses || !standsOnBaseline(*chunk.guesses) || 8 * height < 7 * tallest) continue;
        tops.add(chunk.box.top + height / 8);
        bottoms.add(chunk.box.bottom);
    }
}

} // namespace

// A word without a line gets shared default metrics, so callers need no null test and may keep the
// reference.
const LineMetrics& metricsOf(const WordChunk& word) {
    static const LineMetrics none{};
    return word.line ? word.line->metrics : none;
}

uint32_t shapeOf(const Guess& guess) {
    uint32_t shape = 0;
    bool reachesCap = false, descends = false;
    for (char code : nameOf(guess)) {
        const uint32_t bits = Lang_CharShapeClass(uint8_t(code), shapeBits);
        shape |= bits;
        reachesCap |= (bits & Shape::Top) == Shape::TopCap;
        descends |= (bits & Shape::Bottom) == Shape::Descends;
    }
    // A J and the tail of a Q reach below the baseline in some typefaces only.
    if (descends && isOneCharacter(guess) && startsWith(guess, Char::Capital)) return shape | Shape::OnBase;
    if (isOneCharacter(guess)) return shape;
    // For several characters the highest top and the lowest bottom win: TopCap with OnBase beside
    // TopX with Descends gives TopCap with Descends. Plain joining would leave contradictory bits.
    const uint32_t top = reachesCap ? uint32_t(Shape::TopCap) : shape & Shape::Top;
    const uint32_t bottom = descends ? uint32_t(Shape::Descends) : shape & Shape::Bottom;
    return top | bottom;
}

// Picks the best evidence at hand: blank rows in a raster, then separate pieces, then a share of
// the height. Readings without a stacked letter keep the box top.
int Ln_ChunkTop(const Guess& guess, const SChunk& chunk) {
    bool stacked = false, tall = false, hasLetter = false;
    for (char code : nameOf(guess)) {
        stacked |= Lang_CharHasAttr(uint8_t(code), Look::Stacked);
        tall |= Lang_CharHasAttr(uint8_t(code), Look::TallAccent);
        hasLetter |= Lang_CharHasFlags(uint8_t(code), Char::Letter);
    }
    if (!stacked || !hasLetter) return chunk.box.top;
    if (chunk.raster) return topBelowBlankRow(chunk);
    if (chunk.combs && chunk.combs->next) return chunk.flags & Chunk::Stacked ? topBelowAccents(chunk) : chunk.box.top;
    // A single piece shows no gap between letter and accent, so the accent's share is estimated:
    // of 80 rows, 10 for a tall one and 5 for others.
    return chunk.box.top + topToBottom(chunk.box) / (tall ? 8 : 16);
}

int tallestCharacter(const WordChunk& word) {
    int tallest = 0;
    for (const SChunk& chunk : chunksOf(word))
        if (chunk.guesses && startsWith(*chunk.guesses, Char::Letter | Char::Digit))
            tallest = std::max(tallest, topToBottom(chunk.box));
    return tallest;
}

// Works in three stages, each used only where the one before left a gap; `quality` tells how far
// it had to go.
WordMeasure Ln_MeasureWord(const WordChunk& word) {
    const int letterHeight = metricsOf(word).charHeight;
    Mean tops, bottoms, rawTops, rawBottoms;
    for (const SChunk& chunk : chunksOf(word)) {
        const Box& box = chunk.box;
        // Skips dots, commas and other low ink: with a charHeight of 40, anything below 5 + 20 =
        // 25.
        if (!chunk.guesses || topToBottom(box) < letterHeight / 8 + letterHeight / 2) continue;
        const std::optional<uint32_t> agreed = agreedShape(chunk);
        if (!agreed || isSmallRaisedMark(chunk, word, bottoms.count)) continue;
        rawTops.add(box.top);
        rawBottoms.add(box.bottom);
        const uint32_t bottom = *agreed & (Shape::OnBase | Shape::Descends),
                       top = *agreed & (Shape::TopCap | Shape::TopX);
        if (bottom == Shape::OnBase) bottoms.add(box.bottom);
        // A quarter of a descending letter is taken to hang below the baseline, and an eighth of a
        // capital to rise above the x-line. At a height of 40 that moves the edges by 10 and 5.
        if (bottom == Shape::Descends) bottoms.add(box.bottom - topToBottom(box) / 4);
        if (top == Shape::TopX) tops.add(box.top);
        if (top == Shape::TopCap) tops.add(box.top + topToBottom(box) / 8);
    }
    if (!tops.count && !bottoms.count) measureTallest(word, tops, bottoms);
    WordMeasure measure{tops.value(), bottoms.value(), bottoms.count ? bottoms.most - bottoms.least : -1};
    // Zero stands for a missing line. Both substitutes take the least value, thus the highest
    // edge, so that a descender does not drag the baseline down.
    if (rawTops.count && (!measure.xLine || !measure.baseline)) {
        if (!measure.xLine) measure.xLine = rawTops.least;
        if (!measure.baseline) measure.baseline = rawBottoms.least;
    }
    measure.fifth = (measure.baseline - measure.xLine) / 5;
    // One mean is enough for 2, even if the other line came from the boxes.
    measure.quality = tops.count || bottoms.count ? 2 : measure.xLine > 0 ? 1 : 0;
    return measure;
}
