/*
 * Alternates a mark along a line of fragments wherever a column lies between the centres of two
 * neighbours.
 */
#include "fragments/CellParity.h"

#include "imaging/rects/BoxSize.h"

void markBetweenColumns(FragmentGroupRecord& line, std::span<const int> columns) {
    size_t passed = 0;
    bool parity = false, isFirst = true;
    for (const auto& fragment : line.main) {
        const size_t before = passed;
        while (passed < columns.size() && columns[passed] < centreColumn(fragment->box)) ++passed;
        // Several columns passed at once turn the mark once: centres 10, 30 and 80 with columns
        // 20, 50 and 60 give false, true, false. Columns before the first fragment turn nothing.
        if (passed > before && !isFirst) parity = !parity;
        fragment->cellParity = parity;
        isFirst = false;
    }
}
