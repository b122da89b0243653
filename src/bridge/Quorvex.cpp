#include "bridge/Quorvex.h"

#include "bridge/BridgeLog.h"
#include "bridge/ByteStreams.h"
#include "bridge/FaultGuard.h"
#include "bridge/PageDelivery.h"
#include "bridge/PageLanguages.h"
#include "bridge/PagePreparation.h"
#include "bridge/PageTextToLetters.h"
#include "bridge/PageZones.h"
#include "bridge/WordCheck.h"
#include "classify/CharsetTableFile.h"
#include "engine/control/EngineApi.h"
#include "engine/control/EngineResult.h"
#include "engine/control/Interaction.h"
#include "engine/control/Parameters.h"
#include "engine/control/StartupOptions.h"
#include "host/HostSettings.h"

#include <memory>

using namespace hostara;

namespace {

bool isInitialised = false;

constexpr int defaultMemory = 104857600;
constexpr int fullPageText = 1;

AttrEntry entry(StartupOption option, int value) { return {int(option), value, 0, nullptr}; }
AttrEntry entry(Param parameter, int value) { return {int(parameter), value, 0, nullptr}; }

void SetInitialQvxState() {
    LogEnter(LogContext("SetInitialQvxState", "Quorvex"), "void");
    constexpr int surestReading = 1000; // so that the surest readings are written with their confidence too
    const AttrEntry parameters[] = {entry(Param::LineEnds, 3),
                                    entry(Param::HostPolls, 1),
                                    entry(Param::WriteConfidence, 1),
                                    entry(Param::WriteCharBoxes, 1),
                                    entry(Param::WriteWordBoxes, 1),
                                    entry(Param::BoxesInPixels, 1),
                                    entry(Param::HighestConfidence, surestReading)};
    D_SetParameters(parameters);
}

bool startEngine(const LogContext& log) {
    const int memory = settingInt("Kernel.Ocr.QVR.Memorysize", 0);
    const AttrEntry options[] = {entry(StartupOption::OutlineForm, OutlineForm::Rectangles),
                                 entry(StartupOption::MemoryBudget, memory ? memory : defaultMemory)};
    if (D_StartupIcr(options) != 0) {
        LogMessage2(log, "D_StartupIcr error");
        return false;
    }
    Eng_SetInteractionHook(C_interact);
    SetInitialQvxState();
    CIoFileObj table;
    return table.Open(dataDirectory() + "/charsettable.chr", FileMode::Read) &&
           Lang_ReadCharsetTable(*table.callbacks()) == 0;
}

void shutDown() {
    D_ShutdownIcr();
    forgetLanguages();
    isInitialised = false;
}

void savePageText(std::string_view text) {
    const std::string path = settingText("qvx_save_tavo");
    CIoFileObj file;
    if (!path.empty() && file.Open(path, FileMode::Write)) file.Write(text.data(), text.size(), 1);
}

void checkWordsGuarded(const LogContext& log, const Page& page, WordChecker* words, LetterContainer& letters) {
    try {
        checkWords(page, words, letters);
    } catch (...) {
        LogStep(log, "sh GPF");
    }
}

struct PageOutcome {
    uint32_t result;
    bool isComplete = false; // the whole road was gone
};

// Within a session of the engine.
PageOutcome readPage(const LogContext& log, Page& page, ProgressCallback progress, void* context,
                     LetterContainer& letters) {
    if (!QVX_SetUpLanguages(page)) {
        LogMessage2(log, "QVX_SetUpLanguages() failed!");
        return {HostResult::NoLanguages};
    }
    startProgress(progress, context);
    if (!giveImage(page.image)) {
        LogMessage2(log, "the page image is refused");
        return {HostResult::PageFailed};
    }
    if (!SetRegionIntoQuorvex(page)) {
        LogMessage(log, "No recognizable zones");
        return {HostResult::Ok};
    }

    int result = D_PrepareRecognize(ReadingMode::ByResolution);
    enterPhase(ProgressPhase::Recognition);
    if (result >= 0) {
        if (hostWantsStop()) D_Interrupt();
        LogStep(log, "Recognize");
        result = D_Recognize();
    }
    if (result == Result::Cancelled) {
        LogMessage(log, "D_Recognize cancelled");
        return {HostResult::Cancelled};
    }
    if (result < 0) {
        LogMessage2(log, formatted("the page is not recognised: %d", result).c_str());
        return {HostResult::PageFailed};
    }

    enterPhase(ProgressPhase::WritingText);
    D_PreparePageText();
    CIoBufferObj text;
    LogStep(log, "D_GetPageText...");
    if (D_GetPageText(*text.callbacks(), fullPageText, 1) < 0) {
        LogMessage2(log, "D_GetPageText error");
        return {HostResult::PageFailed};
    }
    savePageText(text.bytes());
    LogStep(log, "ParseTAVO...");
    ParseTAVO(text.bytes(), pageLanguages().codePage, &page, letters);
    LogStep(log, "ParseTAVO OK");
    if (log) LogStep(log, formatted("nLetters: %d", int(letters.letters().size())));
    return {HostResult::Ok, true};
}

PageOutcome readPrepared(const LogContext& log, Page& page, ProgressCallback progress, void* context,
                         LetterContainer& letters) {
    const PagePreparation preparation = neededPreparation(page.image);
    const std::unique_ptr<Page, decltype(&deletePage)> prepared(
        preparation.isNeeded() ? preparedPage(page, preparation) : nullptr, deletePage);
    if (!prepared) return readPage(log, page, progress, context, letters);
    const size_t earlierLetters = letters.letters().size();
    const PageOutcome outcome = readPage(log, *prepared, progress, context, letters);
    placeOnOriginal(letters.letters().subspan(earlierLetters), preparation, page.image);
    return outcome;
}

uint32_t recognisePage(Page* handle, WordChecker* words, ProgressCallback progress, void* context,
                       LetterContainer& letters, int isDotMatrix) {
    Page* page = checkPage(handle);
    if (!page) return sordane::setError(HostResult::NoPage, "Quorvex", __LINE__);
    const LogContext log("__QuorvexRec", "Quorvex");
    LogEnter(log, "hPage=%p, hChk=%p, pCallBack=%p, pContext=%p, pLC=%p, bDot=%i", static_cast<void*>(page),
             static_cast<void*>(words), reinterpret_cast<void*>(progress), context, static_cast<void*>(&letters),
             isDotMatrix);
    if (const uint32_t result = QuorvexInit(); result != HostResult::Ok) return LogReturn(log, result);

    D_StartSession();
    const PageOutcome outcome = readPrepared(log, *page, progress, context, letters);
    if (outcome.isComplete) checkWordsGuarded(log, *page, words, letters);
    LogStep(log, "sh End");
    D_DeleteRegions(allRegions);
    D_EndPage();
    LogStep(log, "EndSession");
    if (D_EndSession() != 0) shutDown(); // after a fatal error only a new start helps
    if (outcome.isComplete) finishProgress();
    const bool isError = outcome.result != HostResult::Ok && outcome.result != HostResult::Cancelled;
    return isError ? LogReturn(log, outcome.result) : LogExit(log, outcome.result);
}

// Made after the first page, so that it goes before the engine's own data when the library is unloaded.
void quitWhenUnloaded() {
    static const struct Unload {
        ~Unload() { QuorvexQuit(); }
    } unload;
}

}

uint32_t QuorvexInit() {
    const LogContext log("QuorvexInit", "Quorvex");
    LogEnter(log, "void");
    if (!isInitialised) {
        forgetLanguages();
        if (!startEngine(log)) {
            shutDown();
            return LogReturn(log, HostResult::NotStarted);
        }
        isInitialised = true;
    }
    const AttrEntry readsYen = entry(Param::ReadYen, settingInt("Kernel.Ocr.QVR.RecognizeYen", 0));
    D_SetParameters({&readsYen, 1});
    return LogExit(log, HostResult::Ok);
}

uint32_t QuorvexRec(Page* page, WordChecker* words, ProgressCallback progress, void* context, LetterContainer* letters,
                    int isDotMatrix, int tradeoff) {
    const LogContext log("QuorvexRec", "Quorvex");
    LogEnter(log, "hPage=%p,hChk=%p,pCallBack=%p,pContext=%p,pLC=%p,bDot=%i,tradeoff=%i", static_cast<void*>(page),
             static_cast<void*>(words), reinterpret_cast<void*>(progress), context, static_cast<void*>(letters),
             isDotMatrix, tradeoff);
    uint32_t result = HostResult::Fault;
    try {
        const FaultGuard guard;
        result = recognisePage(page, words, progress, context, *letters, isDotMatrix);
    } catch (...) {
        LogMessage2(log, "QuorvexRec error: GPFAULT");
        shutDown();
    }
    quitWhenUnloaded();
    return LogExit(log, result);
}

uint32_t QuorvexQuit() {
    const LogContext log("QuorvexQuit", "Quorvex");
    LogEnter(log, "void");
    if (isInitialised) shutDown();
    return LogExit(log, HostResult::Ok);
}
