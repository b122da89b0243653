#include "classify/languages/CharLookups.h"
#include "fragments/ScanFragment.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "lines/segmentation/SegmentationSteps.h"
#include "text/SegmentChunk.h"
#include "text/TextLine.h"

#include <algorithm>
#include <climits>

namespace {

// Ink that starts below the one row, or ends above the other, is not the word's.
struct Limits {
    int lowestTop, highestBottom;
    bool isOutside(const Box& box) const { return box.top > lowestTop || box.bottom < highestBottom; }
};

// An underscore may stand lower than any other part of a letter. What strays in from the next line is hardly that flat.
bool isUnderscore(const Box& box, const LineZone& baseline) {
    constexpr int leastForHeight = 3;
    return baseline.count && box.top > baseline.value && Box_Width(box) >= leastForHeight * Box_Height(box);
}

// "Ier,": letters that stand raised tell nothing of the line, but the first one does. The comma behind all of them
// reaches above its foot.
bool isMarkBehind(const ScanFragment& mark, const ScanFragment* all) {
    const ScanFragment* first = &mark;
    for (const ScanFragment* other = all; other; other = other->next) {
        if (other != &mark && other->box.right >= mark.box.left) return false;
        if (other->box.left < first->box.left) first = other;
    }
    return first != &mark && mark.box.top < first->box.bottom;
}

void removeStrayPieces(SChunk& chunk) {
    for (const Comb* comb = chunk.combs; comb;) {
        const ScanFragment* fragment = comb->item;
        comb = comb->next;
        if (fragment->flags & FragFlag::Stray && Sc_RemoveComb(&chunk, fragment)) --chunk.pieces;
    }
    if (chunk.raster) return;
    Box_SetEmpty(chunk.box);
    for (const Comb* comb = chunk.combs; comb; comb = comb->next) Box_Union(chunk.box, comb->item->box);
}

bool hasStrayPiece(const SChunk& chunk) {
    for (const Comb* comb = chunk.combs; comb; comb = comb->next)
        if (comb->item->flags & FragFlag::Stray) return true;
    return false;
}

}

bool Wc_MarkStrayFragments(const Lattice& lattice) {
    const LineZone &cap = lattice.zones.capLine, &xLine = lattice.zones.xLine, &baseline = lattice.zones.baseline,
                   &descender = lattice.zones.descender;
    if ((!cap.count && !descender.count) || !lattice.word.line) return false;
    const GroupStats& stats = lattice.word.line->groupStats;
    const int body = std::max(stats.baseRow - stats.boxTopRow + 1, 0);
    const bool hasAccents = Lang_GetTableSwitch();
    const int above = (hasAccents ? 14 : 7) * body / 100, farAbove = above + (hasAccents ? 2 : 1);

    Limits limits{INT_MAX, INT_MIN};
    if (cap.count) limits.highestBottom = (xLine.count ? std::min(xLine.low, cap.low) : cap.low) - above;
    if (descender.count) limits.lowestTop = std::max(descender.high, baseline.high);
    const bool isWellKnown = baseline.count && ((descender.count && descender.value > baseline.value + 2) ||
                                                (cap.count && cap.value < baseline.value - 6));
    if (isWellKnown) {
        if (descender.count) limits.lowestTop = std::min(limits.lowestTop, (baseline.value + descender.value) / 2);
        if (cap.count) limits.highestBottom = std::max(limits.highestBottom, cap.value - farAbove);
    }
    bool hasFound = false;
    for (ScanFragment* fragment = lattice.word.fragments; fragment; fragment = fragment->next) {
        if (!limits.isOutside(fragment->box) || isUnderscore(fragment->box, baseline) ||
            isMarkBehind(*fragment, lattice.word.fragments))
            continue;
        fragment->flags |= FragFlag::Stray;
        hasFound = true;
    }
    return hasFound;
}

void Wc_DropStrayFragments(WordChunk& word) {
    Box box;
    Box_SetEmpty(box);
    for (const ScanFragment* fragment = word.fragments; fragment; fragment = fragment->next)
        if (!(fragment->flags & FragFlag::Stray)) Box_Union(box, fragment->box);
    if (box.top > box.bottom) { // it is only misplaced
        for (ScanFragment* fragment = word.fragments; fragment; fragment = fragment->next)
            fragment->flags &= ~uint32_t(FragFlag::Stray);
        return;
    }
    word.box = box;
    for (SChunk** link = &word.schunks; SChunk* chunk = *link;) {
        if (hasStrayPiece(*chunk)) removeStrayPieces(*chunk);
        if (chunk->combs || chunk->raster) {
            link = &chunk->next;
        } else {
            *link = chunk->next;
            Sc_Destroy(chunk);
        }
    }
}
