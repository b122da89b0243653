#include "layout/LayoutAnalysis.h"

#include "engine/EngineState.h"
#include "engine/PageGeometry.h"
#include "engine/Parameters.h"
#include "layout/LayoutPasses.h"
#include "layout/page/ObjectTableAccess.h"
#include "layout/page/RegionImport.h"

void La_AnalysePage(bool joinsByBands) {
    const bool isReduced = Eng_GetParam(Param::ReducedLayout) == 1 && !Eng_Page().hasFoundZones;
    LayoutWishes wishes{.joinsSingleFlow = !isReduced};
    LaOptions& options = wishes.options;
    options.joinsAcrossPictures = false;
    options.joinsInOrder = options.joinsFrameTexts = options.joinsCaptions = !isReduced;
    options.headersAreText = !isReduced && Eng_GetParam(Param::PlainHeaders) == 1;
    options.headlinesStay = !isReduced && Eng_GetParam(Param::HeadlinesStay) != 0;
    wishes.joinsByBands = joinsByBands || Eng_GetParam(Param::JoinByBands) > 0;
    options.findsInsets = true;
    wishes.findsArticles = !isReduced && !wishes.joinsByBands && Eng_GetParam(Param::Articles);
    La_RunLayoutAnalysis(*objectTableAccess(), wishes);
    Eng_SetFlags(Engine::LayoutValid);
}

void Pg_RunSecondLayout() {
    const std::unique_ptr<PageAccessTable> page = objectTableAccess();
    LA la(*page);
    La_ImportTextZones(la, *page);
    computeTextStats(la);
    removeMarginNoise(la);
}
