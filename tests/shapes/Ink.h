#pragma once

#include "classify/SegmentChunk.h"
#include "fragments/ScanFragment.h"
#include "fragments/SpanCell.h"

#include <deque>
#include <string>
#include <vector>

// Fragments drawn in text, '#' being ink, at a place on the page.
class Ink {
public:
    ScanFragment* fragment(const std::vector<std::string>& rows, int left = 0, int top = 0) {
        ScanFragment& made = fragments.emplace_back();
        made.box = {top, top + int(rows.size()) - 1, left, left + int(rows[0].size()) - 1};
        for (int y = 0; y < int(rows.size()); ++y)
            for (size_t x = rows[y].find('#'); x != std::string::npos; x = rows[y].find('#', x)) {
                const size_t end = std::min(rows[y].find_first_not_of('#', x), rows[y].size());
                SpanCell& cell =
                    cells.emplace_back(SpanCell{made.lastCell, nullptr, top + y, left + int(x), left + int(end) - 1});
                (made.lastCell ? made.lastCell->next : made.firstCell) = &cell;
                made.lastCell = &cell;
                made.ink += int(end - x);
                x = end;
            }
        return &made;
    }

private:
    std::deque<ScanFragment> fragments;
    std::deque<SpanCell> cells;
};
