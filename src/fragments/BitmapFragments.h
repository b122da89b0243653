#pragma once

// The connected ink of a bitmap as fragments, and fragments painted into bitmaps. Connectivity: Four or Eight.

#include "fragments/ComponentExtraction.h"
#include "imaging/bitmap/Bitmap.h"
#include "imaging/rects/Box.h"

void Bm_ExtractAllFragments(const Bitmap&, OCR::FragmentContainer&, int connectivity, ScanMode,
                            const FragmentFilter& = {});
void Bm_ExtractFragmentsInBox(const Bitmap&, const Box&, OCR::FragmentContainer&, int connectivity, ScanMode,
                              const FragmentFilter& = {});

// Where a mask's pixels lie on a bitmap: column c covers 2^columnShift columns from (c + columnOffset) * 2^columnShift
// on, and rows likewise.
struct MaskPlacement {
    int columnShift, rowShift, columnOffset, rowOffset;
};

// Only the ink beneath the mask.
void Bm_ExtractFragments(const Bitmap&, const RunList& mask, const MaskPlacement&, OCR::FragmentContainer&,
                         int connectivity, ScanMode, const FragmentFilter& = {});

// The origin comes to lie at the bitmap's first pixel. -1: the fragment has no runs; else 0.
int Bm_PaintFragment(const FragmentRecord&, Bitmap&, Point origin = {0, 0});
