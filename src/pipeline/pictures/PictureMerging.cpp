/*
 * Merges pictures in the object table with each other and with the zones and rulings that belong
 * to them. Pg_MergeNonTextRegions compares pictures in pairs, the larger one taking the smaller.
 * Pg_AbsorbIntoNonText prepares one PictureLabels from the masks of the pass and lets it judge the
 * regions for picture after picture, by size, overlap and the ink that inkIn counts. A merge
 * changes the table, so outlines are looked up again and later regions meet the grown picture.
 */
#include "engine/ObjectTable.h"
#include "engine/PageGeometry.h"
#include "imaging/bitmap/BitCounts.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/bitmap/StructuringElement.h"
#include "imaging/rects/RectList.h"
#include "imaging/runs/RunSmoothing.h"
#include "pipeline/LayoutSteps.h"
#include "pipeline/PassImages.h"
#include "pipeline/outlines/OutlineGeometry.h"
#include "pipeline/regions/ObjectPainting.h"
#include "pipeline/regions/RegionMerging.h"
#include "pipeline/wholepage/PageLevels.h"

#include <algorithm>

namespace {

using Area = decltype(Outline::box);

// On a mask at a level, as pixels of the page. Nothing is on a mask that was not made.
int64_t inkIn(const Bitmap& mask, const Area& box, int level) {
    if (!mask) return 0;
    const int columnShift = Pg_ScaleLevelX(level), rowShift = Pg_ScaleLevelY(level);
    int64_t ink = 0;
    for (int y = box.top >> rowShift; y <= box.bottom >> rowShift; y++)
        ink += inkInRange(mask.row(y), box.left >> columnShift, box.right >> columnShift);
    // With both shifts at 2, 100 pixels of the mask count as 1600 of the page, so that results
    // compare with areas.
    return ink << columnShift << rowShift;
}

// Its area with gaps of up to four inches closed, at half the middle scale
Bitmap filledAreas(const Bitmap& mask) {
    Bitmap areas = halved(mask);
    Bm_FilterRunsV(areas, areas, 4 * Eng_Page().yDpi >> Pg_ScaleLevelY(0), Outside::Blank);
    Bm_FilterRunsH(areas, areas, 4 * Eng_Page().xDpi >> Pg_ScaleLevelX(0), Outside::Blank);
    return areas;
}

// Draws small regions into the pictures that they lie in: labels, pieces of lines, dirt of a photo.
class PictureLabels {
public:
    // Only a reference is kept, so the images must outlive this object. The member images is
    // declared before dark, and is thus set when dark's initializer reads it.
    explicit PictureLabels(const PassImages& passImages) : images(passImages), dark(filledAreas(images.pictures)) {
        if (!images.drawings) return;
        const Strel& square = fixedElement(FixedElement::Square6);
        add(dark, dilated(dilated(filledAreas(images.drawings), square), square));
    }

    void join(int picture, RegionMerger& merger) const {
        if (isMostlyText(outlineOf(picture))) return;
        for (const int objectClass : {Select::Zone, Select::HorizontalRuling, Select::VerticalRuling})
            for (const int region : Obj_Handles(objectClass)) {
                if (!Pg_ObjectBoxesIntersect(picture, region)) continue;
                if (!belongsTo(region, picture) || isLine(region)) continue;
                const Outline merged = Pg_MergeOutlines(outlineOf(picture), outlineOf(region), false);
                // The merged box can take in text that neither part held, so it is judged anew:
                // not mostly text, and either dark or without text.
                if (!isMostlyText(merged) && (isDark(merged) || !Pg_LayoutSteps().hasText(merged)))
                    merger.merge(picture, region, merged);
            }
    }

private:
    bool isMostlyText(const Outline& outline) const {
        const int64_t text = inkIn(images.text, outline.box, 1);
        // At 300 dpi more than 720000 pixels of text are too many in any case. Below that, 30000
        // of text against 100000 of picture ink is mostly text, since 120000 is more.
        return text > 8 * squareInch || 4 * text > inkIn(images.pictures, outline.box, 1);
    }

    bool isLine(int region) const {
        return Obj_At(region)->objectClass == Select::Zone &&
               2 * inkIn(images.lines, outlineOf(region).box, 1) > boxAreaOf(region);
    }

    bool isDark(const Outline& outline) const { return 3 * inkIn(dark, outline.box, 0) > rectArea(outline.box); }

    // Wide around text rather than filled by a picture
    static bool isBroad(int picture) {
        const ZonesExtent zones = zonesExtent();
        // A polygon of 500 in a box of 1000 is broad, 5000 being less than 6000. So is a picture
        // that takes over 80 percent of the zones' height and 90 percent of their width.
        return 10 * Pg_PolygonArea(outlineOf(picture)) < 6 * boxAreaOf(picture) ||
               (10 * heightOf(picture) > 8 * zones.height && 10 * widthOf(picture) > 9 * zones.width);
    }

    // A line above or below the picture, found as one region with the dots of its bright edge
    bool hasCaption(int region, int picture) const {
        const Area &text = outlineOf(region).box, &photo = outlineOf(picture).box;
        return widthOf(region) > page.xDpi &&
               std::max(photo.top - text.top, text.bottom - photo.bottom) > page.yDpi / 12;
    }

    bool belongsTo(int region, int picture) const {
        const int width = widthOf(region), height = heightOf(region);
        const bool isInside = Pg_OutlineInside(outlineOf(region), outlineOf(picture));
        // A broad picture may surround real text, so it takes just inner regions that are small:
        // at 300 dpi under 150 pixels wide or at most 30 high.
        if (isBroad(picture)) return isInside && (width < page.xDpi / 2 || height <= page.yDpi / 10);
        if (isInside) return true;
        const int64_t area = Pg_PolygonArea(outlineOf(region));
        if (Obj_At(region)->objectClass == Select::VerticalRuling && height > 3 * page.yDpi) return false;
        if (sharedArea(region, picture) * 100 <= 70 * boxAreaOf(region) || hasCaption(region, picture)) return false;
        // At 300 dpi a full region 250 wide and 200 high is too large for the first two tests, but
        // joins by the third: its 50000 pixels are less than a square inch of 90000.
        return width < page.xDpi / 2 || height < page.yDpi / 8 || (width < page.xDpi && area < squareInch) ||
               (2 * area < boxAreaOf(region) && area < 10 * squareInch);
    }

    const PassImages& images;
    Bitmap dark;
    const PageGeometry& page = Eng_Page();
    const int64_t squareInch = int64_t(page.xDpi) * page.yDpi;
};

} // namespace

void Pg_MergeNonTextRegions(RegionMerger& merger) {
    const std::vector<int> pictures = largestFirst(Obj_Handles(Select::Picture));
    const int zonesWidth = zonesExtent().width;
    for (size_t i = 0; i < pictures.size(); i++) {
        const int picture = pictures[i];
        // Handle and width are read again on each turn: the picture may have gone into a larger
        // one, or have grown. With zones 2400 wide, it stops taking others at 1600.
        for (size_t k = i + 1; k < pictures.size() && Obj_At(picture) && 3 * widthOf(picture) < 2 * zonesWidth; k++) {
            const int other = pictures[k];
            if (Obj_At(other) && (sharedArea(picture, other) * 100 >= boxAreaOf(other) * 75 ||
                                  Pg_OutlineInside(outlineOf(other), outlineOf(picture))))
                merger.merge(picture, other);
        }
    }
}

void Pg_AbsorbIntoNonText(RegionMerger& merger, const PassImages& images) {
    const std::vector<int> pictures = Obj_Handles(Select::Picture);
    if (pictures.empty()) return;
    const PictureLabels labels(images);
    for (const int picture : pictures) labels.join(picture, merger);
}
