/*
 * Holds the readings of a chunk against the zones of its line. Cls_CheckVerticalPosition derives
 * Levels from the zones, empties the marks that stand at a wrong height, then lowers the scores of
 * letters by their bottoms and tops, and sorts the guesses. Cls_FixDottedI works on a whole word
 * and looks in the ink for a gap between a dot and a stem. Rows grow downwards, so a smaller row
 * is higher, and a limit of 0 switches off the tests that need it.
 */
#include "classify/referencelines/VerticalPosition.h"

#include "classify/languages/CharTables.h"
#include "imaging/rects/BoxSize.h"
#include "text/ChunkRuns.h"
#include "text/LineZones.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/Signs.h"
#include "text/TextLine.h"
#include "text/WordChunk.h"

#include <algorithm>
#include <string_view>
#include <vector>

namespace {

// The heights that readings are held against.
struct Levels {
    int xLine, baseline, descender, middle;
    int sway;         // of the letters around their places
    int upper, lower; // beyond them a letter reaches to the cap line or the descender line; 0: not known
};

// Half way between the cap line and the x line, from the measures of the line's candidate.
int upperFromLine(const LineZoneView& view, int xLine, int baseline) {
    if (!view.line) return 0;
    const GroupStats& stats = view.line->groupStats;
    return (stats.boxTopRow - stats.baseRow + xLine - 1 + baseline) / 2;
}

Levels levelsOf(const LineZoneView& view) {
    const LineZone &cap = view.zones.capLine, &x = view.zones.xLine, &base = view.zones.baseline,
                   &descender = view.zones.descender;
    Levels levels{.xLine = x.value,
                  .baseline = base.value,
                  .descender = descender.value,
                  .middle = (x.value + base.value) / 2,
                  .sway = letterSway(view.line),
                  .upper = 0,
                  .lower = 0};
    if (cap.count && cap.value < x.value) levels.upper = (cap.value + x.value) / 2;
    if (descender.count && descender.value > base.value + 1) levels.lower = (descender.value + base.value) / 2;
    const int span = base.value - x.value + 1;
    // A limit farther from its line than the x height is not believed. With the x line at 175 and
    // the baseline at 200 the span is 26; a cap line at 120 gives an upper limit of 147, which is
    // 28 away. Then the lower limit is given up as well, and the upper one comes from the line's
    // measures.
    const bool isTooFar = span < x.value - levels.upper || span < levels.lower - base.value;
    if (isTooFar) levels.lower = 0;
    if (isTooFar || !levels.upper) levels.upper = upperFromLine(view, x.value, base.value);
    return levels;
}

// Only marks are tested here; whatever has no case of its own passes.
bool standsWhereItBelongs(uint8_t mark, const SChunk& chunk, const Levels& at) {
    const int top = chunk.box.top, bottom = chunk.box.bottom;
    const bool isCutOff = chunk.flags & (Chunk::LeftCutInInk | Chunk::RightCutInInk);
    switch (mark) {
    case '"':
    case '^':
    case '`': return bottom <= at.middle;
    case '~': return bottom < at.baseline; // in some typefaces it stands where a hyphen does
    case '(':
    case ')':
    case '{':
    // Reaching one of the two limits is enough, and both must be known before a bracket is
    // refused.
    case '}': return !at.upper || !at.lower || top <= at.upper || bottom >= at.lower;
    case '[':
    case ']': return !at.upper || top <= at.upper || bottom >= at.baseline;
    case '-':
    case '=':
        // With the x line at 100, the baseline at 120 and the middle at 110, the top must lie in
        // rows 101 to 115 and the bottom in rows 105 to 119.
        return at.xLine < top && bottom < at.baseline && bottom >= (at.xLine + at.middle) / 2 &&
               top <= (at.middle + at.baseline) / 2;
    case ':':
    // A chunk cut through ink at its side is part of something larger, so it cannot be a free
    // mark.
    case ';': return (!at.upper || at.upper <= top + at.sway) && !isCutOff;
    case Sign::Bullet: return bottom > at.middle && !isCutOff;
    default: return true;
    }
}

// Shares of the score that a letter keeps, in tenths.
constexpr int all = 10, most = 8, more = 7, half = 5;

int shareForBottom(int code, const SChunk& chunk, const Levels& at) {
    const uint32_t shape = Lang_CharShapeClass(code, Shape::Bottom);
    const int bottom = chunk.box.bottom;
    const int aboveBase = std::min((at.xLine + 2 * at.baseline) / 3, at.baseline + 3);
    const bool reachesDown = shape & (Shape::OnBase | Shape::Descends) && !(shape & Shape::AboveBase);
    // The bottom must come two thirds of the way down from the x line to the baseline. With these
    // at 100 and 130 and a sway of 2, a bottom at 117 halves the score, as 119 < 120, and one at
    // 114, above the middle at 115, takes all of it.
    if (reachesDown && bottom + at.sway < aboveBase && !Lang_CharHasFlags(code, Char::Shifts))
        return bottom < at.middle ? 0 : half;
    if (!at.lower) return all;
    if (shape & Shape::Descends) {
        // Letters that may either stand on the base or descend are not held to the descender line.
        const bool mustDescend = !(shape & Shape::OnBase);
        return mustDescend && bottom + at.sway < (at.descender + 2 * at.baseline) / 3 ? half : all;
    }
    if (bottom - at.sway <= at.lower) return all;
    // This letter should not descend but passes the lower limit by more than the sway. Up to 8
    // percent of its height costs two tenths, more costs half: at a height of 50, 4 rows are still
    // the milder case and 5 are not.
    return 100 * (bottom - at.lower) > 8 * Box_Height(chunk.box) ? half : most;
}

int shareForTop(int code, const SChunk& chunk, const Levels& at) {
    const uint32_t shape = Lang_CharShapeClass(code, Shape::Top);
    const int top = chunk.box.top;
    if (shape & (Shape::TopCap | Shape::TopX) && !(shape & Shape::TopBelowX) && top - at.sway > at.middle) return half;
    if (!at.upper) return all;
    // A letter that should end at the x line but reaches the upper limit keeps seven tenths.
    if (!(shape & Shape::TopCap)) return top + at.sway <= at.upper ? more : all;
    // Only a letter that must reach the cap line is halved for stopping short; one that may end at
    // either line passes.
    return !(shape & Shape::TopX) && top - at.sway > at.upper + 1 ? half : all;
}

// A j has to fit at both ends, or it loses half. An end whose limit is unknown counts as fitting.
int scoreOfJ(int score, const SChunk& chunk, const Levels& at) {
    const bool startsHigh = !at.upper || chunk.box.top <= at.upper + 1;
    const bool endsLow = !at.lower || chunk.box.bottom >= (at.baseline + 2 * at.descender) / 3;
    return startsHigh && endsLow ? score : score * half / all;
}

// Small marks and the lowest codes have no top or bottom worth judging. Under the Cyrillic code
// page this holds from 0x7E up, too.
bool isJudgedAsLetter(uint8_t code) {
    constexpr std::string_view marks = "\"',;^_`";
    if (code <= CharCode::PieceRight || marks.find(char(code)) != marks.npos) return false;
    return code < 0x7E || Lang_CodePage() != WindowsPage::Cyrillic;
}

int scoreOfLetter(const Guess& reading, const SChunk& chunk, const Levels& at, const LineZoneView& view) {
    const uint8_t code = reading.name[0];
    if (!isJudgedAsLetter(code) || (view.hasOldFigures && Lang_CharHasFlags(code, Char::Digit))) return reading.score;
    // In a line of capitals the tests of shape are left out, and a small letter is simply halved.
    if (view.capitals) return Lang_CharHasFlags(code, Char::Small) ? reading.score * half / all : reading.score;
    if (code == 'j') return scoreOfJ(reading.score, chunk, at);
    // Both shares apply, each rounded down: 900 with half for the bottom and seven tenths for the
    // top becomes 450, then 315.
    return reading.score * shareForBottom(code, chunk, at) / all * shareForTop(code, chunk, at) / all;
}

// Index 0 is the top row of the box, and runs include both their ends.
std::vector<int> Cls_RowInkProfile(const SChunk& chunk) {
    std::vector<int> ink(size_t(Box_Height(chunk.box)));
    forEachInkRun(chunk, [&](int row, int first, int last) { ink[size_t(row - chunk.box.top)] += last - first + 1; });
    return ink;
}

// A stem with a round dot above the x line.
bool Cls_HasDotAbove(const LineZones& zones, const SChunk& chunk) {
    const int height = Box_Height(chunk.box), width = Box_Width(chunk.box);
    // Only a chunk at least two and a half times as high as wide can be a dotted stem: 25 rows for
    // a width of 10.
    if (!width || 2 * height < 5 * width) return false;
    const int xLine = zones.xLine.value, descender = zones.descender.value;
    if (zones.descender.count && chunk.box.bottom > (descender + zones.baseline.value) / 2) return false;
    const int ascent = (xLine - zones.capLine.value) / 2;
    // The chunk must begin above the row where the search starts. This also makes gap at least 1,
    // so that there are rows above it to measure as a dot.
    if (xLine - ascent <= chunk.box.top) return false;

    const std::vector<int> ink = Cls_RowInkProfile(chunk);
    // With the cap line at 60 and the x line at 80, the gap is sought in rows 70 to 85, but never
    // past the chunk's last row. A row counts as gap when its ink is at most a third of the stroke
    // width.
    const int last = std::min(xLine + ascent / 2 - chunk.box.top, height - 1);
    int gap = xLine - ascent - chunk.box.top;
    while (gap <= last && ink[size_t(gap)] > chunk.strokeWidth / 3) ++gap;
    if (gap > last) return false;
    const int dotWidth = *std::max_element(ink.begin(), ink.begin() + gap);
    // What lies above the gap must be about as round as a dot. If its widest row has 5 pixels, gap
    // may be 10 at most; a taller piece is part of a broken stem.
    return dotWidth > 0 && 10 * (gap - 1) <= 18 * dotWidth;
}

// The readings before the first I, l, 1 or | may only be i.
bool readsAsStroke(const SChunk& chunk) {
    constexpr std::string_view strokes = "Il1|";
    for (const Guess& reading : readingsOf(chunk)) {
        // Readings of several characters are passed over as well, and the first other single
        // character decides.
        if (!Lex_IsSingleChar(&reading) || reading.name[0] == 'i') continue;
        return strokes.find(char(reading.name[0])) != strokes.npos;
    }
    return false;
}

void addDottedI(SChunk& chunk) {
    const Guess* like = Lex_FindGuessByName(&chunk, "i");
    // An i among the readings lends its codes and evidence, otherwise the first reading does. The
    // new score is one above that of the first, but no more than 1000.
    if (!like) like = chunk.guesses;
    const CodePair pair = like->codePair;
    Guess* added = Lex_InsertGuess(&chunk, "i", &pair, std::min(chunk.guesses->score + 1, 1000), like->evidence);
    if (added) added->marks |= Mark::Learned;
}

}

bool Cls_CheckVerticalPosition(const LineZoneView& view, SChunk* chunk) {
    constexpr int smallestSpan = 5;
    const LineZone &x = view.zones.xLine, &base = view.zones.baseline;
    if (!chunk->guesses || !x.count || !base.count || base.value - x.value + 1 < smallestSpan) return false;
    const Levels levels = levelsOf(view);
    chunk->flags |= Chunk::PlaceChecked;

    for (Guess& reading : readingsOf(*chunk)) {
        // A misplaced mark is emptied and stays in the list, so the walk can go on; the sort below
        // deals with its score of 0.
        if (standsWhereItBelongs(reading.name[0], *chunk, levels)) continue;
        Lex_SetGuessScore(&reading, 0);
        Lex_SetGuessName(&reading, "");
    }
    // This is asked before the sort, while the first guess is still the one that came in first. If
    // it has lost its score, the letters keep theirs and the caller is told.
    const bool isFirstLeft = chunk->guesses->score > 0;
    if (isFirstLeft)
        for (Guess& reading : readingsOf(*chunk))
            Lex_SetGuessScore(&reading, scoreOfLetter(reading, *chunk, levels, view));
    Sc_SortGuesses(chunk);
    return isFirstLeft;
}

void Cls_FixDottedI(WordChunk* word, const LineZoneView& view) {
    const LineZones& zones = view.zones;
    if (Lang_CodePage() == WindowsPage::Greek || zones.capLine.count < 1 || zones.xLine.count < 1 ||
        zones.baseline.count < 1)
        return;
    // The order matters: readsAsStroke is true only for a chunk that has a reading, so its first
    // guess may be looked at afterwards.
    for (SChunk& chunk : chunksOf(*word))
        if ((chunk.combs || chunk.raster) && readsAsStroke(chunk) && Cls_HasDotAbove(zones, chunk) &&
            chunk.guesses->name[0] != 'i')
            addDottedI(chunk);
}
