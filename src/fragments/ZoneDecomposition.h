#pragma once

#include "fragments/FragmentGroupRecord.h"

// Finds the text lines of a region's fragments. The vector is empty afterwards.
void Grp_DecomposeZone(int handle, OCR::FragmentVector&, FragmentGroupList& lines);
