/*
 * Keeps blocked columns as sorted spans that neither overlap nor touch, so counting adds up each
 * span's share without counting a column twice.
 */
#include "layout/order/BlockedColumns.h"

#include <algorithm>

void BlockedColumns::add(int first, int last) {
    const auto start = std::ranges::find_if(spans_, [&](const Span& span) { return span.last >= first - 1; });
    // Touching spans join as well: 3 to 5 and 6 to 8 become 3 to 8.
    const auto end = std::find_if(start, spans_.end(), [&](const Span& span) { return span.first > last + 1; });
    if (start == end) {
        spans_.insert(start, {first, last});
        return;
    }
    *start = {std::min(start->first, first), std::max((end - 1)->last, last)};
    spans_.erase(start + 1, end);
}

int BlockedColumns::count(int first, int last) const {
    int columns = 0;
    for (const Span& span : spans_) columns += std::max(std::min(span.last, last) - std::max(span.first, first) + 1, 0);
    return columns;
}
