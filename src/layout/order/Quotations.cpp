#include "layout/order/Quotations.h"

#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "imaging/rects/RectList.h"
#include "layout/order/TextRows.h"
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
// quotation cuts its text anywhere. The article may have more columns than a short headline stands under.
bool isHeadline(LA& la, const Box& large, const TextList& body, const TextList& above, const TextList& below) {
    const int whiteAbove = large.top - extentOf(above).bottom, whiteBelow = extentOf(below).top - large.bottom;
    if (whiteAbove < -clearlyApart) return true; // amid an advertisement, as its name is
    if (2 * whiteAbove > 3 * std::max(whiteBelow, 0)) return true;
    const LATextRgn& last = *std::ranges::max(above, {}, &LARgn::right);
    const TextList upper = textsThat(body, [&](const LATextRgn* text) { return text->top < large.top; });
    const auto endsArticle = [&](const LATextRgn* end) {
        const auto isInColumn = [&](const LATextRgn* text) { return sharesColumn(*text, *end); };
        const auto goesOn = [&](const LATextRgn* text) { return isInColumn(text) && sharedHeight(*text, large) > 0; };
        if (end != &last && (end->left <= last.right || std::ranges::any_of(body, goesOn))) return false;
        return !fillsLastLine(la, *end, extentOf(textsThat(upper, isInColumn)));
    };
    return std::ranges::any_of(columnsAt(upper, Rim::Lower), endsArticle);
}

bool isLarge(LA& la, const LATextRgn& text) {
    return text.type == TextType::Headline || text.isProminent(la.stats.typicalTextSize());
}

// A fifth larger than the average, which is given times five
bool mayBeQuotation(LA& la, const LATextRgn& text) {
    return isLarge(la, text) || 5 * 5 * text.textSize > 6 * la.stats.typicalTextSize();
}

// With the larger type close around: lines and halves of lines may be texts of their own.
Box withAllPieces(LA& la, const LATextRgn& text) {
    Box all = text;
    const int lineHeight = text.height() / std::max(text.lineCount, 1);
    TextList others = textsThat(la.regions.text, [&](const LATextRgn* other) { return mayBeQuotation(la, *other); });
    const auto joins = [&](const LATextRgn* other) {
        const bool isClose = Rect_Intersects(grownBy(all, lineHeight / 2), *other);
        if (isClose) Box_Union(all, *other);
        return isClose;
    };
    while (std::erase_if(others, joins)) continue;
    return all;
}

} // namespace

const LATextRgn* textAboveQuotation(LA& la, const LATextRgn& text) {
    if (!text.isPlainType() && text.type != TextType::Inset) return {};
    const Box whole = mayBeQuotation(la, text) ? withAllPieces(la, text) : Box(text);
    const TextList body = textsThat(la.regions.text, [&](const LATextRgn* other) {
        return !Box_Contains(whole, *other) && other->isBodyText() && other->type == TextType::Text && other->isWide &&
               !isLarge(la, *other);
    });
    const TextList inColumns =
        textsThat(body, [&](const LATextRgn* other) { return sharedWidth(*other, whole) >= clearlyApart; });
    const TextList upper = textsThat(inColumns, [&](const LATextRgn* other) { return other->top < whole.top; });
    const TextList above = columnsAt(upper, Rim::Lower);
    const TextList below = columnsAt(
        textsThat(inColumns, [&](const LATextRgn* other) { return other->bottom > whole.bottom; }), Rim::Upper);
    if (sideBySide(above).size() < 2 || sideBySide(below).size() < 2) return {};
    // Where the text begins to make room, a piece of its last wide line may stand alone.
    const Box columns = extentOf(
        above + textsThat(upper, [&](const LATextRgn* other) {
            return std::ranges::count_if(above, [&](const LATextRgn* end) { return sharesColumn(*other, *end); }) == 1;
        }));
    const Box beside = extentOf(textsThat(body, [&](const LATextRgn* other) {
        return 2 * sharedHeight(*other, text) > text.height() && sharedWidth(*other, columns) >= clearlyApart;
    }));
    const auto isHeadOfColumns = [&](const LATextRgn* other) {
        return isLarge(la, *other) && other->top > extentOf(above).bottom && other->bottom < beside.top;
    };
    const bool isAmid =
        beside.left < text.left && beside.right > text.right && std::ranges::none_of(la.regions.text, isHeadOfColumns);
    return isAmid || (mayBeQuotation(la, text) && !isHeadline(la, whole, body, above, below)) ? above.front() : nullptr;
}

bool fillsLastLine(LA& la, const LATextRgn& text, const Box& column) {
    constexpr int nearlyFull = 80; // percent: ragged lines are no fuller
    const std::vector<PageWord> words = la.page.Words(text.id);
    int end = column.left;
    for (const PageWord& word : words)
        if (word.line == words.back().line) end = std::max(end, word.box.right);
    return (end - column.left) * 100 >= (column.right - column.left) * nearlyFull;
}
