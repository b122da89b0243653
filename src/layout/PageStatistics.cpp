/*
 * Gathers the measures of a page that the layout steps compare regions with. The two compute
 * functions fill the stats from the region lists, and the methods derive sizes and positions from
 * them on each call. They must be run again when regions or their types change, since nothing here
 * updates itself.
 */
#include "layout/PageStatistics.h"

#include "imaging/rects/BoxUnion.h"
#include "imaging/rects/RectList.h"
#include "layout/LA.h"

namespace {

void addText(LaStats& stats, const LATextRgn& region) {
    constexpr int leftThird = 1, rightThird = 3;
    Box_Union(stats.text, region);
    if (region.isBodyText()) Box_Union(stats.body, region);
    if (region.type == TextType::TimeStamp) stats.timeStampBottom = std::max(stats.timeStampBottom, region.bottom);
    if (region.type == TextType::Header || region.type == TextType::Footer) {
        Box& extent = region.type == TextType::Header ? stats.headers : stats.footers;
        // Only a region in an outer third moves the edge on its side; one in the middle moves
        // neither.
        if (region.third == leftThird) extent.left = std::min(extent.left, region.left);
        if (region.third == rightThird) extent.right = std::max(extent.right, region.right);
    }
    stats.lineSizes += int64_t{region.lineCount} * region.textSize;
    stats.lineCount += region.lineCount;
}

// As far as all text where none stands at that side
ColumnSpan spanOf(const Box& margin, const Box& text) {
    // Relies on a side that no region has set lying beyond the far edge of the text.
    return {margin.left <= text.right ? margin.left : text.left, margin.right >= text.left ? margin.right : text.right};
}

} // namespace

Box LaStats::content() const {
    Box all = text;
    Box_Union(all, pictures);
    return all;
}

int LaStats::contentWidth() const { return content().right - content().left + 1; }

int LaStats::contentTop() const {
    // A time stamp goes before the pictures, and pictures before the text.
    if (timeStampBottom) return timeStampBottom;
    return isEmpty(pictures) ? text.top : pictures.top;
}

int LaStats::contentHeight() const {
    return std::max(body.bottom, pictures.bottom) - std::min(body.top, pictures.top) + 1;
}

bool LaStats::hasShortText() const {
    constexpr int shortText = 850;
    return text.bottom - text.top + 1 < shortText;
}

int LaStats::typicalTextSize() const {
    constexpr int unknown = 50;
    // Five times the average size, weighted by lines and rounded. Ten lines of size 9 and five of
    // size 12 give (150 * 5 + 7) / 15 = 50, the same as when there are no lines.
    return lineCount > 0 ? int((lineSizes * 5 + lineCount / 2) / lineCount) : unknown;
}

int LaStats::third(const LARgn& region) const {
    // Sums of left and right stand for doubled centres, which avoids halves. For a text from 0 to
    // 1000 the middle is 1000 and the half 400: sums up to 600 are left, those from 1400 on right.
    // The middle part is thus two fifths of the width, not a third.
    const int middle = text.left + text.right, halfOfMiddleThird = ((text.right - text.left) * 2 + 2) / 5;
    if (region.horizontalSum() <= middle - halfOfMiddleThird) return 1;
    return region.horizontalSum() < middle + halfOfMiddleThird ? 2 : 3;
}

ColumnSpan LaStats::headerExtent() const { return spanOf(headers, text); }
ColumnSpan LaStats::footerExtent() const { return spanOf(footers, text); }

void computePictureStats(LA& la) {
    la.stats.pictures = {};
    for (const LAPicRgn& picture : la.regions.pictures()) Box_Union(la.stats.pictures, picture);
}

void computeTextStats(LA& la) {
    const LaStats& old = la.stats;
    // Starts afresh but for the page's size and the pictures, so that a repeated call counts no
    // line twice.
    LaStats stats{.pageWidth = old.pageWidth, .pageHeight = old.pageHeight, .pictures = old.pictures};
    for (const LATextRgn* region : la.regions.text) addText(stats, *region);
    la.stats = stats;
}
