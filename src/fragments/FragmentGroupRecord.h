#pragma once

// A line candidate.

#include "fragments/FragmentContainers.h"
#include "fragments/GroupStats.h"

#include <list>
#include <vector>

// The lists run by left edge; wordStarts point into main. The rows are deskewed.
struct FragmentGroupRecord {
    Box box;
    GroupStats stats;
    int zone;
    OCR::FragmentList main, shortList, attached, strokes;
    std::vector<OCR::FragmentList::iterator> wordStarts;
    int claimTop, claimBottom, bandStart, bandEnd, topRow, bottomRow, left, right, geoBaseRow, geoTopLineRow,
        geoXHeight, avgRunLength, avgGapWidth;
    bool spansZone, geometryValid;
};

struct FragmentGroupList {
    std::list<FragmentGroupRecord> records;
};
