#include "layout/order/Quotations.h"

#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "imaging/rects/RectList.h"
#include "layout/order/TextRows.h"
#include "layout/order/VerticalNeighbours.h"
#include "layout/regions/RegionGeometry.h"

#include <algorithm>

namespace {

bool sharesColumn(const LATextRgn& a, const LATextRgn& b) { return 2 * sharedWidth(a, b) > b.width(); }

// Running text that ends or begins at a place, in columns: the texts there
TextList columnsAt(const TextList& texts, Rim rim) {
    constexpr int fewestLines = 6;
    return textsThat(edge(texts, rim), [&](const LATextRgn* end) {
        int lines = 0;
        for (const LATextRgn* text : texts)
            if (sharesColumn(*text, *end)) lines += text->lineCount;
        return lines >= fewestLines;
    });
}

// Before a headline an article has ended, mostly with a short line, and more white stands above it than below. A
// quotation cuts its text anywhere, but stands below no ruling. The last column of the article may stand right of a
// short headline.
bool isHeadline(LA& la, const LATextRgn& large, const Box& whole, const TextList& body, const TextList& above,
                const TextList& below) {
    const auto leadsToIt = [&](const LATextRgn* text) {
        return isBelowNeighbour(la, *text, large, false, {.rulings = true});
    };
    if (std::ranges::none_of(above, leadsToIt)) return true;
    const int whiteAbove = whole.top - extentOf(above).bottom, whiteBelow = extentOf(below).top - whole.bottom;
    if (2 * whiteAbove > 3 * std::max(whiteBelow, 0)) return true;
    const TextList upper = textsThat(body, [&](const LATextRgn* text) { return text->top < whole.top; });
    const TextList ends = above + textsThat(columnsAt(upper, Rim::Lower),
                                            [&](const LATextRgn* text) { return text->bottom < whole.bottom; });
    const LATextRgn& last = *std::ranges::max(ends, {}, &LARgn::right);
    const auto isInColumn = [&](const LATextRgn* text) { return sharesColumn(*text, last); };
    return !fillsLastLine(la, last, extentOf(textsThat(upper, isInColumn)));
}

// A fifth larger than the average, which is given times five
bool isLarge(LA& la, const LATextRgn& text) {
    const int typicalSize = la.stats.typicalTextSize();
    return text.type == TextType::Headline || text.isProminent(typicalSize) || 5 * 5 * text.textSize > 6 * typicalSize;
}

// With the large type close around: lines and halves of lines may be texts of their own.
Box withAllPieces(LA& la, const LATextRgn& text) {
    Box all = text;
    const int lineHeight = text.height() / std::max(text.lineCount, 1);
    TextList others = textsThat(la.regions.text, [&](const LATextRgn* other) { return isLarge(la, *other); });
    const auto joins = [&](const LATextRgn* other) {
        const bool isClose = Rect_Intersects(grownBy(all, lineHeight / 2), *other);
        if (isClose) Box_Union(all, *other);
        return isClose;
    };
    while (std::erase_if(others, joins)) continue;
    return all;
}

// It lies over about the same part of two columns, which go on beside it: nowhere would two lines fit between, and no
// ruling parts them.
bool isAtEndOf(LA& la, TextList columns, const LATextRgn& large, const TextList& beside, TextList body) {
    constexpr int alike = 20; // percent of a column
    const std::vector<TextList> parted = sideBySide(columns);
    const auto coveredPart = [&](const TextList& column) {
        const Box extent = extentOf(column);
        return sharedWidth(extent, large) * 100 / (extent.right - extent.left + 1);
    };
    if (parted.size() != 2 || std::abs(coveredPart(parted[0]) - coveredPart(parted[1])) > alike) return false;
    const auto joins = [&](LATextRgn* text) {
        const bool goesOn = std::ranges::any_of(columns, [&](LATextRgn* next) {
            const auto [upper, lower] = std::minmax(text, next, [](auto* a, auto* b) { return a->top < b->top; });
            return (lower->top - upper->bottom) * next->lineCount < 2 * next->height() &&
                   isBelowNeighbour(la, *upper, *lower, false, {.rulings = true});
        });
        if (goesOn) columns.push_back(text);
        return goesOn;
    };
    while (std::erase_if(body, joins)) continue;
    return std::ranges::find_first_of(columns, beside) != columns.end();
}

} // namespace

const LATextRgn* textAroundQuotation(LA& la, const LATextRgn& text) {
    if (!text.isPlainType() && text.type != TextType::Inset) return {};
    const Box whole = isLarge(la, text) ? withAllPieces(la, text) : Box(text);
    const TextList body = textsThat(la.regions.text, [&](const LATextRgn* other) {
        return other != &text && other->isBodyText() && other->type == TextType::Text && other->isWide &&
               !isLarge(la, *other);
    });
    const TextList inColumns =
        textsThat(body, [&](const LATextRgn* other) { return sharedWidth(*other, whole) >= clearlyApart; });
    const TextList upper = textsThat(inColumns, [&](const LATextRgn* other) { return other->top < whole.top; });
    const TextList above = columnsAt(upper, Rim::Lower);
    const TextList below = columnsAt(
        textsThat(inColumns, [&](const LATextRgn* other) { return other->bottom > whole.bottom; }), Rim::Upper);
    const bool areAbove = sideBySide(above).size() > 1, areBelow = sideBySide(below).size() > 1;
    if (!areAbove && !areBelow) return {};
    const TextList beside = textsThat(body, [&](const LATextRgn* other) {
        return sharedHeight(*other, text) >= clearlyApart && sharedWidth(*other, extentOf(inColumns)) >= clearlyApart;
    });
    const bool hasRoom = extentOf(beside).left < text.left && extentOf(beside).right > text.right;
    if (!areAbove || !areBelow) {
        const TextList& columns = areAbove ? above : below;
        return hasRoom && isLarge(la, text) && isAtEndOf(la, columns, text, beside, body) ? columns.front() : nullptr;
    }
    const auto isHeadOfColumns = [&](const LATextRgn* other) {
        return isLarge(la, *other) && other->top > extentOf(above).bottom && other->bottom < extentOf(beside).top;
    };
    const bool isAmid = hasRoom && std::ranges::none_of(la.regions.text, isHeadOfColumns);
    return isAmid || (isLarge(la, text) && !isHeadline(la, text, whole, body, above, below)) ? above.front() : nullptr;
}

bool fillsLastLine(LA& la, const LATextRgn& text, const Box& column) {
    constexpr int nearlyFull = 80; // percent: ragged lines are no fuller
    constexpr int fewLines = 3, slack = 10;
    std::vector<int> ends;
    for (const PageWord& word : la.page.Words(text.id)) {
        ends.resize(word.line, column.left);
        ends.back() = std::max(ends.back(), word.box.right);
    }
    if (ends.empty() || (ends.back() - column.left) * 100 < (column.right - column.left) * nearlyFull) return false;
    const auto last = ends.end() - 1, first = last - std::min<ptrdiff_t>(last - ends.begin(), fewLines);
    return first == last || *last + slack >= *std::min_element(first, last);
}
