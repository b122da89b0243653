#include "fragments/ZoneDecomposition.h"

#include "engine/RegionObject.h"
#include "fragments/DKDecomposer.h"
#include "fragments/FragmentMeasures.h"
#include "fragments/GroupMetrics.h"
#include "fragments/bands/LargePrint.h"
#include "fragments/strips/FragmentGrouper.h"

#include <algorithm>

DKDecomposer::DKDecomposer(const GroupLimits& limits, double zoneSkew, int zoneHandle, FragmentGroupList& lines)
    : zone(zoneHandle), plainZone(Obj_At(zoneHandle)->type == ObjectType::Text), groups(lines), skew(zoneSkew),
      xDpi(limits.xDpi), yDpi(limits.yDpi), rowsPerMm(std::max(limits.yDpi / 25, 1)), speckHeight(limits.speckHeight),
      minLineHeight(limits.smallHeight), maxLineHeight(limits.tallestLine) {}

namespace {

void findLines(DKDecomposer& zone) {
    // Wavy or bent lines show only strip by strip, straight ones best over their whole length.
    const bool isSpeckled = Obj_At(zone.zone)->flags & ObjectFlag::DropSpecks;
    FragmentGrouper grouper(groupLimits(), zone.mainList, zone.measures, zone.skew, zone.groups, isSpeckled);
    if (grouper.TryGroup()) return;
    zone.Decompose();
    zone.FragmentPass();
}

// By themselves, as no rows part them from the lines beside them.
FragmentGroupList linesOfLargePrint(DKDecomposer& zone) {
    FragmentGroupList lines;
    DKDecomposer large(groupLimits(), zone.skew, zone.zone, lines);
    large.mainList = Dk_TakeLargePrint(zone.mainList, zone.minLineHeight);
    large.measures = zone.measures;
    large.Decompose();
    large.FragmentPass();
    for (FragmentGroupRecord& line : lines.records) line.stats.isLargePrint = true;
    return lines;
}

void putAmong(FragmentGroupList& lines, FragmentGroupList& others) {
    while (!others.records.empty()) {
        const auto line = others.records.begin();
        const auto isBehind = [&](const FragmentGroupRecord& other) {
            return other.left > line->right && other.bottomRow > line->topRow && other.topRow < line->bottomRow;
        };
        const auto next = std::ranges::find_if(lines.records, [&](const FragmentGroupRecord& other) {
            return other.topRow > line->topRow || isBehind(other);
        });
        line->stats.isItemNumber =
            line->main.size() <= mostFiguresOfItem && next != lines.records.end() && isBehind(*next);
        lines.records.splice(next, others.records, line);
    }
}

}

void Grp_DecomposeZone(int handle, OCR::FragmentVector& fragments, FragmentGroupList& lines) {
    dropFrames(fragments);
    const double skew = Dk_EstimateZoneSkew(fragments);
    DKDecomposer decomposer(groupLimits(), skew, handle, lines);
    decomposer.ReanalyseFragments(fragments);
    if (const int height = Frag_UsualHeight(decomposer.mainList))
        decomposer.minLineHeight = std::clamp(3 * height / 4, decomposer.minLineHeight / 2, decomposer.minLineHeight);
    decomposer.measures = Dk_ZoneMeasures(decomposer.mainList, skew);
    FragmentGroupList largePrint = linesOfLargePrint(decomposer);
    findLines(decomposer);
    putAmong(lines, largePrint);

    for (FragmentGroupRecord& line : lines.records) {
        line.zone = handle;
        Grp_ComputeLineMetrics(line, float(skew));
    }
    Dk_CleanGroups(lines, decomposer.xDpi, decomposer.yDpi);
    decomposer.SplitWideFragments();
    decomposer.PostPass();
}
