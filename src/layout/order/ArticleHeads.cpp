#include "layout/order/ArticleHeads.h"

#include "layout/regions/RegionGeometry.h"

#include <algorithm>
#include <climits>
#include <functional>

namespace {

// The white between a text and the nearest in its columns; negative without any
int whiteAbove(const TextRows& rows, const LATextRgn& text) {
    int white = INT_MAX;
    for (const TextList& row : rows)
        for (const LATextRgn* other : row)
            if (other->top < text.top && sharedWidth(*other, text) > 1)
                white = std::min(white, std::max(text.top - other->bottom, 0));
    return white == INT_MAX ? -1 : white;
}

} // namespace

bool reachOverColumns(const TextList& heads, const TextList& texts) {
    constexpr int slack = 25;
    const std::vector<TextList> columns = sideBySide(texts);
    return columns.size() > 1 && std::ranges::any_of(heads, [&](const LATextRgn* head) {
               return std::ranges::none_of(columns, [&](const TextList& column) {
                   const Box extent = extentOf(column);
                   return head->left >= extent.left - slack && head->right <= extent.right + slack;
               });
           });
}

bool startTogether(const TextList& columns) {
    constexpr int tilt = 15;
    const auto isLevel = [&](const LATextRgn* text) {
        return !text->isWide || std::abs(text->top - columns.front()->top) <= tilt;
    };
    return columns.size() > 1 && std::ranges::all_of(columns, isLevel);
}

bool startsArticle(const TextList& above, TextList texts) {
    constexpr int tilt = 15, lineAndHalf = 60;
    const auto first = std::ranges::min_element(texts, {}, &LATextRgn::top);
    const LATextRgn& head = **first;
    texts.erase(first);
    TextList columns = edge(texts, Rim::Upper);
    std::ranges::sort(columns, {}, &LATextRgn::left);
    if (!startTogether(columns) || columns.front()->top <= head.bottom) return false;
    const LATextRgn& under = *columns.front();
    const auto [shortest, longest] = std::ranges::minmax(edge(above, Rim::Lower), {}, &LATextRgn::bottom);
    const bool isEven = columns[1]->lineCount > 1 && 5 * columns[1]->width() >= 4 * under.width();
    if (sharedWidth(under, head) < 1 || !isEven || longest->bottom > head.top + tilt) return false;
    // A heading as large as its text stands in one column, unless the columns above it end together, too.
    if (4 * head.textSize > 5 * under.textSize) return true;
    // The first line of a paragraph does so, too, beside the blank line of the next column, but it fills its own.
    return 10 * head.width() < 9 * under.width() && longest->bottom - shortest->bottom <= lineAndHalf;
}

bool areRowOfTheirOwn(const TextList& upper, const TextList& below) {
    constexpr int mostLines = 7, slack = 10;
    const int lowestTop = (*std::ranges::max_element(upper, {}, &LATextRgn::top))->top;
    const auto isInRow = [&](const LATextRgn* text) {
        return text->lineCount <= mostLines && text->bottom > lowestTop;
    };
    const auto standsApart = [&](const LATextRgn* text) {
        if (text->type == TextType::Headline) return false;
        const LATextRgn* next = nullptr;
        for (const LATextRgn* other : below)
            if (sharedWidth(*text, *other) > 0 && (!next || other->top < next->top)) next = other;
        const bool fillsColumn = next && 5 * text->width() > 4 * next->width();
        if (!next || fillsColumn || std::abs(next->left - text->left) <= slack) return false;
        return text->lineCount > 2 || std::abs(text->horizontalSum() - next->horizontalSum()) > 2 * slack;
    };
    return sideBySide(upper).size() > 1 && std::ranges::all_of(upper, isInRow) &&
           std::ranges::any_of(upper, standsApart);
}

void lowerHeadings(TextRows& rows, int lineGap) {
    constexpr int muchMore = 4, closeLines = 2, fewLines = 2;
    for (size_t row = 0; row + 1 < rows.size(); ++row) {
        if (sideBySide(rows[row] + rows[row + 1]).size() < 2) continue; // it stands over all
        const auto isHeading = [&](const LATextRgn* text) {
            int white = INT_MAX;
            for (const LATextRgn* below : rows[row + 1])
                if (sharedWidth(*below, *text) > 1) white = std::min(white, std::max(below->top - text->bottom, 1));
            return text->lineCount <= fewLines && white <= closeLines * lineGap &&
                   whiteAbove(rows, *text) > muchMore * white;
        };
        const auto headings = std::stable_partition(rows[row].begin(), rows[row].end(), std::not_fn(isHeading));
        rows[row + 1].insert(rows[row + 1].end(), headings, rows[row].end());
        rows[row].erase(headings, rows[row].end());
    }
    std::erase_if(rows, [](const TextList& row) { return row.empty(); });
}
