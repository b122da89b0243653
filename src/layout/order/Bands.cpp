#include "layout/order/Bands.h"

#include "layout/articles/WeightedMedian.h"
#include "layout/regions/RegionGeometry.h"

#include <algorithm>

namespace {

// White rows that are higher part bands.
int gapWithinBand(const LA& la) {
    constexpr float partOfLine = 0.85f;
    std::vector<WeightedValue> pitches;
    for (const LATextRgn* text : la.regions.text)
        if (text->type == TextType::Text)
            pitches.push_back({float(text->height()) / float(text->lineCount), float(text->lineCount)});
    return int(weightedMedian(pitches) * partOfLine);
}

// As the trunk of a chart is by its branches
bool isCrossed(const LA& la, const LARulingRgn& upright) {
    constexpr int beyond = 50;
    return std::ranges::count_if(la.regions.horizontalRulings, [&](const LARulingRgn& level) {
               return level.left + beyond < upright.left && upright.right < level.right - beyond &&
                      upright.top + beyond < level.top && level.bottom < upright.bottom - beyond;
           }) > 1;
}

bool isBetweenColumns(const LA& la, const LARulingRgn& ruling) {
    const LaStats& stats = la.stats;
    constexpr int leastHeight = 64, middlePart = 33; // percent of the text's width, on both sides of its middle
    if (!stats.text || ruling.isBoxSide || ruling.height() < leastHeight) return false;
    const int middle = (stats.text->left + stats.text->right) / 2, reach = stats.textWidth() * middlePart / 100;
    return ruling.left >= middle - reach && ruling.right <= middle + reach && !isCrossed(la, ruling);
}

// As far as text stands beside it. The lines of a chart hang from the box above them.
Box besideText(const LA& la, const LARulingRgn& ruling) {
    Box rows = ruling;
    rows.top = ruling.bottom, rows.bottom = ruling.top;
    for (const LATextRgn* text : la.regions.text) {
        if (!text->standsInBand() || sharedHeight(*text, ruling) < 1) continue;
        rows.top = std::min(rows.top, std::max(ruling.top, text->top));
        rows.bottom = std::max(rows.bottom, std::min(ruling.bottom, text->bottom));
    }
    return rows.top < rows.bottom ? rows : Box(ruling);
}

RowRanges rowsInUse(LA& la) {
    RowRanges rows;
    const auto use = [&](const Box& box) { rows.push_back({box.top, box.bottom}); };
    for (const LATextRgn* text : la.regions.text)
        if (text->standsInBand() && !text->atRightMargin) use(*text);
    for (const LAPicRgn& picture : la.regions.pictures())
        if (!isTall(la, picture)) use(picture);
    for (const LARulingRgn& ruling : la.regions.verticalRulings)
        if (isBetweenColumns(la, ruling)) use(ruling.isFree() ? besideText(la, ruling) : Box(ruling));
    if (rows.empty())
        for (const LATextRgn* text : la.regions.text)
            if (text->standsInBand()) use(*text);
    return rows;
}

RowRanges joined(RowRanges rows, int gap) {
    std::ranges::sort(rows, {}, &RowRange::top);
    RowRanges bands;
    for (const RowRange& range : rows)
        if (bands.empty() || range.top > bands.back().bottom + gap)
            bands.push_back(range);
        else
            bands.back().bottom = std::max(bands.back().bottom, range.bottom);
    return bands;
}

// Authors may stand close above the columns.
RowRanges joinedButAuthors(LA& la, RowRanges rows, int gap) {
    const RowRanges close = joined(std::move(rows), gap * 2 / 3);
    RowRanges bands;
    for (size_t i = 0; i < close.size(); ++i)
        if (i == 0 || close[i].top > close[i - 1].bottom + gap || areAuthors(la, close[i - 1], close[i]))
            bands.push_back(close[i]);
        else
            bands.back().bottom = close[i].bottom;
    return bands;
}

bool isLoneLine(LA& la, const LATextRgn& text) {
    constexpr int leastWidth = 75, slack = 2;
    if (isArticleHead(la, {text.top, text.bottom})) return true;
    if (!text.standsInBand() || text.atRightMargin || text.lineCount != 1 || text.right - text.left < leastWidth)
        return false;
    const auto sharesRows = [&](const LARgn& other) {
        return std::min(other.bottom, text.bottom + slack) > std::max(other.top, text.top - slack);
    };
    return std::ranges::none_of(la.regions.text,
                                [&](const LATextRgn* other) { return other != &text && sharesRows(*other); }) &&
           std::ranges::none_of(la.regions.pictures(), sharesRows) &&
           std::ranges::none_of(la.regions.verticalRulings, [&](const LARulingRgn& ruling) {
               return sharesRows(ruling) && isBetweenColumns(la, ruling);
           });
}

// Beside the line a column goes on, right above it and right below.
bool standsInColumn(const LA& la, const LATextRgn& line, const RowRange& band) {
    bool hasAbove = false, hasBelow = false;
    for (const LATextRgn* text : la.regions.text) {
        const bool isBeside = text->left > line.right || text->right < line.left;
        if (!text->standsInBand() || !isBeside || text->top < band.top || text->bottom > band.bottom) continue;
        hasAbove |= text->bottom < line.top;
        hasBelow |= text->top > line.bottom;
    }
    return hasAbove && hasBelow;
}

void splitOff(LA& la, RowRanges& bands, const LATextRgn& text) {
    const RowRange line{text.top, text.bottom};
    const auto isAround = [&](const RowRange& band) { return band.top <= line.top && line.bottom <= band.bottom; };
    const auto band = std::ranges::find_if(bands, isAround);
    if (band == bands.end() || (standsInColumn(la, text, *band) && !isArticleHead(la, line))) return;
    const RowRange above{band->top, line.top - 1}, below{line.bottom + 1, band->bottom};
    *band = line;
    const auto place = above.top <= above.bottom ? bands.insert(band, above) + 1 : band;
    if (below.top <= below.bottom) bands.insert(place + 1, below);
}

// Each into the first that it doesn't reach below.
void assignBands(LA& la, const RowRanges& bands) {
    la.bandCount = int(bands.size());
    for (LATextRgn* text : la.regions.text) {
        const auto band = std::ranges::lower_bound(bands, text->bottom, {}, &RowRange::bottom);
        const bool hasBand = text->isTextLike() || text->type == TextType::Caption;
        text->band = hasBand ? std::min(int(band - bands.begin()), la.bandCount - 1) : -1;
    }
}

// Between the text and the nearest that stands over it in its columns.
int whiteAbove(const LA& la, const LATextRgn& text) {
    int white = INT32_MAX;
    for (const LATextRgn* other : la.regions.text)
        if (other->top < text.top && sharedWidth(*other, text) > 1)
            white = std::min(white, std::max(text.top - other->bottom, 0));
    return white;
}

const LATextRgn* nextBelow(const LA& la, const LATextRgn& text) {
    const LATextRgn* next = nullptr;
    for (const LATextRgn* other : la.regions.text)
        if (other->isBodyText() && other->bottom > text.bottom && sharedWidth(*other, text) > 1 &&
            (!next || other->top < next->top))
            next = other;
    return next;
}

bool isAloneInBand(const LA& la, const LATextRgn& text) {
    return std::ranges::none_of(la.regions.text,
                                [&](const LATextRgn* other) { return other != &text && other->band == text.band; });
}

// Other columns of the heading's band stand over the text, too.
bool runsAcross(const LA& la, const LATextRgn& text, const LATextRgn& heading) {
    return std::ranges::any_of(la.regions.text, [&](const LATextRgn* other) {
        return other->band == heading.band && sharedWidth(*other, heading) < 1 && sharedWidth(*other, text) > 1;
    });
}

// The line over a column's next text goes with that, even where another column has its white a little further down.
// Where the text runs across the columns, its heading need not be wide, nor much farther from the text above.
void lowerHeadings(LA& la, int gap) {
    constexpr int muchMore = 4, closeLines = 2, fewLines = 2;
    for (LATextRgn* text : la.regions.text) {
        if (!text->isBodyText() || text->lineCount > fewLines || isAloneInBand(la, *text)) continue;
        const LATextRgn* below = nextBelow(la, *text);
        if (!below || below->band != text->band + 1) continue;
        const bool endsColumns = runsAcross(la, *below, *text);
        const int white = std::max(below->top - text->bottom, 1), above = whiteAbove(la, *text);
        if (white > closeLines * gap || above == INT32_MAX) continue;
        if (endsColumns ? above > white : text->isWide && above > muchMore * white) text->band = below->band;
    }
}

void cutIntoBands(LA& la) {
    const int gap = gapWithinBand(la);
    RowRanges bands = joinedButAuthors(la, rowsInUse(la), gap);
    for (const LATextRgn* text : la.regions.text)
        if (isLoneLine(la, *text)) splitOff(la, bands, *text);
    assignBands(la, bands);
    mergeBands(la, std::move(bands), gap);
    lowerHeadings(la, gap);
}

} // namespace

void findBands(LA& la) {
    const TextList all = la.regions.text;
    for (const bool atRight : {true, false}) {
        const TextList column = sideColumn(la, atRight);
        const bool hasHeads = std::ranges::any_of(column, [&](const LATextRgn* text) {
            return isArticleHead(la, {text->top, text->bottom});
        });
        if (column.empty() || hasHeads) continue; // with heads it is the first column of articles
        std::erase_if(la.regions.text,
                      [&](LATextRgn* text) { return std::ranges::find(column, text) != column.end(); });
        cutIntoBands(la);
        const bool isSet = setBeside(la, column, atRight, 2 * gapWithinBand(la));
        la.regions.text = all;
        if (isSet) return;
    }
    cutIntoBands(la);
}
