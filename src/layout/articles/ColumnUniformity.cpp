/*
 * Checks that columns are evenly spaced and of like width, and moves what disturbs this to the
 * leftover. computeLSQUniformColumns fits a start and a pitch to the gaps between columns, and
 * checkUniformColumns compares each text with the bounds that follow. pruneOddWidths puts the
 * steps in order for columns taken from the grid: conflicts within columns, overlaps between them,
 * then odd widths. Texts are moved, never deleted, and emptied columns stay in the list until
 * compact.
 */
#include "layout/articles/ArticleColumns.h"
#include "layout/articles/LineStatistics.h"

#include <algorithm>
#include <cmath>

namespace {

// Bounds between columns lie at start + number * pitch.
struct EvenBounds {
    double start, pitch;

    int at(int number) const { return int(number * pitch + start + 0.5); }
};

// Least squares over the middles of the gaps at each bound. A narrow gap says more than a wide one, and a text of many
// lines more than one of few.
std::optional<EvenBounds> computeLSQUniformColumns(const RegionGroups& columns, int pageWidth) {
    double weights = 0, bounds = 0, squares = 0, middles = 0, products = 0;
    int firstBound = INT32_MAX, lastBound = -1;
    const auto add = [&](int bound, int gap, int middle, int lines) {
        // Twice the gap weighs a quarter: 30 lines at a gap of 20 weigh 0.075, at 40 only 0.01875.
        // A gap of 0 counts as 1, which keeps the division possible.
        const double size = std::max(std::abs(gap), 1), weight = lines / (size * size);
        firstBound = std::min(firstBound, bound);
        lastBound = std::max(lastBound, bound);
        weights += weight;
        bounds += weight * bound;
        squares += weight * bound * bound;
        middles += weight * middle;
        products += weight * bound * middle;
    };
    // The page's edge stands in for a neighbour at the outer bounds. The gap is doubled, so a
    // margin weighs less than a gap as wide between two columns. A text at the very edge has no
    // gap and adds nothing.
    for (const LATextRgn* text : columns.front().members)
        if (text->left != 0) add(0, 2 * text->left, text->left / 2, text->lineCount);
    for (const LATextRgn* text : columns.back().members)
        if (const int gap = pageWidth - text->right)
            add(int(columns.size()), 2 * gap, (text->right + pageWidth) / 2, text->lineCount);
    for (size_t i = 1; i < columns.size(); ++i)
        for (const LATextRgn* left : columns[i - 1].members)
            for (const LATextRgn* right : columns[i].members) {
                const int gap = right->left - left->right;
                // Texts that overlap still give a middle, but count as twice as far apart.
                add(int(i), gap < 0 ? 2 * gap : gap, (left->right + right->left) / 2,
                    left->lineCount + right->lineCount);
            }
    const double determinant = weights * squares - bounds * bounds;
    // A line needs two different bounds. With gaps at one bound only, start and pitch cannot be
    // told apart and the determinant is 0.
    if (firstBound >= lastBound || determinant <= 0) return {};
    return EvenBounds{(squares * middles - bounds * products) / determinant,
                      (weights * products - bounds * middles) / determinant};
}

bool fitsBounds(LA& la, LATextRgn& text, int left, int right, Measuring measuring) {
    constexpr double mostOverhang = 0.1;
    // Reads the text's box anew at each call, so the second call below sees the measured box.
    // Between bounds 0 and 500 a text may stick out by 50.
    const auto fits = [&] { return std::max(left - text.left, text.right - right) <= mostOverhang * (right - left); };
    return left == right || fits() || (measuring == Measuring::Yes && updateRegionWithTextSeg(la, text) && fits());
}

// Of one column the text that covers most of the other, for its number of lines
struct Overlapping {
    LATextRgn* text = nullptr;
    double share = 0;
};

Overlapping mostOverlapping(const LARegionGroup& group, const LARegionGroup& other) {
    constexpr double toleranceShare = 0.05;
    // Twentieth of the narrower column: texts that share less width than this do not count as
    // overlapping.
    const int tolerance = int(std::min(group.width(), other.width()) * toleranceShare);
    Overlapping most;
    for (LATextRgn* member : group.members) {
        int lines = 0;
        for (const LATextRgn* text : other.members)
            if (across.shared(*member, *text) > tolerance) lines += text->lineCount;
        // A text of 2 lines that reaches over 12 lines of the other column has share 6; one of 12
        // lines over 2 has about 0.17. So a headline across both columns goes before a paragraph
        // that is slightly too wide. The text stays null if nothing overlaps.
        if (const double share = double(lines) / member->lineCount; share > most.share) most = {member, share};
    }
    return most;
}

// Long texts never move: then both columns stay as they were.
void separate(LA& la, LARegionGroup& left, LARegionGroup& right, LARegionGroup& leftover, Measuring measuring) {
    constexpr int mostLines = 10;
    // Kept to undo all moves at once. The moved texts reach the leftover only at the end, so none
    // is held twice after an undo.
    const TextList leftBefore = left.members, rightBefore = right.members;
    TextList moved;
    while (overlapsHorizontally(left, right)) {
        const Overlapping first = mostOverlapping(left, right), second = mostOverlapping(right, left);
        // The columns' boxes can overlap although no single text overlaps another by enough; then
        // there is nothing to choose.
        if (!first.text || !second.text) break;
        if (measuring == Measuring::Yes) {
            // Both texts are measured before the decision. If either box changed, the overlap is
            // judged anew, as it may have gone.
            const bool isFirstNew = updateRegionWithTextSeg(la, *first.text);
            if (updateRegionWithTextSeg(la, *second.text) || isFirstNew) continue;
        }
        // At equal shares the text with fewer lines moves, and at equal lines the one on the
        // right.
        const bool movesSecond =
            second.share != first.share ? second.share > first.share : first.text->lineCount <= second.text->lineCount;
        LATextRgn& text = movesSecond ? *second.text : *first.text;
        if (text.lineCount > mostLines) {
            left.members = leftBefore;
            right.members = rightBefore;
            return;
        }
        (movesSecond ? right : left).remove(text);
        moved.push_back(&text);
    }
    leftover.add(moved);
}

bool areWidthsAlike(int a, int b, double share) { return std::abs(a - b) < share * std::min(a, b); }

void dropNarrowerOfTwo(LAArticle& article) {
    constexpr double muchLarger = 1.3, alike = 0.1;
    LARegionGroup &first = article.columns[0], &second = article.columns[1];
    const int widths[] = {first.width(), second.width()};
    // Widths of 400 and 430 are alike, as 30 < 40, and both columns stay. Equality is asked first
    // because two widths of 0 would fail the strict comparison.
    if (widths[0] == widths[1] || areWidthsAlike(widths[0], widths[1], alike)) return;
    LARegionGroup &wider = widths[0] > widths[1] ? first : second, &narrower = widths[0] > widths[1] ? second : first;
    // The narrower column stays if its texts cover more than 1.3 times the area of the wider
    // one's; then the wider one goes.
    const bool staysNarrow = double(narrower.areaTotal()) > muchLarger * double(wider.areaTotal());
    (staysNarrow ? wider : narrower).moveAllTo(article.leftover);
}

struct Deviating {
    std::vector<LARegionGroup*> columns;
    int64_t area = 0;
};

// The width that most columns share holds.
void dropDeviating(LAArticle& article) {
    constexpr double alike = 0.1;
    std::vector<int> widths;
    for (const LARegionGroup& column : article.columns) widths.push_back(column.width());
    std::optional<Deviating> fewest;
    // Each column's width is tried as the common one. With 400, 410, 390 and 600, the first leaves
    // out only 600, while 600 would leave out three, so the last column goes.
    for (const int width : widths) {
        Deviating deviating;
        for (size_t i = 0; i < widths.size(); ++i) {
            if (std::abs(widths[i] - width) <= alike * std::min(widths[i], width)) continue;
            // The pointers stay valid because the list of columns is not changed until compact
            // runs in pruneOddWidths.
            deviating.columns.push_back(&article.columns[i]);
            deviating.area += article.columns[i].areaTotal();
        }
        // Fewest columns first, then the smallest area lost; the first width wins a tie.
        const auto rank = [](const Deviating& each) { return std::pair(each.columns.size(), each.area); };
        if (!fewest || rank(deviating) < rank(*fewest)) fewest = deviating;
    }
    for (LARegionGroup* column : fewest->columns) column->moveAllTo(article.leftover);
}

} // namespace

bool overlapsHorizontally(const LARegionGroup& a, const LARegionGroup& b) {
    constexpr double share = 0.1;
    if (a.members.empty() || b.members.empty()) return false;
    const Box boxA = a.box(), boxB = b.box();
    // Columns 400 and 300 wide overlap only when they share more than 40. An empty column overlaps
    // nothing, which also ends the loop in separate.
    return across.shared(boxA, boxB) > share * std::max(a.width(), b.width());
}

bool checkUniformColumns(LA& la, const RegionGroups& columns, Measuring measuring) {
    // Also keeps an empty list from the fit, which reads the first and last column.
    if (columns.empty()) return true;
    const std::optional<EvenBounds> bounds = computeLSQUniformColumns(columns, la.stats.pageWidth);
    // Without usable bounds there is nothing to hold against the columns, so they pass.
    if (!bounds || bounds->pitch <= 0) return true;
    bool isUniform = true;
    // Goes on after the first misfit, so that each text that does not fit gets measured.
    // bestArticle calls this for that effect alone and ignores the result.
    for (size_t i = 0; i < columns.size(); ++i)
        for (LATextRgn* text : columns[i].members)
            isUniform &= fitsBounds(la, *text, bounds->at(int(i)), bounds->at(int(i) + 1), measuring);
    return isUniform;
}

void resolveColumnOverlaps(LA& la, LAArticle& article, Measuring measuring) {
    // Goes from left to right, so a text that a column has lost to its left neighbour no longer
    // counts against its right one.
    for (size_t i = 1; i < article.columns.size(); ++i)
        separate(la, article.columns[i - 1], article.columns[i], article.leftover, measuring);
}

void pruneOddWidths(LA& la, LAArticle& article) {
    for (LARegionGroup& column : article.columns) resolveConflicts(la, column, article.leftover, Measuring::No);
    // May leave no columns; the steps below then do nothing, and bestArticle drops the candidate.
    dropIfConflicting(la, article);
    resolveColumnOverlaps(la, article, Measuring::No);
    article.compact();
    // Columns are dropped for their widths only when some text breaks the even bounds. Past this
    // line there are at least two columns, so dropDeviating gets three or more and finds a width
    // to keep.
    if (article.columns.size() < 2 || checkUniformColumns(la, article.columns, Measuring::No)) return;
    article.columns.size() == 2 ? dropNarrowerOfTwo(article) : dropDeviating(article);
    article.compact();
}
