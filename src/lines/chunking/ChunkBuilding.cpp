/*
 * Gathers neighbouring fragments of a word into chunks that may each be one character, and hands
 * them to the matcher. Sc_ChunkLimits turns the line's metrics into the limits that the other
 * steps take. Sc_BuildChunk starts with one fragment and puts each following one to a JoinTest
 * until one is refused. chunkOfRun joins without asking, and the test itself uses it to try a
 * longer chunk. Sc_FragmentsToDrop then tells how many pieces at the end do not stack with those
 * before them.
 */
#include "lines/chunking/ChunkBuilding.h"

#include "classify/ClassifierDecision.h"
#include "classify/Reclassification.h"
#include "engine/Parameters.h"
#include "fragments/ScanFragment.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "lines/chunking/TwinMarks.h"
#include "lines/cutting/WordCutting.h"
#include "text/ChunkProfiles.h"
#include "text/ReadingList.h"
#include "text/SegmentChunk.h"
#include "text/TextLine.h"

#include <algorithm>

namespace {

LineMetrics metricsOf(const WordChunk& word) {
    LineMetrics metrics{};
    // A word that is in no line yet is measured by itself.
    if (word.line)
        metrics = word.line->metrics;
    else
        Ln_ComputeMetrics(&word, &word, metrics);
    return metrics;
}

// Whether, in some row where both have ink, the gap between them is small.
bool Sc_RowsClose(ScanFragment& fragment, const SChunk& chunk, int widest) {
    const int top = std::max(fragment.box.top, chunk.box.top), bottom = std::min(fragment.box.bottom, chunk.box.bottom);
    // Without a common row there is no gap to measure, and the pieces count as close.
    if (top > bottom) return true;
    // The row extremes are taken from chunks, so the fragment is wrapped in one on the stack. It
    // only borrows the fragment and must not be destroyed like a chunk of its own.
    Comb comb{nullptr, &fragment};
    SChunk alone{};
    alone.box = fragment.box;
    alone.combs = &comb;
    const std::vector<InkExtent> ofFragment = Blob_RowExtremes(alone), ofChunk = Blob_RowExtremes(chunk);
    const int from = std::max({top - 2, fragment.box.top, chunk.box.top});
    const int to = std::min({bottom + 2, fragment.box.bottom, chunk.box.bottom});
    for (int row = from; row <= to; ++row) {
        // Each list begins at the top of its own box, so the same row has a different index in
        // each.
        const InkExtent &a = ofFragment[row - fragment.box.top], &b = ofChunk[row - chunk.box.top];
        if (!a.hasInk() || !b.hasInk()) continue;
        const int gapBefore = b.min - a.max;
        if (a.min - b.max <= widest || (gapBefore >= 0 && gapBefore <= widest)) return true;
    }
    return false;
}

class JoinTest {
public:
    // The gap is negative where the boxes overlap. It is taken once, so every fragment needs a new
    // test after the chunk has grown.
    JoinTest(const Chunking& chunking, SChunk& chunk, ScanFragment& fragment)
        : chunking(chunking), chunk(chunk), fragment(fragment), gap(fragment.box.left - chunk.box.right) {}

    bool Sc_CanJoinFragment() {
        // Asked both ways, as either piece may be the half that is recognised; the second time the
        // chunk is represented by its first fragment.
        if (isHalfOfDoubleMark(chunking.word, chunk.box, fragment) ||
            isHalfOfDoubleMark(chunking.word, fragment.box, *chunk.combs->item))
            return false;
        if (isMarkOverPoint(chunking.word, chunk.box, fragment.box)) return false;
        bool isClose = false;
        if (isMuchHigherOrLower() && gap <= Sc_Limits().gap) {
            if (isBesideItsMiddle()) return false;
            // Pieces of very different height may leave a wide gap between their boxes and still
            // have ink close together in one row. This lets them pass the gap limit below, but not
            // the width limit.
            isClose = Sc_RowsClose(fragment, chunk, Sc_Limits().gap);
        }
        const int narrower = std::min(leftToRight(chunk.box), leftToRight(fragment.box));
        // The limits hold only for pieces that overlap little. With a narrower piece of 14, an
        // overlap of 4 + 1 = 5 columns or more joins them however wide the result is.
        if (-gap < (narrower + 2) / 4 + narrower / 8) {
            if (gap > chunking.widestGap && !isClose && !isDot()) return false;
            if (std::max(chunk.box.right, fragment.box.right) - chunk.box.left > chunking.widestCharacter) return false;
        }
        // Comes last, because it may run the matcher and leave readings on the chunk.
        return !isPointUnderArm();
    }

private:
    const Chunking& chunking;
    SChunk& chunk;
    ScanFragment& fragment;
    int gap;

    // Compares the heights of the pieces, not their places.
    bool isMuchHigherOrLower() const {
        const int ofChunk = topToBottom(chunk.box), ofFragment = topToBottom(fragment.box);
        return ofChunk > 3 * ofFragment || ofFragment > 3 * ofChunk;
    }

    // Like a hyphen before a tall letter.
    bool isBesideItsMiddle() const {
        const int margin = topToBottom(fragment.box) / 4 + 1;
        return chunk.box.top >= fragment.box.top + margin && chunk.box.bottom <= fragment.box.bottom - margin;
    }

    bool isDot() const {
        const bool isAbove = fragment.box.bottom < chunk.box.bottom - topToBottom(chunk.box) / 2;
        if (topToBottom(fragment.box) > Sc_Limits().width || !isAbove) return false;
        // The dot must be nearer to this chunk than to the fragment after it. With a gap of 3 here
        // and 5 there it belongs here.
        return !fragment.next || gap <= 0 || gap < fragment.next->box.left - fragment.box.right;
    }

    // Stops and commas reach under the arms of letters before them, most of all in slanted print.
    bool isPointUnderArm() {
        const TextLine* line = chunking.word.line;
        // Without a line there is no base row to compare with.
        if (!line) return false;
        const int stroke = line->groupStats.strokeWidth, base = line->groupStats.baseRow;
        const int top = fragment.box.top, bottom = fragment.box.bottom;
        // Rows grow downwards. With a stroke of 4 and the base at 100, the top must lie from 93 to
        // 100 and the bottom below row 96.
        const bool standsOnLine = top > base - 2 * stroke && top <= base && bottom > base - stroke;
        const bool isSmall = bottom < base + 2 * stroke && 2 * leftToRight(chunk.box) > 3 * leftToRight(fragment.box);
        const bool isSpeck = 4 * std::min(Box_Width(fragment.box), Box_Height(fragment.box)) < 3 * stroke;
        // isWholeLetter stays behind the cheap tests, since it classifies two chunks.
        return standsOnLine && isSmall && !isSpeck && isWholeLetter();
    }

    bool isWholeLetter() {
        constexpr int lead = 100; // a torn letter reads nearly as well without its end
        // A chunk under construction is an unbroken run of fragments, so one more piece from its
        // first fragment on adds just the fragment in question.
        SChunk* joined = chunkOfRun(chunk.combs->item, chunk.pieces + 1);
        for (SChunk* trial : {&chunk, joined}) Cls_Reclassify(trial, &chunking.word, Visit::First);
        const bool isWhole =
            bestScore(chunk) > bestScore(*joined) + lead && startsWith(*chunk.guesses, Char::Letter | Char::Digit);
        Sc_Destroy(joined);
        // If the letter is not whole the chunk goes on growing, and readings of its present shape
        // would be out of date. A whole letter takes no more pieces and keeps them.
        if (!isWhole) Sc_FreeGuesses(&chunk);
        return isWhole;
    }
};

void append(SChunk& chunk, ScanFragment& fragment) {
    // Must be measured before the union moves the chunk's right edge.
    chunk.joinGap = std::max(chunk.joinGap, fragment.box.left - chunk.box.right);
    Sc_AppendComb(&chunk, &fragment);
    Box_Union(chunk.box, fragment.box);
    if (fragment.flags & FragFlag::FreedFromStroke) chunk.flags |= Chunk::FreedFromStroke;
    ++chunk.pieces;
}

// By the stroke that ran through the word.
bool wereParted(const Chunking& chunking, const SChunk& chunk, const ScanFragment& next) {
    // Applies only to a chunk of one piece, so at most two are joined this way without a JoinTest.
    return chunking.isTorn && chunk.pieces < 2 && chunk.flags & Chunk::FreedFromStroke &&
           next.flags & FragFlag::FreedFromStroke;
}

// Two pieces of some height with a gap between them are two characters.
bool standSideBySide(const Box& left, const Box& right) {
    // The common rows must be more than half of the taller piece, so a low mark beside a tall
    // letter does not count.
    return 2 * sharedRows(left, right) > std::max(topToBottom(left), topToBottom(right)) && right.left >= left.right;
}

// As the dots of an umlaut do.
bool standOverAnother(const SChunk& chunk, const Box& left, const Box& right) {
    for (const Comb* comb = chunk.combs; comb; comb = comb->next) {
        const Box& letter = comb->item->box;
        // One piece must reach from the left mark to the right one and begin below both.
        const bool reachesUnderBoth = letter.left <= left.right && letter.right >= right.left;
        if (reachesUnderBoth && letter.top > std::max(left.bottom, right.bottom)) return true;
    }
    return false;
}

// Whether the matcher should see the chunk even when nothing else calls for it.
bool Sc_WantsReclassify(const Chunking& chunking, const SChunk& chunk) {
    const bool isTall = Box_Height(chunk.box) >= chunking.usualHeight / 2;
    // With letters 20 wide the limit is 2 * 30 = 60 on the first visit and 40 * 8 / 5 = 64 on a
    // later one, or 62 on Visit::Again, where the widest character is 39.
    const int widest = chunking.visit == Visit::First ? 2 * chunking.widestCharacter : chunking.widestCharacter * 8 / 5;
    if (isTall && Box_Width(chunk.box) > widest) return false;
    // Later visits ask for every chunk that is not too wide; only the first one turns away pairs
    // that look like two characters.
    if (chunking.visit != Visit::First) return true;
    for (const Comb* comb = chunk.combs; comb && comb->next; comb = comb->next) {
        const Box &left = comb->item->box, &right = comb->next->item->box;
        if (standSideBySide(left, right) && !standOverAnother(chunk, left, right)) return false;
    }
    return true;
}

// Whether the piece lies above or below the ones before it, not beside them.
bool stacks(const Box& before, const Box& piece) {
    const int columns = sharedColumns(before, piece), rows = sharedRows(before, piece);
    if (columns < 0) return false;
    const bool isBeside = 2 * rows >= std::min(topToBottom(before), topToBottom(piece));
    // With a narrower piece of 12, 7 common columns give 11 and are little, while 8 give 13 and
    // are enough to stack.
    const bool overlapsLittle = columns * 3 / 2 + 1 < std::min(leftToRight(before), leftToRight(piece));
    return !isBeside || (columns >= 1 && !overlapsLittle);
}

}

Chunking Sc_ChunkLimits(WordChunk& word, Visit visit) {
    const LineMetrics metrics = metricsOf(word);
    const int width = metrics.charWidth;
    Chunking chunking{word, visit, metrics.charHeight, 0, 0};
    // Large print: only pieces that reach over one another belong together.
    chunking.widestGap = metrics.charHeight < Sc_Limits().height ? 0 : -4;
    // Replaces the limit for large print as well, so on poor print a gap of half the usual one is
    // bridged at any size.
    if (readsPoorPrint()) chunking.widestGap = metrics.lowerGap / 2;
    chunking.widestCharacter = visit == Visit::First ? width + width / 2 : 2 * width - (visit == Visit::Again);
    // Overrides the limit of either visit, as such an initial may be many times wider than the
    // other letters.
    if (word.wordFlags & Word::TallInitial) chunking.widestCharacter = 8 * width;
    return chunking;
}

// The first fragment is taken unasked, so the chunk has at least one piece. Stopping at the first
// refusal keeps the run unbroken, which isWholeLetter needs. The caller owns the chunk.
SChunk* Sc_BuildChunk(const Chunking& chunking, ScanFragment* first, int most) {
    SChunk* chunk = chunkOfRun(first, 1);
    for (ScanFragment* fragment = first->next; fragment && chunk->pieces < most; fragment = fragment->next) {
        if (!wereParted(chunking, *chunk, *fragment) && !JoinTest(chunking, *chunk, *fragment).Sc_CanJoinFragment())
            break;
        append(*chunk, *fragment);
    }
    return chunk;
}

// Ends early if the list is shorter than count. The caller must destroy the chunk.
SChunk* chunkOfRun(ScanFragment* first, int count) {
    SChunk* chunk = Sc_NewFromFragment(first);
    chunk->pieces = 1;
    for (ScanFragment* fragment = first->next; fragment && chunk->pieces < count; fragment = fragment->next)
        append(*chunk, *fragment);
    return chunk;
}

int classify(const Chunking& chunking, SChunk* chunk) {
    return Cls_ClassifySChunk(&chunking.word, chunk, chunking.visit,
                              Sc_WantsReclassify(chunking, *chunk) ? ChunkReading::Again : ChunkReading::Usual);
}

int Sc_FragmentsToDrop(const SChunk& chunk) {
    int stacked = 1;
    Box box = chunk.combs->item->box;
    // The first piece that does not stack ends the count, and all after it are dropped too. If a
    // dot stands over the first of four pieces and the third stands beside them, the answer is 4 -
    // 2 = 2.
    for (const Comb* comb = chunk.combs->next; comb && stacks(box, comb->item->box); comb = comb->next) {
        Box_Union(box, comb->item->box);
        ++stacked;
    }
    return chunk.pieces - stacked;
}
