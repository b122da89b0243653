/*
 * Compares two tab sets by the kind and position of their columns and by the lines between them.
 */
#include "format/tables/TabSetsAlike.h"

#include "format/FuzzyAverages.h"
#include "format/tables/TabSetLines.h"

#include <algorithm>

bool standAlike(const TpdColumn& a, const TpdColumn& b) {
    return a.type == b.type && AreItemsFontCompatible(a.position, b.position);
}

// Centred columns are measured at their left end too, like those without an alignment.
int alignedPosition(const TabEntry& entry) {
    switch (entry.alignment) {
    case TabAlignment::Right: return entry.right;
    case TabAlignment::Decimal: return entry.decimal;
    default: return entry.left;
    }
}

// The sets may come in either order. One line between them is allowed if it is running text to
// neither set; two are too many.
bool areRowsOfOneTable(const TabSet& a, const TabSet& b) {
    const bool isFirst = a.firstLine->index < b.firstLine->index;
    const TabSet &above = isFirst ? a : b, &below = isFirst ? b : a;
    const PageLine* next = Fa_NextLine(above.lastLine);
    return next == below.firstLine || (next && Fa_NextLine(next) == below.firstLine && !isRunningText(*next, above) &&
                                       !isRunningText(*next, below));
}

// Needs equally many columns, which overlap pair by pair: 10..20 and 20..30 only touch and do not
// match.
bool haveSameColumns(const TabSet& above, const TabSet& below) {
    return std::ranges::equal(above.entries, below.entries, [](const TabEntry& a, const TabEntry& b) {
        return a.left < b.right && b.left < a.right;
    });
}

bool continuesTable(const TabSet& above, const TabSet& below) {
    return Fa_NextLine(above.lastLine) == below.firstLine && haveSameColumns(above, below);
}
