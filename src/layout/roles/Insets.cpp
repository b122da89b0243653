/*
 * Makes insets of texts that stand outside the flow of the columns. findInsets joins the pieces of
 * strong insets, then looks through the bands for odd columns and for texts that hang over the
 * edge, and ends with findInsetPage, which turns the remaining plain text when insets prevail. The
 * types set on the texts carry the result from step to step. isPageOfBoxes stands apart: it
 * measures frames and changes nothing.
 */
#include "layout/order/TextRows.h"
#include "layout/order/VerticalNeighbours.h"
#include "layout/regions/RegionGeometry.h"
#include "layout/regions/RegionJoining.h"
#include "layout/roles/RegionRoles.h"

#include <algorithm>

namespace {

// Text between two pieces of one inset.
bool standsBetween(const LATextRgn& text, const LATextRgn& a, const LATextRgn& b) {
    constexpr int mostOffset = 149, mostWidth = 169; // percent
    // The text may overlap both pieces, as long as it starts below the top of the first and ends
    // above the bottom of the second. If the wider piece has 100 columns, it may have 169.
    return text.isPlainType() && text.top > a.top && text.bottom < b.bottom &&
           centringOffsetPercent(a, text) <= mostOffset &&
           int64_t{text.width()} * 100 <= int64_t{std::max(a.width(), b.width())} * mostWidth;
}

// Below it, or the other half of its line
bool isNextPiece(const LATextRgn& a, const LATextRgn& b) {
    constexpr int mostGap = 149;
    // Pieces that share rows must nearly touch; one below may be up to 149 rows away.
    return sharedHeight(a, b) > 0 ? gap(a, b) < clearlyApart : isBelowNeighbour(a, b) && b.top - a.bottom <= mostGap;
}

void joinStrongInsets(LA& la) {
    LATextRgn* upper = nullptr;
    for (LATextRgn* inset :
         fromTop(textsThat(la.regions.text, [](const LATextRgn* text) { return text->inset.isStrong; }))) {
        if (!upper || !isNextPiece(*upper, *inset)) {
            upper = inset;
            continue;
        }
        // The loop walks a copy, since joining takes texts off the lists, and the removed ones
        // have to be skipped in it. What stands between goes in before the lower piece, and the
        // grown inset is then the upper one for the next.
        for (LATextRgn* text : TextList(la.regions.order))
            if (!text->isRemoved && standsBetween(*text, *upper, *inset)) joinRegions(la, *upper, *text);
        joinRegions(la, *upper, *inset);
    }
}

// As the numbers of lines do
bool runsAlong(const LATextRgn& text, const LAColumn& band) {
    constexpr int mostRows = 80; // percent
    return int64_t{text.height()} * 100 >= int64_t{band.height()} * mostRows;
}

// Percent of the text's width, from the band's left edge or from its right one
bool isMostlyOutside(const LATextRgn& text, int inside, int mostInside) {
    // The inside part is negative for a text wholly beyond the edge, which passes too.
    return inside * 100 <= text.width() * mostInside;
}

// A line or a few of large type, with their middle at the edge or beyond it
bool isHeadingAtEdge(const LATextRgn& text, int left, int right, int typicalSize) {
    constexpr int nearEdge = 120, mostInside = 80, fewLines = 4;
    if (!text.isProminent(typicalSize) || (text.isWide && text.lineCount > fewLines)) return false;
    // With the left edge at 200, a heading from 150 to 249 has its middle at 199 and 50 of its 100
    // columns inside, so it counts.
    const int middle = text.horizontalSum() / 2;
    return (middle < left + nearEdge && isMostlyOutside(text, text.right - left + 1, mostInside)) ||
           (middle >= right - nearEdge && isMostlyOutside(text, right - text.left + 1, mostInside));
}

bool startsLateOutside(const LATextRgn& text, const LAColumn& band, int left, int right) {
    constexpr int lateStart = 28, mostInside = 33; // percent
    // The start is measured from the band's wideTop, or from the top of the text's free space if
    // that is lower. In a band 1000 high, the text must begin more than 280 rows below it.
    const int above = text.top - std::max(band.wideTop, text.space.top), height = band.wideBottom - band.wideTop + 1;
    return int64_t{above} * 100 > int64_t{height} * lateStart &&
           ((text.left < left && isMostlyOutside(text, text.right - left + 1, mostInside)) ||
            (text.right > right && isMostlyOutside(text, right - text.left + 1, mostInside)));
}

bool hangsOverEdge(const LATextRgn& text, const LAColumn& band, int typicalSize) {
    constexpr int mostWidth = 80; // percent
    // The band must have columns; findInsets passes over those without.
    const int left = band.columns.front().left, right = band.columns.back().right;
    // The refusals come first: a narrow text as long as the band, one that spans more than 80
    // percent of the columns, and one that heads a wide text covering its full width.
    if (!text.isWide && runsAlong(text, band)) return false;
    if (int64_t{text.width()} * 100 > int64_t{right - left + 1} * mostWidth) return false;
    const auto isItsColumn = [&](const LATextRgn* below) {
        return below->isWide && sharedWidth(*below, text) >= text.width();
    };
    if (std::ranges::any_of(text.links.below, isItsColumn)) return false;
    // A narrow text wholly outside needs no further sign; wide ones must pass one of the other two
    // tests.
    const bool isOutside = !text.isWide && (text.right < left || text.left > right);
    return isOutside || isHeadingAtEdge(text, left, right, typicalSize) || startsLateOutside(text, band, left, right);
}

void findInsetsOverEdge(LA& la, int band) {
    for (LATextRgn* text : la.regions.text)
        if (text->band == band && text->isPlainText() &&
            hangsOverEdge(*text, la.bandColumns[band], la.stats.typicalTextSize()))
            text->setTextType(TextType::Inset);
}

// A page that is made of insets has no body.
void findInsetPage(LA& la) {
    constexpr int mostlyInsets = 80; // percent
    int64_t insets = 0, texts = 0;
    for (const LATextRgn* text : la.regions.text) {
        if (text->isPlainText())
            texts += text->area();
        else if (text->isInsetOrCaption() && !text->links.isContinuation)
            insets += text->area();
    }
    // Insets with an area of 800 beside 200 of plain text are just enough. Continuations count on
    // neither side, and without either kind the loop below finds nothing to change.
    if (insets * 100 < (insets + texts) * mostlyInsets) return;
    for (LATextRgn* text : la.regions.text)
        if (text->isPlainText()) text->setTextType(TextType::Inset);
}

} // namespace

bool isPageOfBoxes(const LA& la) {
    constexpr int fewestBoxes = 4;
    int64_t area = 0, boxedArea = 0;
    for (const LATextRgn* text : la.regions.text) area += text->area();
    int boxes = 0;
    for (const LAFrameRgn& frame : la.regions.frames) {
        // Open or empty frames are no boxes and add no area.
        if (!frame.isClosed || frame.textArea == 0) continue;
        boxedArea += frame.textArea;
        boxes++;
    }
    // A few large boxes do as well as four small ones, if they hold more than half of the text's
    // area.
    return boxes >= fewestBoxes || 2 * boxedArea > area;
}

void findInsets(LA& la) {
    joinStrongInsets(la);
    for (int band = 0; band < int(la.bandColumns.size()); ++band) {
        // Where nothing stands beside another, no text flows around one.
        const TextList texts = textsThat(la.regions.text, [&](const LATextRgn* text) { return text->band == band; });
        // This also guards hangsOverEdge, which reads the first and last column.
        if (la.bandColumns[band].columns.empty() || isStack(texts)) continue;
        findOddColumns(la, band);
        findInsetsOverEdge(la, band);
    }
    // Has to come last, because it weighs the insets that the bands have yielded.
    findInsetPage(la);
}
