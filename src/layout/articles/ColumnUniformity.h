#pragma once

// Columns of running text are as wide as each other and do not overlap.

#include "layout/articles/ArticleColumns.h"

void pruneOddWidths(LA&, LAArticle&); // for columns as the bands have them
void resolveColumnOverlaps(LA&, LAArticle&, Measuring);
bool checkUniformColumns(LA&, const RegionGroups&, Measuring); // every text lies within evenly spaced bounds
bool overlapsHorizontally(const LARegionGroup& a, const LARegionGroup& b);
