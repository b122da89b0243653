#include "fragments/ComponentExtraction.h"
#include "fragments/FragmentMarks.h"
#include "fragments/bands/DeskewedRows.h"
#include "fragments/strips/StripSteps.h"

#include <algorithm>
#include <optional>

namespace {

using Lines = std::vector<WorkingGroupRecord*>;

// The lines that end where this one begins, or begin where it ends.
Lines linesMetAt(const StripZone& zone, const WorkingGroupRecord& line, StripSide side) {
    const int strip = stripBeyond(zone, line, side);
    if (strip < 0 || strip >= zone.stripCount()) return {};
    Lines met;
    for (WorkingGroupRecord* other : zone.strips[size_t(strip)].groups) {
        const bool endsThere =
            (side == StripSide::Left ? zone.StripOfLastPoint(*other) : zone.StripOfFirstPoint(*other)) == strip;
        if (endsThere && Seg_Overlap(endOf(*other, opposite(side)), endOf(line, side)) > 0) met.push_back(other);
    }
    return met;
}

// Wider than any initial: one and a half times as wide as high, or four times when it is short.
bool IsWide(const StripZone& zone, const WorkingGroupRecord& line) {
    const Box box = line.fragments.getBoundingBox();
    const int64_t width = int64_t(Box_Width(box)) * zone.yDpi, height = int64_t(Box_Height(box)) * zone.xDpi;
    return 2 * width >= (Box_Width(box) < zone.xDpi ? 8 : 3) * height;
}

int misfit(RowRange letter, RowRange line) { return heightOf(letter) + heightOf(line) - 2 * Seg_Overlap(letter, line); }

// The line that a letter at the end of another one fits better by a third. Null: none.
WorkingGroupRecord* betterLine(const FragmentRecord& letter, const WorkingGroupRecord& line, const Lines& neighbours,
                               StripSide side) {
    const RowRange rows = deskewedRows(letter), own = endOf(line, side);
    const int ownMisfit = misfit(rows, own);
    int least = ownMisfit;
    WorkingGroupRecord* best = nullptr;
    for (WorkingGroupRecord* neighbour : neighbours) {
        const RowRange its = endOf(*neighbour, opposite(side));
        if (3 * Seg_Overlap(rows, own) > 4 * Seg_Overlap(rows, its)) continue;
        const int itsMisfit = misfit(rows, its);
        if (itsMisfit >= least || 3 * itsMisfit >= 2 * ownMisfit) continue;
        least = itsMisfit;
        best = neighbour;
    }
    return best;
}

// A new strip begins at the column.
void SplitStripAt(StripZone& zone, int column) {
    const int strip = zone.StripOf(column);
    StripRecord right = zone.strips[size_t(strip)];
    if (right.start >= column || column > right.end) return;
    zone.strips[size_t(strip)].end = column - 1;
    right.start = column;
    zone.strips.insert(zone.strips.begin() + strip + 1, std::move(right));
}

// Moves an end of the line's path to a column, with the rows that the path has there.
void moveEnd(StripZone& zone, WorkingGroupRecord& line, StripSide end, int column) {
    zone.UnlinkFromStrips(line);
    const RowRange rows = line.PointNear(column);
    std::erase_if(line.path, [=](const auto& point) {
        return end == StripSide::Left ? point.first < column : point.first > column;
    });
    line.path.emplace(column, rows);
    zone.LinkIntoStrips(line);
}

// Letters at the end of a line that belong to those which it meets there. The lines part beside the last of them.
void MoveJunctionFragments(StripZone& zone, WorkingGroupRecord& line, const Lines& neighbours, StripSide side) {
    auto& letters = line.fragments;
    // The next one to look at is the last
    std::ranges::stable_sort(letters, [=](const auto& a, const auto& b) {
        return side == StripSide::Left ? a->box.left > b->box.left : a->box.right < b->box.right;
    });
    Lines takers;
    int border = 0;
    while (!letters.empty()) {
        WorkingGroupRecord* taker = betterLine(*letters.back(), line, neighbours, side);
        if (!taker) break;
        border = side == StripSide::Left ? letters.back()->box.right + 1 : letters.back()->box.left;
        taker->fragments.push_back(std::move(letters.back()));
        letters.pop_back();
        if (std::ranges::find(takers, taker) == takers.end()) takers.push_back(taker);
    }
    if (takers.empty()) return;
    SplitStripAt(zone, border);
    const bool isLeft = side == StripSide::Left;
    if (isLeft ? border <= line.LastPoint().column : border > line.firstPoint().column)
        moveEnd(zone, line, side, isLeft ? border : border - 1);
    for (WorkingGroupRecord* taker : takers) moveEnd(zone, *taker, opposite(side), isLeft ? border - 1 : border);
}

struct SplitRows {
    std::vector<int> rows; // each the last one of its part
    int ink = 0;           // that lies in them
};

// Between the lines that meet a record at one side.
SplitRows FindSplitRows(const RowInk& ink, const Lines& neighbours, StripSide side) {
    SplitRows split;
    std::optional<RowRange> upper;
    for (const WorkingGroupRecord* neighbour : neighbours) {
        const RowRange rows = endOf(*neighbour, opposite(side));
        const bool liesBeside = 2 * Seg_Overlap(rows, ink.rows) > heightOf(rows);
        if (!liesBeside && upper) break;
        if (!liesBeside) continue;
        if (upper) {
            const auto least = ink.minimumBetween(upper->bottom - heightOf(*upper) / 4, rows.top + heightOf(rows) / 4);
            const int row = std::clamp(least.row, ink.rows.top, ink.rows.bottom - 1);
            if (split.rows.empty() || row > split.rows.back()) split.rows.push_back(row);
            split.ink += least.value;
        }
        upper = rows;
    }
    return split;
}

// Each part takes the rows down to its last one.
void SplitRecordAtRows(StripZone& zone, WorkingGroupRecord& line, RowRange rows, std::vector<int> lastRows) {
    lastRows.push_back(rows.bottom);
    const int first = line.firstPoint().column, last = line.LastPoint().column;
    zone.UnlinkFromStrips(line);
    line.isGone = true;
    OCR::FragmentVector rest = std::move(line.fragments);
    line.fragments.clear();
    for (const int lastRow : lastRows) {
        WorkingGroupRecord& part = zone.groups.emplace_back();
        const RowRange own{rows.top, lastRow};
        part.path = {{first, own}, {last, own}};
        part.peak = line.peak / int64_t(lastRows.size());
        OCR::FragmentVector below;
        for (auto& fragment : rest) {
            const RowRange its = deskewedRows(*fragment);
            if (its.bottom <= lastRow)
                part.fragments.push_back(std::move(fragment));
            else if (its.top > lastRow)
                below.push_back(std::move(fragment));
            else
                Frag_SplitAtRow(*fragment, part.fragments, below, lastRow - fragment->rowOffset);
        }
        rest = std::move(below);
        rows.top = lastRow + 1;
        zone.LinkIntoStrips(part);
    }
}

bool SplitByNeighbours(StripZone& zone, WorkingGroupRecord& line, const Lines& before, const Lines& after) {
    const RowInk ink(line.fragments);
    const SplitRows left = FindSplitRows(ink, before, StripSide::Left),
                    right = FindSplitRows(ink, after, StripSide::Right);
    const int usual = ink.median();
    const bool isLeft = !left.rows.empty() && usual > 3 * left.ink && (right.rows.empty() || right.ink > left.ink);
    if (!isLeft && (right.rows.empty() || usual <= 3 * right.ink)) return false;
    SplitRecordAtRows(zone, line, ink.rows, isLeft ? left.rows : right.rows);
    return true;
}

// What is no line of its own goes to the one that begins where it ends. Tall, narrow ink is its initial.
void joinFollower(StripZone& zone, WorkingGroupRecord& line, const Lines& followers) {
    const RowRange ink = deskewedRows(line.fragments);
    const auto common = [ink](const WorkingGroupRecord* follower) {
        return Seg_Overlap(follower->firstPoint().rows, ink);
    };
    // An initial stands beside several lines, and opens the first.
    auto best = std::ranges::find_if(followers, [&](const WorkingGroupRecord* follower) {
        return 2 * common(follower) > heightOf(follower->firstPoint().rows);
    });
    if (best == followers.end()) best = std::ranges::max_element(followers, {}, common);
    if (best == followers.end()) return;
    const int height = heightOf((*best)->firstPoint().rows);
    for (const auto& fragment : line.fragments) {
        const Box& box = fragment->box;
        const bool isNarrow = 2 * Box_Width(box) * zone.yDpi < 3 * Box_Height(box) * zone.xDpi;
        if (isNarrow && Box_Height(box) > 2 * height) fragment->sizeClass = SizeClass::TallInitial;
        (*best)->fragments.push_back(fragment);
    }
    line.fragments.clear();
    line.isGone = true;
    zone.UnlinkFromStrips(line);
    moveEnd(zone, **best, StripSide::Left, line.firstPoint().column);
}

}

void ResolveJunctions(StripZone& zone) {
    const size_t count = zone.groups.size(); // parts that are added need no look
    for (size_t i = 0; i < count; ++i) {
        WorkingGroupRecord& line = zone.groups[i];
        if (line.isGone) continue;
        Lines before, after;
        if (line.predAmbiguous) {
            before = linesMetAt(zone, line, StripSide::Left);
            MoveJunctionFragments(zone, line, before, StripSide::Left);
        }
        if (line.succAmbiguous) {
            after = linesMetAt(zone, line, StripSide::Right);
            MoveJunctionFragments(zone, line, after, StripSide::Right);
        }
        if (line.fragments.empty()) {
            zone.UnlinkFromStrips(line);
            line.isGone = true;
        } else if (!IsWide(zone, line) && !SplitByNeighbours(zone, line, before, after) && line.succAmbiguous) {
            joinFollower(zone, line, after);
        }
    }
}
