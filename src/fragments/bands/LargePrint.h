#pragma once

// Large print beside smaller lines, as the name in the head of a letter beside its address, or a number before each
// paragraph: it reaches over several of them, so that no white row parts them.

#include "fragments/FragmentContainers.h"

#include <cstddef>

constexpr size_t mostFiguresOfItem = 3; // with its bracket

// Takes it out of the ink of a zone, whose rows are known. Letters are taller than minLineHeight.
OCR::FragmentList Dk_TakeLargePrint(OCR::FragmentList& ink, int minLineHeight);
