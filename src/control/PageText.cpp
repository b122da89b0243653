/*
 * Turns the page model into text in the wanted format and hands it to the caller's stream.
 * D_PreparePageText analyses the model, and D_GetPageText then checks the format, runs its writer
 * and drains the text. Short tagged text goes another way: its analysis happens within
 * D_GetPageText and it is refused once the page has been prepared. The flags PreparingText and
 * WritingText mark work in progress; a stop during it only raises DropText, which finishWork acts
 * on.
 */
#include "control/PageText.h"

#include "classify/languages/CharTables.h"
#include "control/EngineApi.h"
#include "engine/ApiGuard.h"
#include "engine/EngineResult.h"
#include "engine/EngineState.h"
#include "engine/ObjectTable.h"
#include "engine/Parameters.h"
#include "format/PageAnalysis.h"
#include "output/OutputText.h"
#include "output/PageWriters.h"
#include "output/records/PageRecords.h"

namespace {

PageWriter* writerOf(int format) {
    switch (format) {
    case OutputFormat::TaggedText:
    case OutputFormat::FormattedTaggedText: return Tavo_WritePage;
    case OutputFormat::ShortTaggedText: return Tavo_WritePageShort;
    case OutputFormat::PostScript: return Ps_WritePage;
    case OutputFormat::Pdf: return Pdf_WritePage;
    case OutputFormat::Utf16Text:
    case OutputFormat::WesternText:
    case OutputFormat::ByteText:
    case OutputFormat::Utf16TextWithMark: return Txt_WritePage;
    case OutputFormat::HtmlWithPlacedPage:
    case OutputFormat::HtmlPlaced:
    case OutputFormat::HtmlWithColumns:
    case OutputFormat::Html: return Html_WritePage;
    default: return nullptr;
    }
}

// True only if all the given flags are set, not just one of them.
bool hasFlags(int flags) { return (Eng_GetState(State::Flags) & flags) == flags; }

// While a single object is being read, its text can be had once its lines are finished.
bool isObjectReady() {
    if (!hasFlags(Engine::Recognising)) return true;
    const int handle = Eng_GetState(State::ObjectAlone);
    if (handle < 1) return false;
    return !Obj_IsTextType(handle) || Obj_TestFlags(handle, ObjectFlag::Finished);
}

void analysePage(bool isShort) {
    Out_ResetPageEmitter();
    Fa_AnalysePage(Out_PageModel(), isShort);
}

// PDF is accepted whether or not the text is prepared. Western text is judged by the code page of
// the first block alone, and that refusal comes before NotNow.
int checkFormat(int format) {
    const bool isPrepared = hasFlags(Engine::TextPrepared);
    if (!writerOf(format)) return Result::BadArgument;
    if (format == OutputFormat::Pdf) return Result::Ok;
    if (format == OutputFormat::ShortTaggedText) return isPrepared ? Result::BadArgument : Result::Ok;
    const TextBlockRecord* block = Out_PageModel().blocks.first;
    if (format == OutputFormat::WesternText && block && block->codePage != WindowsPage::Western)
        return Result::OtherCodePage;
    return isPrepared ? Result::Ok : Result::NotNow;
}

// Returns the number of bytes written. A full stream counts as 0 bytes written, so it ends in
// NoMemory just like a short write. The text is dropped in either case and can't be drained a
// second time.
int Eng_DrainPageText(const IoCallbacks& io) {
    const std::string_view text = Out_Text();
    if (text.empty()) return Result::NoPageText;
    const size_t written = io.isFull(io.context) ? 0 : io.write(text.data(), 1, text.size(), io.context);
    const int result = written == text.size() ? int(written) : int(Result::NoMemory);
    Out_DropText();
    return result;
}

void Eng_RunPageTextWriter(int format, std::span<const BlockSelection> selection) {
    // Chosen blocks are written unjoined. Joining is turned off both in the parameter and in the
    // model, which the writer is given next.
    if (!selection.empty()) {
        Eng_SetParam(Param::JoinBlocks, 0);
        Out_PageModel().pageFlags &= ~PageFlag::JoinsBlocks;
    }
    writerOf(format)(Out_PageModel(), selection);
}

// False after a stop: the text is gone.
bool finishWork(int work) {
    // The work flag must go before the abort is requested. With it still set,
    // Eng_RequestPageTextAbort would only raise DropText again and the text would stay.
    Eng_ClearFlags(work);
    if (!hasFlags(Engine::DropText)) return true;
    Eng_ClearFlags(Engine::DropText);
    Eng_RequestPageTextAbort();
    return false;
}

int Eng_WritePageText(const IoCallbacks& io, int format, std::span<const BlockSelection> selection) {
    Eng_SetFlags(Engine::WritingText);
    Eng_RunPageTextWriter(format, selection);
    // A stop during the writer leaves nothing to drain. One that comes during the drain doesn't
    // change the result, but finishWork still drops the model.
    const int result = hasFlags(Engine::DropText) ? int(Result::NoPageText) : Eng_DrainPageText(io);
    finishWork(Engine::WritingText);
    return result;
}

} // namespace

void Eng_RequestPageTextAbort() {
    if (Eng_GetState(State::Flags) & (Engine::WritingText | Engine::PreparingText))
        return Eng_SetFlags(Engine::DropText);
    Out_ResetPageEmitter();
    Out_ResetPageModel();
    Out_DropText();
}

// Only the written text goes; the page model stays and can be written again.
void Eng_DropPageTextOutput() {
    Out_DropText();
    Out_SetFormat(Eng_GetParam(Param::DefaultFormat));
}

int D_PreparePageText() {
    return guardedCall(Api::PageText, [] {
        if (!isObjectReady()) return int(Result::NotNow);
        Eng_SetFlags(Engine::PreparingText);
        analysePage(false);
        if (!finishWork(Engine::PreparingText)) return int(Result::Cancelled);
        // Set only when the analysis ran to its end, so a stopped one doesn't open the formats
        // that need it.
        Eng_SetFlags(Engine::TextPrepared);
        return int(Result::Ok);
    });
}

int D_GetPageText(const IoCallbacks& io, int format, int pageNumber, std::span<const BlockSelection> selection) {
    return guardedCall(Api::PageText, [&] {
        if (!isObjectReady()) return int(Result::NotNow);
        // The checks come before anything is changed, so a refused format leaves the output format
        // and the model untouched.
        if (const int refusal = checkFormat(format)) return refusal;
        if (format == OutputFormat::ShortTaggedText) analysePage(true);
        Out_SetFormat(format);
        Out_PageModel().pageNumber = pageNumber > 0 ? pageNumber : 0;
        Eng_SetState(State::Sequence, pageNumber);
        return Eng_WritePageText(io, format, selection);
    });
}
