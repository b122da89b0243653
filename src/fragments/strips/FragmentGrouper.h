#pragma once

// Finds text lines that are not straight, by linking their pieces in neighbouring strips of the zone; and tells how
// much of a zone is text, by how well it stands in lines.

#include "fragments/FragmentGroupRecord.h"
#include "fragments/RegionGroups.h"
#include "fragments/ZoneSkew.h"

struct StripZone;

struct TextRating {
    int text, certainty; // per cent
};

class FragmentGrouper {
public:
    // The skew is in degrees. Speckled: dots were to be left out of the zone.
    FragmentGrouper(const GroupLimits&, OCR::FragmentList& fragments, const ZoneMeasures&, double skew,
                    FragmentGroupList& output, bool isSpeckled = false);

    // False: the lines are straight and nothing was changed. True: they are in the output list.
    bool TryGroup();

    // Takes the fragments into lines whatever they are.
    TextRating run();

private:
    void deliver(StripZone&);
    TextRating TextZoneStatistics();

    const GroupLimits& limits;
    OCR::FragmentList& fragments;
    ZoneMeasures measures;
    double skew;
    FragmentGroupList& output;
    bool isSpeckled;
};
