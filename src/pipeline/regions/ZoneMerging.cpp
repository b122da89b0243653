/*
 * Joins text zones and rulings into larger regions while the label map still shows the regions as
 * they were found. Three passes work through a RegionMerger: one takes in what lies inside a
 * larger region, one joins regions to what they stand on, and one gives small pieces to the text
 * beside them. Most limits are fractions of an inch, so they follow the resolution of the page. A
 * merge deletes one of the two objects, so handles gathered earlier must be checked or replaced by
 * their owners.
 */
#include "engine/ObjectTable.h"
#include "engine/PageGeometry.h"
#include "imaging/bitmap/BitCounts.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "imaging/rects/RectList.h"
#include "pipeline/PassImages.h"
#include "pipeline/outlines/OutlineGeometry.h"
#include "pipeline/regions/RegionMerging.h"
#include "pipeline/rulings/ClosedFrames.h"
#include "pipeline/tables/ColumnGutters.h"
#include "pipeline/wholepage/PageLevels.h"

#include <algorithm>
#include <cstdlib>
#include <optional>

namespace {

int typeOf(int region) { return Obj_At(region)->type; }
int classOf(int region) { return Obj_At(region)->objectClass; }

bool isTable(int region) { return typeOf(region) == ObjectType::TextZone; }

// Text between rulings has its shape already.
bool isFramed(int region) {
    return typeOf(region) == ObjectType::Text || isTable(region) || typeOf(region) == ObjectType::Chained;
}

// Rulings that stand in a table, or lie in it, reach its borders or a little further.
bool isRulingOfTable(int ruling, int table) {
    const auto &inner = outlineOf(ruling).box, &outer = outlineOf(table).box;
    // At 300 dpi a ruling may stick out by 37 pixels. Just the direction in which it runs is
    // tested; that it meets the table at all is tested by isPartOf beforehand. Regions that are no
    // rulings fail here, so a table takes in no text.
    const int across = Eng_Page().xDpi / 8, down = Eng_Page().yDpi / 8;
    if (classOf(ruling) == Select::VerticalRuling)
        return inner.top >= outer.top - down && inner.bottom <= outer.bottom + down;
    return classOf(ruling) == Select::HorizontalRuling && inner.left >= outer.left - across &&
           inner.right <= outer.right + across;
}

bool isPartOf(int region, int other, bool areInOneFrame) {
    // The test is one-sided: a framed region is not given away, but it may take in others unless
    // it is chained.
    if (isFramed(region) || typeOf(other) == ObjectType::Chained) return false;
    if (!Rect_Intersects(outlineOf(region).box, outlineOf(other).box)) return false;
    if (isTable(other)) return isRulingOfTable(region, other);
    if (Pg_OutlineInside(outlineOf(region), outlineOf(other))) return true;
    // More than 70 percent of the region must be shared: of a box of 5000 pixels, at least 3501.
    if (classOf(other) != Select::Zone || sharedArea(region, other) * 100 <= 70 * boxAreaOf(region)) return false;

    const int xDpi = Eng_Page().xDpi, yDpi = Eng_Page().yDpi, width = widthOf(region), height = heightOf(region);
    // At 300 dpi this means a piece up to 225 pixels wide and 100 high, in a zone at least three
    // times as wide.
    if (width <= 3 * xDpi / 4 && 3 * width <= widthOf(other) && height <= yDpi / 3) return true;
    // In a bay of a high region another one may stand by itself.
    const bool hasBay = Pg_PolygonArea(outlineOf(other)) * 100 <= 80 * boxAreaOf(other) && heightOf(other) > yDpi;
    // Flat means that the height in inches is at most one and a half times the width: at equal
    // resolutions a region 100 pixels wide is flat up to a height of 150.
    const bool isFlat = 2 * int64_t(height) * xDpi <= 3 * int64_t(width) * yDpi;
    return !hasBay || areInOneFrame || classOf(region) == Select::HorizontalRuling || (width < xDpi / 2 && !isFlat);
}

std::vector<int> textAndRulings() {
    return Obj_Handles({Select::Zone, Select::HorizontalRuling, Select::VerticalRuling});
}

bool mayStandOn(int above, int below) {
    const auto isFree = [](int region) { return !isTable(region) && typeOf(region) != ObjectType::Chained; };
    // On a zone of type Text anything but a picture may stand. On a horizontal ruling pictures may
    // stand too, but neither side may be a table or chained.
    return (typeOf(below) == ObjectType::Text && classOf(above) != Select::Picture) ||
           (classOf(below) == Select::HorizontalRuling && isFree(below) && isFree(above));
}

bool liesAlong(const Box& lower, const Box& upper) {
    // The lower region may stick out by a sixth of an inch on either side, and three quarters of
    // the narrower width must be shared: with widths of 400 and 300, 225 columns.
    const int tolerance = Eng_Page().xDpi / 6;
    return lower.left >= upper.left - tolerance && lower.right <= upper.right + tolerance &&
           4 * sharedColumns(upper, lower) >= 3 * std::min(Box_Width(upper), Box_Width(lower));
}

// Puts single letters, numbers and bullets to the text beside them.
struct SmallZones {
    RegionMerger& merger;
    const PassImages& images;
    const ColumnGutters& gutters;
    const bool keepsNarrow;
    const PageGeometry& page = Eng_Page();

    void join(int zone) {
        if (!isSmall(zone)) return;
        const std::optional<int> neighbour = neighbourOf(zone);
        if (!neighbour) return;
        const Outline merged = Pg_MergeOutlines(outlineOf(*neighbour), outlineOf(zone), false);
        // The piece stays alone if the border of the joined outline would run over a vertical
        // ruling. Otherwise the neighbour keeps its handle and the piece goes.
        if (!Zone_PolygonEdgeHasInk(merged, images.rulings.vertical)) merger.merge(*neighbour, zone, merged);
    }

    struct Neighbour {
        // The starting distance means that nothing was found. A candidate without a measurable
        // distance comes with the same number or more and so does not replace it, and of equal
        // distances the first one stays.
        int zone = 0, distance = 32767;
        void consider(int otherZone, int otherDistance) {
            if (otherDistance < distance) *this = {otherZone, otherDistance};
        }
    };

    bool isNarrow(int zone) const { return widthOf(zone) <= page.xDpi / 4; }
    bool isSmall(int zone) const {
        const int width = widthOf(zone), height = heightOf(zone);
        return (width <= page.xDpi / 3 && height <= page.yDpi / 2) ||
               (width <= 3 * page.xDpi / 4 && height <= page.yDpi / 3) || isNarrow(zone);
    }

    bool coversRowsOf(int other, int zone) const {
        const auto &box = outlineOf(zone).box, &otherBox = outlineOf(other).box;
        // The tolerance alone would admit a neighbour that ends just above the zone, so the rows
        // must also overlap. At 300 dpi it is 20 rows: for a zone in rows 100 to 110, a text
        // ending at row 95 passes the second test and fails the fourth.
        const int tolerance = page.yDpi / 15;
        return otherBox.top <= box.top + tolerance && otherBox.bottom >= box.bottom - tolerance &&
               otherBox.top <= box.bottom && otherBox.bottom >= box.top;
    }

    static int distance(int zone, int other, bool toTheRight) {
        const auto &box = outlineOf(zone).box, &otherBox = outlineOf(other).box;
        const int side = toTheRight ? box.right : box.left;
        const RowRange edge = Pg_OutlineEdgeExtents(outlineOf(zone), side);
        int least = 32767;
        // One row could run into a gap of a ragged outline, so four are tried and the least
        // distance counts. Rows outside the other box, or on its first or last row, are left out,
        // as are negative distances.
        for (const int row : {(edge.top + edge.bottom) / 2, centreRow(box), box.top, box.bottom}) {
            if (row <= otherBox.top || row >= otherBox.bottom) continue;
            const int white = Pg_DistanceToOutline({side, row}, outlineOf(other), toTheRight);
            if (white >= 0) least = std::min(least, white);
        }
        return least;
    }

    // As the number of an equation does: a wide text ends with it, and so before the next column.
    bool endsColumnBefore(int other, int zone) const {
        const Box& box = outlineOf(zone).box;
        return std::ranges::any_of(Obj_Handles(Select::Zone), [&](int text) {
            const Box& column = outlineOf(text).box;
            // The text must be over half an inch high, end within a twentieth of an inch of the
            // zone's right edge, begin more than two inches before the zone, and end before the
            // other region starts.
            return heightOf(text) > page.yDpi / 2 && std::abs(column.right - box.right) <= page.xDpi / 20 &&
                   column.left < box.left - 2 * page.xDpi && column.right < outlineOf(other).box.left;
        });
    }

    std::optional<int> neighbourOf(int zone) const {
        Neighbour right, left;
        for (const int other : Obj_Handles(Select::Zone)) {
            if (other == zone || isFramed(other) || !coversRowsOf(other, zone)) continue;
            if (gutters.part(other, zone) || endsColumnBefore(other, zone)) continue;
            // The ends of ragged lines may stand beside the shorter lines of their text.
            if (centreColumn(outlineOf(zone).box) < centreColumn(outlineOf(other).box))
                right.consider(other, distance(zone, other, true));
            else
                left.consider(other, distance(zone, other, false) * 3 / 2); // text begins with small pieces more often
        }
        // A narrow piece over a quarter of an inch high stays by itself if the caller wants it so,
        // however near its neighbours are.
        if (isNarrow(zone) && heightOf(zone) > page.yDpi / 4 && keepsNarrow) return std::nullopt;
        // At 300 dpi the right side wins up to 100 pixels if it is no farther than the weighted
        // left one. With 60 on the right and 45 on the left neither rule holds, and the zone stays
        // alone.
        if (right.distance <= page.xDpi / 3 && right.distance <= left.distance) return right.zone;
        if (left.distance <= page.xDpi / 10) return left.zone;
        // Narrow pieces may reach farther to the right, at 300 dpi from 101 to 149 pixels, once
        // the left side has been ruled out.
        if (right.distance < page.xDpi / 2 && right.distance > page.xDpi / 3 && isNarrow(zone)) return right.zone;
        return std::nullopt;
    }
};

} // namespace

bool Zone_PolygonEdgeHasInk(const Outline& outline, const Bitmap& mask) {
    const int columnShift = Pg_ScaleLevelX(1), rowShift = Pg_ScaleLevelY(1);
    const auto& corners = outline.corners;
    for (size_t i = 0; i < corners.size(); i++) {
        // The remainder closes the outline, as the last corner is joined to the first.
        const Point a = corners[i], b = corners[(i + 1) % corners.size()];
        // Each row is tested over all columns between the two corners. For an upright or level
        // edge that is the edge itself; for a slanting one it is the whole box around it.
        for (int y = std::min(a.y, b.y) >> rowShift; y <= std::max(a.y, b.y) >> rowShift; y++)
            if (inkInRange(mask.row(y), std::min(a.x, b.x) >> columnShift, std::max(a.x, b.x) >> columnShift))
                return true;
    }
    return false;
}

void Pg_MergeContainedRegions(RegionMerger& merger, const ClosedFrames& frames) {
    // What stands in a frame belongs together, and apart from a text that reaches round the frame.
    const auto isWithin = [&](int region, int other) {
        const size_t frame = frames.around(outlineOf(region).box);
        // An index equal to the count means that no frame surrounds the region. In that case a
        // high region with a bay may leave it standing by itself.
        if (frame == frames.count()) return isPartOf(region, other, false);
        return frames.around(outlineOf(other).box) == frame && isPartOf(region, other, true);
    };
    // At 300 dpi in both directions this is 150 square pixels.
    const int64_t smallest = int64_t(Eng_Page().xDpi) * Eng_Page().yDpi / 600;
    const std::vector<int> regions = largestFirst(textAndRulings());
    for (size_t i = 0; i < regions.size(); i++) {
        // The larger region may itself have been merged or dropped in an earlier round, so it is
        // looked up again each time. As the list runs from large to small, the handle of the
        // larger one survives a merge.
        for (size_t k = i + 1; k < regions.size() && Obj_At(regions[i]); k++) {
            if (!Obj_At(regions[k])) continue;
            // Tiny regions are dropped before it is asked where they lie, so their cells go to
            // nobody even inside a text.
            if (boxAreaOf(regions[k]) < smallest)
                merger.drop(regions[k]);
            else if (isWithin(regions[k], regions[i]))
                merger.merge(regions[i], regions[k]);
        }
    }
}

void Pg_MergeVerticalNeighbours(RegionMerger& merger) {
    const PageImageDescriptor& map = Pg_LabelMap();
    const auto ownerAt = [&](int x, int y) { // 0 for text in a picture, too
        // The map still holds the old labels, so a pair that was joined a few cells earlier shows
        // one owner here and is not joined twice. A label whose area has gone to a picture counts
        // as 0, while the picture's own cells count.
        const int label = map.plane.wordRow(y)[x], owner = merger.ownerOf(label);
        return owner && (owner == label || classOf(owner) != Select::Picture) ? owner : 0;
    };
    for (int y = 0; y + 1 < map.height; y++)
        for (int x = 0; x < map.width; x++) {
            const int above = ownerAt(x, y), below = ownerAt(x, y + 1);
            if (!above || !below || above == below || !mayStandOn(above, below)) continue;
            Box both = outlineOf(above).box;
            if (!liesAlong(outlineOf(below).box, both)) continue;
            Box_Union(both, outlineOf(below).box);
            // The lower handle survives, so a ruling must take the class of what stands on it.
            // This comes before the merge, which deletes the upper object.
            if (classOf(below) == Select::HorizontalRuling) Obj_SetAttr(below, ObjectAttribute::Class, classOf(above));
            merger.merge(below, above, {.corners = cornersOf(both)});
        }
}

void Pg_MergeSmallZones(RegionMerger& merger, const PassImages& images, const ColumnGutters& gutters,
                        bool keepsNarrow) {
    SmallZones small{merger, images, gutters, keepsNarrow};
    // A merge in join deletes the zone being visited and not its neighbour, so the handles still
    // to come remain valid.
    for (const int zone : Obj_Handles(Select::Zone))
        if (!isFramed(zone)) small.join(zone);
}
