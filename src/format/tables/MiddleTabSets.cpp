/*
 * Corrects the alignment of single columns in a set whose neighbours above and below agree with
 * each other but not with it. The alignment of the set above is scored on the middle set's own
 * lines and taken if it costs little. Sets change in place from first to last, so a corrected set
 * is the upper neighbour of the next.
 */
#include "format/FuzzyAverages.h"
#include "format/tables/BlockTabSets.h"
#include "format/tables/SpanAlignment.h"
#include "format/tables/TabSetsAlike.h"

namespace {

std::vector<size_t> Fa_CompareNeighbourSets(const TabSet& above, const TabSet& set, const TabSet& below) {
    const size_t count = set.entries.size();
    if (count < 3 || above.entries.size() != count || below.entries.size() != count) return {};
    std::vector<size_t> unlike;
    size_t agreeing = 0;
    for (size_t i = 0; i < count; i++) {
        const TpdColumn &column = columnOf(set, i), &before = columnOf(above, i), &after = columnOf(below, i);
        agreeing += size_t(standAlike(column, after)) + size_t(standAlike(column, before));
        if (standAlike(before, after) && before.type != column.type) unlike.push_back(i);
    }
    // Each column can agree twice, so with 3 columns at least 3 of 6 comparisons must agree.
    return agreeing < count ? std::vector<size_t>{} : unlike;
}

} // namespace

void Fa_HarmoniseMiddleSets(TabSetArray& array) {
    constexpr int mostLoss = 30;
    for (size_t i = 1; i + 1 < array.sets.size(); i++) {
        TabSet& set = *array.sets[i];
        const TabSet& above = *array.sets[i - 1];
        for (const size_t index : Fa_CompareNeighbourSets(above, set, *array.sets[i + 1])) {
            TabEntry trial = set.entries[index];
            Fa_ScoreAlignment(trial, *set.firstLine, above.entries[index].alignment, set.lastLine->index);
            // Lower scores are better. With a present score of 20, a trial of 49 is taken and one
            // of 50 refused.
            if (trial.score >= set.entries[index].score + mostLoss || alignedPosition(trial) == unset) continue;
            TpdColumn& column = *set.description->columns[index];
            set.entries[index].alignment = column.type = trial.alignment;
            set.entries[index].decimal = trial.decimal;
            Fa_DropSlot(column.position, set.description->isKept);
            Fa_NewTabSample(alignedPosition(trial), *set.description, int(index), trial.alignment);
        }
    }
}
