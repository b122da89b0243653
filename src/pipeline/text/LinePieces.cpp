/*
 * Joins zones that stand side by side as pieces of one line. The zones are listed once, from left
 * to right, each with the nearest rulings above and below it. Each line then takes in zones
 * further right, growing as it goes, provided that both lie between the same rulings, share rows
 * and have a small gap between them. White that continues a gutter between columns keeps them
 * apart. Handles in the list may outlive their zones, so they are looked up again before use.
 */
#include "engine/ObjectTable.h"
#include "engine/PageGeometry.h"
#include "pipeline/outlines/OutlineGeometry.h"
#include "pipeline/regions/RegionMerging.h"
#include "pipeline/tables/ColumnGutters.h"
#include "pipeline/text/PrintLines.h"
#include "pipeline/wholepage/PageLevels.h"

#include <algorithm>
#include <cstdlib>

namespace {

// The rulings are found before any zone is joined and are not looked for again when the zone
// grows.
struct LowZone {
    int zone;
    int rulingAbove = 0, rulingBelow = 0;
    int top; // of the piece that was joined last
};

const auto& boxOf(int region) { return outlineOf(region).box; }

// The rulings that bound a zone; 0 without one
void findRulings(LowZone& low) {
    // At 400 dpi a ruling has to share about 10 pixels with the width of the zone, and may lie up
    // to 100 inside its upper or lower edge. How far away it may be has no limit.
    const int across = Eng_Page().xDpi / 40, down = Eng_Page().yDpi / 4;
    const auto& box = boxOf(low.zone);
    for (const int ruling : Obj_Handles(Select::HorizontalRuling)) {
        const auto& line = boxOf(ruling);
        if (line.left > box.right - across || line.right < box.left + across) continue;
        const bool isAbove = line.top <= box.top && line.bottom <= box.top + down;
        const bool isBelow = line.bottom >= box.bottom && line.top >= box.bottom - down;
        if (isAbove && (!low.rulingAbove || line.bottom > boxOf(low.rulingAbove).bottom)) low.rulingAbove = ruling;
        if (isBelow && (!low.rulingBelow || line.top < boxOf(low.rulingBelow).top)) low.rulingBelow = ruling;
    }
}

std::vector<LowZone> textZones() {
    std::vector<LowZone> zones;
    for (const int zone : Obj_Handles(Select::Zone)) {
        const int type = Obj_At(zone)->type;
        if (type == ObjectType::Text || type == ObjectType::TextZone || type == ObjectType::Chained) continue;
        zones.push_back({.zone = zone, .top = boxOf(zone).top});
        findRulings(zones.back());
    }
    // The joining relies on this order: it looks for partners only further on in the list, and
    // stops at the first gap that is too wide.
    std::stable_sort(zones.begin(), zones.end(),
                     [](const LowZone& a, const LowZone& b) { return boxOf(a.zone).left < boxOf(b.zone).left; });
    return zones;
}

bool isLine(int zone) {
    const PageGeometry& page = Eng_Page();
    const int height = heightOf(zone);
    // Area by height is the mean width. At 400 dpi, what is less than 50 pixels both in mean width
    // and in height is a speck, which may be joined to a line but starts none.
    const bool isSpeck = Pg_PolygonArea(outlineOf(zone)) / height < page.xDpi / 8 && height < page.yDpi / 8;
    return height <= page.yDpi / 3 && !isSpeck;
}

// Typewriters leave wide gaps between words. Where more than one line stands, such a gap may be a gutter.
int widestGap(int zone, RegionMerger& merger) {
    const std::vector<PrintLine>& lines = merger.printOf(zone).lines;
    // Brings the height from the small image up to page pixels; 0 leaves the fixed fifteenth of an
    // inch as the limit.
    const int lineHeight = lines.size() == 1 ? usualHeight(lines) << Pg_ScaleLevelY(2) : 0;
    return std::max(Eng_Page().xDpi / 15, lineHeight);
}

// The white between the two goes on between columns of text right above or right below. A ruling ends it: the line of
// a date and price under the name of a newspaper stands over columns, too.
bool isInGutter(const LowZone& line, const LowZone& next) {
    const Box &left = boxOf(line.zone), &right = boxOf(next.zone);
    const int narrowest = Eng_Page().xDpi, lowest = Eng_Page().yDpi / 4, close = Eng_Page().yDpi / 10;
    const int top = std::min(left.top, right.top), bottom = std::max(left.bottom, right.bottom);
    struct {
        bool onLeft = false, onRight = false;
    } above, below;
    for (const int zone : Obj_Handles(Select::Zone)) {
        const Box& text = boxOf(zone);
        // The rulings of the left piece do for both, since the caller has made sure that they are
        // the same.
        const bool isAbove =
            std::abs(top - text.bottom) <= close && (!line.rulingAbove || text.bottom > boxOf(line.rulingAbove).bottom);
        const bool isBelow =
            std::abs(text.top - bottom) <= close && (!line.rulingBelow || text.top < boxOf(line.rulingBelow).top);
        if ((!isAbove && !isBelow) || heightOf(text) < lowest || widthOf(text) < narrowest) continue;
        auto& beside = isAbove ? above : below;
        // A column on the left may end under the gap, but not reach the right piece; the right one
        // likewise.
        beside.onLeft |= text.right < right.left && text.right > left.left;
        beside.onRight |= text.left > left.right && text.left < right.right;
    }
    // Both columns must be on the same side: one above and one below do not make a gutter.
    return (above.onLeft && above.onRight) || (below.onLeft && below.onRight);
}

} // namespace

void Zone_JoinBetweenRulings(RegionMerger& merger, const ColumnGutters& gutters) {
    const PageGeometry& page = Eng_Page();
    std::vector<LowZone> zones = textZones();
    for (size_t i = 0; i < zones.size(); i++) {
        LowZone& line = zones[i];
        if (!Obj_At(line.zone) || !isLine(line.zone)) continue;
        for (size_t k = i + 1; k < zones.size(); k++) {
            const LowZone& next = zones[k];
            if (!Obj_At(next.zone)) continue;
            const auto &box = boxOf(line.zone), &nextBox = boxOf(next.zone);
            if (next.rulingAbove != line.rulingAbove || next.rulingBelow != line.rulingBelow) continue;
            // Measured from the piece joined last, not from the whole line, so that a leaning line
            // can be followed across the page.
            if (std::abs(nextBox.top - line.top) > page.yDpi / 6) continue;
            if (nextBox.top > box.bottom || nextBox.bottom < box.top) continue;
            const int gap = nextBox.left - box.right;
            // The zones after this one start no further left, so the search for this line ends
            // here.
            if (gap > widestGap(line.zone, merger) || gap > widestGap(next.zone, merger)) break;
            if (nextBox.bottom + page.yDpi / 6 < box.bottom || isInGutter(line, next)) continue;
            if (gutters.part(box, nextBox)) continue;
            // Taken before the merge, as nextBox refers to the outline of the zone that is merged.
            line.top = nextBox.top;
            merger.merge(line.zone, next.zone);
        }
    }
}
