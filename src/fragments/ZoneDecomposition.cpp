#include "fragments/ZoneDecomposition.h"

#include "engine/RegionObject.h"
#include "fragments/DKDecomposer.h"
#include "fragments/GroupMetrics.h"
#include "fragments/strips/FragmentGrouper.h"

DKDecomposer::DKDecomposer(const GroupLimits& limits, double zoneSkew, int zoneHandle, FragmentGroupList& lines)
    : zone(zoneHandle), plainZone(Obj_At(zoneHandle)->type == ObjectType::Text), groups(lines), skew(zoneSkew),
      xDpi(limits.xDpi), yDpi(limits.yDpi), rowsPerMm(std::max(limits.yDpi / 25, 1)), speckHeight(limits.speckHeight),
      minLineHeight(limits.smallHeight), maxLineHeight(limits.tallestLine) {}

void Grp_DecomposeZone(int handle, OCR::FragmentVector& fragments, FragmentGroupList& lines) {
    const double skew = Dk_EstimateZoneSkew(fragments);
    DKDecomposer decomposer(groupLimits(), skew, handle, lines);
    decomposer.ReanalyseFragments(fragments);
    decomposer.measures = Dk_ZoneMeasures(decomposer.mainList, skew);

    // Wavy or bent lines show only strip by strip, straight ones best over their whole length.
    const bool isSpeckled = Obj_At(handle)->flags & ObjectFlag::DropSpecks;
    FragmentGrouper grouper(groupLimits(), decomposer.mainList, decomposer.measures, skew, lines, isSpeckled);
    if (!grouper.TryGroup()) {
        decomposer.Decompose();
        decomposer.FragmentPass();
    }

    for (FragmentGroupRecord& line : lines.records) {
        line.zone = handle;
        Grp_ComputeLineMetrics(line, float(skew));
    }
    Dk_CleanGroups(lines, decomposer.xDpi, decomposer.yDpi);
    decomposer.SplitWideFragments();
    decomposer.PostPass();
}
