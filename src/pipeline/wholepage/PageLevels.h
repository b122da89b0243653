#pragma once

// The reduced scales that the pipeline works at. Level 1 is the scale of the label map, a quarter to a sixteenth of the
// page's; level 2 is twice as large, level 0 half as large. Their sizes are those of the page with whole words of
// pixels and whole blocks of 32 rows.

#include "imaging/PageImageDescriptor.h"
#include "imaging/Placement.h"
#include "imaging/bitmap/Bitmap.h"
#include "imaging/rects/Box.h"

struct ReductionShifts {
    int x, y;
};
ReductionShifts Pg_GetReductionShifts(); // from the page to level 1

// From a level to the page
int Pg_ScaleLevelX(int level);
int Pg_ScaleLevelY(int level);

Placement atLevel(int level, Point origin = {0, 0}); // of what lies on the page
inline constexpr Placement fromLarge{0, 0, -1, -1};  // of what lies on level 2, at level 1

// Where a box of a level lies on the page. Its last cells may reach beyond it.
Box Pg_BoxOnPage(const Box&, int level = 2);
Box Pg_BoxAtLevel(const Box& onPage, int level);

int Pg_ScaledPageWidth(int level);
int Pg_ScaledPageHeight(int level);
Bitmap Pg_CreateLevelBitmap(int level);

// Which object owns each cell of the page. Exists between Pg_InitPageDescriptor and Pg_ReleasePageDescriptor.
PageImageDescriptor& Pg_LabelMap();
