/*
 * Connects the engine's modules through hooks and pools, and starts and releases them in a fixed
 * order. Eng_RegisterModulePools sets up the hooks, Eng_StartPageModules sets the limits that
 * depend on the page, and Eng_FinishRecognition clears up after a run. They share startedFor,
 * which holds the values of the last successful start; registering the pools and ending the
 * session both clear it, so the next page starts its modules afresh.
 */
#include "control/ModuleHooks.h"

#include "classify/ClassifierDecision.h"
#include "classify/referencelines/ReferenceLines.h"
#include "control/PageText.h"
#include "control/Recognition.h"
#include "engine/EngineResult.h"
#include "engine/EngineState.h"
#include "engine/ImagePools.h"
#include "engine/Memory.h"
#include "engine/ObjectTable.h"
#include "engine/PageGeometry.h"
#include "engine/PageNotices.h"
#include "engine/Parameters.h"
#include "engine/RuleLists.h"
#include "fragments/PageLimitSetup.h"
#include "fragments/RegionGroups.h"
#include "fragments/RunScanner.h"
#include "fragments/SpanStore.h"
#include "fragments/strips/ZoneText.h"
#include "layout/LayoutAnalysis.h"
#include "lines/flow/Lines.h"
#include "lines/flow/TemplateStore.h"
#include "output/records/PageRecords.h"
#include "pipeline/LayoutSteps.h"
#include "pipeline/PipelineHooks.h"
#include "text/ReadingList.h"
#include "text/SegmentChunk.h"
#include "text/Words.h"

namespace {

struct PageStart {
    int xDpi, yDpi, mode, letterHeight;
    bool operator==(const PageStart&) const = default;
};

// D_SetPage refuses resolutions below 1, so the zeroed value matches no page set there and the
// next start runs in full.
PageStart startedFor{};

void Eng_ReleasePageModules(bool keepsObjects) {
    Out_ResetPageEmitter();
    if (!keepsObjects)
        for (int handle : Obj_Handles(Select::Any)) Obj_ReleaseTransient(handle);
    Ln_FreeRuleLists();
    Ln_ResetSpanPool();
    // With no live allocation of this kind the two releases below have nothing to do.
    if (Mem_LiveCountOfKind(Lifetime::Recognition) == 0) return;
    Ln_ReleaseAllLines();
    Mem_ResetKind(Lifetime::Recognition);
}

} // namespace

void Eng_RegisterModulePools() {
    startedFor = {};
    Eng_PageNotices() = {.objectsChanged =
                             [] {
                                 Pg_ClearZoneFlags();
                                 Grp_ClearReady();
                             },
                         .imageTurned = Grp_PageSetup};
    Pg_LayoutSteps() = {La_AnalysePage, Pg_RunSecondLayout, Zone_CheckPageZones, Zone_CheckZoneText};
    La_ObjectReader() = Eng_RecognizeOneObject;
    Cls_SetLearntLetters(Mpd_CheckCharacter);
    Frag_CreatePools();
    Mpd_RegisterPools();
    Ln_RegisterPools();
    Sc_RegisterPools();
    Lex_RegisterGuessPool();
    Est_RegisterPools();
    Wc_RegisterPool();
    Ln_FreeRuleLists();
}

void Eng_EndSessionModules() {
    Mpd_EndSession();
    startedFor = {};
}

int Eng_StartPageModules(int xDpi, int yDpi) {
    const PageStart wanted{xDpi, yDpi, readsPoorPrint() ? ReadingMode::PoorPrint : ReadingMode::Ordinary,
                           Eng_Page().letterHeight};
    if (startedFor == wanted) return Result::Ok;
    // On failure startedFor keeps its old value, so a second call with the same page tries again
    // instead of returning Ok at the comparison.
    if (!Mpd_SelectStore(xDpi, yDpi, wanted.mode)) return Result::NoTemplateSlot;
    startedFor = wanted;
    Ln_GroupingPageLimits(xDpi, yDpi);
    Ln_RulePageStart();
    Est_PageStartLimits();
    Sc_PageStartLimits();
    return Result::Ok;
}

void Eng_ResetPageCounters() {
    for (State counter : {State::WordsTaken, State::WordsFinished, State::Characters, State::SureCharacters,
                          State::SolidCharacters, State::Progress, State::TurnedVote})
        Eng_SetState(counter, 0);
}

void Eng_FinishRecognition(RunEnd end) {
    if (end == RunEnd::Page) {
        Mpd_EndPage();
    } else {
        Mpd_ReleasePage();
        // While text is being prepared or written this only marks it for dropping; finishWork in
        // the page text code then does the rest.
        Eng_RequestPageTextAbort();
    }
    Eng_ReleasePageModules(end == RunEnd::OneObject);
    Mem_ResetPoolLevel(ImageLevel::Recognition);
    Out_FreeObjectBuffers();
    // Callers work out their result before they come here, because Stop is gone afterwards.
    // Prepared goes too, and Eng_PrepareRecognition has to set it again.
    Eng_ClearFlags(Engine::Stop | Engine::Prepared);
}
