/*
 * Joins low zones that are not yet text into one line when they stand side by side between the
 * same two level rulings. The nearest rulings of each zone are found before anything is merged,
 * and zones without one on both sides drop out. The rest are paired from left to right, and a
 * gutter between two zones keeps them apart.
 */
#include "engine/ObjectTable.h"
#include "engine/PageGeometry.h"
#include "imaging/rects/BoxSize.h"
#include "pipeline/regions/RegionMerging.h"
#include "pipeline/tables/ColumnGutters.h"

#include <algorithm>
#include <cstdlib>

namespace {

struct LinePiece {
    int zone;
    // 0 means that none has been found.
    int above = 0, below = 0; // the nearest rulings
};

const auto& boxOf(int region) { return outlineOf(region).box; }

void findRulings(LinePiece& piece) {
    const PageGeometry& page = Eng_Page();
    const Box& box = boxOf(piece.zone);
    for (const int ruling : Obj_Handles(Select::HorizontalRuling)) {
        const Box& line = boxOf(ruling);
        if (sharedColumns(line, box) < page.xDpi / 40) continue;
        // At 300 dpi a ruling may be up to 75 pixels away. One that overlaps the edge of the zone
        // counts too, if it does not begin inside.
        const bool isAbove = line.top <= box.top && box.top - line.bottom <= page.yDpi / 4;
        const bool isBelow = line.bottom >= box.bottom && line.top - box.bottom <= page.yDpi / 4;
        if (isAbove && (!piece.above || line.bottom > boxOf(piece.above).bottom)) piece.above = ruling;
        if (isBelow && (!piece.below || line.top < boxOf(piece.below).top)) piece.below = ruling;
    }
}

std::vector<LinePiece> piecesBetweenRulings() {
    std::vector<LinePiece> pieces;
    for (const int zone : Obj_Handles(Select::Zone)) {
        if (Obj_IsTextType(zone) || 3 * heightOf(zone) > Eng_Page().yDpi) continue;
        LinePiece piece{zone};
        findRulings(piece);
        if (piece.above && piece.below) pieces.push_back(piece);
    }
    // The gap in areOfOneLine has no lower limit: with the right piece first it would be negative,
    // and pass at any distance.
    std::ranges::stable_sort(pieces, {}, [](const LinePiece& piece) { return boxOf(piece.zone).left; });
    return pieces;
}

bool areOfOneLine(const LinePiece& left, const LinePiece& right) {
    const PageGeometry& page = Eng_Page();
    const Box &a = boxOf(left.zone), &b = boxOf(right.zone);
    // At 300 dpi the tops may differ by 50 pixels, and the gap may be 20 wide.
    return left.above == right.above && left.below == right.below && sharedRows(a, b) >= 0 &&
           std::abs(a.top - b.top) <= page.yDpi / 6 && b.left - a.right <= page.xDpi / 15;
}

} // namespace

void Zone_JoinBetweenRulings(RegionMerger& merger, const ColumnGutters& gutters) {
    const std::vector<LinePiece> pieces = piecesBetweenRulings();
    // The list still names zones that an earlier merge has taken in, so both are looked up again
    // before they are used.
    for (auto piece = pieces.begin(); piece != pieces.end(); ++piece)
        for (auto next = piece + 1; next != pieces.end() && Obj_At(piece->zone); ++next)
            if (Obj_At(next->zone) && areOfOneLine(*piece, *next) && !gutters.part(piece->zone, next->zone))
                merger.merge(piece->zone, next->zone);
}
