/*
 * Finds white that lines up over several lines and marks the gaps that part table cells.
 * Fa_MarkGapColumns goes through the block region by region, sets AfterLabel where a column parts
 * labels, and collects the columns with enough proof. Only then does a second pass set InTable.
 */
#include "format/CharacterWidths.h"
#include "format/LineWalkers.h"
#include "format/tables/GapMarks.h"

namespace {

constexpr uint32_t numberOrTokenAfter = GapFlag::NumberAfter | GapFlag::TokenAfter,
                   numberOrTokenBefore = GapFlag::NumberBefore | GapFlag::TokenBefore;

template<class Visit> void forGapsIn(const GapColumn& column, Visit visit) {
    forLinesOf(column, [&](const PageLine& line) {
        if (WhiteMarkup* gap = Fa_GapAtColumn(column, line).gap) visit(line, *gap);
    });
}

struct LinesAtColumn {
    int all, withGap, behind; // behind: they start right of it
};

LinesAtColumn countLines(const GapColumn& column) {
    LinesAtColumn lines{};
    forLinesOf(column, [&](const PageLine& line) {
        lines.all++;
        lines.withGap += Fa_GapAtColumn(column, line).gap != nullptr;
        lines.behind += line.left >= column.right;
    });
    return lines;
}

// A few labels left of lines that start further right
bool partsLabels(const LinesAtColumn& lines) { return lines.all >= 10 && lines.behind * 2 >= lines.all; }

// A label before the gap is enough; otherwise a number or token must stand on both sides.
bool standsInTable(const WhiteMarkup& gap) {
    return gap.gapFlags & GapFlag::AfterLabel ||
           (gap.gapFlags & numberOrTokenAfter && gap.gapFlags & numberOrTokenBefore);
}

} // namespace

// Walks the gaps from the left until one starts right of the column's left edge. For a column 100
// to 120 and gaps 40 to 60 and 95 to 130, the first is passed, setting passedLabel if it follows a
// label, and the second is returned.
GapAtColumn Fa_GapAtColumn(const GapColumn& column, const PageLine& line) {
    if (line.right <= column.left || line.left >= column.right) return {};
    bool passedLabel = false;
    for (WhiteMarkup* gap = line.markup.first; gap && gap->gapLeft <= column.left; gap = gap->next) {
        if (gap->gapRight >= column.right) return {gap, passedLabel};
        passedLabel |= bool(gap->gapFlags & GapFlag::AfterLabel);
    }
    return {nullptr, passedLabel};
}

void Fa_MarkGapColumns(TextBlockRecord& block) {
    std::vector<GapColumn> columns;
    GapRegion region{.firstLine = Fa_FirstLine(&block)};
    while (region.firstLine && Fa_FindGapRegion(*region.firstLine, region, LineSpacing::Any)) {
        for (const GapColumn& column : region.closedColumns) {
            const LinesAtColumn lines = countLines(column);
            if (lines.all < 3 || lines.withGap < 2) continue;
            // Has to come before the count below, because AfterLabel alone makes standsInTable
            // true. Of 12 lines, 6 must start right of the column.
            if (partsLabels(lines))
                forGapsIn(column, [](const PageLine&, WhiteMarkup& gap) { gap.gapFlags |= GapFlag::AfterLabel; });
            int inTable = 0;
            forGapsIn(column, [&](const PageLine&, const WhiteMarkup& gap) { inTable += standsInTable(gap); });
            if (inTable > 1) columns.push_back(column); // a number of several parts in one line is no proof
        }
        region.firstLine = Fa_NextLine(region.lastLine);
    }
    for (const GapColumn& column : columns)
        forGapsIn(column, [](const PageLine& line, WhiteMarkup& gap) {
            // An accepted column doesn't mark all its gaps: each must pass on its own and stand in
            // an evenly spaced line.
            if (standsInTable(gap) && Fa_EvenLineSpacing(line)) gap.gapFlags |= GapFlag::InTable;
        });
}
