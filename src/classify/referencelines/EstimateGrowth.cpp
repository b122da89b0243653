// How the reference lines of a line grow from chunk to chunk.

#include "classify/referencelines/ChunkLines.h"
#include "classify/referencelines/EstimateEntries.h"
#include "classify/referencelines/LineSlope.h"
#include "engine/PageGeometry.h"
#include "engine/RegionObject.h"
#include "imaging/rects/BoxUnion.h"
#include "text/SChunk.h"

#include "text/TextLine.h"
#include "text/WordChunk.h"

#include <algorithm>
#include <cstdlib>

namespace {

// The new entry goes before what `link` held: passing the link to a piece puts it ahead of that
// piece, passing the piece's `next` puts it behind. It is a copy, so the source may be freed.
void insertAfter(EstEntry*& link, const EstEntry& entry) {
    EstEntry* copy = Est_NewEntry();
    *copy = entry;
    copy->next = link;
    link = copy;
}

void Est_InsertOrMerge(Estimate& estimate, int line, EstEntry*& place, const EstEntry& entry) {
    EstEntry& there = *place;
    // Two distant pieces of different value may show a slope that is not yet known. They stay
    // apart, so that Est_FitSlope can use them.
    const bool mayBeSlope = estimate.level < SlopeLevel::Guessed &&
                            std::abs(entry.x0 - there.x0) >= slopeLimits().near &&
                            std::abs(entry.value - there.value) >= 2;
    if (!mayBeSlope && Est_CanMerge(estimate, line, there, entry))
        Est_MergeEntry(estimate, line, there, entry);
    else
        insertAfter(there.x0 >= entry.x0 ? place : there.next, entry);
}

bool overlaps(const EstEntry& a, const EstEntry& b) { return a.x0 <= b.x1 && b.x0 <= a.x1; }

void addEntry(Estimate& estimate, int line, const EstEntry& entry) {
    // Points to the link and not to the piece, so that an entry can also be inserted ahead of the
    // first one.
    EstEntry** place = &estimate.lines[line];
    if (!*place) return insertAfter(*place, entry);
    while ((*place)->next && (*place)->next->x1 < entry.x0) place = &(*place)->next;
    const EstEntry &left = **place, *right = left.next;
    bool goesRight = false;
    // Overlap with just one neighbour decides by itself. Otherwise a merge with the left is
    // preferred, then one with the right, then the narrower gap: between a left end at 100 and a
    // right start at 200, an entry from 130 to 150 goes left, as 30 is less than 50.
    if (right && overlaps(entry, left) == overlaps(entry, *right)) {
        const bool fitsLeft = Est_CanMerge(estimate, line, left, entry);
        goesRight =
            !fitsLeft && (Est_CanMerge(estimate, line, *right, entry) || entry.x0 - left.x1 >= right->x0 - entry.x1);
    } else if (right) {
        goesRight = overlaps(entry, *right);
    }
    Est_InsertOrMerge(estimate, line, goesRight ? (*place)->next : *place, entry);
}

// Every line becomes one piece.
void collapse(Estimate& estimate) {
    for (int line = 0; line < RefLine::Count; ++line) {
        EstEntry* first = estimate.lines[line];
        if (!first) continue;
        // Joins the pieces without asking Est_CanMerge; the list is freed only after this walk
        // over it.
        for (const EstEntry* entry = first->next; entry; entry = entry->next)
            Est_MergeEntry(estimate, line, *first, *entry);
        freeLine(first->next);
    }
}

// Learns the slope when all pieces of the baseline lie on one straight line.
void Est_FitSlope(Estimate& estimate) {
    const EstEntry* first = estimate.lines[RefLine::Base];
    const EstEntry* second = first ? first->next : nullptr;
    // Two pieces define a slope, and at least a third must confirm it.
    if (!second || !second->next) return;
    const int divisor = slopeDivisor(first->x0 - second->x0, first->value - second->value);
    const int tolerance = Est_LineHeight(estimate) / 8;
    int span = std::abs(first->x0 - second->x0);
    for (const EstEntry* entry = second->next; entry; entry = entry->next) {
        const int dx = first->x0 - entry->x0;
        // With a divisor of 250, a first value of 100 at x = 0 and an entry of 104 at x = 1000
        // give -4 - 100 + 104 = 0, a perfect fit.
        if (std::abs(roundedQuotient(dx, divisor) - first->value + entry->value) > tolerance) return;
        span += std::abs(dx);
    }
    // Pieces too close together prove no slope. Up to here the estimate is unchanged.
    if (span < slopeLimits().sampleSpan / 8) return;
    estimate.divisor = estimate.sumDx = divisor;
    estimate.sumDv = 1;
    collapse(estimate);
}

// A slope that has become known helps the other lines of the region.
void Est_Spread(Estimate& estimate, const WordChunk& word) {
    Est_MergeNeighbours(estimate);
    const RegionObject* region = Obj_At(word.region);
    if (estimate.level < SlopeLevel::Known || !region) return;
    for (TextLine* line = region->firstLine; line; line = line->next) {
        // The line that owns this estimate takes neither branch: its level is Known and its pieces
        // were joined above.
        if (!line->estimate || line->estimate->level < SlopeLevel::Guessed)
            Ln_SeedEstimate(*line, estimate);
        else if (line->estimate != &estimate)
            Est_MergeNeighbours(*line->estimate);
    }
}

EstEntry point(int x, int y) { return {.sum = y, .value = y, .x0 = x, .x1 = x, .count = 1}; }

}

void Est_Merge(WordChunk* word, SChunk* chunk, Estimate* estimate) {
    Estimate* lines = Est_FromChunk(*chunk);
    if (!lines) return;
    // Read before entries are added, since merging pieces of the baseline may already raise the
    // level.
    const int levelBefore = estimate->level;
    Est_PruneLines(*lines);
    // The box grows first, because Est_LineHeight may fall back on it while entries are merged.
    Box_Union(estimate->box, chunk->box);
    for (int line = 0; line < RefLine::Count; ++line)
        if (lines->lines[line]) addEntry(*estimate, line, *lines->lines[line]);
    // addEntry has copied or merged the values, so the temporary entries are no longer needed.
    Est_Destroy(lines);
    if (estimate->level < SlopeLevel::Known) Est_FitSlope(*estimate);
    if (estimate->level > levelBefore) Est_Spread(*estimate, *word);
}

void Est_AddChunkBox(WordChunk* word, Estimate* estimate) {
    const SChunk* first = word->schunks;
    if (!first) return;
    const int levelBefore = estimate->level;
    // Rows count downwards: a word top of 90 with a first chunk top of 94 samples 94 at the left
    // and 90 at the right. Otherwise the bottoms are compared.
    const bool rises = word->box.top < first->box.top;
    Est_SampleSlope(*estimate, point(word->box.left, rises ? first->box.top : first->box.bottom),
                    point(word->box.right, rises ? word->box.top : word->box.bottom));
    if (estimate->level > levelBefore) Est_Spread(*estimate, *word);
}

static void addGap(const WordChunk& left, const WordChunk& right, Estimate& estimate, HasWordBefore hasWordBefore) {
    if (!(left.passFlags & right.passFlags & Pass::InLexicon)) return;
    const PageGeometry& page = Eng_Page();
    const int gap = right.box.left - left.box.right;
    // One and a half line heights, turned from rows into columns: a height of 40 at 200 by 100 dpi
    // allows 120.
    const int widest = Est_LineHeight(estimate) * 3 / 2 * page.xDpi / std::max(page.yDpi, 1);
    if (gap < 0 || gap > widest || hasWordBefore(left.region, left.line->box.bottom)) return;
    const EstEntry entry{
        .sum = gap, .value = gap, .x0 = left.box.right, .x1 = right.box.left, .conf = EntryTrust::Good, .count = 1};
    // Gaps are merged without asking Est_CanMerge, so one piece holds their mean: 10 and 14 give
    // 12.
    EstEntry*& gaps = estimate.lines[RefLine::WordGap];
    if (gaps)
        Est_MergeEntry(estimate, RefLine::WordGap, *gaps, entry);
    else
        insertAfter(gaps, entry);
}

void Est_AddNeighbourEntries(WordChunk* word, Estimate* estimate, HasWordBefore hasWordBefore) {
    if (word->prev) addGap(*word->prev, *word, *estimate, hasWordBefore);
    if (word->next) addGap(*word, *word->next, *estimate, hasWordBefore);
}
