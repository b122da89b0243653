#include "fragments/ComponentExtraction.h"
#include "fragments/FragmentMarks.h"
#include "fragments/bands/LineBands.h"
#include "fragments/bands/LineGeometry.h"

#include <algorithm>
#include <cstdlib>
#include <optional>

namespace {

using Bands = std::list<FragmentGroupRecord>;

// What becomes of a fragment that no line covers well.
struct Placement {
    enum Fate { Stays, Joins, IsCut } fate = Stays;
    FragmentGroupRecord* line = nullptr;
    int cutRow = 0; // of the page; the last one of the upper part
};

// Nothing of the line stands before the letter but an opening quotation mark, and it goes on not far behind.
bool beginsLine(const FragmentRecord& fragment, const FragmentGroupRecord& line) {
    constexpr int mostMarks = 2;
    const Box& letter = fragment.box;
    int marks = 0;
    for (const auto& other : line.main) {
        if (other.get() == &fragment) continue;
        if (other->box.left >= letter.left) // else an A reaches below it
            return marks <= mostMarks && other->box.left + other->box.right >= 2 * letter.right && // which a T covers
                   2 * (other->box.left - letter.right) <= 3 * Box_Height(letter);
        marks++;
    }
    return false;
}

// An initial stands on its line, a J a little below, or reaches down beside the next ones.
Placement placementOfInitial(FragmentRecord& fragment, FragmentGroupRecord& line, const FragmentGroupRecord* next) {
    const int below = deskewedRows(fragment).bottom - line.geoBaseRow;
    const bool reachesDown = next && fragment.box.right <= next->left;
    if (4 * below <= -line.geoXHeight || (below >= 2 * line.geoXHeight && !reachesDown) ||
        !Grp_IsHeavyFragment(fragment, line) || !beginsLine(fragment, line))
        return {};
    fragment.sizeClass = SizeClass::TallInitial;
    return {Placement::Joins, &line};
}

// Strokes and initials that belong to several lines are not cut. Empty: an ordinary fragment, which may be.
std::optional<Placement> Dk_ClassifyStraddler(FragmentGroupRecord& line, const FragmentGroupRecord& next,
                                              FragmentRecord& fragment) {
    const Box& box = fragment.box;
    if (Box_Width(box) * 8 < Box_Height(box)) {
        fragment.sizeClass = SizeClass::TallStroke;
        return Placement{};
    }
    if (box.left >= line.right && box.left >= next.right) {
        fragment.sizeClass = SizeClass::BesideLines;
        return Placement{};
    }
    if (!Grp_IsHeavyFragment(fragment, line)) return std::nullopt;
    return placementOfInitial(fragment, line, &next);
}

// Its strokes are thinner than those of letters.
bool isSideOfFrame(const FragmentRecord& fragment, const FragmentGroupRecord& line) {
    return Frag_StrokeMeasures(fragment, Box_Height(fragment.box) / 2).runLength < line.avgRunLength;
}

// A letter that the line holds may still tower over all others.
void markInitial(FragmentGroupRecord& line) {
    if (!line.geometryValid || line.main.empty()) return;
    const auto riseOf = [&](const auto& fragment) { return line.geoBaseRow - deskewedRows(*fragment).top; };
    const auto highest = std::ranges::max_element(line.main, {}, riseOf);
    const int rise = riseOf(*highest);
    const auto isRival = [&](const auto& other) { return other != *highest && 5 * riseOf(other) > 4 * rise; };
    if (rise > 2 * line.geoXHeight && std::ranges::none_of(line.main, isRival) && beginsLine(**highest, line) &&
        !isSideOfFrame(**highest, line))
        (*highest)->sizeClass = SizeClass::TallInitial;
}

// The line that holds so much of the fragment, and so little of its claim, that it must be the fragment's own.
FragmentGroupRecord* mainHolder(FragmentGroupRecord& line, FragmentGroupRecord& next, RowRange rows) {
    const int height = rows.bottom - rows.top;
    const int inLine = std::max(commonRows(claimRows(line), rows), 0);
    const int inNext = std::max(commonRows(claimRows(next), rows), 0);
    if (7 * height >= 10 * (inLine + inNext)) return nullptr;
    if (2 * inLine > height && 3 * inNext < next.claimBottom - next.claimTop) return &line;
    if (2 * inNext > height && 3 * inLine < line.claimBottom - line.claimTop) return &next;
    return nullptr;
}

int boundaryBetween(const FragmentGroupRecord& line, const FragmentGroupRecord& next) {
    return (line.claimBottom + next.claimTop) / 2;
}

// Of the boundaries beneath `line` that run through the fragment, the one nearest to its middle: what reaches over a
// whole page comes apart in few steps.
int middleBoundary(Bands::const_iterator line, const Bands& bands, RowRange rows) {
    const auto fromMiddle = [&](int row) { return std::abs(2 * row - rows.top - rows.bottom); };
    int best = boundaryBetween(*line, *std::next(line));
    for (auto next = std::next(line, 2); next != bands.end() && next->claimTop < rows.bottom; ++next) {
        const int boundary = boundaryBetween(*std::prev(next), *next);
        if (fromMiddle(boundary) < fromMiddle(best)) best = boundary;
    }
    return best;
}

Placement placementOf(FragmentRecord& fragment, Bands& bands) {
    constexpr int smallestPart = 4; // rows
    const RowRange rows = deskewedRows(fragment);
    for (auto line = bands.begin(); line != bands.end(); ++line) {
        if (line->claimBottom <= rows.top || rows.bottom <= line->claimTop) continue;
        if (Dk_OverlapsMost(claimRows(*line), rows)) return {Placement::Joins, &*line};
        const auto next = std::next(line);
        if (next == bands.end()) return placementOfInitial(fragment, *line, nullptr);
        if (FragmentGroupRecord* holder = mainHolder(*line, *next, rows)) return {Placement::Joins, holder};
        if (next->claimTop >= rows.bottom) return placementOfInitial(fragment, *line, nullptr);
        if (next->topRow - 2 <= rows.top && rows.bottom <= next->bottomRow + 2) return {Placement::Joins, &*next};

        const int quarter = std::max(next->claimBottom - next->claimTop, line->claimBottom - line->claimTop) / 4;
        const int leastPart = quarter < smallestPart ? smallestPart - 1 : quarter;
        const int boundary = boundaryBetween(*line, *next);
        if (boundary - rows.top < leastPart) continue;
        if (const auto special = Dk_ClassifyStraddler(*line, *next, fragment)) return *special;
        if (rows.bottom - boundary < leastPart) return {Placement::Joins, &*line};
        return {Placement::IsCut, nullptr, middleBoundary(line, bands, rows) - fragment.rowOffset};
    }
    return {};
}

}

void DKDecomposer::FragmentPass() {
    for (auto place = mainList.begin(); place != mainList.end();) {
        FragmentRecord& fragment = **place;
        const Placement placement =
            Box_Height(fragment.box) > minLineHeight ? placementOf(fragment, groups.records) : Placement{};
        switch (placement.fate) {
        case Placement::Stays: ++place; break;
        case Placement::Joins: place = moveFragment(mainList, place, placement.line->main); break;
        case Placement::IsCut:
            // The pieces go to the end of the list, where this loop meets them.
            Frag_SplitAtRow(fragment, mainList, mainList, placement.cutRow);
            place = mainList.erase(place);
            break;
        }
    }
    for (FragmentGroupRecord& line : groups.records) {
        Frag_SortListByLeft(line.main);
        markInitial(line);
    }
}
