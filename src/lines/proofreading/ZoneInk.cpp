/*
 * Reads the ink of a zone straight from the page image, to count it or to unpack it into bytes.
 * Both go through overRuns, which cuts a row into spans that lie in the zone's mask, between the
 * columns asked for and on the page.
 */
#include "lines/proofreading/ZoneInk.h"

#include "engine/PageGeometry.h"
#include "engine/PageImage.h"
#include "engine/RegionObject.h"
#include "engine/Rulings.h"
#include "fragments/ComponentExtraction.h"
#include "fragments/PageLimits.h"
#include "imaging/bitmap/BitCounts.h"
#include "imaging/bitmap/BitRow.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/runs/RunListOperations.h"

#include <algorithm>

// The reach depends on isInverted, which reads source, so source must stay declared before it. At
// 300 dpi the reach is at most 12 rows, and with a smallest text of 6 rows it is 8.
ZoneInk::ZoneInk(int region)
    : region(region), source(Obj_At(region) ? &Obj_GetComponents(region) : nullptr),
      reach(isInverted() ? 0 : std::min(Eng_Page().yDpi / 25, 4 * pageLimits().smallestTextHeight / 3)) {}

// Unlike count and copy, this needs a region that has an object.
Box ZoneInk::box() const {
    const Box& zone = Obj_At(region)->outline.box;
    Box box = zone;
    box.top -= reach;
    box.bottom += reach;
    // What lies behind them is read with the next cells.
    for (const RulingRecord& ruling : Eng_GetHorizontalRulings()) {
        const int row = ruling.box.top, rim = ruling.thickness / 2 + 1;
        // A ruling that spans less than half of the zone's width does not bound it.
        if (2 * sharedColumns(ruling.box, zone) < leftToRight(zone)) continue;
        if (row <= zone.top + rim) box.top = std::max(box.top, row + rim);
        if (row >= zone.bottom - rim) box.bottom = std::min(box.bottom, row - rim);
    }
    return box;
}

bool ZoneInk::isInverted() const { return source && source->inverted; }

// Calls visit(the page's row, first column, last column) for what lies in the zone.
template<class Visit> void ZoneInk::overRuns(int row, int left, int right, Visit visit) const {
    const Bitmap& page = Eng_PageImage();
    if (row < 0 || row >= page.height) return;
    const auto clip = [&](int first, int last) {
        first = std::max({first, left, 0});
        last = std::min({last, right, page.width - 1});
        if (first <= last) visit(page.row(row), first, last);
    };
    if (!source) return clip(left, right);
    if (!source->mask) return; // other zones cover all of it
    runs.clear();
    // The mask is widened up and down by joining three of its rows. Their spans overlap and have
    // to be merged, or pixels would be visited twice.
    for (const int near : {row - reach, row, row + reach})
        std::ranges::copy(runsOfRow(*source->mask, near >> source->rowShift), std::back_inserter(runs));
    for (const ColumnSpan& run : std::span(runs).first(size_t(Run_SortMergeSpans(runs)))) clip(run.first, run.last);
}

int ZoneInk::count(int row, int left, int right) const {
    int sum = 0;
    overRuns(row, left, right, [&](const uint8_t* pixels, int first, int last) {
        const int black = inkInRange(pixels, first, last);
        // In an inverted zone the white pixels are the ink: 3 black ones among 10 columns count as
        // 7.
        sum += isInverted() ? last - first + 1 - black : black;
    });
    return sum;
}

// Bytes outside the spans are left as they were, so the caller has to clear them beforehand.
void ZoneInk::copy(int row, int left, int right, uint8_t* bytes) const {
    overRuns(row, left, right, [&](const uint8_t* pixels, int first, int last) {
        unpackPixels(pixels, first, last, isInverted(), bytes + (first - left));
    });
}
