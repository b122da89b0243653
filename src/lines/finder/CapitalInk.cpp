/*
 * Measures a word by its single pieces of ink and takes off those that hang below its tallest one.
 * Spilling first unlinks these pieces from the word's fragment list, then takes them out of its
 * segment chunks, so that both lists still name the same ink. What was taken off is destroyed when
 * it is all specks and otherwise goes on as a new line.
 */
#include "lines/finder/CapitalInk.h"

#include "fragments/PageLimits.h"
#include "imaging/rects/BoxSize.h"
#include "lines/flow/WordFeed.h"
#include "text/Ranges.h"
#include "text/SegmentChunk.h"
#include "text/SpanWalk.h"
#include "text/Words.h"

#include <algorithm>
#include <utility>

namespace {

// Walks by the address of the link, so the first piece needs no case of its own, and both lists
// keep their order. A piece centred exactly on the row stays.
ScanFragment* takePiecesBelow(WordChunk& word, int row) {
    ScanFragment *below = nullptr, **end = &below;
    for (ScanFragment** link = &word.fragments; ScanFragment* piece = *link;) {
        if (centreRow(piece->box) <= row) {
            link = &piece->next;
            continue;
        }
        *link = std::exchange(piece->next, nullptr);
        *end = piece;
        end = &piece->next;
    }
    return below;
}

// Chunks of nothing else go with the pieces.
void leavePieces(WordChunk& word, const ScanFragment* pieces, int row) {
    for (SChunk** link = &word.schunks; SChunk* chunk = *link;) {
        bool hasLost = false;
        // No early exit here, because one chunk may hold several of the pieces.
        for (const ScanFragment* piece = pieces; piece; piece = piece->next) hasLost |= Sc_RemoveComb(chunk, piece);
        if (hasLost && !chunk->combs) {
            *link = std::exchange(chunk->next, nullptr);
            Sc_Destroy(chunk);
            continue;
        }
        if (hasLost) chunk->box.bottom = std::min(chunk->box.bottom, row);
        link = &chunk->next;
    }
    Wc_BoxFromSChunks(&word);
}

bool areSpecks(const ScanFragment* pieces) {
    for (; pieces; pieces = pieces->next)
        if (topToBottom(pieces->box) >= pageLimits().smallestTextHeight) return false;
    return true;
}

} // namespace

Box Wc_TallestPiece(const WordChunk& word) {
    // Without fragments the word's own box has to serve. Of equally tall pieces the first wins.
    Box tallest = word.fragments ? word.fragments->box : word.box;
    for (const ScanFragment* piece = word.fragments; piece; piece = piece->next)
        if (Box_Height(piece->box) > Box_Height(tallest)) tallest = piece->box;
    return tallest;
}

int Wc_TopInkRight(const WordChunk& word) {
    // With the top at 30 and a height of 90, runs down to row 60 count.
    const int lastRow = word.box.top + Box_Height(word.box) / 3;
    int right = word.box.left;
    for (const ScanFragment* piece = word.fragments; piece; piece = piece->next)
        forEachSpan(*piece, [&](const SpanCell& run) {
            if (run.row <= lastRow) right = std::max(right, run.last);
        });
    return right;
}

void Wc_SpillPiecesBelow(WordChunk& word) {
    // The tallest piece is never centred below its own bottom, so the word keeps at least that
    // one.
    const int row = Wc_TallestPiece(word).bottom;
    ScanFragment* below = takePiecesBelow(word, row);
    if (!below) return;
    leavePieces(word, below, row);
    if (areSpecks(below))
        Wc_Destroy(Wc_New(below));
    else
        Ln_NewLineWithWordchunk(below, false, nullptr, 0);
}
