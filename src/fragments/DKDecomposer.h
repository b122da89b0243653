#pragma once

// Cuts one zone into text lines by the bands of ink that show in its deskewed rows.

#include "fragments/FragmentGroupRecord.h"
#include "fragments/RegionGroups.h"
#include "fragments/ZoneSkew.h"

struct DKDecomposer {
    int zone;
    bool plainZone;            // words end at vertical rulings
    FragmentGroupList& groups; // the lines
    double skew;               // degrees
    int xDpi, yDpi;
    int rowsPerMm, speckHeight, minLineHeight, maxLineHeight; // ink below minLineHeight is a dot or an accent
    OCR::FragmentList mainList;                               // what no line has taken yet
    OCR::FragmentList strokeList;                             // long horizontal strokes
    ZoneMeasures measures{};
    std::vector<int> rowProfile;

    DKDecomposer(const GroupLimits&, double zoneSkew, int zoneHandle, FragmentGroupList&);

    // In this order, with Dk_ZoneMeasures over mainList into measures after the first:
    void ReanalyseFragments(OCR::FragmentVector& zoneFragments); // empties the vector into the two lists
    void Decompose();
    void FragmentPass(); // places what Decompose left over
    void SplitWideFragments();
    void PostPass(); // size classes and word starts

private:
    void reportUnderlines(); // and takes short ones out of mainList
    void takeShortBlanks();
};

// A level stroke of text, for what is done with underlines and blanks later. Flags: RuleFlag
void reportStroke(const FragmentRecord& stroke, const Box& extent, int zone, uint32_t flags = 0);
