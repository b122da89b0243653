#include "bridge/PageDocument.h"

#include "bridge/PageDrawings.h"
#include "bridge/PageLanguages.h"
#include "bridge/PagePhotos.h"
#include "bridge/PageReading.h"
#include "bridge/module/ByteStreams.h"
#include "bridge/module/Progress.h"
#include "bridge/module/Turn.h"
#include "control/EngineApi.h"
#include "engine/EngineResult.h"
#include "engine/Parameters.h"
#include "format/LineWalkers.h"
#include "host/HostSettings.h"
#include "host/LanguageNames.h"
#include "host/Utf8.h"
#include "output/OutputDocument.h"
#include "output/PagePrinting.h"
#include "output/html/PictureUrl.h"
#include "output/pdf/PdfFile.h"
#include "pagetext/FontTable.h"
#include "pagetext/PageTextModel.h"
#include "text/Signs.h"

#include <algorithm>
#include <optional>
#include <utility>
#include <vector>

using namespace hostara;

namespace {

// A document that the engine writes page by page.
struct EngineFormat {
    int format; // OutputFormat
    std::vector<AttrEntry> parameters;
};

AttrEntry entry(Param parameter, int value) { return {.id = int(parameter), .value = value}; }

AttrEntry entry(Param parameter, std::string_view text) {
    return {.id = int(parameter), .length = int(text.size()), .pointer = text.data()};
}

EngineFormat engineFormat(DocumentFormat format) {
    constexpr int lineFeed = LineBreak::LineFeed;
    constexpr std::string_view unread = "\x02"; // not as a sign that the page may have
    switch (format) {
    case DocumentFormat::Html: return {OutputFormat::Html, {entry(Param::UnreadSign, unread)}};
    case DocumentFormat::Pdf: return {OutputFormat::Pdf, {entry(Param::PdfMode, PdfMode::InvisibleText)}};
    case DocumentFormat::PostScript:
        return {OutputFormat::PostScript, {entry(Param::ZonePictures, 1), entry(Param::FitWords, 1)}};
    case DocumentFormat::Text: break;
    }
    return {OutputFormat::Utf16Text, {entry(Param::LineEnds, lineFeed), entry(Param::UnreadSign, unread)}};
}

// Parameters outlive the page, and the page text for letters wants its own. Texts are not set otherwise.
class ParametersForNow {
public:
    explicit ParametersForNow(const std::vector<AttrEntry>& parameters) : before(parameters) {
        for (AttrEntry& parameter : before)
            parameter = parameter.pointer ? AttrEntry{.id = parameter.id}
                                          : entry(Param(parameter.id), Eng_GetParam(Param(parameter.id)));
        D_SetParameters(parameters);
    }
    ~ParametersForNow() { D_SetParameters(before); }

private:
    std::vector<AttrEntry> before;
};

// Reading gave them the forms of the language, but typed lines have straight ones.
void straightenQuotes(PageContext& page, bool keepsCurved) {
    for (TextBlockRecord* block = page.blocks.first; block; block = block->next)
        for (const PageLine* line = Fa_FirstLine(block); line; line = Fa_NextLine(line)) {
            if (keepsCurved && Fa_Font(line->formatFont).pitch == variablePitch) continue;
            for (int i = line->firstChar; i <= line->lastChar; ++i) {
                PageChar& character = block->chars[size_t(i)];
                character.code = uint8_t(Sign::straightForm(character.code));
            }
        }
}

// D_GetPageText's answer
int writePage(DocumentFormat format, int pageNumber, Page& page, const PagePreparation& preparation,
              CIoBufferObj& document) {
    if (format != DocumentFormat::Text) {
        leaveOutScannerBed(page.image, preparation);
        showPhotos(page.image, preparation);
    }
    straightenQuotes(Out_PageModel(), settingInt("typographic-quotes", 1));
    const EngineFormat engine = engineFormat(format);
    const ParametersForNow parameters(engine.parameters);
    Out_Document().language = languageTag(page);
    Out_Document().pictureUrl = [&](const ZoneEntry& picture) {
        const std::string photo = greyPictureUrl(picture.objectId);
        return photo.empty() ? pictureUrl(page.image, placeOnScan(picture, page.image, preparation)) : photo;
    };
    Out_Document().html.hasSeams = true;
    Out_Document().rowsLowered = [&](int column) { return rowsLowered(column, preparation); };
    const int result = D_GetPageText(*document.callbacks(), engine.format, pageNumber);
    Out_Document().html.hasSeams = false;
    Out_Document().pictureUrl = nullptr;
    Out_Document().rowsLowered = nullptr;
    return result;
}

// The page as the engine writes it. A blank one may be nothing.
uint32_t readWithWriter(Page* page, DocumentFormat format, PageReading road, int pageNumber, std::string& text) {
    int written = 0;
    if (format == DocumentFormat::Html || format == DocumentFormat::PostScript) road.beforeText = joinDrawings;
    road.takeText = [&](Page&, const PagePreparation& preparation) {
        CIoBufferObj document;
        written = writePage(format, pageNumber, *page, preparation, document);
        text = document.bytes();
        return written >= 0 || written == Result::NoPageText;
    };
    return readPageGuarded(page, road);
}

// Low byte first. The text ends with its last line.
std::string plainText(std::string_view utf16) {
    std::u16string text;
    for (size_t i = 0; i + 1 < utf16.size(); i += 2) text += char16_t(uint8_t(utf16[i]) | uint8_t(utf16[i + 1]) << 8);
    while (text.ends_with(u"\n\n")) text.pop_back();
    return toUtf8(text);
}

// However a document ends, the next one starts anew.
struct DocumentSession {
    bool isOpen = false;
    ~DocumentSession() {
        if (isOpen) endSession();
    }
};

// Written page by page. A page that none of the zones touches has no text at all.
class Document {
public:
    Document(DocumentFormat format, const std::function<void(std::string_view)>& write)
        : format_(format), write_(write), pdf_(write) {}

    void addPage(const BitImage& scan, std::string_view text) {
        switch (format_) {
        case DocumentFormat::Text:
            if (pages_ > 0) write_("\f");
            write_(plainText(text));
            break;
        case DocumentFormat::Html: addHtml(text); break;
        case DocumentFormat::Pdf: addPdf(scan, text); break;
        case DocumentFormat::PostScript: write_(text); break;
        }
        ++pages_;
    }

    void finish() {
        if (pages_ == 0) return;
        if (format_ == DocumentFormat::Pdf) pdf_.finish();
        if (format_ != DocumentFormat::Html) return;
        if (!hasHtml_) write_("<!DOCTYPE html>\n<html><head><title>Empty</title></head>\n<body>");
        remove(HtmlSeam::end, held_);
        write_(held_);
        write_(endOfHtml);
    }

private:
    static constexpr std::string_view endOfHtml = "</body>\n</html>\n";

    void addPdf(const BitImage& scan, std::string_view text) {
        pdf_.title = Out_Document().title;
        pdf_.language = Out_Document().language;
        pdf_.addPage(scan, text, pageLanguages().codePage);
    }

    // Of a page behind the first one only what it shows. What ends the sentence of the page before goes there.
    void addHtml(std::string_view text) {
        constexpr std::string_view start = "<body>";
        if (text.empty()) return;
        std::string page(text.substr(0, text.size() - endOfHtml.size()));
        if (hasHtml_) page.erase(0, page.find(start) + start.size());
        endSentence(page);
        remove(HtmlSeam::start, page);
        page.insert(0, held_);
        held_ = page.substr(std::min(page.rfind(HtmlSeam::end), page.size()));
        page.resize(page.size() - held_.size());
        remove(HtmlSeam::end, page);
        write_(page);
        hasHtml_ = true;
    }

    void endSentence(std::string& page) {
        constexpr std::string_view end = "</p>\n", apart = " class=\"apart\"";
        const size_t mark = page.find(HtmlSeam::start);
        if (held_.empty() || mark == page.npos) return;
        const size_t paragraph = page.rfind("<p", mark), words = mark + HtmlSeam::start.size(),
                     behind = page.find(end, words);
        const bool isWordDivided = held_[HtmlSeam::end.size()] == '-';
        held_.replace(0, HtmlSeam::end.size() + isWordDivided,
                      (isWordDivided ? "" : " ") + page.substr(words, behind - words));
        const bool standsApart = page.compare(paragraph, apart.size() + 2, "<p" + std::string(apart)) == 0;
        page.erase(paragraph, behind + end.size() - paragraph);
        const bool isClose = page.compare(paragraph, 3, "<p>") == 0 || page.compare(paragraph, 8, "<p style") == 0;
        if (standsApart && isClose) page.insert(paragraph + 2, apart); // the next one stands below the header now
    }

    static void remove(std::string_view mark, std::string& text) {
        for (size_t place; (place = text.find(mark)) != text.npos;) text.erase(place, mark.size());
    }

    DocumentFormat format_;
    const std::function<void(std::string_view)>& write_;
    PdfFile pdf_;
    int pages_ = 0;
    bool hasHtml_ = false;
    std::string held_; // of the last HTML page, from where the next one may go on
};

uint32_t readPages(const std::function<Page*()>& nextPage, const DocumentReading& reading, Document& document) {
    std::optional<BitImage> facing; // the other of two pages in the last image
    const PageReading road{.zones = reading.zones,
                           .straightens = true,
                           .progress = reading.progress,
                           .context = reading.context,
                           .keepFacingPage = [&](BitImage image) { facing = std::move(image); },
                           .sessionGoesOn = true,
                           .words = reading.words};
    DocumentSession session;
    int pageNumber = 0;
    for (Page* page = nextPage(); page; page = facing ? page : nextPage()) {
        if (pageNumber > 0 && hostWantsStop()) return HostResult::Cancelled;
        if (facing) page->image = *std::exchange(facing, std::nullopt);
        std::string text;
        const uint32_t result = readWithWriter(page, reading.format, road, ++pageNumber, text);
        session.isOpen = result == HostResult::Ok;
        if (!session.isOpen) return result;
        document.addPage(page->image, text);
    }
    return HostResult::Ok;
}

}

uint32_t readDocument(const std::function<Page*()>& nextPage, const DocumentReading& reading,
                      const std::function<void(std::string_view)>& write) {
    const Turn turn;
    if (!turn) return HostResult::PageFailed;
    Document document(reading.format, write);
    const auto nextOrEnd = [&] {
        try {
            return nextPage();
        } catch (...) {
            document.finish();
            throw;
        }
    };
    const uint32_t result = readPages(nextOrEnd, reading, document);
    document.finish();
    return result;
}
