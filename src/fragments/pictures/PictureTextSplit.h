#pragma once

#include "fragments/FragmentContainers.h"

// Whether a region holds pictures besides text. Then the text's fragments are in `text`.
bool SplitZoneFragments(int region, OCR::FragmentVector& all, OCR::FragmentVector& text);
