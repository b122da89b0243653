#pragma once

// A zone cut into upright strips at columns with little ink, and the text lines that pass through them. Lines that bend
// or slant are nearly level within a strip.

#include "fragments/FragmentContainers.h"
#include "fragments/RegionGroups.h"
#include "fragments/ZoneSkew.h"
#include "fragments/strips/RowProfile.h"
#include "fragments/strips/WorkingGroupRecord.h"

#include <deque>
#include <vector>

struct StripRecord {
    int start, end;                          // columns
    std::vector<WorkingGroupRecord*> groups; // its lines from top to bottom
};

struct StripZone {
    OCR::FragmentList& fragments; // what no line has taken yet
    int xDpi, yDpi;
    ZoneMeasures measures;
    int minLineHeight, maxLineHeight; // lower ink is a dot or an accent, taller ink no letter
    int medianWidth = 0, medianHeight = 0, medianRowInk = 0;
    int64_t smallInk = 0, largeInk = 0; // in fragments up to a 25th of an inch high, and in taller ones
    bool isSpeckled;                    // most of its ink may be dirt
    int left = 0, right = 0;
    std::vector<StripRecord> strips;
    std::deque<WorkingGroupRecord> groups;

    // Measures the fragments and makes the strips. Speckled: dots were to be left out of the zone.
    StripZone(OCR::FragmentList&, const GroupLimits&, const ZoneMeasures&, bool isSpeckled);

    int StripOf(int column) const;
    int stripCount() const { return int(strips.size()); }
    int StripOfFirstPoint(const WorkingGroupRecord& line) const { return StripOf(line.firstPoint().column); }
    int StripOfLastPoint(const WorkingGroupRecord& line) const { return StripOf(line.LastPoint().column); }

    // Enters a line into the strip, or into all that its path touches.
    void insert(WorkingGroupRecord&, int strip);
    void LinkIntoStrips(WorkingGroupRecord&);
    void remove(const WorkingGroupRecord&, int strip);
    void UnlinkFromStrips(WorkingGroupRecord&);

    // One line takes over the other, in all of its strips too.
    void merge(WorkingGroupRecord& into, WorkingGroupRecord& gone);
};

// The ink of each strip's rows.
std::vector<RowProfile> BuildStripProfiles(const StripZone&);

// How well the strips' lines lie in the rows of the zone's lines: 1 for level ones, less where lines slant or bend.
double MeasureAlignment(const std::vector<RowProfile>&);

void SeedGroups(StripZone&, const std::vector<RowProfile>&);
