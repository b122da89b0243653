// What layout analysis does not do yet: no text belongs to an article, and no lines of ink are measured.

#include "layout/articles/ArticleAnalysis.h"
#include "layout/articles/LineStatistics.h"

int countArticleCandidates(LA&) { return 0; }
void findArticles(LA&) {}
bool updateRegionWithTextSeg(LATextRgn&, bool) { return false; }
