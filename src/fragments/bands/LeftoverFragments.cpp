#include "fragments/ComponentExtraction.h"
#include "fragments/FragmentMarks.h"
#include "fragments/bands/LineBands.h"
#include "fragments/bands/LineGeometry.h"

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

// Nothing of the line stands before the letter but an opening quotation mark.
bool beginsLine(const Box& letter, const FragmentGroupRecord& line) {
    constexpr int mostMarks = 2;
    int marks = 0;
    for (const auto& other : line.main) {
        if (other->box.left < letter.left) // an A reaches below it
            marks++;
        else if (other->box.left < letter.right)
            return false;
    }
    return marks <= mostMarks;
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
    if (box.right <= next.left && beginsLine(box, line)) {
        fragment.sizeClass = SizeClass::TallInitial;
        return Placement{Placement::Joins, &line};
    }
    return Placement{};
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
        if (next == bands.end()) return {};
        if (FragmentGroupRecord* holder = mainHolder(*line, *next, rows)) return {Placement::Joins, holder};
        if (next->claimTop >= rows.bottom) return {};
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
    for (FragmentGroupRecord& line : groups.records) Frag_SortListByLeft(line.main);
}
