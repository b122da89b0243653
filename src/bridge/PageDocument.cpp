#include "bridge/PageDocument.h"

#include "bridge/ByteStreams.h"
#include "bridge/PageLanguages.h"
#include "bridge/PageLetters.h"
#include "bridge/PdfFile.h"
#include "bridge/Quorvex.h"
#include "control/EngineApi.h"
#include "engine/EngineResult.h"
#include "engine/Parameters.h"
#include "host/Utf8.h"
#include "output/OutputDocument.h"

#include <vector>

using namespace hostara;

namespace {

// A document that the engine writes page by page.
struct EngineFormat {
    int format; // OutputFormat
    std::vector<AttrEntry> parameters;
};

AttrEntry entry(Param parameter, int value) { return {.id = int(parameter), .value = value}; }

EngineFormat engineFormat(DocumentFormat format) {
    constexpr int lineFeed = 1;
    switch (format) {
    case DocumentFormat::Html: return {OutputFormat::Html, {entry(Param::LineEnds, lineFeed)}};
    case DocumentFormat::Pdf: return {OutputFormat::Pdf, {entry(Param::PdfMode, PdfMode::InvisibleText)}};
    case DocumentFormat::PostScript:
        return {OutputFormat::PostScript, {entry(Param::ZonePictures, 1), entry(Param::FitWords, 1)}};
    case DocumentFormat::Text: break;
    }
    return {OutputFormat::Utf16Text, {entry(Param::LineEnds, lineFeed)}};
}

// Parameters outlive the page, and the page text for letters wants its own.
class ParametersForNow {
public:
    explicit ParametersForNow(const std::vector<AttrEntry>& parameters) : before(parameters) {
        for (AttrEntry& parameter : before) parameter.value = Eng_GetParam(Param(parameter.id));
        D_SetParameters(parameters);
    }
    ~ParametersForNow() { D_SetParameters(before); }

private:
    std::vector<AttrEntry> before;
};

// D_GetPageText's answer
int writePage(DocumentFormat format, int pageNumber, const PagePreparation& preparation, CIoBufferObj& document) {
    const EngineFormat engine = engineFormat(format);
    const ParametersForNow parameters(engine.parameters);
    Out_Document().rowsLowered = [&](int column) { return rowsLowered(column, preparation); };
    const int result = D_GetPageText(*document.callbacks(), engine.format, pageNumber);
    Out_Document().rowsLowered = nullptr;
    return result;
}

// Until the engine's plain text keeps more of the page than the letters do.
uint32_t readText(Page* page, const DocumentReading& reading, PageReading road, std::string& text) {
    LetterContainer letters;
    const LetterTaker taker{letters, page, reading.words};
    road.takeText = std::ref(taker);
    const uint32_t result = readPageGuarded(page, road);
    text = toUtf8(letters.text());
    return result;
}

uint32_t readWithWriter(Page* page, DocumentFormat format, PageReading road, int pageNumber, std::string& text) {
    int written = 0;
    road.takeText = [&](Page&, const PagePreparation& preparation) {
        CIoBufferObj document;
        written = writePage(format, pageNumber, preparation, document);
        text = document.bytes();
        return written >= 0 || written == Result::NoPageText;
    };
    const uint32_t result = readPageGuarded(page, road);
    const bool maybeBlank = format == DocumentFormat::Pdf; // its scan shows all the same
    return written == Result::NoPageText && !maybeBlank ? DocumentResult::NotWritten : result;
}

}

uint32_t readDocument(const std::function<Page*()>& nextPage, const DocumentReading& reading,
                      const std::function<void(std::string_view)>& write) {
    const PageReading road{reading.zones, reading.progress, reading.context, {}, true};
    PdfFile pdf(write);
    int pageNumber = 0;
    while (Page* page = nextPage()) {
        ++pageNumber;
        std::string text;
        const uint32_t result = reading.format == DocumentFormat::Text
                                    ? readText(page, reading, road, text)
                                    : readWithWriter(page, reading.format, road, pageNumber, text);
        if (result != HostResult::Ok) return result;
        if (reading.format == DocumentFormat::Pdf) {
            pdf.addPage(page->image, text, pageLanguages().codePage);
            continue;
        }
        if (reading.format == DocumentFormat::Text && pageNumber > 1) write("\f");
        write(text);
    }
    if (reading.format == DocumentFormat::Pdf) pdf.finish();
    return HostResult::Ok;
}
