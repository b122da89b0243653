#pragma once

// How the ink of a region becomes lines of text.

#include "fragments/FragmentContainers.h"
#include "fragments/FragmentGroupRecord.h"

// Finds the text lines of a region's fragments. The vector is empty afterwards.
void Grp_DecomposeZone(int handle, OCR::FragmentVector&, FragmentGroupList& lines);

// Takes out what is drawn around letters, as a table too small for rulings: it would tie its cells together.
void dropFrames(OCR::FragmentVector&);

// Takes specks out of lines whose ink was measured, and ties dots to the ink that they touch.
void Dk_CleanGroups(FragmentGroupList&, int xDpi, int yDpi);

// Whether a region holds pictures besides text. Then the text's fragments are in `text`.
bool SplitZoneFragments(int region, OCR::FragmentVector& all, OCR::FragmentVector& text);
