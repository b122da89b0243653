#include "classify/languages/CharTables.h"
#include "classify/languages/LanguageSets.h"
#include "control/EngineApi.h"
#include "control/ModuleHooks.h"
#include "control/PageRun.h"
#include "control/PageText.h"
#include "engine/ApiGuard.h"
#include "engine/EngineResult.h"
#include "engine/EngineState.h"
#include "engine/Memory.h"
#include "engine/MemoryPools.h"
#include "engine/ObjectTable.h"
#include "engine/PageImage.h"
#include "engine/Parameters.h"
#include "engine/RuleLists.h"
#include "engine/StartupOptions.h"
#include "fragments/RegionGroups.h"
#include "lines/flow/TemplateStore.h"
#include "output/OutputText.h"
#include "output/records/PageRecords.h"

namespace {

constexpr int everyKind = 0xFFFF;
constexpr int everyFlagButErrors = 0xFFFFFF;

int setOptions(std::span<const AttrEntry> options) {
    Eng_SetStartupDefaults();
    for (const AttrEntry& option : options)
        if (const int refusal = Eng_SetStartupOption(option)) return refusal;
    return Result::Ok;
}

int startMemory() {
    constexpr size_t leastMemory = 60000;
    const int budget = Eng_GetStartupOption(StartupOption::MemoryBudget);
    if (const int failure = Mem_Startup(budget, Eng_GetStartupOption(StartupOption::MemoryReserve))) return failure;
    return Mem_CanAllocate(leastMemory) ? Result::Ok : Result::NoMemory;
}

int startEngine(std::span<const AttrEntry> options) {
    Eng_ResetState();
    if (const int refusal = setOptions(options)) return refusal;
    if (const int failure = startMemory()) return failure;
    if (const int failure = Lang_Startup()) return failure;
    Out_InitReceiver();
    Obj_CreateTable();
    Eng_RegisterModulePools();
    Eng_SetParamDefaults();
    Eng_StartSessionControl();
    Eng_SetFlags(Engine::Ready);
    Eng_SetState(State::OutlineForm, Eng_GetStartupOption(StartupOption::OutlineForm));
    return Result::Ok;
}

// Owners let go first, then the memory goes. Each step runs, whatever the one before met.
constexpr void (*shutdownSteps[])() = {Grp_ClearAllRegionGroups, Obj_CreateTable,      Ln_FreeRuleLists,
                                       Out_ResetEmitter,         Out_ResetPageModel,   Out_DropText,
                                       Mpd_EndSession,           Lang_Shutdown,        Eng_ReleasePageImage,
                                       Eng_StopSessionControl,   Eng_SetParamDefaults, Mem_DestroyAll,
                                       Mem_FreeArenas,           Eng_ResetState};

void shutDown() {
    for (auto step : shutdownSteps) {
        insideBorder([step] {
            step();
            return int(Result::Ok);
        });
    }
}

// Loaded languages outlive sessions.
void enterState(int flag) {
    constexpr int kept = Engine::HasLanguages | Engine::HasCharsets;
    Eng_ClearFlags(everyFlagButErrors & ~kept);
    Eng_SetFlags(flag);
}

void endSession() {
    Out_ClearPageOpen();
    Out_ResetPageEmitter();
    Out_ResetPageModel();
    Obj_DeleteClass(Select::Any);
    Eng_ResetPageWork();
    Eng_EndPageWork();
    Eng_DropPageTextOutput();
    Out_ResetEmitter();
    Eng_EndSessionModules();
    Eng_ReleasePageImage();
    Mem_ReleaseFreeBlocks(everyKind);
    enterState(Engine::Ready);
}

void endPage() {
    Ln_FreeRuleLists();
    Eng_ResetPageWork();
    Eng_EndPageWork();
    Grp_ClearAllRegionGroups();
    Eng_ReleasePageImage();
    Out_ResetPageModel();
    Eng_DropPageTextOutput();
    Mem_ReleaseFreeBlocks(Lifetime::Page);
}

} // namespace

int D_StartupIcr(std::span<const AttrEntry> options) {
    if (const int refusal = Eng_CheckApi(Api::Startup)) return refusal;
    const int result = insideBorder([&] { return startEngine(options); });
    if (result) shutDown();
    return result;
}

int D_ShutdownIcr() {
    const int result = Eng_CheckApi(Api::Shutdown);
    shutDown();
    return result;
}

int D_StartSession() {
    return guardedCall(Api::StartSession, [] {
        Lang_EnableSubstitutions(false);
        Out_StartEmitter();
        enterState(Engine::Session);
        return int(Result::Ok);
    });
}

int D_EndSession() {
    return guardedCall(Api::EndSession, [] {
        endSession();
        return int(Result::Ok);
    });
}

int D_EndPage() {
    return guardedCall(Api::EndPage, [] {
        endPage();
        return int(Result::Ok);
    });
}

int D_SetParameters(std::span<const AttrEntry> entries) {
    return guardedCall(Api::SetParameters, [&] {
        for (const AttrEntry& entry : entries)
            if (const int refusal = Eng_SetParamEntry(entry)) return refusal;
        return int(Result::Ok);
    });
}
