#pragma once

// Which texts of the chosen columns are running text, which are headlines in it, and which do not belong there.

#include "layout/articles/ArticleColumns.h"

void reLabelRegions(LA&, LAArticle&, int fewestLines); // of a text that needs no neighbours to be running text
