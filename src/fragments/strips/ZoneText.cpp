/*
 * Decides whether an outlined zone holds text by extracting its ink as fragments, grouping them
 * into lines and comparing the rating with two limits. The outline becomes a mask at a reduced
 * page level, and the skew is estimated before grouping, which needs it.
 */
#include "fragments/strips/ZoneText.h"

#include "engine/RegionObject.h"
#include "fragments/ComponentExtraction.h"
#include "fragments/strips/FragmentGrouper.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/BitmapMeasures.h"
#include "pipeline/outlines/OutlinePainting.h"
#include "pipeline/wholepage/PageLevels.h"

bool Zone_CheckZoneText(const Outline& outline) {
    constexpr int leastText = 76, leastCertainty = 51;
    const int columnShift = Pg_ScaleLevelX(1), rowShift = Pg_ScaleLevelY(1);
    const int left = outline.box.left >> columnShift, top = outline.box.top >> rowShift;
    // Both edges belong to the box. They are shifted before subtracting: left 5 and right 10 at
    // shift 1 become 2 and 5, so 4 columns.
    Bitmap area = Bm_Create((outline.box.right >> columnShift) - left + 1, (outline.box.bottom >> rowShift) - top + 1);
    Pg_FillOutlinePolygon(outline, area, {left, top, -columnShift, -rowShift});
    auto mask = std::make_shared<RunList>();
    Bm_ToRunList(area, *mask);
    // A mask without rows leaves nothing to extract.
    if (mask->rowCount == 0) return false;

    FragmentSource source;
    Frag_InitSource(source, Eng_PageSpanAllocator(), Connectivity::Four);
    Frag_SetSourceBitmap(source, std::move(mask), columnShift, rowShift, left, top);
    OCR::FragmentVector found;
    Frag_ExtractComponents(source, found, ScanMode::WithRuns);
    const double skew = Dk_EstimateZoneSkew(found);
    OCR::FragmentList fragments(found.begin(), found.end());
    FragmentGroupList lines;
    const TextRating rating =
        FragmentGrouper(groupLimits(), fragments, Dk_ZoneMeasures(fragments, skew), skew, lines).run();
    return rating.text >= leastText && rating.certainty >= leastCertainty;
}
