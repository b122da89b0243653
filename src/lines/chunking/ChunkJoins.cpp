/*
 * Repairs characters that were cut into several chunks, in two stages tied together by flags on
 * the chunks. Sc_MarkJoins weighs a chunk's reading against its shape and neighbours and sets
 * WantsLeft or WantsRight, with TryJoin for a wider gap. joinLast and joinWithNeighbour act on
 * these flags: the fragments of both sides become one new chunk, which is classified and enters
 * the row only if it gets a reading. The chunks it replaces are destroyed, so references to them
 * must not be used afterwards.
 */
#include "engine/PageGeometry.h"
#include "fragments/ScanFragment.h"
#include "imaging/rects/BoxSize.h"
#include "lines/chunking/ChunkBuilding.h"
#include "text/ReadingList.h"
#include "text/SegmentChunk.h"
#include "text/TextLine.h"

#include <algorithm>
#include <cstdlib>
#include <optional>

namespace {

struct FragmentRun {
    ScanFragment *first, *last;
    int count, left, right;
};

// Empty when the chunk's fragments do not follow one another in the word.
std::optional<FragmentRun> fragmentsOf(const SChunk& chunk) {
    if (!chunk.combs) return std::nullopt;
    FragmentRun run{chunk.combs->item, chunk.combs->item, 1, chunk.box.left, chunk.box.right};
    for (const Comb* comb = chunk.combs->next; comb; comb = comb->next) {
        // With A, B and C in the word, a chunk of A and C is no run: chunkOfRun would take B.
        if (run.last->next != comb->item) return std::nullopt;
        run.last = comb->item;
        ++run.count;
    }
    return run;
}

FragmentRun runOf(ScanFragment* fragment) { return {fragment, fragment, 1, fragment->box.left, fragment->box.right}; }

// Null when the two do not belong together: too far apart, or unreadable.
SChunk* joined(const Chunking& chunking, const SChunk& asking, const FragmentRun& left, const FragmentRun& right) {
    // At 300 dpi this is 5 pixels, so the gap may be 5, or 10 with TryJoin.
    const int sixtieth = Eng_Page().xDpi / 60;
    const int widestGap = asking.flags & Chunk::TryJoin ? 2 * sixtieth : sixtieth;
    if (right.left - left.right > widestGap || left.last->next != right.first) return nullptr;
    SChunk* chunk = chunkOfRun(left.first, left.count + right.count);
    classify(chunking, chunk);
    if (chunk->guesses) return chunk;
    Sc_Destroy(chunk);
    return nullptr;
}

// The chunk takes the place of `count` others.
void replace(ChunkRow& row, size_t place, size_t count, SChunk* chunk) {
    for (size_t i = place; i < place + count; ++i) Sc_Destroy(row[i]);
    row[place] = chunk;
    row.erase(row.begin() + ptrdiff_t(place) + 1, row.begin() + ptrdiff_t(place + count));
}

bool joinBack(const Chunking& chunking, ChunkRow& row, size_t place) {
    SChunk& chunk = *row[place];
    // Cleared before the attempt, so that a join that fails is not asked for again.
    chunk.flags &= ~uint32_t(Chunk::WantsLeft);
    if (place == 0) return false;
    const std::optional<FragmentRun> before = fragmentsOf(*row[place - 1]), own = fragmentsOf(chunk);
    SChunk* both = before && own ? joined(chunking, chunk, *before, *own) : nullptr;
    if (both) replace(row, place - 1, 2, both);
    return both;
}

bool joinOn(const Chunking& chunking, ChunkRow& row, size_t place, const std::optional<FragmentRun>& next) {
    SChunk& chunk = *row[place];
    chunk.flags &= ~uint32_t(Chunk::WantsRight);
    const std::optional<FragmentRun> own = fragmentsOf(chunk);
    SChunk* both = own && next ? joined(chunking, chunk, *own, *next) : nullptr;
    // At the end of the row the next fragment comes from the word and has no chunk in the row, so
    // only one entry is replaced.
    if (both) replace(row, place, place + 1 < row.size() ? 2 : 1, both);
    return both;
}

// Where the ink's middle lies right (above 0) or left of the box's, in tenths of a stroke.
int leanOf(SChunk& chunk, int stroke) {
    const int centroid = std::abs(Sc_InkCentroidX(&chunk));
    // Five times the width is the box's middle in tenths of a pixel: with width 10, centroid 62
    // and stroke 3 the answer is 12 / 3 = 4. A centroid of 0 counts as no lean.
    return centroid ? (centroid - 5 * Box_Width(chunk.box)) / stroke : 0;
}

}

void joinLast(const Chunking& chunking, ChunkRow& row) {
    // Each join puts a new chunk at the end, whose own flags are looked at next; the first failure
    // ends the loop.
    for (bool goesOn = true; goesOn;) {
        const SChunk& last = *row.back();
        const std::optional<FragmentRun> own = fragmentsOf(last);
        ScanFragment* next = own ? own->last->next : nullptr;
        if (last.flags & Chunk::WantsLeft)
            goesOn = joinBack(chunking, row, row.size() - 1);
        else if (last.flags & Chunk::WantsRight)
            goesOn = joinOn(chunking, row, row.size() - 1, next ? std::optional(runOf(next)) : std::nullopt);
        else
            goesOn = false;
    }
}

size_t joinWithNeighbour(const Chunking& chunking, ChunkRow& row, size_t place) {
    const uint32_t flags = row[place]->flags;
    if (flags & Chunk::WantsLeft) {
        // The joined chunk stands one place further left, and the old place may now lie past the
        // end of the row.
        if (joinBack(chunking, row, place)) --place;
    } else if (flags & Chunk::WantsRight) {
        joinOn(chunking, row, place, place + 1 < row.size() ? fragmentsOf(*row[place + 1]) : std::nullopt);
    }
    // Only now, because joined reads this flag to choose the widest gap.
    row[place]->flags &= ~uint32_t(Chunk::TryJoin);
    return place;
}

void Sc_MarkJoins(const Chunking& chunking, const ChunkRow& row, size_t place) {
    SChunk& chunk = *row[place];
    const SChunk* next = place + 1 < row.size() ? row[place + 1] : nullptr;
    const bool hasPrevious = place > 0;
    const int reading = firstCharacter(&chunk), stroke = std::max(chunking.word.line->groupStats.strokeWidth, 1);
    const bool isNarrow = 2 * Box_Width(chunk.box) < Box_Height(chunk.box);
    constexpr uint32_t left = Chunk::WantsLeft, right = Chunk::WantsRight, farther = Chunk::TryJoin;

    if (reading == CharCode::WordFiller) {
        // With a lowerGap of 6 the limit is 4, so a filler 3 pixels from the next chunk goes
        // right. The first chunk goes right at any distance, and one without neighbours gets no
        // flag.
        const int closeGap = chunking.word.line->metrics.lowerGap / 2 + 1;
        if (next && (!hasPrevious || next->box.left - chunk.box.right < closeGap))
            chunk.flags |= right;
        else if (hasPrevious)
            chunk.flags |= left;
    } else if (isNarrow && (reading == 'i' || reading == 'I' || reading == ':')) {
        const int lean = leanOf(chunk, stroke);
        if (lean > 4 && hasPrevious) chunk.flags |= left | farther;
        if (lean < -4 && next) chunk.flags |= right | farther;
    } else if (isNarrow && (reading == '1' || reading == 'l')) {
        const int lean = leanOf(chunk, stroke);
        if (lean > 6 && hasPrevious) chunk.flags |= left;
        if (lean < -6 && next) chunk.flags |= right;
    } else if (reading == '(' && hasPrevious) {
        chunk.flags |= right | farther;
    } else if (reading == ')' && next && firstCharacter(next) != ',' && firstCharacter(next) != '.') {
        chunk.flags |= left | farther;
    }
    if (reading == 'i' && next && firstCharacter(next) == 'i') chunk.flags |= right | farther;
}
