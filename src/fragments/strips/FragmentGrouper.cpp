/*
 * Turns the loose fragments of a zone into line records sorted by their top. Both entry points
 * build a StripZone, take strip profiles, run findLines and end in deliver; TryGroup gives up
 * early on level lines and adds placeTheRest, while run accepts the lines as found and rates the
 * result.
 */
#include "fragments/strips/FragmentGrouper.h"

#include "fragments/bands/DeskewedRows.h"
#include "fragments/strips/StripSteps.h"

namespace {

// Lines must stand in the strips before AssignFragments can look them up there, and must hold
// their letters before sparse ones are absorbed and junctions are settled.
void findLines(StripZone& zone, const std::vector<RowProfile>& profiles) {
    SeedGroups(zone, profiles);
    LinkStrips(zone);
    AssignFragments(zone);
    AbsorbSparseRecords(zone);
    ResolveJunctions(zone);
}

// Letters that were cut, and lines that were joined, leave room for what found no place before.
void placeTheRest(StripZone& zone) {
    ShareSpanningFragments(zone);
    // Takes only what is still loose. The second call, after FinalMerge, is for fragments beside
    // lines that have grown since.
    AssignLeftovers(zone);
    FinalMerge(zone);
    AssignLeftovers(zone);
    ShareSpanningFragments(zone);
}

}

FragmentGrouper::FragmentGrouper(const GroupLimits& pageLimits, OCR::FragmentList& zoneFragments,
                                 const ZoneMeasures& zoneMeasures, double zoneSkew, FragmentGroupList& lines,
                                 bool speckled)
    : limits(pageLimits), fragments(zoneFragments), measures(zoneMeasures), skew(zoneSkew), output(lines),
      isSpeckled(speckled) {}

bool FragmentGrouper::TryGroup() {
    constexpr int fewestStrips = 3;
    constexpr double levelLines = 0.9;
    if (fragments.empty()) return false;
    StripZone zone(fragments, limits, measures, isSpeckled);
    if (zone.isSpeckled || zone.stripCount() < fewestStrips) return false;
    const std::vector<RowProfile> profiles = BuildStripProfiles(zone);
    if (MeasureAlignment(profiles) >= levelLines) return false;
    findLines(zone, profiles);
    placeTheRest(zone);
    deliver(zone);
    return true;
}

TextRating FragmentGrouper::run() {
    if (fragments.empty()) return {0, 100};
    StripZone zone(fragments, limits, measures, isSpeckled);
    if (zone.smallInk > zone.largeInk) return {0, 50};
    findLines(zone, BuildStripProfiles(zone));
    deliver(zone);
    return TextZoneStatistics();
}

void FragmentGrouper::deliver(StripZone& zone) {
    for (const WorkingGroupRecord& found : zone.groups) {
        // Lines that gave all their fragments to others are still in the list.
        if (found.fragments.empty()) continue;
        FragmentGroupRecord& line = output.records.emplace_back();
        line.main.assign(found.fragments.begin(), found.fragments.end());
        Frag_SortListByLeft(line.main);
        const RowRange rows = deskewedRows(found.fragments);
        const Box box = line.main.getBoundingBox();
        line.claimTop = line.bandStart = line.topRow = rows.top;
        line.claimBottom = line.bandEnd = line.bottomRow = rows.bottom;
        line.left = box.left;
        line.right = box.right;
    }
    // Sorts the whole output, with any records that were in it before.
    output.records.sort([](const auto& a, const auto& b) { return a.claimTop < b.claimTop; });
}
