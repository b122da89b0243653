/*
 * Rates how well two relations would go together as one table. ScoreRelation adds four weighted
 * rules: edges that align, widths that overlap, columns that don't reach over several of the
 * other's, and closeness on the page. The weights add up to 6, so four full scores make 600.
 * Relations too large to be joined get 0.
 */
#include "format/CharacterWidths.h"
#include "format/tables/RelationTables.h"

#include <algorithm>
#include <cstdlib>

namespace {

constexpr int whole = 100;

int Fa_EdgePairScore(ColumnEdges a, ColumnEdges b) {
    constexpr int farApart = 50, almostEqual = 150, reward = 50;
    const int score = Fa_LinearRamp(std::abs(a.left - b.left), farApart, 0, whole) +
                      Fa_LinearRamp(std::abs(a.right - b.right), farApart, 0, whole);
    // Two equal edges give 200 and the reward makes it 250, so a very good pair can make up for a
    // poorer one: 250 and 100 have a mean of 175, halved to 87 instead of 75.
    return score > almostEqual ? score + reward : score;
}

int overlapScore(ColumnEdges a, ColumnEdges b) {
    const int overlap = std::min(a.right, b.right) - std::max(a.left, b.left);
    // Measured against the narrower column, so a column 20 to 60 inside one 0 to 100 overlaps
    // fully.
    return Fa_LinearRamp(overlap, 0, std::min(a.right - a.left, b.right - b.left), whole);
}

template<class Score> int meanOfOverlappingColumns(const ReltRecord& a, const ReltRecord& b, Score score) {
    int total = 0, pairs = 0;
    for (const ColumnEdges column : a.columns) {
        for (const ColumnEdges other : b.columns) {
            if (other.right <= column.left || column.right <= other.left) continue;
            total += score(column, other);
            pairs++;
        }
    }
    // Without a single overlapping pair there is nothing to divide by, and the score is 0.
    return pairs ? total / pairs : 0;
}

int ColumnsAlign(const ReltRecord& a, const ReltRecord& b) {
    return std::min(meanOfOverlappingColumns(a, b, Fa_EdgePairScore) / 2, whole);
}

int ColumnsOverlap(const ReltRecord& a, const ReltRecord& b) { return meanOfOverlappingColumns(a, b, overlapScore); }

// Two points for a column that covers most of a further one of the other table, one when it only reaches into it
int pointsForSpanning(const std::vector<ColumnEdges>& columns, const std::vector<ColumnEdges>& others) {
    int points = 0;
    for (const ColumnEdges column : columns) {
        const auto met = std::ranges::find_if(others, [&](ColumnEdges other) { return other.right >= column.left; });
        // Columns run from left to right, so once there is no further one, later columns have none
        // either.
        if (met == others.end() || met + 1 == others.end()) break;
        const ColumnEdges next = met[1];
        const int covered = column.right - next.left;
        // A column 0 to 100 over others at 0 to 40 and 60 to 120 covers 40 of the second one's 60
        // and gets two points; ending at 80 it covers 20 and gets one.
        if (covered > 0) points += covered * 2 > next.right - next.left ? 2 : 1;
    }
    return points;
}

int ColumnsDontSpan(const ReltRecord& a, const ReltRecord& b) {
    const int all = int(a.columns.size() + b.columns.size());
    const int points = pointsForSpanning(a.columns, b.columns) + pointsForSpanning(b.columns, a.columns);
    // Points count against the pair: 2 and 3 columns with one point leave 4 of 5, a score of 80.
    return Fa_LinearRamp(all - points, 0, all, whole);
}

int TablesAdjacent(const ReltRecord& a, const ReltRecord& b) {
    constexpr int farApart = 10;
    int lines = farApart;
    for (const TabSet* one : a.sets) {
        for (const TabSet* other : b.sets) {
            // Either table may be the upper one, so both distances are tried. A distance of 1, the
            // very next line, scores in full, 10 or more nothing.
            lines = std::min({lines, std::abs(one->lastLine->index - other->firstLine->index),
                              std::abs(one->firstLine->index - other->lastLine->index)});
        }
    }
    return Fa_LinearRamp(lines, farApart, 1, whole);
}

struct RelationRule {
    int (*score)(const ReltRecord&, const ReltRecord&);
    int weight;
};
constexpr RelationRule rules[] = {{ColumnsAlign, 2}, {ColumnsOverlap, 1}, {ColumnsDontSpan, 1}, {TablesAdjacent, 2}};

} // namespace

int ScoreRelation(const ReltRecord& a, const ReltRecord& b) {
    if (a.columns.size() + b.columns.size() >= mostRelatedColumns ||
        a.descriptions.size() + b.descriptions.size() >= mostRelatedDescriptions ||
        a.sets.size() + b.sets.size() >= mostRelatedSets)
        return 0;
    int total = 0;
    for (const RelationRule& rule : rules) total += rule.weight * rule.score(a, b);
    return total;
}
