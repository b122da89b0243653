/*
 * Works out how wide a gap may be for two neighbouring words to count as one. One part derives
 * limits from the line's metrics, then adjusts them for words of mere marks and for numbers. The
 * other measures the word's own letters, widths first and gaps second because the gaps need the
 * mean width, and compares the distance to each neighbour with them.
 */
#include "classify/languages/WordCategories.h"
#include "imaging/rects/BoxSize.h"
#include "lines/corrections/JoiningSteps.h"
#include "lines/fonts/FontRecords.h"
#include "text/ChunkReadings.h"
#include "text/Ranges.h"

#include <algorithm>
#include <climits>

namespace {

bool isWidelySet(const LineMetrics& metrics) { return metrics.pitchClass || metrics.isLetterSpaced; }

bool isOnlyMarks(const WordChunk& word) {
    for (const SChunk* chunk = word.schunks; chunk; chunk = chunk->next)
        if (!beginsWith(chunk, Char::Sign) || beginsWith(chunk, Char::StandsAlone)) return false;
    // A word without chunks is not one of marks, so callers may look at the first chunk
    // afterwards.
    return word.schunks;
}

// ":", "?" and "».": French sets them off.
bool isSetOffByFrench(const WordChunk& word) {
    const auto isSign = [](const SChunk& chunk) { return isOneOf(":;!?\xBB.,", firstCharacter(&chunk)); };
    return std::ranges::all_of(chunksOf(word), isSign) &&
           !Lang_CharHasShapeClass(firstCharacter(word.schunks), Shape::TopLow);
}

// At the end of a line the space before the last word tells how wide spaces are.
int spaceBehind(const WordChunk& word) {
    if (word.next) return word.next->box.left - word.box.right;
    const WordChunk* last = word.prev;
    // For the last word the gap before the previous word stands in, but only for signs that French
    // sets off; otherwise the space counts as endless.
    return last && last->prev && isSetOffByFrench(word) ? last->box.left - last->prev->box.right : SHRT_MAX;
}

// It closes numbers only: heads of columns have "VOTE %".
bool isPercentBehindLetter(const WordChunk& word) {
    return firstCharacter(word.schunks) == '%' && word.prev && beginsWith(lastChunk(*word.prev), Char::Letter);
}

// A mark that lies clearly nearer to the word that it can belong to is part of it. Between equal spaces, as the
// quotation marks and colons of French, it stands alone.
void attachMarks(const WordChunk& word, JoinLimits& limits) {
    const LineMetrics& metrics = word.line->metrics;
    // With a charWidth of 16 the mark must be nearer than 16, or nearer than 18 in a widely set
    // line.
    const int reach = metrics.charWidth + (isWidelySet(metrics) ? metrics.charWidth / 8 : 0);
    const int toLeft = word.prev ? word.box.left - word.prev->box.right : SHRT_MAX, toRight = spaceBehind(word);
    // Nearer means less than two thirds of the other gap: 4 against 7 passes (12 < 14), 5 against
    // 7 does not (15 > 14). At the start of a line the left gap is SHRT_MAX, which fails the
    // reach.
    limits.toLeft = 3 * toLeft < 2 * toRight && toLeft < reach && beginsWith(word.schunks, Char::ClosesWord) &&
                    !isPercentBehindLetter(word);
    // The test for a next word matters, since spaceBehind can return a gap that lies elsewhere in
    // the line.
    limits.toRight =
        word.next && 3 * toRight < 2 * toLeft && toRight < reach && beginsWith(word.schunks, Char::OpensWord);
}

// Filled in two steps: Wd_MeasureWordWidths sets the widths and isUniform, then Wd_MeasureWordGaps
// the rest.
struct SideMeasures {
    int normalWidth = 0, wideWidth = 0; // usual ones of such letters
    bool isUniform = false;
    int left = 0, right = 0; // without the white around thin letters
    int largestGap = 0, usualGap = 1;
};

void Wd_MeasureWordWidths(const WordChunk& word, SideMeasures& measures) {
    int chunks = 0, normal = 0, wide = 0;
    for (const SChunk& chunk : chunksOf(word)) {
        ++chunks;
        // Thin letters are counted among the chunks but in neither class, so a single one keeps
        // the word from being uniform.
        if (isCharacterOf(chunk, Look::Thin)) continue;
        if (isCharacterOf(chunk, Look::NormalWidth)) {
            ++normal;
            measures.normalWidth += Box_Width(chunk.box);
        } else if (isCharacterOf(chunk, Look::Wide)) {
            ++wide;
            measures.wideWidth += Box_Width(chunk.box);
        }
    }
    if (normal) measures.normalWidth /= normal;
    if (wide) measures.wideWidth /= wide;
    const int difference = measures.wideWidth - measures.normalWidth;
    // With a normal width of 20, wide letters may average 21 but not 22. A word of wide letters
    // only has a normal width of 0 and is never uniform.
    measures.isUniform = normal == chunks || (normal + wide == chunks && difference < measures.normalWidth / 10);
}

// Thin letters count as wide as usual ones.
void Wd_MeasureWordGaps(const WordChunk& word, SideMeasures& measures) {
    const int half = measures.normalWidth / 2;
    int sum = 0, count = 0;
    for (const SChunk& chunk : chunksOf(word)) {
        const bool hasOwnExtent =
            !isCharacterOf(chunk, Look::Thin) && isCharacterOf(chunk, Look::NormalWidth | Look::Wide);
        const int middle = centreColumn(chunk.box);
        // A thin letter at columns 50 to 54 in a word of normal width 20 is taken to reach from 42
        // to 62, so the white around it does not pass for a gap.
        const int left = hasOwnExtent ? chunk.box.left : middle - half;
        if (&chunk == word.schunks) {
            measures.left = left;
        } else if (const int gap = left - measures.right - 1; gap > 0) {
            sum += gap;
            ++count;
            measures.largestGap = std::max(measures.largestGap, gap);
        }
        measures.right = hasOwnExtent ? chunk.box.right : middle + half;
    }
    measures.usualGap = std::max(count ? sum / count : 0, 1);
    measures.largestGap = std::max(measures.largestGap, measures.usualGap);
}

// A 1 is thin and stands at the left of the place that digits have.
bool isDigitBehindOne(const WordChunk& left, const WordChunk& right) {
    return firstCharacter(lastChunk(left)) == '1' && beginsWith(right.schunks, Char::Digit);
}

JoinSides Wd_JoinSideLimits(const WordChunk& word, const SideMeasures& measures) {
    int limit = std::max(measures.largestGap, measures.normalWidth / 3 + 1);
    // For a normal width of 24 and a largest gap of 7 the limit is 9. In a uniform word with a
    // usual gap of 6 it rises to 12.
    if (measures.isUniform) limit = std::max(limit, 2 * measures.usualGap);
    const int half = measures.normalWidth / 2;
    JoinSides sides;
    if (const WordChunk* left = word.prev) {
        const SChunk* chunk = lastChunk(*left);
        const bool isThin = chunk && isCharacterOf(*chunk, Look::Thin);
        // The neighbour's thin letter is widened by this word's half width, as its own thin
        // letters were, so that both edges are comparable.
        const int right = isThin ? centreColumn(chunk->box) + half : left->box.right + 1;
        sides.left = measures.left - right <= limit || isDigitBehindOne(*left, word);
    }
    if (const WordChunk* right = word.next) {
        const SChunk* chunk = right->schunks;
        const bool isThin = chunk && isCharacterOf(*chunk, Look::Thin);
        const int left = isThin ? centreColumn(chunk->box) - half : right->box.left;
        sides.right = left - measures.right <= limit || isDigitBehindOne(word, *right);
    }
    return sides;
}

bool Wd_MostlyDigitLike(const WordChunk& word) {
    const int digits =
        countChunks(word, [](const SChunk& chunk) { return beginsWith(&chunk, Char::Digit | Char::Numeric); });
    // More than half is needed: 3 of 5 chunks do, 2 of 4 do not.
    return 2 * digits > countChunks(word, [](const SChunk&) { return true; });
}

} // namespace

JoinLimits Wd_JoinGapLimits(const WordChunk& word) {
    const LineMetrics& metrics = word.line->metrics;
    const int width = metrics.charWidth;
    JoinLimits limits{};
    // An upperWordSpace of 16 gives 16 + 2 + 1 = 19.
    limits.ordinary = limits.number = metrics.upperWordSpace + metrics.upperWordSpace / 8 + 1;
    limits.insideNumber = metrics.pitchClass == Pitch::Fixed ? width : width * 11 / 20;
    limits.wide = isWidelySet(metrics) || Font_IsFixedPitch(word.fontNumber) ? width + width / 4 : width;
    // Taken before ordinary is raised for numbers, so what joins without the lexicon stays the
    // same for them. An ordinary limit of 19 gives 2 + 4 + 1 = 7, with the width rounded down to
    // even as the ceiling.
    limits.small = std::min(limits.ordinary / 8 + limits.ordinary / 4 + 1, width & ~1);
    if (isOnlyMarks(word)) attachMarks(word, limits);

    const bool isNumber = word.passFlags & Pass::Numeric || Wd_MostlyDigitLike(word);
    if (isNumber && !(word.prev && word.prev->lexiconCategories & Category::Odd)) {
        const int reach = width + width / 8;
        limits.wide = width + (width + 1) / 2;
        limits.ordinary = std::max(limits.ordinary, reach / 4);
        // With a charWidth of 20 and an upperWordSpace of 8, ordinary stays 10 while number rises
        // from 10 to 2 + 11 = 13.
        limits.number = std::max(limits.ordinary, reach / 8 + reach / 2);
    }
    return limits;
}

JoinSides Wd_JoinSides(const WordChunk& word) {
    int chunks = 0;
    for (const SChunk* chunk = word.schunks; chunk; chunk = chunk->next, ++chunks)
        if (!chunk->guesses || !isOneCharacter(*chunk->guesses)) return {};
    // Fewer than three letters have too few gaps to judge by. The empty result allows both sides,
    // as it does for a chunk that is unread or read as several characters.
    if (chunks < 3) return {};
    SideMeasures measures;
    Wd_MeasureWordWidths(word, measures);
    Wd_MeasureWordGaps(word, measures);
    return Wd_JoinSideLimits(word, measures);
}
