/*
 * Finds a narrow column at the left or right side of the page and gives it a place of its own
 * among the bands. sideColumn gathers texts from the edge inwards and keeps the last state that no
 * other text reaches into. setBeside then compares that column with the rows of the present bands,
 * chooses the bands that it belongs to and renumbers the bands of the texts around it. The texts
 * on la.regions.text and those of the column are renumbered by different rules, so the column must
 * be off that list meanwhile.
 */
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "layout/order/Bands.h"
#include "layout/order/ReadingOrder.h"
#include "layout/regions/RegionGeometry.h"

#include <algorithm>
#include <climits>

namespace {

// The column stands beside most of both bands, and reaches into the white that parts articles.
bool goesOn(const TextList& column, const RowRange& upper, const RowRange& lower, int articleGap) {
    if (column.front()->top > (upper.top + upper.bottom) / 2 || column.back()->bottom < (lower.top + lower.bottom) / 2)
        return false;
    const int between = lower.top - upper.bottom;
    if (between <= articleGap) return true;
    // The column may have white here too, but less than three quarters of the gap: where the bands
    // are 200 apart, its own white must stay below 150. A text that starts above the end so far
    // gives a negative value, which max drops.
    int white = 0, end = upper.bottom;
    for (const LATextRgn* text : column) {
        if (end < lower.top) white = std::max(white, text->top - end);
        end = std::max(end, text->bottom);
    }
    return 4 * white < 3 * between;
}

RowRanges rowsOfBands(const LA& la) {
    // Top starts above and bottom below all values, so the first text sets both; a band without
    // text stays inverted, which the second loop looks for.
    RowRanges rows(size_t(la.bandCount), {INT_MAX, 0});
    for (const LATextRgn* text : la.regions.text) {
        if (text->band < 0 || !text->standsInBand()) continue;
        RowRange& band = rows[size_t(text->band)];
        band = {std::min(band.top, text->top), std::max(band.bottom, text->bottom)};
    }
    for (size_t band = 0; band < rows.size(); ++band)
        if (rows[band].top > rows[band].bottom) // it has only pictures
            rows[band].top = rows[band].bottom = band ? rows[band - 1].bottom : 0;
    return rows;
}

// The first running text, when all is set narrower than the columns beside it; much narrower, when there is just one.
const LATextRgn* firstNote(const LA& la, const TextList& column) {
    constexpr int fewestLines = 3, ofSeveral = 85, ofOne = 50; // percent
    const auto isRunning = [](const LATextRgn* text) { return text->isWide && text->lineCount >= fewestLines; };
    const auto note = std::ranges::find_if(column, isRunning);
    if (note == column.end()) return nullptr;
    TextList beside;
    std::ranges::copy_if(la.regions.text, std::back_inserter(beside), [&](const LATextRgn* text) {
        return isRunning(text) && text->top <= column.back()->bottom && text->bottom >= (*note)->top;
    });
    if (beside.empty()) return nullptr;
    // Whatever shares no width with the first text beside the notes stands in another column.
    const auto isApart = [&](const LATextRgn* text) { return sharedWidth(*text, *beside.front()) < 1; };
    const int narrow = std::ranges::any_of(beside, isApart) ? ofSeveral : ofOne;
    int width = 0;
    for (const LATextRgn* text : column)
        if (isRunning(text)) width = std::max(width, text->width());
    // With notes 400 wide, a single column beside them must be wider than 800, but several need
    // only 471 each.
    const auto isWider = [&](const LATextRgn* text) { return width * 100 < text->width() * narrow; };
    return std::ranges::all_of(beside, isWider) ? *note : nullptr;
}

struct BandSpan {
    size_t first, last;
};

std::optional<BandSpan> bandsBeside(const RowRanges& rows, int top, int bottom) {
    std::optional<BandSpan> span;
    for (size_t band = 0; band < rows.size(); ++band) {
        if (rows[band].top > bottom || rows[band].bottom < top) continue;
        if (!span) span = {band, band};
        span->last = band;
    }
    return span;
}

// The bands of the articles that it goes on beside
std::optional<BandSpan> articlesBeside(const TextList& column, const RowRanges& rows, int articleGap) {
    // Until a gap between articles has been passed, each break starts the span anew; afterwards
    // the first break ends it. If the column goes on from band 1 to 2 and from 2 to 3, but not
    // from 0 to 1, the span is 1 to 3, provided that one of those two gaps is higher than
    // articleGap.
    BandSpan span{0, 0};
    bool areSeveral = false;
    for (size_t band = 1; band < rows.size(); ++band) {
        if (goesOn(column, rows[band - 1], rows[band], articleGap)) {
            span.last = band;
            areSeveral |= rows[band].top - rows[band - 1].bottom > articleGap;
        } else if (areSeveral) {
            break;
        } else {
            span.first = band;
        }
    }
    return areSeveral ? std::optional(span) : std::nullopt;
}

// Wider text in these rows shows that the box is only a piece of a column.
Box rowsBeside(const Box& box, const TextList& texts, int tilt) {
    // Texts are compared with the box and not with the growing rows, so their order does not
    // matter. Callers use only the height of the result.
    Box rows = box;
    for (const LATextRgn* text : texts)
        if (sharedHeight(*text, box) > tilt && sharedWidth(*text, box) < 1) Box_Union(rows, *text);
    return rows;
}

// What runs on under the column is read behind it, and so is all that follows.
void endBandBelow(LA& la, int band, const TextList& column) {
    int top = INT_MAX;
    for (const LATextRgn* text : la.regions.text)
        if (text->band == band && text->top > column.back()->bottom && sharedWidth(*text, *column.back()) > 0)
            top = std::min(top, text->top);
    if (top == INT_MAX) return;
    const int own = band + 1;
    // With band 2 the column has band 3: what runs on below it moves from 2 to 4, and a former 4
    // becomes 5. The column is not on this list, so its texts are moved separately.
    for (LATextRgn* text : la.regions.text)
        if (text->band > own || (text->band == band && text->top >= top)) text->band = std::max(text->band, own) + 1;
    for (LATextRgn* text : column) text->band += text->band > own;
    ++la.bandCount;
}

} // namespace

TextList sideColumn(const LA& la, bool atRight) {
    constexpr int tilt = 15;
    TextList texts, column, found;
    std::ranges::copy_if(la.regions.text, std::back_inserter(texts),
                         [](const LATextRgn* text) { return text->standsInBand(); });
    // The outermost text comes first: by its right edge from the left side, by its left edge from
    // the right.
    std::ranges::stable_sort(texts, {}, [&](const LATextRgn* text) { return atRight ? -text->left : text->right; });
    for (auto text = texts.begin(); text != texts.end(); ++text) {
        const auto isBeside = [&](const LATextRgn* other) { return sharedHeight(*other, **text) > tilt; };
        if (std::ranges::any_of(column, isBeside)) break;
        column.push_back(*text);
        LARgn box = *column.front();
        for (const LATextRgn* each : column) box.growTo(*each);
        // On a text width of 1800 the column may be 600 wide. The box only grows, so going on
        // could not help.
        if (3 * box.width() > la.stats.textWidth()) break;
        const Box rows = rowsBeside(box, texts, tilt);
        const auto reachesIn = [&](const LATextRgn* other) {
            return (sharedHeight(*other, box) > 0 || sharedHeight(*other, rows) > 2 * tilt) &&
                   sharedWidth(*other, box) > 0;
        };
        constexpr int fewLines = 5;
        // One short text is taken for a cell when the texts beside it reach no more than 30 beyond
        // its height in all.
        const bool isCell =
            column.size() == 1 && (*text)->lineCount <= fewLines && Box_Height(rows) <= box.height() + 2 * tilt;
        // All texts before this one are in the column already, so the rest are the others. A
        // failure does not end the search, as the next text may complete the column.
        if (!isCell && std::none_of(text + 1, texts.end(), reachesIn)) found = column;
    }
    sortByTop(found);
    return found;
}

// Notes are read behind the text that they stand beside; other columns at their turn from the left.
bool setBeside(LA& la, const TextList& column, bool atRight, int articleGap) {
    if (la.bandCount < 1) return false;
    // Taken before any band changes, since the span and the search below use the old numbers.
    const RowRanges rows = rowsOfBands(la);
    const LATextRgn* note = firstNote(la, column);
    const std::optional<BandSpan> span =
        note ? bandsBeside(rows, note->top, column.back()->bottom) : articlesBeside(column, rows, articleGap);
    if (!span) return false;
    // For a span of 1 to 3, a left column without notes gets band 1 and pushes the old 1 to 2;
    // notes or a right column get band 4.
    const int own = int(atRight || note ? span->last + 1 : span->first);
    for (LATextRgn* text : la.regions.text) text->band += text->band >= own;
    for (LATextRgn* text : column) {
        // The first band that ends at or below the middle of the text; rows.size() when the text
        // lies below all of them.
        const auto band =
            size_t(std::ranges::lower_bound(rows, text->verticalSum() / 2, {}, &RowRange::bottom) - rows.begin());
        const bool isBeside = band >= span->first && (band <= span->last || span->last + 1 == rows.size());
        // A text outside the span joins the band at its height, one higher if that band was moved.
        // bandCount must still be the old count here.
        text->band = isBeside ? own : std::min(int(band), la.bandCount - 1) + (int(band) >= own);
    }
    ++la.bandCount;
    if (own > int(span->last)) endBandBelow(la, own - 1, column);
    return true;
}
