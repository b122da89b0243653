/*
 * Keeps the pieces of reference lines as linked lists from left to right, where a piece's value
 * holds at its x0. valueAt moves such a value along the slope to another x, which lets
 * Est_CanMerge compare two pieces and Est_MergeEntry average them. The order of the list matters,
 * because Est_FindEntry stops at the first piece that reaches x.
 */
#include "classify/referencelines/EstimateEntries.h"

#include "classify/referencelines/LineSlope.h"

#include <algorithm>
#include <cstdlib>

namespace {

// Counts the rows from upper to lower with both included: 100 and 80 give 21. 0 means that the
// distance cannot be measured.
int Est_EntryDistance(const Estimate& estimate, const EstEntry* lower, const EstEntry* upper) {
    if (!lower || !upper) return 0;
    if (std::abs(lower->x0 - upper->x0) < slopeLimits().near) return lower->value - upper->value + 1;
    if (estimate.level == SlopeLevel::Unknown) return 0;
    return lower->value - Est_RoundedSlope(estimate, lower->x0 - upper->x0, upper->value) + 1;
}

void addValue(EstEntry& entry, int value) {
    ++entry.count;
    entry.sum += value;
    entry.value = entry.sum / entry.count;
}

}

void freeLine(EstEntry*& line) {
    while (EstEntry* entry = line) {
        line = entry->next;
        Est_FreeEntry(entry);
    }
}

const EstEntry* Est_FindEntry(const EstEntry* line, int x) {
    const EstEntry *before = nullptr, *entry = line;
    while (entry && entry->x1 < x) {
        before = entry;
        entry = entry->next;
    }
    // Here x lies right of the last piece, which then answers; in an empty line this is null.
    if (!entry) return before;
    if (!before || entry->x0 <= x) return entry;
    // Here x lies between two pieces: trust decides first, then distance. If one ends at 100 and
    // the next begins at 140, x = 110 goes to the left one.
    if (before->conf != entry->conf) return before->conf > entry->conf ? before : entry;
    return x - before->x1 < entry->x0 - x ? before : entry;
}

int valueAt(const Estimate& estimate, int line, const EstEntry& entry, int x) {
    return line == RefLine::WordGap ? entry.value : Est_RoundedSlope(estimate, x - entry.x0, entry.value);
}

int Est_ValueAt(int line, const Estimate& estimate, int x, int& confidence) {
    const EstEntry* entry = Est_FindEntry(estimate.lines[line], x);
    confidence = entry ? entry->conf : 0;
    if (!entry) return 0;
    if (x < entry->x0 || x > entry->x1) confidence = std::min(confidence, EntryTrust::Weak);
    return valueAt(estimate, line, *entry, x);
}

int Est_LineHeight(const Estimate& estimate) {
    const EstEntry *base = estimate.lines[RefLine::Base], *smallTop = estimate.lines[RefLine::SmallTop];
    const EstEntry *capitalTop = estimate.lines[RefLine::CapitalTop], *descent = estimate.lines[RefLine::Descent];
    // The other pairs are scaled towards this height: 40 rows from descent to capital top give 30,
    // and 20 from base to small top give 25. A distance of 0 passes on to the next pair.
    if (const int height = Est_EntryDistance(estimate, base, capitalTop)) return height;
    if (const int height = 3 * Est_EntryDistance(estimate, descent, capitalTop) / 4) return height;
    if (const int height = Est_EntryDistance(estimate, descent, smallTop)) return height;
    if (const int height = 5 * Est_EntryDistance(estimate, base, smallTop) / 4) return height;
    const int width = estimate.box.right - estimate.box.left;
    // A slanted line makes its box taller. The sign of the width follows the divisor, so that the
    // shift takes rows off.
    const int top = Est_RoundedSlope(estimate, estimate.divisor < 0 ? -width : width, estimate.box.top);
    return 3 * (estimate.box.bottom - top) / 4;
}

void Est_PruneLines(Estimate& estimate) {
    EstEntry *&base = estimate.lines[RefLine::Base], *&smallTop = estimate.lines[RefLine::SmallTop];
    EstEntry *&capitalTop = estimate.lines[RefLine::CapitalTop], *&descent = estimate.lines[RefLine::Descent];
    if (!base) return;
    if (!smallTop && capitalTop && base->value - capitalTop->value < 6) freeLine(capitalTop);
    if (smallTop && capitalTop && smallTop->value - capitalTop->value < 2) {
        const EstEntry small = *smallTop, capital = *capitalTop;
        const int favour = small.conf != capital.conf ? small.conf - capital.conf : small.count - capital.count;
        // With equal trust and equal counts favour is 0, and both lines are dropped.
        if (favour <= 0) freeLine(smallTop);
        if (favour >= 0) freeLine(capitalTop);
    }
    if (smallTop && base->value - smallTop->value < 4) freeLine(smallTop);
    if (descent && descent->value - base->value < 2) freeLine(descent);
}

bool Est_CanMerge(const Estimate& estimate, int line, const EstEntry& a, const EstEntry& b) {
    const int difference = std::abs(valueAt(estimate, line, a, b.x0) - b.value);
    if (difference < 2) return true;
    // The return above also keeps the divisor from being 0. 30 columns for 3 rows give 10 to
    // compare with the limit.
    const bool isTooSteep = std::abs(a.x0 - b.x0) / difference <= slopeLimits().steepest;
    return !isTooSteep && difference < Est_LineHeight(estimate) / 8;
}

void Est_MergeEntry(Estimate& estimate, int line, EstEntry& into, const EstEntry& other) {
    constexpr int mostCounted = 255, severalAgree = 3;
    // Must come before `into` changes, and may raise the level that the branches below test.
    if (line == RefLine::Base) Est_SampleSlope(estimate, other, into);
    const bool isLeft = other.x0 < into.x0;
    if (line == RefLine::WordGap) {
        addValue(into, other.value);
    } else if (estimate.level < SlopeLevel::Known) {
        // Without a slope the leftmost value stands for all.
        if (isLeft) into.value = other.value;
        ++into.count;
        into.sum = into.value * into.count;
    } else if (into.count < mostCounted) {
        // The sum is first restated at the new left end: a value of 50, counted twice, that
        // becomes 49 there gives 98, and adding 52 makes the mean 50.
        if (isLeft) into.sum = valueAt(estimate, line, into, other.x0) * into.count;
        addValue(into, isLeft ? other.value : valueAt(estimate, line, other, into.x0));
    }
    // x0 moves only now, because the values above were computed from the old one.
    into.x0 = std::min(into.x0, other.x0);
    into.x1 = std::max(into.x1, other.x1);
    into.conf = std::max(into.conf, other.conf);
    if (into.count >= severalAgree) into.conf = std::max(into.conf, EntryTrust::Good);
}

void Est_MergeNeighbours(Estimate& estimate) {
    if (estimate.level < SlopeLevel::Known) return;
    for (int line = 0; line < RefLine::Count; ++line) {
        for (EstEntry* entry = estimate.lines[line]; entry; entry = entry->next) {
            // After a merge the entry is tried again, with its new value and extent, against the
            // piece that now follows.
            while (entry->next && Est_CanMerge(estimate, line, *entry, *entry->next)) {
                EstEntry* next = entry->next;
                Est_MergeEntry(estimate, line, *entry, *next);
                entry->next = next->next;
                Est_FreeEntry(next);
            }
        }
    }
}
