#include "layout/order/ArticleHeads.h"
#include "layout/order/Bands.h"
#include "layout/order/BlockedColumns.h"
#include "layout/regions/RegionGeometry.h"

#include <algorithm>
#include <climits>

namespace {

// A line, maybe in pieces, or a picture runs along nearly all of the white between the rows, and across the gutters.
bool isParted(LA& la, const TextList& upper, const TextList& lower) {
    constexpr int nearlyAll = 75, slack = 10, level = 5; // percent
    const Box above = extentOf(upper), below = extentOf(lower);
    const std::vector<TextList> columns = sideBySide(upper + lower);
    std::vector<Box> between;
    const auto meet = [&](const LARgn& region) {
        const int middle = region.verticalSum() / 2;
        if (middle >= above.bottom - slack && middle <= below.top + slack) between.push_back(region);
    };
    for (const LARulingRgn& ruling : la.regions.horizontalRulings) meet(ruling);
    for (const LAPicRgn& picture : la.regions.pictures()) meet(picture);
    return std::ranges::any_of(between, [&](const Box& line) {
        BlockedColumns parting;
        for (const Box& piece : between)
            if (std::abs(piece.top - line.top) <= level) parting.add(piece.left, piece.right);
        const auto isCovered = [&](int left, int right) {
            return int64_t{parting.count(left, right)} * 100 > int64_t{right - left} * nearlyAll;
        };
        const auto isGutterOpen = [&](const TextList& left, const TextList& right) {
            const auto [first, last] = std::minmax({extentOf(left).right, extentOf(right).left});
            return !isCovered(first, last + 1);
        };
        return isCovered(std::min(above.left, below.left), std::max(above.right, below.right)) &&
               std::ranges::adjacent_find(columns, isGutterOpen) == columns.end();
    });
}

// Small print at the foot of the page goes with the columns that it stands under, however far they end above it.
bool areFootnotes(const TextList& texts, const TextList& notes) {
    constexpr int smaller = 90; // percent
    const auto size = [](const TextList& list) {
        int largest = 0;
        for (const LATextRgn* text : list)
            if (text->isWide) largest = std::max(largest, text->textSize);
        return largest;
    };
    return size(notes) * 100 <= size(texts) * smaller;
}

// Running text in columns goes on below where short notices would begin a new row.
bool holdsColumnsOfText(const TextList& texts) {
    constexpr int fewestLines = 6;
    TextList running;
    std::ranges::copy_if(texts, std::back_inserter(running),
                         [](const LATextRgn* text) { return text->isWide && text->lineCount >= fewestLines; });
    return sideBySide(running).size() > 1;
}

// Where a heading reaches into the rows above, in the column where it is least
int whiteBetween(const TextList& upper, const TextList& lower) {
    if (const int white = extentOf(lower).top - extentOf(upper).bottom; white >= 0) return white;
    int white = INT_MAX;
    for (const LATextRgn* above : upper)
        for (const LATextRgn* below : lower)
            if (sharedWidth(*above, *below) > 1) white = std::min(white, below->top - above->bottom);
    return white;
}

// How much white the text goes on across. A column that has ended leaves the others to run on below; more columns than
// above begin something new.
int mostWhite(const TextList& upper, const TextList& lower, int lineGap) {
    constexpr int emptyLines = 3, emptyLinesInColumns = 6;
    if (holdsColumnsOfText(upper)) return emptyLinesInColumns * lineGap;
    const size_t above = sideBySide(upper).size(), below = sideBySide(lower).size();
    if (above > 1 && above < below) return lineGap;
    return emptyLines * lineGap;
}

// A gutter runs through the white below the upper row, or all is one column.
bool goesOn(LA& la, const TextRows& rows, size_t row, int lineGap) {
    const TextList &upper = rows[row], &lower = rows[row + 1];
    const TextList ends = edge(upper, Rim::Lower), starts = edge(lower, Rim::Upper);
    const bool isTangled = sideBySide(upper).size() < 2 && !isStack(upper); // by a headline that reaches into columns
    const TextList around = isTangled ? ends + starts : upper + lower;
    if (sharedWidth(extentOf(upper), extentOf(lower)) < 1 || (sideBySide(around).size() < 2 && !isStack(upper + lower))) return false;
    const auto isHeadline = [](const LATextRgn* text) { return text->type == TextType::Headline; };
    if (startsArticle(upper, lower) || (upper.size() == 1 && (reachOverColumns(upper, lower) || (isHeadline(upper.front()) && startTogether(starts)))) ||
        (std::ranges::all_of(starts, isHeadline) && reachOverColumns(starts, ends)))
        return false;
    TextList below;
    for (size_t next = row + 1; next < rows.size(); ++next) below = below + rows[next];
    if (areRowOfTheirOwn(upper, below) || isParted(la, upper, lower)) return false;
    const bool isLast = row + 2 == rows.size();
    return whiteBetween(upper, lower) <= mostWhite(upper, lower, lineGap) || (isLast && areFootnotes(upper, lower));
}

} // namespace

void mergeBands(LA& la, TextRows& rows, int lineGap) {
    lowerHeadings(rows, lineGap);
    const auto joinNext = [&](size_t row) {
        rows[row] = rows[row] + rows[row + 1];
        rows.erase(rows.begin() + row + 1);
    };
    for (size_t upper = 0; upper + 1 < rows.size();) {
        const size_t lower = upper + 1;
        if (lower + 1 < rows.size() && rows[lower].size() == 1 &&
            startsArticle(rows[upper], rows[lower] + rows[lower + 1]))
            joinNext(lower);
        if (goesOn(la, rows, upper, lineGap))
            joinNext(upper);
        else
            ++upper;
    }
}
