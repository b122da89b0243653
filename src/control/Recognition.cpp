/*
 * Prepares and runs the recognition of a whole page or of one object, and holds the entry points
 * for page runs and stops. For a page, D_PrepareRecognize runs the page pipeline and starts the
 * modules, and D_Recognize makes sure there are regions, reads them and releases the run's work.
 * Eng_RecognizeOneObject goes through the same preparation, reading and release for a single
 * region while the layout is being worked out. Both feed an ObjectSource to Eng_RecognizeRegions,
 * where a handle of 0 means there is nothing more to read.
 */
#include "control/Recognition.h"

#include "classify/languages/CharTables.h"
#include "control/EngineApi.h"
#include "control/ModuleHooks.h"
#include "control/PageRun.h"
#include "control/PageText.h"
#include "engine/ApiGuard.h"
#include "engine/EngineResult.h"
#include "engine/EngineState.h"
#include "engine/ObjectSource.h"
#include "engine/ObjectTable.h"
#include "engine/PageImage.h"
#include "engine/Parameters.h"
#include "engine/RuleLists.h"
#include "engine/RunControl.h"
#include "engine/StartupOptions.h"
#include "fragments/SpanStore.h"
#include "lines/flow/GroupIterator.h"
#include "lines/flow/LaterPasses.h"
#include "lines/flow/RecognitionRun.h"
#include "lines/flow/TemplateStore.h"
#include "output/records/PageRecords.h"
#include "pipeline/PipelineHooks.h"

#include <algorithm>
#include <utility>

namespace {

// The zones of the page in reading order; zones that hang on another one are read with that one.
class ZoneSource final : public ObjectSource {
public:
    int next() override {
        while (position < zones.size()) {
            const int handle = zones[position++];
            const RegionObject* zone = Obj_At(handle);
            if (zone && zone->type != ObjectType::Chained) return handle;
        }
        return 0;
    }

private:
    // The handles are taken once, when the source is made. A zone deleted later gives a null
    // object in next() and is passed over.
    std::vector<int> zones = Obj_Handles(Select::ZonesInOrder);
    size_t position = 0;
};

class SingleSource final : public ObjectSource {
public:
    explicit SingleSource(int object) : handle(object) {}
    // Gives the handle once and 0 from then on.
    int next() override { return std::exchange(handle, 0); }

private:
    int handle;
};

// The layout wants to know what a region holds. It is read again with the page, and the host hears nothing of this.
class ReadingAlone {
public:
    explicit ReadingAlone(int handle) {
        // The page text code looks at this state too: while recognition runs, it gives out text
        // only if an object is read alone.
        Eng_SetState(State::ObjectAlone, handle);
        Grp_KeepGroupsOn();
    }
    ~ReadingAlone() {
        Grp_KeepGroupsOff();
        Eng_SetState(State::ObjectAlone, 0);
    }
};

class SavedCursors {
public:
    SavedCursors() { Obj_SaveClassCursors(cursors); }
    ~SavedCursors() { Obj_RestoreClassCursors(cursors); }

private:
    ObjectCursors cursors;
};

// True if any of the given bits is set.
bool hasFlag(int flag) { return Eng_GetState(State::Flags) & flag; }

int addPageRegionWhenNeeded() {
    // The region made for an earlier run goes first, or it would be counted below as one of the
    // page's own.
    Obj_DeletePageRegions(Select::Zone);
    const bool hasRegions = Obj_CountOfClass(Select::Zone) || Obj_CountOfClass(Select::Picture);
    if (hasRegions || Obj_At(defaultObject)->objectClass != Select::Zone || Eng_GetPageRegionSuppression())
        return Result::Ok;
    // Creation gives a positive handle or a negative error. The minimum with 0 turns a handle such
    // as 7 into Ok and leaves an error as it is.
    return std::min(D_CreatePageRegion(Select::Zone), int(Result::Ok));
}

// Lines are made as the page text asks for them, from the candidates of one region after another.
void Eng_RecognizeRegions(ObjectSource& regions, std::vector<InsertedWord> inserted = {}) {
    // Must exist while the records are emitted, since the lines are made from its regions during
    // that call.
    const RecognitionRun run(regions);
    Out_EmitPageRecords(std::move(inserted));
    // After a stop the vote covers only part of the lines and isn't evaluated.
    if (!Eng_StopRequested()) Wd_EndOrientationVote(run.vote);
}

int recognizePage(std::vector<InsertedWord> inserted) {
    if (!hasFlag(Engine::HasLanguages)) return Result::NoLanguages;
    if (!hasFlag(Engine::HasImage)) return Result::NothingToRead;
    const SavedCursors cursors;
    Eng_ClearFlags(Engine::LayoutValid);
    int result = Eng_PreparePageRegions();
    if (!result && !Eng_StopRequested()) {
        ZoneSource zones;
        Eng_RecognizeRegions(zones, std::move(inserted));
    }
    // The groups go after a failure or a stop as well.
    Grp_ClearAllRegionGroups();
    // A failure of the preparation takes precedence over a stop that came at the same time.
    return !result && Eng_StopRequested() ? int(Result::Cancelled) : result;
}

int Eng_RecognizeObjectMode(int handle) {
    if (!hasFlag(Engine::HasLanguages)) return Result::NoLanguages;
    Eng_SetState(State::TurnedVote, LettersStand::Upright); // its lines don't vote: those of the whole page will
    SingleSource object(handle);
    Eng_RecognizeRegions(object);
    Grp_ClearRegionGroups(handle);
    return Eng_StopRequested() ? Result::Cancelled : Result::Ok;
}

} // namespace

int Eng_RunRegionBookkeeping() {
    if (!hasFlag(Engine::HasImage)) return Result::Ok;
    Eng_SetFlags(Engine::RegionWork);
    const int result = Pg_BuildObjectLabelMap();
    Eng_ClearFlags(Engine::RegionWork);
    return result;
}

// A given mode overrides what a page run found out about poor print. ByResolution can only raise
// isPoorPrint, so a mark set by thickening stays. Both happen before the modules start, because
// these are chosen by the mode.
int Eng_PrepareRecognition(int mode) {
    if (mode != ReadingMode::ByResolution) {
        Eng_SetParam(Param::Mode, mode); // whatever was found
        Eng_EditPage().isPoorPrint = false;
    } else if (Eng_IsLowResolution()) {
        Eng_EditPage().isPoorPrint = true;
    }
    if (const int failure = Eng_StartPageModules(Eng_Page().xDpi, Eng_Page().yDpi)) return failure;
    Lang_BuildCharTables();
    Eng_ResetPageCounters();
    // Eng_FinishRecognition resets the span pool, so each recognition needs a new block.
    Ln_AllocSpanBlock(Eng_GetStartupOption(StartupOption::SpanCells), Eng_GetStartupOption(StartupOption::SpanLimit));
    Eng_SetFlags(Engine::Prepared);
    return Result::Ok;
}

int Eng_PreparePageRegions() {
    const int failure = addPageRegionWhenNeeded();
    return failure ? failure : Eng_RunRegionBookkeeping();
}

// Empty if the handle names no object, if the object hangs on another one, or if preparing or
// reading failed. The guard alone lives until after the clean-up, so the object still counts as
// read alone while the run is released.
std::optional<ObjectReading> Eng_RecognizeOneObject(int handle) {
    const RegionObject* object = handle > 0 ? Obj_At(handle) : nullptr;
    if (!object || object->type == ObjectType::Chained) return {};
    const ReadingAlone alone(handle);
    // Both calls return 0 on success. If the preparation fails, the object isn't read at all.
    const bool wasRead = !Eng_PrepareRecognition(ReadingMode::ByResolution) && !Eng_RecognizeObjectMode(handle);
    std::optional<ObjectReading> reading;
    // The counts have to be taken before Eng_FinishRecognition releases the lines they come from.
    if (wasRead)
        reading = {Eng_GetState(State::Characters), Eng_GetState(State::SolidCharacters), Ln_CountHorizontalStrokes(),
                   Ln_CountVerticalStrokes()};
    Eng_FinishRecognition(RunEnd::OneObject);
    // What was emitted for this object must not remain in the model, because the page will emit it
    // again.
    Out_ResetPageModel();
    return reading;
}

int D_ProcessPageImage(int runFlags) {
    return guardedCall(Api::ProcessPageImage, [&] {
        const SavedCursors cursors;
        return Eng_RunPageGuarded(runFlags);
    });
}

int D_FindFacingPages() { return guardedCall(Api::ProcessPageImage, Pg_FindFacingPages); }

int D_PrepareRecognize(int mode) {
    return guardedCall(Api::PrepareRecognize, [&] {
        // Without an image the page run is left out, but the modules are still prepared.
        const int result = hasFlag(Engine::HasImage) ? Eng_RunPage() : int(Result::Ok);
        return result ? result : Eng_PrepareRecognition(mode);
    });
}

int D_Recognize(std::vector<InsertedWord> inserted, LearntLetters letters) {
    return guardedCall(Api::Recognize, [&] {
        const int result = recognizePage(std::move(inserted));
        // Has to come before Eng_FinishRecognition, which ends the page for the letter store with
        // Mpd_EndPage when the run succeeded.
        if (letters == LearntLetters::Forgotten) Mpd_ReleasePage();
        Eng_FinishRecognition(result ? RunEnd::Failure : RunEnd::Page);
        return result;
    });
}

int D_Interrupt() {
    if (Eng_GetState(State::Flags) & (Engine::PreparingText | Engine::WritingText)) {
        Eng_RequestPageTextAbort();
        return Result::Ok;
    }
    // During a guarded run the check of the call is skipped and Stop is set straight away.
    // Eng_RunPageGuarded clears the flag when it ends, so it doesn't carry over into the next
    // call.
    const bool isInPageRun = Eng_RunControl().isGuarded; // which looks for stops itself
    if (const int refusal = isInPageRun ? int(Result::Ok) : Eng_CheckApi(Api::Interrupt)) return refusal;
    Eng_SetFlags(Engine::Stop);
    return Result::Ok;
}
