// What layout analysis does not do yet: every text stays what it was, in one band.

#include "layout/articles/ArticleAnalysis.h"
#include "layout/articles/LineStatistics.h"
#include "layout/order/BandColumns.h"
#include "layout/order/Bands.h"
#include "layout/order/ReadingOrder.h"
#include "layout/roles/Captions.h"
#include "layout/roles/HeadersAndFooters.h"
#include "layout/roles/PicturePairs.h"
#include "layout/roles/RegionSteps.h"
#include "layout/roles/RulingFrames.h"

void findBands(LA&) {}
void processColumns(LA&) {}
void finishReadingOrder(LA&) {}

void findFrames(LA&) {}
void snapshotPictures(LA&) {}
void pairPictures(LA&) {}
void growPicturesToColumns(LA&) {}
void markWideRegions(LA&) {}
void markRightMarginRegions(LA&) {}
void setHeaderFooterPositions(LA&) {}
void headersFootersToText(LA&) {}
void joinHeaderFooterRuns(LA&) {}
void joinHeaderFooterPieces(LA&) {}
void joinCaptionParts(LA&) {}
void runRegionSteps(LA&) {}

int countArticleCandidates(LA&) { return 0; }
void findArticles(LA&) {}
bool updateRegionWithTextSeg(LATextRgn&, bool) { return false; }
