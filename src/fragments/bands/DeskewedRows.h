#pragma once

// Where fragments lie once the slant of their zone is taken out.

#include "fragments/FragmentRecord.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/RowRange.h"

#include <algorithm>

inline RowRange deskewedRows(const FragmentRecord& fragment) {
    return {Box_Top(fragment.box) + fragment.rowOffset, Box_Bottom(fragment.box) + fragment.rowOffset};
}

inline int deskewedMiddle(const FragmentRecord& fragment) {
    return (Box_Top(fragment.box) + Box_Bottom(fragment.box)) / 2 + fragment.rowOffset;
}

inline int commonRows(RowRange a, RowRange b) { // below 1: none
    return std::min(a.bottom, b.bottom) - std::max(a.top, b.top) + 1;
}

// Whether at least seven tenths of the inner range lie in the outer one.
inline bool Dk_OverlapsMost(RowRange outer, RowRange inner) {
    const int common = commonRows(outer, inner);
    return common > 0 && common >= int(0.7 * (inner.bottom - inner.top + 1));
}
