/*
 * Runs the analysis as a chain of passes over one page. A probe pass settles the kinds of regions,
 * an optional pair of passes looks for articles, and a last column pass settles the order. Each LA
 * but the article pass's is new, so what one learns reaches the next through the page it wrote
 * back.
 */
#include "layout/LayoutPasses.h"

#include "layout/articles/ArticleAnalysis.h"
#include "layout/order/Bands.h"
#include "layout/order/ColumnStrips.h"
#include "layout/order/FreeSpace.h"
#include "layout/order/ReadingOrder.h"
#include "layout/order/VerticalNeighbours.h"
#include "layout/page/RegionImport.h"
#include "layout/regions/RegionJoining.h"
#include "layout/regions/SingleFlow.h"
#include "layout/regions/TableGrid.h"
#include "layout/roles/RegionRoles.h"
#include "layout/zones/ZoneJoining.h"

namespace {

// The statistics come before the steps that use them: hasShortText reads the text's extent, which
// computeTextStats has just measured.
void prepareRegions(LA& la, PageAccessTable& page, KindsTaken kinds) {
    La_ImportRegions(la, page, kinds);
    computePictureStats(la);
    computeTextStats(la);
    markWideRegions(la);
    findFrames(la);
    computeFreeExtents(la);
    if (!la.stats.hasShortText()) markRightMarginRegions(la);
}

void settleHeadersAndCaptions(LA& la) {
    if (la.options.headersAreText) {
        headersFootersToText(la);
    } else {
        setHeaderFooterPositions(la);
        joinHeaderFooterPieces(la);
    }
    if (la.options.joinsTexts) joinCaptionParts(la);
}

void findRoles(LA& la) {
    markAboveAndBelow(la);
    buildNeighbourLists(la);
    pairPictures(la);
    if (!la.stats.hasShortText()) findHeadersAndFooters(la);
    buildNeighbourLists(la);
    findCaptions(la);
    findFrameInsets(la);
    // Measured again because the extents of headers and footers depend on the types given to
    // regions just above.
    computeTextStats(la);
    if (la.options.headersAreText) joinHeaderFooterRuns(la);
    settleHeadersAndCaptions(la);
}

void findColumnsAndOrder(LA& la) {
    if (la.options.joinsTexts) joinCutLines(la);
    // Joining by bands goes ahead without asking whether the page is a single flow; the other
    // option depends on that answer.
    if (la.options.joinsByBands || (la.options.joinsSingleFlow && isSingleFlow(la)))
        joinTextBlocks(la, la.options.joinsByBands);
    if (la.options.headersAreText) headersFootersToText(la);
    snapshotPictures(la);
    pairPictures(la);
    findBands(la);
    buildReadingOrder(la);
    processColumns(la);
    growPicturesToColumns(la);
    finishReadingOrder(la);
    buildTableGrids(la);
}

// True when there is little text from top to bottom.
bool La_RunProbePass(PageAccessTable& page, const LaOptions& options) {
    // This LA ends with the probe. Only the kinds written back and the answer about short text
    // outlast it.
    LA la(page, options);
    prepareRegions(la, page, KindsTaken::Headlines);
    findRoles(la);
    La_WriteBackRegions(la, page, Written::Kinds);
    return la.stats.hasShortText();
}

void La_RunColumnPass(LA& la) {
    prepareRegions(la, la.page, KindsTaken::All);
    findColumnsAndOrder(la);
    La_WriteBackRegions(la, la.page, Written::All);
}

// Without articles the columns of a band show what is an inset; with them the articles do.
void La_RunArticlePass(LA& la, bool joinsTexts) {
    la.options.joinsTexts = joinsTexts;
    findArticles(la);
    settleHeadersAndCaptions(la);
    La_WriteBackRegions(la, la.page, Written::All);
}

// The options are a copy, and findsInsets stays off for the last pass too. With article candidates
// the page is written back three times here, after the trial columns, the articles and the final
// columns; without findsArticles just once.
void findArticlesAndOrder(PageAccessTable& page, LaOptions options) {
    if (options.findsArticles) {
        options.findsInsets = false;
        LA la(page, options);
        // Texts stay apart while the trial columns are found; La_RunArticlePass puts the caller's
        // choice back.
        la.options.joinsTexts = false;
        La_RunColumnPass(la);
        if (countArticleCandidates(la) > 0) La_RunArticlePass(la, options.joinsTexts);
    }
    LA la(page, options);
    La_RunColumnPass(la);
}

} // namespace

void La_RunLayoutAnalysis(PageAccessTable& page, const LaOptions& options, const PageContext* joinTarget) {
    const bool hasShortText = La_RunProbePass(page, options);
    if (joinTarget && !hasShortText) Zone_BuildJoinTable(page, *joinTarget);
    findArticlesAndOrder(page, options);
}

// One LA goes through all the steps, with no write-back in between. The real page is handed only
// to the import and the final write-back, which passes on the order alone.
void La_RunRegionPass(PageAccessTable& page, const LaOptions& options) {
    PageAccessTable untouched; // joins and growth find no page to change
    LA la(untouched, options);
    la.options.joinsTexts = false;
    prepareRegions(la, page, KindsTaken::Headlines);
    findRoles(la);
    findColumnsAndOrder(la);
    La_WriteBackRegions(la, page, Written::Order);
}
