#pragma once

// Tells, band by band, the columns of running text from insets beside them.

#include "layout/LA.h"

int countArticleCandidates(LA&); // 0: the page has no columns to look into
void findArticles(LA&);          // kinds and text flags go to the page at once
