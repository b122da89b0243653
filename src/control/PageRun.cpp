/*
 * Takes the page image through inversion, thickening, turning and the page pipeline, either as a
 * plain run before recognition or as a guarded run with the caller's flags. A guarded run does the
 * separate steps first, then the main pass, then at most two repeats if the page lies on its side
 * or another run is asked for. All runs share control: Eng_MapIpStatus records there whether the
 * last image status was good, and runPasses refuses to work after a failure until a reset.
 * Eng_StartSessionControl creates the level pools and so comes before any run.
 */
#include "control/PageRun.h"

#include "engine/EngineErrors.h"
#include "engine/EngineResult.h"
#include "engine/EngineState.h"
#include "engine/ImagePools.h"
#include "engine/ObjectTable.h"
#include "engine/PageImage.h"
#include "engine/Rulings.h"
#include "imaging/ImageStatus.h"
#include "imaging/LibraryState.h"
#include "pipeline/PassFlags.h"
#include "pipeline/PipelineHooks.h"

#include <type_traits>
#include <utility>

namespace {

constexpr uint32_t orientation = RunFlag::TestOrientation | RunFlag::CorrectOrientation;

// What a pass finds and measures on the page as it stands
constexpr uint32_t searchSteps = RunFlag::FindRegions | RunFlag::FindDrawings | RunFlag::SearchInverted |
                                 RunFlag::TopBand | RunFlag::PageMeasure | PassFlag::DropPictureInk |
                                 PassFlag::StrongCleaning | PassFlag::MayLowerQuality | PassFlag::MeasureRegions |
                                 PassFlag::FaxLine;
constexpr uint32_t pipelineSteps = searchSteps | orientation | RunFlag::Measure | RunFlag::MeasureSkew;

// A repeated run neither turns nor inverts the page nor tests whether to.
constexpr uint32_t repeatedSteps = searchSteps | RunFlag::Straighten;

struct SessionControl {
    bool libraryIsFine = true;
    bool suppressesPageRegion = false;
};

SessionControl control;

// What is set for one page run and put back however it ends
class RunScope {
public:
    RunScope() { Eng_SetFlags(Engine::PageRun); }
    // The memory is emptied while the run level is still in force, since the member level is
    // destroyed after this body. In Eng_RunPageGuarded the scope is declared first, so it ends
    // last, after the catch block and the restored values.
    ~RunScope() {
        Mem_ResetPoolLevel(ImageLevel::Run);
        Eng_ClearFlags(Engine::PageRun);
    }

private:
    ImageLevelScope level{ImageLevel::Run};
};

// Puts a value in place for the life of the object and brings the old one back on every way out of
// the scope, exceptions included. type_identity_t lets T be deduced from place alone, so value is
// converted to the field's type.
template<class T> class Restored {
public:
    Restored(T& place, std::type_identity_t<T> value) : place(place), before(std::exchange(place, value)) {}
    ~Restored() { place = before; }

private:
    T& place;
    T before;
};

void Eng_ResetPageRun() {
    Eng_RunControl().needsRerun = false;
    Pg_SetOrientationFlag();
    control.libraryIsFine = true;
}

// The order is invert, thicken, pipeline, and the first status other than 0 stops the rest.
// Straighten is not among the pipeline steps: a word with that bit alone starts no pass here.
int runPasses(uint32_t flags) {
    if (!control.libraryIsFine) return Result::Failure;
    int status = 0;
    if (flags & RunFlag::Invert) status = Pg_InvertPageImage();
    if (!status && flags & RunFlag::Thicken) status = Pg_ProcessPageBands();
    // With TestOrientation alone nothing is left once the orientation bits are masked out, so only
    // the test runs. With TestOrientation and FindRegions one bit remains and all steps run.
    if (!status && flags & pipelineSteps)
        status = Pg_RunPagePipeline(flags,
                                    flags & pipelineSteps & ~orientation ? PassSteps::All : PassSteps::OrientationTest);
    return Eng_MapIpStatus(status);
}

// Objects that the pipeline makes have outlines of corners unless it says otherwise.
int Eng_RunPipeline(uint32_t flags) {
    const Restored form(Obj_At(defaultObject)->outlineForm, OutlineForm::Corners);
    return runPasses(flags);
}

// Does nothing after an earlier failure. A half turn keeps width and height, so the page
// descriptor can stay; a quarter turn swaps the sides, so the page work is thrown away and the
// descriptor made anew. The turn bits are cleared at the end because the turn is done.
void turnAsAsked(uint32_t& flags, int& result) {
    constexpr uint32_t turns = RunFlag::TurnClockwise | RunFlag::TurnCounterClockwise | RunFlag::TurnHalf;
    if (result || !(flags & turns)) return;
    result = Pg_OrientInputImage(flags & turns);
    if (!result) {
        if (flags & RunFlag::TurnHalf) {
            Pg_FreeReducedPageImage();
            Pg_FreeSpecialObjectMasks();
            Pg_FinishPageSetup();
        } else {
            Eng_ResetPageWork();
            Pg_EnableObjectRunSets();
            if (Pg_InitPageDescriptor()) result = Result::NoMemory;
        }
        Eng_ResetPageRun();
    }
    flags &= ~turns;
}

// A test overrules a direct request: Invert is dropped and comes back only if TestInverted is set
// and the page proves to be inverted. TestInvertedFurther alone tests but doesn't invert. The bit
// is cleared again at the end, or the main run would invert the page back.
int invertAsAsked(uint32_t& flags) {
    int result = Result::Ok;
    if (flags & (RunFlag::TestInverted | RunFlag::TestInvertedFurther)) {
        bool isInverted = false;
        result = Eng_MapIpStatus(Pg_TestInverted(isInverted));
        flags &= ~RunFlag::Invert;
        if (!result && isInverted && flags & RunFlag::TestInverted) {
            flags |= RunFlag::Invert;
            Eng_RunControl().mayReusePage = false;
        }
    }
    if (flags & RunFlag::Invert) result = Eng_RunPipeline(RunFlag::Invert);
    flags &= ~RunFlag::Invert;
    return result;
}

// If a deskew is pending and the orientation is in question, the orientation test runs by itself
// first. When it leaves the orientation flag down, the turn is left to repeatRuns; otherwise the
// page is deskewed and the main run goes without the orientation bits.
int runWithDeskew(uint32_t flags) {
    Pg_Deskew(flags);
    if (!Pg_DeskewPending() || !(flags & orientation)) return Eng_RunPipeline(flags);
    // A failed test also stops the run below, because Eng_MapIpStatus has cleared libraryIsFine
    // and runPasses then returns Failure.
    const int result = Eng_MapIpStatus(Pg_RunPagePipeline(0, PassSteps::OrientationTest));
    if (!Pg_GetOrientationFlag()) return result;
    Pg_Deskew(flags);
    return Eng_RunPipeline(flags & ~orientation);
}

// The page stood on its side: turn it and start again.
void Eng_RerunAfterReset(uint32_t& flags) {
    // This changes the word of repeatRuns too: CorrectOrientation falls out, so the next round
    // can't find the page on its side again.
    flags &= repeatedSteps | RunFlag::Measure;
    Eng_ResetBand();
    if (Pg_OrientInputImage(RunFlag::TurnClockwise)) return;
    Pg_SetOrientationFlag();
    Pg_ResetSkewState();
    Pg_Deskew(flags);
    Eng_ResetPageWork();
    Pg_EnableObjectRunSets();
    control.libraryIsFine = true;
    if (!Pg_InitPageDescriptor()) Eng_RunPipeline(flags);
}

void Eng_RerunPage(uint32_t& flags, uint32_t firstFlags) {
    Eng_EditPage().isPoorPrint = true;
    flags &= repeatedSteps;
    // Cleared before the run, so that the run can ask for another one.
    Eng_RunControl().needsRerun = false;
    Eng_ResetPageWork();
    control.libraryIsFine = true;
    Pg_InitPageDescriptor();
    // The deskew takes the flags of the first pass, since the reduced word has lost bits such as
    // MeasureSkew.
    Pg_Deskew(firstFlags);
    Eng_RunPipeline(flags | RunFlag::Thicken);
}

void repeatRuns(uint32_t flags) {
    constexpr int mostRepeats = 2;
    const uint32_t firstFlags = flags;
    // For example, round 0 turns a page that lies on its side, and round 1 reads it as poor print
    // if needsRerun is up. The loop ends there even if needsRerun is raised once more, so a page
    // that keeps asking can't hold the engine.
    for (int repeat = 0; repeat < mostRepeats; repeat++) {
        const bool liesOnItsSide = !Pg_GetOrientationFlag() && flags & RunFlag::CorrectOrientation;
        if (!liesOnItsSide && !Eng_RunControl().needsRerun) return;
        Eng_RunControl().mayReusePage = false;
        if (liesOnItsSide)
            Eng_RerunAfterReset(flags);
        else
            Eng_RerunPage(flags, firstFlags);
    }
}

int runGuarded(uint32_t flags) {
    if (flags & (RunFlag::Thicken | RunFlag::TopBand)) Eng_EditPage().isPoorPrint = true;
    if (flags & RunFlag::Thicken) Eng_EditPage().isDottedPrint = true;
    if (Pg_PageMeasureCached() && !Pg_PageMeasureNonZero()) flags &= ~RunFlag::PageMeasure;
    if (flags & RunFlag::FindRegions) {
        Eng_ResetPageWork();
        if (Pg_InitPageDescriptor()) return Result::NoMemory;
    }
    int result = invertAsAsked(flags);
    if (!result && flags & RunFlag::Thicken) result = Eng_RunPipeline(RunFlag::Thicken);
    // Thickening has just had its own run; with the bit still set, runWithDeskew would thicken the
    // page twice.
    if (flags & RunFlag::Thicken) flags &= ~(RunFlag::Thicken | RunFlag::Measure);
    turnAsAsked(flags, result);
    if (result) return result;
    result = runWithDeskew(flags);
    repeatRuns(flags);
    if (flags & RunFlag::FindRegions && !result) control.suppressesPageRegion = true;
    return result;
}

} // namespace

void Eng_StartSessionControl() {
    Mem_CreateLevelPools();
    control = {};
    Eng_RunControl() = {};
    // The callback polls for a stop and returns 0 whatever the poll finds, so its result doesn't
    // report the stop.
    Ip_InitState(&Ip_State(), {}, [](void*) {
        Eng_CheckCancelWithPoll();
        return 0;
    });
}

void Eng_StopSessionControl() {
    // The callback is taken out first, and the pools go last, because the page work released in
    // between has its memory there.
    Ip_InitState(&Ip_State());
    Eng_ResetPageWork();
    Mem_DestroyLevelPools();
}

int Eng_MapIpStatus(int status) {
    // Every call overwrites the state, so a later status of 0 lets passes run again. Map a status
    // only where that is meant.
    control.libraryIsFine = status == 0;
    switch (status) {
    case 0: return Result::Ok;
    case ImageStatus::BadArgument: return Result::BadImageArgument;
    case ImageStatus::NoMemory: return Result::NoMemory;
    case ImageStatus::TooSmall: return Result::ImageTooSmall;
    case ImageStatus::NoPath: return Result::NoImagePath;
    default: return Result::Failure;
    }
}

// There are three cases. A reusable page with its reduced image needs no pass at all. If only the
// reduced image is gone, it is made again and the skew isn't measured anew. Otherwise the page
// work is rebuilt and the skew is measured.
int Eng_RunPage() {
    const RunScope scope;
    Eng_ResetPageRun();
    if (Eng_RunControl().mayReusePage && Pg_HasReducedPageImage()) return Result::Ok;
    if (Eng_RunControl().mayReusePage) {
        Pg_CreateReducedPageImage();
        return Eng_RunPipeline(RunFlag::SearchInverted);
    }
    Eng_ResetPageWork();
    if (Pg_InitPageDescriptor()) return Result::NoMemory;
    Pg_Deskew(RunFlag::MeasureSkew);
    Pg_CreateReducedPageImage();
    return Eng_RunPipeline(RunFlag::MeasureSkew | RunFlag::SearchInverted);
}

int Eng_RunPageGuarded(uint32_t flags) {
    constexpr uint32_t changesPage =
        RunFlag::Thicken | RunFlag::TurnClockwise | RunFlag::TurnCounterClockwise | RunFlag::Invert;
    const RunScope scope;
    const Restored mark(Obj_At(defaultObject)->mark, ObjectMark::Plain);
    const Restored guarded(Eng_RunControl().isGuarded, true);
    Eng_ResetPageRun();
    if (flags & orientation) Pg_ClearOrientationFlag();
    if (flags & changesPage) Eng_RunControl().mayReusePage = false;
    if (flags & (RunFlag::TurnClockwise | RunFlag::TurnCounterClockwise)) Eng_ResetBand();
    try {
        const int result = runGuarded(flags);
        Eng_ClearFlags(Engine::Stop); // it came too late
        return result;
    } catch (const RunCancelled&) {
        Eng_ClearFlags(Engine::Stop);
        // The flags are still the caller's, since runGuarded changes its own copy. A search for
        // regions that was cut short leaves no objects behind.
        if (flags & RunFlag::FindRegions) Obj_DeleteClass(Select::Any);
        Pg_FreeReducedPageImage();
        Pg_FreeSpecialObjectMasks();
        return Result::Cancelled;
    }
}

bool Eng_GetPageRegionSuppression() { return control.suppressesPageRegion; }
void Eng_ClearPageRegionSuppression() { control.suppressesPageRegion = false; }

void Eng_NewPageImage() {
    Mem_ResetPoolLevel(ImageLevel::Acquisition);
    Pg_EnableObjectRunSets();
    Eng_ResetPageRun();
    // Otherwise Eng_RunPage could return at once with what belongs to the last image.
    Eng_RunControl().mayReusePage = false;
    Pg_ResetSkewState();
    Eng_SetState(State::SkewApplied, 0);
    Eng_ResetBand();
    Pg_ResetPageMeasure();
    Pg_ResetFragmentMeasureCount();
}

void Eng_ResetPageWork() {
    Pg_ReleasePageDescriptor();
    Eng_FreeRulings();
    Pg_FreeReducedPageImage();
    Pg_FreeSpecialObjectMasks();
}

void Eng_EndPageWork() { Mem_ResetPoolLevel(ImageLevel::Acquisition); }
