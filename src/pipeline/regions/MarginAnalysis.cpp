// Text that reaches into a margin of the page with what a scanner finds there: cut letters of the facing page, worn and
// dirty edges.

#include "engine/ObjectTable.h"
#include "engine/PageImage.h"
#include "imaging/Median.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/components/ComponentRecords.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "imaging/rects/RectList.h"
#include "imaging/scaling/FixedPointTrigonometry.h"
#include "pipeline/outlines/OutlineGeometry.h"
#include "pipeline/outlines/OutlinePainting.h"
#include "pipeline/regions/ObjectPainting.h"
#include "pipeline/regions/RegionSearch.h"
#include "pipeline/text/ObjectRunStats.h"
#include "pipeline/wholepage/PageLevels.h"

#include <algorithm>

namespace {

// A page that was straightened was turned about its middle: what stood upright on the scan leans.
struct Lean {
    double sine;
    int middleRow;

    int leaning(int x, int y) const { return int(x + (middleRow - y) * sine); }
    int upright(int x, int y) const { return int(x - (middleRow - y) * sine); }
};

struct PageSide {
    int name;               // of MarginSide
    int edge, inward;       // its last column, and the direction from there: 1 or -1
    int margin, nearMargin; // the first columns that lie no more in the margin, or near it

    bool isBeyond(int column, int limit) const { return inward * column < inward * limit; }
    int outermost(int a, int b) const { return isBeyond(a, b) ? a : b; }
    int outerColumn(const Box& box) const { return inward > 0 ? box.left : box.right; }
};

// The inch of the page at this side, as far as the zone goes up and down. None when the zone keeps off the margin.
std::vector<Outline> stripsAt(const PageSide& side, const Box& zone, const Lean& lean) {
    std::vector<Outline> strips;
    const auto add = [&](int outer, int innerAtTop, int innerAtBottom) {
        strips.push_back(
            {.corners = {
                 {outer, zone.top}, {innerAtTop, zone.top}, {innerAtBottom, zone.bottom}, {outer, zone.bottom}}});
        Pg_OutlineBox(strips.back());
    };
    const int outer = side.outerColumn(zone), inner = side.edge + side.inward * Eng_Page().xDpi;
    const int onScan = side.outermost(lean.upright(outer, zone.top), lean.upright(outer, zone.bottom));
    if (side.isBeyond(outer, side.margin)) add(outer, inner, inner);
    if (lean.sine != 0 && side.isBeyond(onScan, side.margin))
        add(side.edge, lean.leaning(inner, zone.top), lean.leaning(inner, zone.bottom));
    return strips;
}

struct ZoneLines {
    int height, count, rows; // rows: of all of them
    int strokeWidth, strokeHeight;
};

ZoneLines linesOf(const RegionObject& zone) {
    const PageGeometry& page = Eng_Page();
    const int zoneHeight = Box_Height(zone.outline.box), usualHeight = std::max(page.yDpi / 6, 1);
    const ObjectRunStats stats = zone.runStats ? *zone.runStats : ObjectRunStats{};
    const int strokeHeight = stats.strokeLength * page.yDpi / page.xDpi;
    if (stats.lineHeight < 1 || stats.lineCount < 1)
        return {usualHeight, std::max(zoneHeight / (2 * usualHeight), 1), zoneHeight / 2, stats.strokeLength,
                strokeHeight};
    return {stats.lineHeight, stats.lineCount, std::min(zoneHeight, stats.lineHeight * stats.lineCount),
            stats.strokeLength, strokeHeight};
}

// Ink beyond the first three sizes is no print. Large is what exceeds one of the others.
struct InkSizes {
    int greatestHeight, leastHeight, leastWidth;
    int largeHeight, largeWidth;
};

InkSizes inkSizesIn(const Box& zone, const ZoneLines& lines) {
    const int x = Eng_Page().xDpi, y = Eng_Page().yDpi;
    const int strokeWidth = lines.strokeWidth, strokeHeight = lines.strokeHeight;
    if (Box_Width(zone) < x)
        return {2 * y, strokeHeight, strokeWidth, std::max(y / 24, strokeHeight), std::max(x / 24, strokeWidth)};
    const int greatest = std::max({lines.height, Box_Height(zone) / lines.count, y / 4});
    const int severalWidths = std::min(5 * strokeWidth, lines.height / 5);
    if (Box_Width(zone) < 3 * x)
        return {greatest, strokeHeight, strokeWidth, std::max(std::min(5 * strokeHeight, lines.height / 4), y / 24),
                std::max(severalWidths, x / 24)};
    return {greatest, 2 * strokeHeight, 2 * strokeWidth, std::max(std::min(5 * strokeHeight, lines.height / 2), y / 20),
            std::max(severalWidths, x / 20)};
}

// What one side of a zone is measured with
struct MarginMeasure {
    const PageSide& side;
    const InkSizes& sizes;
    const Lean& lean;
};

// On the page
struct MarginInk {
    RectList inMargin, largeNearMargin, large;
};

void Pg_ClassifyMarginComponent(const Box& ink, const MarginMeasure& measure, MarginInk& found) {
    const auto& [side, sizes, lean] = measure;
    const int width = Box_Width(ink), height = Box_Height(ink);
    if (height > sizes.greatestHeight || height < sizes.leastHeight || width < sizes.leastWidth) return;
    const int outer = side.outerColumn(ink);
    const int column = side.outermost(outer, lean.upright(outer, ink.top + height / 2));
    const bool isLarge = height > sizes.largeHeight || width > sizes.largeWidth;
    if (side.isBeyond(column, side.margin)) found.inMargin.push_back(ink);
    if (isLarge && side.isBeyond(column, side.nearMargin)) found.largeNearMargin.push_back(ink);
    if (isLarge) found.large.push_back(ink);
}

using MarkedRows = std::vector<bool>; // of the page

MarkedRows Pg_MarkComponentRows(const RectList& components) {
    MarkedRows rows(Eng_Page().height);
    for (const Box& box : components) std::fill(rows.begin() + box.top, rows.begin() + box.bottom + 1, true);
    return rows;
}

int Pg_CountMarkedRows(const MarkedRows& rows, const Box& between) {
    return int(std::count(rows.begin() + between.top, rows.begin() + between.bottom + 1, true));
}

RectList Pg_ComponentsOnMarkedRows(RectList components, const MarkedRows& rows) {
    std::erase_if(components, [&](const Box& box) { return !Pg_CountMarkedRows(rows, box); });
    return components;
}

// What the zone covers of the strips, at the middle scale
struct StripArea {
    Box onPage;
    Bitmap cells;
    Placement place;

    StripArea(int zone, const std::vector<Outline>& strips) {
        for (const Outline& strip : strips) Box_Union(onPage, strip.box);
        onPage = clipped(onPage, wholeOf(Eng_Page()));
        const Box box = Pg_BoxAtLevel(onPage, 1);
        place = atLevel(1, {box.left, box.top});
        cells = Bm_Create(Box_Width(box), Box_Height(box));
        for (const Outline& strip : strips) Pg_FillOutlinePolygon(strip, cells, place);
        Bitmap covered = blankLike(cells);
        Pg_PaintObject(covered, zone, place);
        cells = common(cells, covered);
    }

    Bitmap painted(const RectList& rects) const {
        Bitmap image = blankLike(cells);
        Pg_PaintRectList(rects, image, place);
        return image;
    }
};

MarginInk inkIn(const StripArea& area, bool isLightPrint, const MarginMeasure& measure) {
    const CcrObject components = Ccr_CreateForBitmap(
        Eng_PageImage(), area.cells, {Pg_ScaleLevelX(1), Pg_ScaleLevelY(1), area.place.x0, area.place.y0},
        {.ofGaps = isLightPrint});
    MarginInk found;
    for (const CcrComponent& component : components.components)
        Pg_ClassifyMarginComponent(boxOf(component), measure, found);
    return found;
}

// Letters grow together to lines. Those that hold the evidence count, unless they are short; what the edge of the strip
// cuts may go on.
int rowsOfLines(const RectList& evidence, const RectList& large, const StripArea& area) {
    const int letter = medianOf(large, Box_Height), shift = Pg_ScaleLevelX(1);
    const Bitmap lines = joinedH(area.painted(large), std::max(Eng_Page().xDpi >> (shift + 3), 3 * letter >> shift));
    const Bitmap white = joinedH(inverted(lines), std::min(lines.width / 2, 4 * letter >> shift));
    const Bitmap found = connectedTo(area.painted(evidence), inverted(white), FillMode::Connected8);
    const std::vector<int> ink = Bm_RowPixelCounts(found, wholeOf(found));
    return int(std::ranges::count_if(ink, [](int pixels) { return pixels > 0; })) << Pg_ScaleLevelY(1);
}

// How many rows of the page hold large ink near the margin, beside ink that lies in it
int Pg_MarginStripCoverage(const RegionObject& zone, const std::vector<Outline>& strips, const MarginMeasure& measure) {
    const StripArea area(zone.handle, strips);
    const MarginInk ink = inkIn(area, zone.mark == ObjectMark::Inverted, measure);
    const RectList evidence = Pg_ComponentsOnMarkedRows(ink.largeNearMargin, Pg_MarkComponentRows(ink.inMargin));
    if (evidence.empty()) return 0;
    if (Box_Width(zone.outline.box) > 2 * Eng_Page().xDpi) return rowsOfLines(evidence, ink.large, area);
    return Pg_CountMarkedRows(Pg_MarkComponentRows(evidence), area.onPage);
}

int noisySides(const RegionObject& zone, std::initializer_list<PageSide> sides, const Lean& lean) {
    const Box& box = zone.outline.box;
    int noisy = MarginSide::None;
    if (isEmpty(box)) return noisy;
    const ZoneLines lines = linesOf(zone);
    const InkSizes sizes = inkSizesIn(box, lines);
    const int weight = std::clamp(24 * Eng_Page().xDpi / Box_Width(box), 3, 8); // less is enough in a narrow zone
    for (const PageSide& side : sides) {
        const std::vector<Outline> strips = stripsAt(side, box, lean);
        if (!strips.empty() && weight * Pg_MarginStripCoverage(zone, strips, {side, sizes, lean}) > lines.rows)
            noisy |= side.name;
    }
    return noisy;
}

} // namespace

void Pg_AnalyseRegionGeometry(int skew, int leftLimit, int rightLimit) {
    const PageGeometry& page = Eng_Page();
    const int nearby = page.xDpi / 6;
    int sine = 0;
    Ip_FxpSin(skew, sine);
    const Lean lean{sine / 32768.0, page.height / 2};
    const PageSide left{MarginSide::Left, 0, 1, leftLimit, leftLimit + nearby},
        right{MarginSide::Right, page.width - 1, -1, rightLimit, rightLimit - nearby};
    for (const int zone : Obj_Handles(Select::Zone)) {
        const int noisy = noisySides(*Obj_At(zone), {left, right}, lean);
        Obj_SetAttr(zone, ObjectAttribute::MarginSides, noisy);
        if (noisy) Obj_SetAttr(zone, ObjectAttribute::Class, Select::Excluded);
    }
}
