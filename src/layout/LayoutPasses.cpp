#include "layout/LayoutPasses.h"

#include "layout/articles/ArticleAnalysis.h"
#include "layout/order/Bands.h"
#include "layout/order/ColumnStrips.h"
#include "layout/order/FreeSpace.h"
#include "layout/order/ReadingOrder.h"
#include "layout/page/RegionImport.h"
#include "layout/regions/RegionJoining.h"
#include "layout/regions/SingleFlow.h"
#include "layout/regions/TableGrid.h"
#include "layout/roles/RegionRoles.h"
#include "layout/zones/ZoneJoining.h"

namespace {

void prepareRegions(LA& la) {
    constexpr int shortText = 850;
    if (la.isPrepared) return;
    computePictureStats(la);
    computeTextStats(la);
    markWideRegions(la);
    findFrames(la);
    computeFreeExtents(la);
    const std::optional<Box>& text = la.stats.text;
    la.hasShortText = !text || text->bottom - text->top + 1 < shortText;
    if (!la.hasShortText) markRightMarginRegions(la);
    la.isPrepared = true;
}

void settleHeadersAndCaptions(LA& la) {
    if (la.options.headersAreText) {
        headersFootersToText(la);
    } else {
        setHeaderFooterPositions(la);
        joinHeaderFooterPieces(la);
    }
    if (la.options.joinsCaptions) joinCaptionParts(la);
}

void findRoles(LA& la) {
    prepareRegions(la);
    runRegionSteps(la);
    if (la.options.headersAreText) joinHeaderFooterRuns(la);
    settleHeadersAndCaptions(la);
}

void findColumnsAndOrder(LA& la, const LayoutWishes& wishes) {
    prepareRegions(la);
    if (wishes.options.joinsInOrder) joinCutLines(la);
    if (wishes.joinsByBands || (wishes.joinsSingleFlow && isSingleFlow(la))) joinTextBlocks(la, wishes.joinsByBands);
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
bool La_RunProbePass(PageAccessTable& page, const LayoutWishes& wishes) {
    LA la(page);
    la.options = wishes.options;
    La_ImportRegions(la, page, KindsTaken::Headlines);
    findRoles(la);
    La_WriteBackRegions(la, page, Written::Kinds);
    return la.hasShortText;
}

void La_RunColumnPass(LA& la, const LayoutWishes& wishes) {
    la.options = wishes.options;
    La_ImportRegions(la, la.page, KindsTaken::All);
    findColumnsAndOrder(la, wishes);
    La_WriteBackRegions(la, la.page, Written::All);
}

// Without articles the columns of a band show what is an inset; with them the articles do.
void La_RunArticlePass(LA& la, const LayoutWishes& wishes) {
    la.options.joinsInOrder = wishes.options.joinsInOrder;
    findArticles(la);
    settleHeadersAndCaptions(la);
    La_WriteBackRegions(la, la.page, Written::All);
}

void findArticlesAndOrder(PageAccessTable& page, const LayoutWishes& wishes) {
    if (wishes.findsArticles) {
        LayoutWishes trial = wishes;
        trial.options.joinsInOrder = trial.options.findsInsets = false;
        LA la(page);
        La_RunColumnPass(la, trial);
        if (countArticleCandidates(la) > 0) La_RunArticlePass(la, wishes);
    }
    LayoutWishes last = wishes;
    last.options.findsInsets &= !wishes.findsArticles;
    LA la(page);
    La_RunColumnPass(la, last);
}

} // namespace

void La_RunLayoutAnalysis(PageAccessTable& page, const LayoutWishes& wishes, const PageContext* joinTarget) {
    const bool hasShortText = La_RunProbePass(page, wishes);
    if (joinTarget && !hasShortText) Zone_BuildJoinTable(page, *joinTarget);
    findArticlesAndOrder(page, wishes);
}

void La_RunRegionPass(PageAccessTable& page, const LayoutWishes& wishes) {
    PageAccessTable untouched; // joins and growth find no page to change
    LA la(untouched, page.GetPageBox());
    la.options = wishes.options;
    la.options.joinsInOrder = la.options.joinsFrameTexts = la.options.joinsCaptions = false;
    La_ImportRegions(la, page, KindsTaken::Headlines);
    findRoles(la);
    findColumnsAndOrder(la, wishes);
    La_WriteBackRegions(la, page, Written::Order);
}
