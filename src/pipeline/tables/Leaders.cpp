/*
 * Finds rows of dots by taking from the print all that is as high as letters or as long as
 * rulings, closing the gaps between the small signs left, and keeping what is then long and flat.
 * joinAlongLeaders walks each such row across the label map and merges the zones it meets, unless
 * a gutter parts them.
 */
#include "pipeline/tables/Leaders.h"

#include "engine/PageGeometry.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "pipeline/PassImages.h"
#include "pipeline/regions/RegionMerging.h"
#include "pipeline/tables/ColumnGutters.h"
#include "pipeline/wholepage/PageLevels.h"

#include <algorithm>

namespace {

int resolution() { return Eng_Page().xDpi >> Pg_ScaleLevelX(2); } // of the large image
int widestGap() { return resolution() / 4; }                      // as dots fade

void joinZonesAlong(const Box& leader, int width, RegionMerger& merger, const ColumnGutters& gutters) {
    const int reach = widestGap(), right = std::min(leader.right + reach, width - 1);
    // The label map has half the scale of the large image, hence the halved row and the steps of 2
    // below.
    const uint16_t* labels = Pg_LabelMap().plane.wordRow(centreRow(leader) / 2);
    int first = 0;
    for (int x = std::max(leader.left - reach, 0); x <= right; x += 2) {
        const int zone = merger.ownerOf(labels[x / 2]);
        if (!zone || zone == first || Obj_At(zone)->objectClass != Select::Zone) continue;
        // Behind a gutter the walk starts anew: zones further right are joined to the one found
        // there.
        if (first && !gutters.part(first, zone))
            merger.merge(first, zone);
        else
            first = zone;
    }
}

} // namespace

std::vector<Box> leadersOf(const Bitmap& print) {
    // At a resolution of 150, letters start at 8 pixels, the row must be 75 long and gaps up to 37
    // are bridged.
    const int lowestLetter = (resolution() + 19) / 20, shortest = resolution() / 2;
    const Bitmap taller = openedV(print, lowestLetter), longer = openedH(print, shortest / 4); // letters and rulings
    const Bitmap signs = without(print, connectedTo(united(taller, longer), print, FillMode::Connected8));
    // Through no letters, and not just below them, as the tails of commas between numbers run
    const Bitmap rows = without(closedH(signs, widestGap()), dilatedV(without(print, signs), 3));
    std::vector<Box> leaders = piecesOf(openedH(rows, shortest));
    std::erase_if(leaders, [&](const Box& leader) { return heightOf(leader) > lowestLetter; });
    return leaders;
}

bool haveLeaders(const std::vector<PrintLine>& lines, const std::vector<Box>& leaders) {
    const auto isWithin = [all = boxAround(lines)](const Box& leader) { return hasMiddleIn(leader, all); };
    // More than one leader to four lines: 12 lines need 4 leaders, as 3 give just 12.
    return 4 * std::ranges::count_if(leaders, isWithin) > std::ssize(lines);
}

// What stands before and behind a leader is one line.
void joinAlongLeaders(RegionMerger& merger, const PassImages& images, const ColumnGutters& gutters) {
    for (const Box& leader : images.leaders) joinZonesAlong(leader, images.page.large.width, merger, gutters);
}
