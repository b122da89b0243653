#include "engine/ObjectTable.h"
#include "engine/PageGeometry.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/rects/RectList.h"
#include "pipeline/outlines/OutlineGeometry.h"
#include "pipeline/regions/RegionMerging.h"
#include "pipeline/text/PrintLines.h"
#include "pipeline/wholepage/PageLevels.h"

#include <algorithm>

namespace {

// It reaches far in both directions, covers little of that, and runs all round or is parted by no white row.
bool isBorder(int zone, RegionMerger& merger) {
    const PageGeometry& page = Eng_Page();
    const auto isHigh = [&](const PrintLine& line) { return heightOf(line) << Pg_ScaleLevelY(2) >= 2 * page.yDpi; };
    if (widthOf(zone) < 2 * page.xDpi || heightOf(zone) < 2 * page.yDpi) return false;
    const bool isRing = 5 * Pg_PolygonArea(outlineOf(zone)) > 4 * boxAreaOf(zone);
    if (!isRing && std::ranges::none_of(merger.printOf(zone).lines, isHigh)) return false;
    const PageImageDescriptor& map = Pg_LabelMap();
    const Box& box = outlineOf(zone).box;
    int64_t cells = 0;
    for (int y = box.top >> map.yShift; y <= box.bottom >> map.yShift; y++)
        cells += std::count(map.plane.wordRow(y), map.plane.wordRow(y) + map.width, zone);
    return (5 * cells << map.xShift << map.yShift) < boxAreaOf(zone);
}

// A punched hole, as a scanner with a dark lid shows it
bool isHole(int zone, const Bitmap& large) {
    constexpr int leastInk = 65; // percent; a disc has 78
    const PageGeometry& page = Eng_Page();
    const Box& box = outlineOf(zone).box;
    const bool isInMargin = box.right < page.xDpi || box.left > page.width - page.xDpi || box.bottom < page.yDpi;
    if (!isInMargin || widthOf(box) > page.xDpi / 2 || heightOf(box) > page.yDpi / 2) return false;
    const Bitmap print = partOf(large, Pg_BoxAtLevel(box, 2));
    const int core = (page.xDpi >> Pg_ScaleLevelX(2)) / 8;
    return !Bm_IsEmpty(erodedV(erodedH(print, core), core)) &&
           100 * Bm_CountPixels(print) >= leastInk * rectArea(Bm_InkBounds(print));
}

// A line that runs up the page, as the stamps of archives do beside a text. Read as a column, it would give rubbish.
bool runsUp(int zone, RegionMerger& merger) {
    const PageGeometry& page = Eng_Page();
    if (heightOf(zone) < page.yDpi || 2 * widthOf(zone) > page.xDpi) return false;
    int height = 0, ofWords = 0;
    for (const PrintLine& line : merger.printOf(zone).lines) {
        const bool isWord = heightOf(line) > 3 * widthOf(line) && heightOf(line) << Pg_ScaleLevelY(2) > page.yDpi / 6;
        height += heightOf(line);
        ofWords += isWord ? heightOf(line) : 0;
    }
    return 3 * ofWords > height;
}

} // namespace

void dropBorders(RegionMerger& merger, const Bitmap& large) {
    for (const int zone : Obj_Handles(Select::Zone))
        if (isBorder(zone, merger) || isHole(zone, large) || runsUp(zone, merger)) merger.drop(zone);
}
