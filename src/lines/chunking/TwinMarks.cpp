/*
 * Finds quotation marks by the place and shape of their ink, and gives them readings that the
 * classifier missed. Some tests look only at boxes and fragments, others at the best reading of a
 * chunk. readHighMarks first reads single bars and unread marks, then lets twins share a reading,
 * so that the second step can build on the first. readTurnedMarks only changes strokes that read
 * as quotes already, so it has to come after the reading. Without valid statistics of the line no
 * mark counts as hanging high.
 */
#include "lines/chunking/TwinMarks.h"

#include "classify/StrokeEnds.h"
#include "classify/languages/LexiconConstants.h"
#include "fragments/ScanFragment.h"
#include "imaging/rects/BoxSize.h"
#include "text/ChunkReadings.h"
#include "text/ChunkRuns.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/Signs.h"
#include "text/TextLine.h"
#include "text/WordChunk.h"

#include <algorithm>
#include <cstdlib>

namespace {

// The boxes must come in order from left to right. Marks 20 high may stand up to 20 apart and
// differ by 4 in top, bottom and width; below 10 the slack stays at 1, so that tiny marks can
// still be twins.
bool areTwins(const Box& left, const Box& right) {
    const int height = Box_Height(left), slack = std::max(height / 5, 1);
    return right.left - left.right <= height && std::abs(left.top - right.top) <= slack &&
           std::abs(left.bottom - right.bottom) <= slack && std::abs(Box_Width(left) - Box_Width(right)) <= slack;
}

// Dots of one letter, or of two that follow one another, have ink beneath both.
bool hasInkBeneath(const WordChunk& word, const Box& mark) {
    // Rows count downwards, so a fragment lies beneath when its top is greater than the bottom of
    // the mark.
    return std::ranges::any_of(LinkedRange<const ScanFragment>(word.fragments), [&](const ScanFragment& fragment) {
        return fragment.box.top > mark.bottom && sharedColumns(fragment.box, mark) >= 0;
    });
}

// A small mark whose top lies above the small letters. That of a word which is turned for a trial lies anywhere.
bool hangsHigh(const WordChunk& word, const Box& mark) {
    // With small letters 24 high, the mark may be 18 high at most, and its top must lie more than
    // 27 but less than 48 rows above the base row.
    const TextLine* line = word.line;
    if (!line || !line->groupStats.valid) return false;
    const int letters = line->groupStats.bodyHeight, above = line->groupStats.baseRow - mark.top;
    return 4 * Box_Height(mark) <= 3 * letters && 8 * above > 9 * letters && above < 2 * letters;
}

// Straight apostrophes and quotation marks are bare bars in some typefaces: they look like a short l, or like nothing.
// Raised figures have flags and serifs.
void readHighBar(const WordChunk& word, SChunk& chunk) {
    constexpr StrokeEnds bare{StrokeEnd::Plain, StrokeEnd::Plain, StrokeEnd::Plain, StrokeEnd::Plain};
    const bool mayBeBar = !chunk.guesses || Lang_CharHasAttr(chunk.guesses->name[0], Look::SingleStroke);
    if (!mayBeBar || !hangsHigh(word, chunk.box) || strokeEnds(chunk) != bare) return;
    constexpr int readable = 900;
    Sc_FreeGuesses(&chunk);
    Lex_InsertGuess(&chunk, "'", nullptr, readable);
}

// How far the ink lies below the middle of its rows, in their height.
float dropOfInk(const SChunk& chunk) {
    // The distance from the middle is summed doubled to stay in whole numbers: in a box from row 0
    // to 9, row 9 counts 9 and row 0 counts -9. The divisor takes the doubling back, and is kept
    // from zero when there is no ink. Above 0, the foot is heavier.
    int ink = 0, moment = 0;
    forEachInkRun(chunk, [&](int row, int first, int last) {
        ink += last + 1 - first;
        moment += (last + 1 - first) * (2 * row - chunk.box.top - chunk.box.bottom);
    });
    return float(moment) / float(2 * std::max(ink, 1) * Box_Height(chunk.box));
}

void copyReadings(const SChunk& from, SChunk& to) {
    for (const Guess* guess = from.guesses; guess; guess = guess->next)
        Lex_InsertGuess(&to, readingText(*guess), &guess->codePair, guess->score, guess->evidence);
}

}

bool isQuoteStroke(const SChunk& chunk) {
    if (!chunk.guesses || !Lex_IsSingleChar(chunk.guesses)) return false;
    const uint8_t code = chunk.guesses->name[0];
    return code == '\'' || code == Sign::LeftQuote || code == Sign::RightQuote;
}

// Where the lexicon opens quotations with angles the sign must be wider than high, else it would
// be mixed up with half of one. A sign 16 wide and 20 high passes at 75 percent, but not at 100.
bool isComparison(const SChunk& chunk) {
    constexpr int leftAngles = 0xAB;
    const int narrowest = Lang_LexiconConstants().doubleOpen() == leftAngles ? 100 : 75; // percent of its height
    return isOneOf("<>", firstCharacter(&chunk)) && 100 * Box_Width(chunk.box) > narrowest * Box_Height(chunk.box);
}

bool isHalfOfDoubleMark(const WordChunk& word, const Box& mark, const ScanFragment& besides) {
    if (!hangsHigh(word, mark)) return false;
    return std::ranges::any_of(LinkedRange<const ScanFragment>(word.fragments), [&](const ScanFragment& fragment) {
        const Box& twin = fragment.box;
        const Box &left = twin.left < mark.left ? twin : mark, &right = twin.left < mark.left ? mark : twin;
        const int gap = right.left - left.right;
        // A gap above 0 also keeps the mark from being taken for its own twin, since it is among
        // the word's fragments as well.
        return gap > 0 && gap <= Box_Width(mark) && areTwins(left, right) && &fragment != &besides &&
               !hasInkBeneath(word, twin);
    });
}

// The boxes may come in either order. hangsHigh has refused words without a line, so the line
// needs no test after it. With small letters 24 high, the mark must end 18 rows or more above the
// base row, while the point may be 12 high, start 12 rows above the base row and end 3 above it at
// most.
bool isMarkOverPoint(const WordChunk& word, const Box& a, const Box& b) {
    const Box &mark = a.top < b.top ? a : b, &point = a.top < b.top ? b : a;
    if (!hangsHigh(word, mark)) return false;
    const int letters = word.line->groupStats.bodyHeight, base = word.line->groupStats.baseRow;
    const bool endsHigh = 4 * (base - mark.bottom) >= 3 * letters; // unlike the stroke of a !
    return endsHigh && 2 * std::max(Box_Height(point), base - point.top) <= letters &&
           8 * (base - point.bottom) <= letters;
}

// Whatever hangs there beside a letter and reads as nothing.
void readUnreadMark(const WordChunk& word, SChunk& chunk) {
    constexpr int weakly = 300;
    const bool isBesideLetter = &chunk == word.schunks && beginsWith(chunk.next, Char::Letter);
    if (!chunk.guesses && isBesideLetter && hangsHigh(word, chunk.box)) Lex_InsertGuess(&chunk, "'", nullptr, weakly);
}

void readHighMarks(WordChunk& word) {
    for (SChunk& chunk : chunksOf(word)) {
        readHighBar(word, chunk);
        readUnreadMark(word, chunk);
    }
    // Only one of the two copies can happen for a pair. As the walk goes to the right, a reading
    // can pass on through several twins in that direction.
    for (SChunk* left = word.schunks; left && left->next; left = left->next) {
        SChunk& right = *left->next;
        if (!areTwins(left->box, right.box)) continue;
        if (isQuoteStroke(*left) && !isQuoteStroke(right)) copyReadings(*left, right);
        if (isQuoteStroke(right) && !isQuoteStroke(*left)) copyReadings(right, *left);
    }
}

void readTurnedMarks(WordChunk& word) {
    constexpr float clearly = 0.02F;
    SChunk* first = word.schunks;
    while (beginsWith(first, Char::Sign) && !isQuoteStroke(*first)) first = first->next;
    if (!first || !isQuoteStroke(*first) || !first->next) return;
    // A stroke without a partner stands in for both, so its drop counts twice and the doubled
    // limit holds for it too. For a pair the sum decides: drops of 0.05 and 0 turn both strokes.
    SChunk& second = isQuoteStroke(*first->next) ? *first->next : *first;
    if (dropOfInk(*first) + dropOfInk(second) > 2 * clearly)
        for (SChunk* stroke : {first, &second}) Lex_SetGuessCode(stroke->guesses, Sign::LeftQuote);
}
