/*
 * Turns the engine's parameters into options for a layout analysis, and clears margin dirt in a
 * separate, later step.
 */
#include "layout/LayoutAnalysis.h"

#include "engine/EngineState.h"
#include "engine/PageGeometry.h"
#include "engine/Parameters.h"
#include "layout/LayoutPasses.h"
#include "layout/page/ObjectTableAccess.h"
#include "layout/page/RegionImport.h"

void La_AnalysePage(bool joinsByBands) {
    // The reduced layout applies only while the page has no found zones. It switches off most
    // joining and the articles, but joining by bands stays possible.
    const bool isReduced = Eng_GetParam(Param::ReducedLayout) == 1 && !Eng_Page().hasFoundZones;
    const bool byBands = joinsByBands || Eng_GetParam(Param::JoinByBands) > 0;
    La_RunLayoutAnalysis(*objectTableAccess(),
                         {.joinsTexts = !isReduced,
                          .joinsSingleFlow = !isReduced,
                          .joinsByBands = byBands,
                          .joinsAcrossPictures = false,
                          .headlinesStay = !isReduced && Eng_GetParam(Param::HeadlinesStay) != 0,
                          .headersAreText = !isReduced && Eng_GetParam(Param::PlainHeaders) == 1,
                          .findsInsets = true,
                          .findsArticles = !isReduced && !byBands && Eng_GetParam(Param::Articles)});
    Eng_SetFlags(Engine::LayoutValid);
}

void Pg_RunSecondLayout() {
    const std::unique_ptr<PageAccessTable> page = objectTableAccess();
    LA la(*page);
    La_ImportTextZones(la, *page);
    // removeMarginNoise measures regions against these totals, so they must be worked out first.
    computeTextStats(la);
    removeMarginNoise(la);
}
