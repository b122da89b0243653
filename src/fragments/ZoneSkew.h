#pragma once

// The slant of a zone's text lines, and the deskewed rows in which a zone is cut into lines.
// A positive angle belongs to lines that rise to the right: shifting down by x * tan (angle) levels them.

#include "fragments/FragmentContainers.h"

// Where a zone lies in deskewed rows.
struct ZoneMeasures {
    int rowTop, rowBottom;
    double tangent;
    int rowBase; // keeps all deskewed rows positive
};

// In degrees; 0 when the zone has too little text to tell.
double Dk_EstimateZoneSkew(const OCR::FragmentVector&);

// Gives every fragment its row offset: deskewed row = row + offset.
ZoneMeasures Dk_ZoneMeasures(const OCR::FragmentList&, double angle);
