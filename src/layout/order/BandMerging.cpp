#include "layout/order/Bands.h"
#include "layout/order/BlockedColumns.h"
#include "layout/order/VerticalNeighbours.h"
#include "layout/regions/RegionGeometry.h"

#include <algorithm>

namespace {

bool hasWide(const TextList& texts) { return std::ranges::any_of(texts, &LATextRgn::isWide); }

// Wide texts of a band, from the left.
TextList wideTexts(LA& la, int band, auto isWanted) {
    TextList texts;
    for (LATextRgn* text : la.regions.body())
        if (text->band == band && text->isWide && isWanted(*text)) texts.push_back(text);
    std::ranges::stable_sort(texts, {}, &LATextRgn::left);
    return texts;
}

// The last text of each column, and the first.
TextList columnEnds(LA& la, int band) {
    return wideTexts(la, band, [](const LATextRgn& text) { return !hasWide(text.links.below); });
}
TextList columnStarts(LA& la, int band) {
    return wideTexts(la, band, [](const LATextRgn& text) { return !hasWide(text.links.above); });
}

// Wide texts that overlap from side to side are one column.
std::vector<LARgn> columnsOf(const TextList& fromLeft) {
    std::vector<LARgn> columns;
    for (const LATextRgn* text : fromLeft) {
        if (columns.empty() || text->left > columns.back().right) columns.push_back(*text);
        columns.back().growTo(*text);
    }
    return columns;
}

std::optional<LARgn> extentOf(LA& la, int band) {
    std::optional<LARgn> extent;
    for (const LATextRgn* text : la.regions.body()) {
        if (text->band != band) continue;
        if (!extent) extent = *text;
        extent->growTo(*text);
    }
    return extent;
}

// Rulings or pictures run along nearly all of the white between the bands. A ruling over a footnote is shorter.
// Running text goes on past those that keep to their column.
bool isParted(LA& la, int upper, int slack, bool isRunning) {
    constexpr int nearlyAll = 75; // percent
    const std::optional<LARgn> above = extentOf(la, upper), below = extentOf(la, upper + 1);
    if (!above || !below) return false;
    const std::vector<LARgn> columns = columnsOf(columnEnds(la, upper));
    BlockedColumns parting;
    bool crossesGutter = !isRunning;
    const auto meet = [&](const LARgn& region) {
        const int middle = region.verticalSum() / 2;
        if (middle < above->bottom - slack || middle > below->top + slack) return;
        parting.add(region.left, region.right);
        crossesGutter |= std::ranges::count_if(
                             columns, [&](const LARgn& column) { return sharedWidth(column, region) > slack; }) != 1;
    };
    for (const LARulingRgn& ruling : la.regions.horizontalRulings)
        if (ruling.isFree()) meet(ruling);
    for (const LAPicRgn& picture : la.regions.pictures()) meet(picture);
    const int left = std::min(above->left, below->left), right = std::max(above->right, below->right);
    return crossesGutter && int64_t{parting.count(left, right)} * 100 > int64_t{right - left} * nearlyAll;
}

// Just one of the columns stands over the text that begins below.
bool isUnderOneColumn(const TextList& ends, const LATextRgn& start) {
    return std::ranges::count_if(ends, [&](const LATextRgn* end) { return sharedWidth(*end, start) > 1; }) == 1;
}

// In one band what stands further left comes first, even when it is lower down.
bool wouldChangeOrder(LA& la, int upper) {
    TextList above, below;
    for (LATextRgn* text : la.regions.body()) {
        if (text->band == upper) above.push_back(text);
        if (text->band == upper + 1) below.push_back(text);
    }
    return std::ranges::any_of(below, [&](const LATextRgn* text) {
        return std::ranges::all_of(above, [&](const LATextRgn* other) { return text->right < other->left; });
    });
}

// Headlines side by side: each stands over its own columns, and the white between is not much higher than they are.
bool headTheirColumns(LA& la, const RowRanges& bands, int upper) {
    TextList heads, below;
    for (LATextRgn* text : la.regions.body()) {
        if (text->band == upper) heads.push_back(text);
        if (text->band == upper + 1 && text->links.above.empty()) below.push_back(text);
    }
    const int white = bands[upper + 1].top - bands[upper].bottom;
    const auto isHead = [&](const LATextRgn* text) {
        return text->type == TextType::Headline && white <= 3 * text->height() / text->lineCount &&
               std::ranges::any_of(below, [&](const LATextRgn* other) { return sharedWidth(*text, *other) > 1; });
    };
    return heads.size() > 1 && std::ranges::all_of(heads, isHead) &&
           std::ranges::all_of(below, [&](const LATextRgn* text) { return isUnderOneColumn(heads, *text); });
}

// Small print at the foot of the page goes with the columns that it stands under, however far they end above it.
bool areFootnotes(LA& la, int band) {
    constexpr int smaller = 90; // percent
    int body = 0, notes = 0;
    for (const LATextRgn* text : la.regions.body()) {
        if (text->band == band - 1 && text->isWide) body = std::max(body, text->textSize);
        if (text->band == band) notes = std::max(notes, text->textSize);
    }
    return band == la.bandCount - 1 && notes * 100 <= body * smaller;
}

// Running text in columns of one width goes on below where short notices would begin a new row.
bool holdsColumnsOfText(LA& la, int band) {
    constexpr int fewestLines = 4;
    const std::vector<LARgn> columns =
        columnsOf(wideTexts(la, band, [](const LATextRgn& text) { return text.lineCount >= fewestLines; }));
    const auto areAlike = [](const LARgn& a, const LARgn& b) {
        return 4 * std::min(a.width(), b.width()) >= 3 * std::max(a.width(), b.width());
    };
    return std::ranges::adjacent_find(columns, areAlike) != columns.end();
}

// Each column below is just one of those above, where others may have ended. What runs across several begins anew.
bool goOnInTheirColumns(const TextList& upper, const TextList& lower) {
    const std::vector<LARgn> above = columnsOf(upper), below = columnsOf(lower);
    const auto countShared = [](const LARgn& column, const std::vector<LARgn>& others) {
        return std::ranges::count_if(others, [&](const LARgn& other) { return sharedWidth(column, other) > 1; });
    };
    return std::ranges::all_of(below, [&](const LARgn& column) { return countShared(column, above) == 1; }) &&
           std::ranges::all_of(above, [&](const LARgn& column) { return countShared(column, below) <= 1; });
}

// Short texts side by side, with others below them: the parts of a letterhead, or a row of authors over the next, which
// doesn't begin at their edges as paragraphs would.
bool standInRows(const TextList& ends, const TextList& starts, bool isHeadOfPage) {
    constexpr int mostLines = 7, slack = 10;
    const auto isShort = [](const LATextRgn* text) { return text->lineCount <= mostLines; };
    const auto hasLines = [](const LATextRgn* text) { return text->lineCount > 1; };
    const int fewestWithLines = isHeadOfPage ? 1 : 2; // a name may stand beside the address
    if (std::ranges::count_if(ends, hasLines) < fewestWithLines || !std::ranges::all_of(starts, isShort)) return false;
    const auto isFlush = [&](const LATextRgn* start) {
        return std::ranges::any_of(ends,
                                   [&](const LATextRgn* end) { return std::abs(end->left - start->left) <= slack; });
    };
    const auto isRow = [](const TextList& texts) {
        const auto [highest, lowest] = std::ranges::minmax(texts, {}, &LATextRgn::top);
        return texts.size() > 1 && lowest->top - highest->top <= 2 * slack;
    };
    return (isHeadOfPage && ends.size() != starts.size()) ||
           (isRow(ends) && isRow(starts) && !std::ranges::all_of(starts, isFlush));
}

bool belongTogether(LA& la, const RowRanges& bands, int upper, int lineGap) {
    constexpr int emptyLines = 3, emptyLinesInColumns = 6, linesOfAddress = 9;
    if (headTheirColumns(la, bands, upper)) return true;
    if (areAuthors(la, bands[upper], bands[upper + 1]) || isArticleHead(la, bands[upper + 1])) return false;
    const TextList ends = columnEnds(la, upper), starts = columnStarts(la, upper + 1);
    const bool isRunning = holdsColumnsOfText(la, upper);
    const int most = isRunning ? emptyLinesInColumns : emptyLines;
    const bool isFar = bands[upper + 1].top - bands[upper].bottom > most * lineGap;
    if ((isFar && !areFootnotes(la, upper + 1)) || isParted(la, upper, lineGap, isRunning)) return false;
    if (ends.empty() || starts.empty()) return !wouldChangeOrder(la, upper);
    const bool isLow = bands[upper].bottom - bands[upper].top <= linesOfAddress * lineGap;
    if (!isRunning && isLow && standInRows(ends, starts, upper == 0)) return false;
    const auto isAny = [](const LATextRgn&) { return true; };
    // Running text goes on, whatever lies across its columns further up or down.
    return goOnInTheirColumns(wideTexts(la, upper, isAny), wideTexts(la, upper + 1, isAny)) ||
           (isRunning && goOnInTheirColumns(ends, starts));
}

TextList textsIn(LA& la, const RowRange& rows) {
    TextList texts;
    for (LATextRgn* text : la.regions.body())
        if (text->isWide && text->top >= rows.top && text->bottom <= rows.bottom) texts.push_back(text);
    std::ranges::stable_sort(texts, {}, &LATextRgn::left);
    return texts;
}

} // namespace

bool areAuthors(LA& la, const RowRange& above, const RowRange& below) {
    constexpr int fewestLines = 3;
    const TextList authors = textsIn(la, above), texts = textsIn(la, below);
    const std::vector<LARgn> columns = columnsOf(texts);
    const auto isNarrow = [&](const LATextRgn* author) {
        return std::ranges::any_of(texts,
                                   [&](const LATextRgn* text) { return 5 * author->width() <= 4 * text->width(); }) &&
               std::ranges::none_of(
                   columns, [&](const LARgn& column) { return 5 * sharedWidth(column, *author) > 4 * column.width(); });
    };
    const auto hasLines = [&](const LARgn& block) {
        int lines = 0;
        for (const LATextRgn* text : authors) lines += text->isInside(block) ? text->lineCount : 0;
        return lines >= fewestLines;
    };
    const std::vector<LARgn> blocks = columnsOf(authors);
    return blocks.size() > 1 && columns.size() > 1 && std::ranges::all_of(authors, isNarrow) &&
           std::ranges::any_of(blocks, hasLines);
}

bool isArticleHead(LA& la, const RowRange& rows) {
    constexpr int tilt = 15, lineAndHalf = 60;
    const LATextRgn* head = nullptr;
    for (const LATextRgn* text : la.regions.text) {
        if (!text->standsInBand() || text->bottom < rows.top || text->top > rows.bottom) continue;
        if (head) return false;
        head = text;
    }
    if (!head || head->lineCount > 2) return false;
    const LATextRgn *under = nullptr, *beside = nullptr; // the next ones
    int endAbove = 0, endBeside = 0;                     // of what stands higher up
    for (const LATextRgn* text : la.regions.text) {
        if (!text->standsInBand() || text == head) continue;
        const bool sharesColumn = sharedWidth(*text, *head) > 0;
        if (text->top <= head->bottom) {
            int& end = sharesColumn ? endAbove : endBeside;
            end = std::max(end, text->bottom);
        } else if (const LATextRgn*& next = sharesColumn ? under : beside; !next || text->top < next->top)
            next = text;
    }
    if (!under || !beside || under->type == TextType::Headline || beside->type == TextType::Headline) return false;
    if (beside->right < head->left || !beside->isWide || beside->lineCount < 2) return false;
    // A heading as large as its text stands in one column, unless the columns above it end together, too.
    const bool isLarge = 4 * head->textSize > 5 * under->textSize;
    // The first line of a paragraph does so, too, beside the blank line of the next column, but it fills its own.
    const bool isFull = 10 * head->width() >= 9 * under->width();
    const bool endTogether = head->isWide && !isFull && std::abs(endAbove - endBeside) <= lineAndHalf;
    return (isLarge || endTogether) && std::abs(under->top - beside->top) <= tilt;
}

void mergeBands(LA& la, RowRanges bands, int lineGap) {
    const std::vector<NeighbourPair> pairs = findNeighbourPairs(la);
    linkNeighbours(la, pairs);
    for (int upper = 0; upper < la.bandCount - 1;) {
        if (!belongTogether(la, bands, upper, lineGap)) {
            ++upper;
            continue;
        }
        for (LATextRgn* text : la.regions.text) text->band -= text->band > upper;
        --la.bandCount;
        bands[upper].bottom = bands[upper + 1].bottom;
        bands.erase(bands.begin() + upper + 1);
        linkNeighbours(la, pairs);
    }
    if (la.regions.body().empty()) la.bandCount = 0;
}
