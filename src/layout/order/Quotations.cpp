#include "layout/order/Quotations.h"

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

struct Columns {
    TextList above, below;
    bool areOnBothSides() const { return sideBySide(above).size() > 1 && sideBySide(below).size() > 1; }
};

Columns columnsAround(const TextList& body, const Box& box) {
    const TextList inColumns =
        textsThat(body, [&](const LATextRgn* text) { return sharedWidth(*text, box) >= clearlyApart; });
    return {
        columnsAt(textsThat(inColumns, [&](const LATextRgn* text) { return text->top < box.top; }), Rim::Lower),
        columnsAt(textsThat(inColumns, [&](const LATextRgn* text) { return text->bottom > box.bottom; }), Rim::Upper)};
}

// A headline belongs to what is below it: only above it is a ruling, or far more white, and the article there has
// ended, mostly with a short line. A quotation cuts its text anywhere, and columns may run around its end. The last
// column of the article may stand right of a short headline.
bool isHeadline(LA& la, const LARgn& whole, const TextList& body, const Columns& columns) {
    const auto& [above, below] = columns;
    const Obstacles rulings{.rulings = true};
    const auto leadsToIt = [&](const LATextRgn* text) { return isBelowNeighbour(la, *text, whole, false, rulings); };
    const auto followsIt = [&](const LATextRgn* text) { return isBelowNeighbour(la, whole, *text, false, rulings); };
    if (std::ranges::none_of(above, leadsToIt) && std::ranges::any_of(below, followsIt)) return true;
    const int whiteAbove = whole.top - extentOf(above).bottom, whiteBelow = extentOf(below).top - whole.bottom;
    if (whiteBelow >= 0 && whiteAbove > 3 * whiteBelow) return true;
    const TextList upper = textsThat(body, [&](const LATextRgn* text) { return text->top < whole.top; });
    const TextList ends = above + textsThat(columnsAt(upper, Rim::Lower),
                                            [&](const LATextRgn* text) { return text->bottom < whole.bottom; });
    const LATextRgn& last = *std::ranges::max(ends, {}, &LARgn::right);
    const auto isInColumn = [&](const LATextRgn* text) { return sharesColumn(*text, last); };
    const auto isLastLine = [&](const LATextRgn* text) { // a text of its own
        return text->lineCount == 1 && text->bottom < whole.top && isBelowNeighbour(last, *text);
    };
    const auto line = std::ranges::find_if(la.regions.text, isLastLine);
    return !fillsLastLine(la, line == la.regions.text.end() ? last : **line, extentOf(textsThat(upper, isInColumn)));
}

// Larger than the text, bold or slanted
bool standsOut(LA& la, const LATextRgn& text) {
    const int typicalSize = la.stats.typicalTextSize(); // times five
    return text.type == TextType::Headline || text.isProminent(typicalSize) || 5 * 5 * text.textSize > 6 * typicalSize;
}

// What stands out, or the speaker's name in the type of the text: a line or two with nothing beside them
bool isPiece(LA& la, const LATextRgn& text) {
    constexpr int fewLines = 2;
    const auto isBeside = [&](const LATextRgn* other) { return other != &text && sharedHeight(text, *other) > 0; };
    return standsOut(la, text) || (text.lineCount <= fewLines && std::ranges::none_of(la.regions.text, isBeside));
}

// With the pieces that neither running text nor a ruling parts from it: lines, halves of lines and the speaker's name
// may be texts of their own.
LARgn withAllPieces(LA& la, const LATextRgn& text, const TextList& body) {
    LARgn all = text;
    const int blank = text.height() / std::max(text.lineCount, 1) / 2; // between halves of a line
    TextList others = textsThat(la.regions.text, [&](const LATextRgn* other) { return isPiece(la, *other); });
    const auto joins = [&](const LATextRgn* other) {
        LARgn both = all;
        both.unite(*other);
        const auto isAmid = [&](const Box& box) { return Rect_Intersects(box, both); };
        if (sharedWidth(all, *other) < -blank || std::ranges::any_of(la.regions.horizontalRulings, isAmid) ||
            std::ranges::any_of(body, [&](const LATextRgn* running) { return isAmid(*running); }))
            return false;
        all = both;
        return true;
    };
    while (std::erase_if(others, joins)) continue;
    return all;
}

// A text beside the quotation that goes on above or below it in the column: no two lines fit between, and no ruling
// parts them.
const LATextRgn* roomIn(LA& la, const Box& column, const TextList& body, const LATextRgn& quotation) {
    const auto goesOn = [&](const LATextRgn* text, const LATextRgn* other) {
        if (text == other) return text->height() > quotation.height() + clearlyApart;
        const auto [upper, lower] = std::minmax(text, other, [](auto* a, auto* b) { return a->top < b->top; });
        return (lower->top - upper->bottom) * other->lineCount < 2 * other->height() &&
               isBelowNeighbour(la, *upper, *lower, false, {.rulings = true});
    };
    const auto isRoom = [&](const LATextRgn* text) {
        return text != &quotation && text->isBodyText() && !standsOut(la, *text) &&
               sharedHeight(*text, quotation) >= clearlyApart && sharedWidth(*text, column) >= clearlyApart &&
               std::ranges::any_of(body, [&](const LATextRgn* other) { return goesOn(text, other); });
    };
    const auto text = std::ranges::find_if(la.regions.text, isRoom);
    return text == la.regions.text.end() ? nullptr : *text;
}

} // namespace

const LATextRgn* textAroundQuotation(LA& la, const LATextRgn& text) {
    if (text.type == TextType::Caption) return {};
    const TextList body = textsThat(la.regions.text, [&](const LATextRgn* other) {
        return other != &text && other->isBodyText() && other->type == TextType::Text && other->isWide &&
               !isPiece(la, *other);
    });
    const Columns columns = columnsAround(body, text);
    const std::vector<TextList> parted = sideBySide(columns.above + columns.below);
    const auto makesRoom = [&](const TextList& column) { return roomIn(la, extentOf(column), body, text); };
    if (parted.size() > 1 && (columns.areOnBothSides() || standsOut(la, text)) &&
        std::ranges::all_of(parted, makesRoom))
        return makesRoom(parted.front());
    if (!isPiece(la, text)) return {};
    const LARgn whole = withAllPieces(la, text, body);
    const auto givesItsType = [&](const LATextRgn* other) {
        return standsOut(la, *other) && Rect_Intersects(*other, whole);
    };
    const Columns cut = columnsAround(body, whole);
    const bool isQuotation =
        std::ranges::any_of(la.regions.text, givesItsType) && cut.areOnBothSides() && !isHeadline(la, whole, body, cut);
    return isQuotation ? cut.above.front() : nullptr;
}

bool fillsLastLine(LA& la, const LATextRgn& text, const Box& column) {
    constexpr int nearlyFull = 80; // percent: ragged lines are no fuller
    constexpr int fewLines = 3, slack = 10;
    std::vector<int> ends;
    for (const PageWord& word : la.page.Words(text.id)) {
        ends.resize(word.line, column.left);
        ends.back() = std::max(ends.back(), word.box.right);
    }
    const auto endsShort = [&](int end) {
        return (end - column.left) * 100 < (column.right - column.left) * nearlyFull;
    };
    if (ends.empty() || endsShort(ends.back())) return false;
    std::erase_if(ends, endsShort); // the last lines of paragraphs
    const auto last = ends.end() - 1, first = last - std::min<ptrdiff_t>(last - ends.begin(), fewLines);
    return first == last || *last + slack >= *std::min_element(first, last);
}
