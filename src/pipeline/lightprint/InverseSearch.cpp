/*
 * Finds dark blocks of the page that carry light print and returns them as one bitmap at the
 * middle scale. For connected ink in a block groundOf rebuilds the ground, which has to pass tests
 * for shape, wide holes and darkness before holdsLightPrint sorts it into light or others. Grounds
 * hardly higher than words are dropped, and the light ones draw in neighbouring cells from the
 * others. The masks that the tests share are made once, in the constructor.
 */
#include "pipeline/lightprint/InverseSearch.h"

#include "engine/PageImage.h"
#include "engine/RunControl.h"
#include "imaging/bitmap/BitmapMeasures.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/bitmap/RectangleRasterOperation.h"
#include "imaging/bitmap/ReducedMask.h"
#include "imaging/bitmap/StructuringElement.h"
#include "imaging/components/ComponentRecords.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/RectList.h"
#include "imaging/runs/RunPainting.h"
#include "pipeline/lightprint/DarkBlocks.h"
#include "pipeline/text/PrintLines.h"

#include <algorithm>
#include <cstdlib>
#include <utility>
#include <vector>

namespace {

constexpr int leastDark = 56; // per cent

class InverseSearch {
public:
    InverseSearch(const Bitmap& darkBlocks, const ReductionShifts& reduction)
        : blocks(darkBlocks), page(Eng_PageImage()), shifts(reduction), inchX(Eng_Page().xDpi >> shifts.x),
          inchY(Eng_Page().yDpi >> shifts.y) {
        // notSolid leaves out only places whose four pixels are all solid, while partlySolid takes
        // those with at least one. A place with two solid pixels is in both.
        const Bitmap solid = solidInkLarge(page, shifts);
        notSolid = inverted(halved(solid, 4));
        partlySolid = halved(solid);
        withoutSolid = inverted(halved(partlySolid));
    }

    Bitmap run() {
        std::vector<DarkGroundPart> light, others;
        const int lowest = Eng_Page().yDpi / 16; // of the least print
        const CcrObject dark =
            Ccr_CreateForBitmap(page, blocks, {shifts.x, shifts.y}, {.minWidth = lowest, .minHeight = lowest});
        for (const CcrComponent& component : dark.components) {
            Eng_CheckCancelWithPoll();
            DarkGroundPart part = groundOf(component);
            // The order counts: losesWideHoles cuts the holes from part.area, so darkness and
            // holdsLightPrint measure what is left.
            if (!part.area || !isSolid(part) || !losesWideHoles(part) || darkness(part) < leastDark) continue;
            (holdsLightPrint(part, notSolid, shifts) ? light : others).push_back(std::move(part));
        }
        if (light.empty()) return {};
        const int words = heightOfOtherPrint(); // no ground either where their letters touch
        const auto isWord = [=](const DarkGroundPart& part) { return part.leastSide < 5 * words / 4; };
        std::erase_if(light, isWord);
        std::erase_if(others, isWord);
        // The list grows while it is walked, hence the index: a cell that was drawn in draws in
        // its own neighbours, so a whole row can follow from one light cell. The exchange leaves
        // an empty area behind, which isNextCell refuses, so no cell is taken twice.
        for (size_t i = 0; i < light.size(); i++)
            for (DarkGroundPart& other : others)
                if (isNextCell(light[i].box, other)) light.push_back(std::exchange(other, {}));
        Bitmap areas = light.empty() ? Bitmap() : blankLike(blocks);
        for (const DarkGroundPart& part : light)
            Bm_LibRasterOp(part.area, wholeOf(part.area), areas, {part.box.left, part.box.top}, RasterFunction::Or);
        return areas;
    }

private:
    int heightOfOtherPrint() const {
        Bitmap others = copyOf(page);
        const Bitmap pictures = openedV(openedH(blocks, inchX / 6), inchY / 6);
        Bm_CombineReducedMask(others, pictures, shifts.x, shifts.y, RasterCode::AndNot);
        // Frames to write in are as wide as all words together, and higher.
        const Bitmap rulings = united(openedH(others, Eng_Page().xDpi / 2), openedV(others, Eng_Page().yDpi / 2));
        return heightOfWords(without(others, rulings));
    }

    // The component with its holes filled; no area when it is but a thin part of its block
    DarkGroundPart groundOf(const CcrComponent& component) const {
        DarkGroundPart part{.area = {},
                            .box = Pg_BoxAtLevel(boxOf(component), 1),
                            .leastSide = std::min(component.width, component.height)};
        const Bitmap block = partOf(blocks, part.box);
        Bitmap seed = blankLike(block);
        // The seed goes into row 0 of the box, so its column must belong to the component's top
        // row. Column 403 with a shift of 2 and a box that starts at 90 gives 100 - 90 = 10.
        const int seedX = (component.seedColumn >> shifts.x) - part.box.left;
        Bm_SetBitRange(seed.row(0), seedX, seedX);
        const Bitmap ground = connectedTo(seed, block, FillMode::Connected8);
        // With shifts of 2 and 2, a ground of 1000 pixels stands for 16000 of the page, and a
        // component with fewer than 3200 is refused.
        if (5 * component.pixels < Bm_CountPixels(ground) << (shifts.x + shifts.y)) return part;
        part.area = withoutHoles(joinedH(ground, inchX / 16));
        // Letters close to its edge have dented it.
        add(part.area, common(joinedV(part.area, inchY / 16), partOf(partlySolid, part.box)));
        return part;
    }

    // Three eighths of an inch each way: a picture or a box on the ground
    Bitmap wideHolesIn(const DarkGroundPart& part) const {
        Bitmap holes = halved(part.area);
        const Box& box = part.box;
        // The holes of part.area are filled, so a picture shows only as a place without solid ink.
        holes = common(holes, partOf(withoutSolid, {.left = box.left / 2,
                                                    .top = box.top / 2,
                                                    .right = box.left / 2 + holes.width - 1,
                                                    .bottom = box.top / 2 + holes.height - 1}));
        return openedV(openedH(holes, 9 * (inchX / 2) / 24), 9 * (inchY / 2) / 24);
    }

    // False: it is but the frame of its holes.
    bool losesWideHoles(DarkGroundPart& part) const {
        const Bitmap holes = wideHolesIn(part);
        if (Bm_IsEmpty(holes)) return true;
        part.holdsPictures = true;
        const int64_t all = Bm_CountPixels(part.area);
        // This changes the part even if it is then refused. Of 10000 pixels more than 5000 must
        // remain.
        remove(part.area, doubled(holes));
        return 2 * Bm_CountPixels(part.area) > all;
    }

    // But for the stubs of rulings. Heavy letters that hang together are not; bars and cells for print, whatever their
    // shape as a whole, have long runs of ink.
    bool isSolid(const DarkGroundPart& part) const {
        const Bitmap ground = opened(part.area, fixedElement(FixedElement::Square3));
        const Bitmap hull = joinedH(joinedV(ground, inchY), inchX),
                     bars = openedH(common(ground, partOf(partlySolid, part.box)), 2 * inchX / 5);
        const int64_t all = Bm_CountPixels(ground);
        // Either the hull is at most a ninth larger than the ground, as 10000 against 9000, or
        // more than half of the ground lies in bars at least two fifths of an inch long.
        return 90 * Bm_CountPixels(hull) <= 100 * all || 2 * Bm_CountPixels(bars) > all;
    }

    // In per cent
    int64_t darkness(const DarkGroundPart& part) const {
        RunList runs;
        Bm_ToRunList(part.area, runs);
        const int64_t ink = Pg_CountObjectRunPixels(&runs, page, -(part.box.left << shifts.x),
                                                    -(part.box.top << shifts.y), shifts.x, shifts.y);
        // With shifts of 2 and 2, an area of 1000 pixels is 16000 on the page, and 8960 of ink
        // among them make 56, just enough.
        return 100 * ink / (Bm_CountPixels(part.area) << (shifts.x + shifts.y));
    }

    // Cells of a table may hold too little print to tell, or none.
    bool isNextCell(const Box& cell, const DarkGroundPart& other) const {
        constexpr int slack = 2;
        const Box& box = other.box;
        const auto areEven = [&](int Box::*first, int Box::*last) {
            return std::abs(cell.*first - box.*first) <= slack && std::abs(cell.*last - box.*last) <= slack;
        };
        // In a column the other may not be higher than the light cell, but for the slack, or a
        // tall dark block below a heading of the same width would be drawn in.
        const bool isInRow = areEven(&Box::top, &Box::bottom),
                   isInColumn = areEven(&Box::left, &Box::right) && Box_Height(box) <= Box_Height(cell) + slack;
        return other.area && (isInRow || isInColumn) && Rect_Intersects(grownBy(cell, 2 * slack), box);
    }

    const Bitmap& blocks;
    const Bitmap& page;
    const ReductionShifts shifts;
    const int inchX, inchY;
    Bitmap notSolid, partlySolid; // at the middle scale
    Bitmap withoutSolid;          // at half of it
};

} // namespace

Bitmap Pg_FindInverseAreas(const Bitmap& large, const Bitmap& ink, const Bitmap& zones, const PassSettings& settings) {
    const Bitmap blocks = findDarkBlocks(large, ink, zones, settings.shifts);
    return blocks ? InverseSearch(blocks, settings.shifts).run() : Bitmap();
}
