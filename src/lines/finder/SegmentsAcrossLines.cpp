#include "lines/finder/LineSegments.h"

#include "fragments/ScanFragment.h"
#include "imaging/rects/BoxSize.h"

#include <algorithm>
#include <climits>
#include <cstdlib>
#include <iterator>
#include <utility>

namespace {

// Large letters or figures beside all lines. They start above small letters, or are wider than any, where one that
// reaches down is neither.
bool standsBeside(const LineSegment& segment, const std::vector<LineSegment*>& lines) {
    const LetterRows first = letterRowsOf(lines[0]->fragments);
    const auto areBeside = [&](auto isBeside) {
        return std::ranges::all_of(lines, [&](const LineSegment* line) { return isBeside(line->box); });
    };
    const bool startsAbove = 8 * (first.top - segment.box.top) > first.height();
    return (startsAbove || Box_Width(segment.box) > 2 * first.height()) &&
           (areBeside([&](const Box& line) { return line.left > segment.box.right; }) ||
            areBeside([&](const Box& line) { return line.right < segment.box.left; }));
}

// The segment may be a piece of a line itself, but for a letter that joins it with the next one.
void addOwnLine(const LineSegment& segment, std::vector<LetterRows>& rows) {
    constexpr size_t fewestLetters = 3;
    if (segment.fragments.size() < fewestLetters) return;
    const LetterRows own = letterRowsOf(segment.fragments);
    const auto next = std::ranges::find_if(rows, [&](const LetterRows& line) { return line.base >= own.top; });
    if (next == rows.end() || next->top > own.base) rows.insert(next, own);
}

} // namespace

// Pieces of the text lines that the segment lies across: from top to bottom, one of each line.
std::vector<LineSegment*> LineSegments::textLinesWithin(const LineSegment& segment, int bucket) const {
    const auto isWithin = [&](const LineSegment& other) {
        const int middle = centreRow(other.box);
        return middle > segment.box.top && middle < segment.box.bottom;
    };
    std::vector<LineSegment*> lines;
    for (int beside = std::max(bucket - 1, 0); beside <= std::min(bucket + 1, int(buckets.size()) - 1); ++beside)
        for (LineSegment* other : buckets[beside])
            if (other != &segment && !other->isGone && other->isTextLike && !other->standsApart && isWithin(*other))
                lines.push_back(other);
    std::ranges::sort(lines, {}, [](const LineSegment* line) { return centreRow(line->box); });
    const auto isSameLine = [](const LineSegment* a, const LineSegment* b) {
        return centreRow(b->box) - centreRow(a->box) < Box_Height(a->box) / 2;
    };
    const auto doubles = std::ranges::unique(lines, isSameLine);
    lines.erase(doubles.begin(), doubles.end());
    return lines;
}

bool LineSegments::Ln_HasTextNeighbours(const LineSegment& segment, int bucket) const {
    return textLinesWithin(segment, bucket).size() >= 2;
}

// Letters that touch those of the next line are cut off them, and each goes to its own line.
void LineSegments::giveToLines(LineSegment& segment, int bucket) {
    const std::vector<LineSegment*> lines = textLinesWithin(segment, bucket);
    std::vector<LetterRows> rows;
    for (const LineSegment* line : lines) rows.push_back(letterRowsOf(line->fragments));
    addOwnLine(segment, rows);
    const auto joinsLines = [&](const ScanFragment* piece) {
        return std::ranges::adjacent_find(rows, [&](const LetterRows& upper, const LetterRows& lower) {
                   return areJoinedBy(*piece, upper, lower);
               }) != rows.end();
    };
    const auto joined = std::ranges::count_if(segment.fragments, joinsLines);
    if (!joined || (joined == std::ssize(segment.fragments) && standsBeside(segment, lines))) return;

    FragmentRow pieces = std::exchange(segment.fragments, {});
    Ln_FreeLineSegment(segment);
    for (size_t i = 0; i + 1 < rows.size(); ++i) {
        FragmentRow parted;
        for (ScanFragment* piece : pieces)
            std::ranges::copy(Ln_PartBetweenLines(piece, rows[i], rows[i + 1]), std::back_inserter(parted));
        pieces = std::move(parted);
    }
    for (ScanFragment* piece : pieces) place(piece);
}

// The figures of a large number stand in the same rows.
void LineSegments::joinWithFigureBefore(LineSegment& segment, int bucket) {
    const int height = Box_Height(segment.box);
    for (int beside = std::max(bucket - 1, 0); beside <= bucket; ++beside)
        for (LineSegment* other : living(beside, INT_MAX)) {
            const int gap = segment.box.left - other->box.right;
            const bool areLevel = 8 * std::abs(other->box.top - segment.box.top) < height &&
                                  8 * std::abs(other->box.bottom - segment.box.bottom) < height;
            if (other->standsApart && areLevel && gap > 0 && 3 * gap < height) {
                Ln_MergeLineSegments(*other, segment);
                return;
            }
        }
}
