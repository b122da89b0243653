// Reads page images and writes their text, or a document.

#include "bridge/PageDocument.h"
#include "bridge/PageLanguages.h"
#include "bridge/WholePage.h"
#include "host/Diagnostics.h"
#include "host/HostSettings.h"
#include "host/LanguageNames.h"
#include "host/LargePages.h"
#include "host/PageScan.h"
#include "host/PnmImage.h"
#include "host/Utf8.h"
#include "programs/Numbers.h"
#include "programs/start/NewerSources.h"
#include "repair/PageResolution.h"

#include <algorithm>
#include <cctype>
#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <optional>
#include <stdexcept>
#include <unistd.h>

using namespace hostara;

namespace {

constexpr const char* usage = R"(Usage: recognise [OPTION]... PAGE...
Reads pages and writes their text, in UTF-8, to standard output.

PAGE is a PBM, PGM or PPM image, or several in one file; "-" is standard input. Several pages make one document: what
the first ones teach about its letters helps with the others, but not with --letters. In plain text and lists of letters
a form feed stands between them. A damaged file is named and left out.

What the pages are
  --languages LIST   their languages, with commas between them (default english):
                     english, german, french, dutch, norwegian, swedish, finnish, danish, portuguese, spanish,
                     italian, greek, polish, czech, hungarian, turkish, russian
  --dpi N            their resolution in dots per inch, else guessed from the page; NxM when it differs across and
                     down, as in a fax (204x98). Up to 144 it is not believed of a page full of far larger print
  --zone L,T,R,B     read only this rectangle, in pixels, right and bottom outside; may be given again, and the
                     rectangles are read in the order given
  --words FILE       word list that confirms words and mends doubtful ones, one a line

What is written
  --format FORMAT    text (default), html, pdf or ps
  --letters          each letter with its box, doubt and alternatives instead of the text

Pages that lie on their side or upside down, are tilted, or light on dark, are turned upright first; with --zone only
documents are straightened. All places in letters and documents are then those of the upright page. Two facing pages in
one image make two pages of a document.

The engine
  --data DIR         where the knowledge files lie
  --set KEY=VALUE    a setting of the module, as src/host/HostSettings.h lists them
  --log              log lines on standard error
  --help             this text
)";

constexpr std::pair<std::string_view, DocumentFormat> formats[] = {{"text", DocumentFormat::Text},
                                                                   {"html", DocumentFormat::Html},
                                                                   {"pdf", DocumentFormat::Pdf},
                                                                   {"ps", DocumentFormat::PostScript}};

struct Options {
    std::vector<std::string> pages;
    std::string languages = "english", words, data;
    std::vector<PixelRect> zones;
    int xDpi = 0, yDpi = 0; // not known
    DocumentFormat format = DocumentFormat::Text;
    bool printsLetters = false, logs = false;
};

// Gives at least one part, and keeps empty ones: "a,,b" becomes "a", "" and "b", and an empty text
// one empty part. The callers then meet a forgotten value as an empty string instead of a shorter
// list.
std::vector<std::string> split(const std::string& text) {
    std::vector<std::string> parts(1);
    for (const char c : text)
        if (c == ',')
            parts.emplace_back();
        else
            parts.back() += c;
    return parts;
}

PixelRect toZone(const std::string& text) {
    const std::vector<std::string> sides = split(text);
    if (sides.size() != 4) throw std::runtime_error("--zone needs four numbers: left,top,right,bottom");
    const PixelRect zone{toNumber(sides[0], "--zone"), toNumber(sides[1], "--zone"), toNumber(sides[2], "--zone"),
                         toNumber(sides[3], "--zone")};
    // Right and bottom are outside, so 10,10,10,20 holds no pixel. Only the order is tested here;
    // whether the rectangle meets the page is known in addZone, once there is an image.
    if (zone.left >= zone.right || zone.top >= zone.bottom)
        throw std::runtime_error("--zone " + text + " is empty: it needs left,top,right,bottom");
    return zone;
}

void readResolution(const std::string& text, Options& options) {
    // For "204x98" the cross is at 3, which gives 204 across and 98 down. Without a cross substr
    // takes the whole text, and the one number serves both ways.
    const size_t cross = text.find('x');
    options.xDpi = toNumber(text.substr(0, cross), "--dpi");
    options.yDpi = cross == std::string::npos ? options.xDpi : toNumber(text.substr(cross + 1), "--dpi");
    // Zero is refused here, so that a zero in Options can only mean that no resolution was given.
    // Pages::next depends on this.
    for (const int dpi : {options.xDpi, options.yDpi})
        if (dpi < lowestDpi || dpi > 2400) throw std::runtime_error("--dpi must be 50 to 2400");
}

DocumentFormat toFormat(std::string_view name) {
    for (const auto& [known, format] : formats)
        if (known == name) return format;
    throw std::runtime_error("--format must be text, html, pdf or ps");
}

// Most options are gathered and take effect later, but --set acts at once. Of a repeated option
// the last one counts, except that zones and pages add up in the order given.
Options readOptions(int count, char** arguments) {
    Options options;
    for (int i = 1; i < count; ++i) {
        const std::string option = arguments[i];
        // Moves the loop's own index on, so the value is not read again as an option or a page. It
        // is taken whatever it looks like: "--words --log" names a word list "--log".
        const auto value = [&] {
            if (++i == count) throw std::runtime_error(option + " needs a value");
            return std::string(arguments[i]);
        };
        if (option == "--languages") {
            options.languages = value();
        } else if (option == "--dpi") {
            readResolution(value(), options);
        } else if (option == "--zone") {
            options.zones.push_back(toZone(value()));
        } else if (option == "--words") {
            options.words = value();
        } else if (option == "--data") {
            options.data = value();
        } else if (option == "--set") {
            const std::string setting = value();
            // The first equals sign parts key from value, so "a=b=c" sets "a" to "b=c".
            const size_t equals = setting.find('=');
            if (equals == std::string::npos) throw std::runtime_error("--set needs KEY=VALUE");
            const std::string key = setting.substr(0, equals);
            if (!isSetting(key)) throw std::runtime_error("--set " + key + ": there is no such setting");
            setSetting(key, setting.substr(equals + 1));
        } else if (option == "--format") {
            options.format = toFormat(value());
        } else if (option == "--letters") {
            options.printsLetters = true;
        } else if (option == "--log") {
            options.logs = true;
        } else if (option.starts_with("-") && option != "-") {
            throw std::runtime_error("unknown option " + option + " (--help lists them)");
        } else {
            // A lone "-" ends here too, as the test above lets it through as a page.
            options.pages.push_back(option);
        }
    }
    if (options.pages.empty()) throw std::runtime_error("which page? (--help tells more)");
    // Only the format itself is known here, so "--letters --format text" passes.
    if (options.printsLetters && options.format != DocumentFormat::Text)
        throw std::runtime_error("--letters are written as text: leave out --format");
    return options;
}

struct ErrorLog : sordane::Log {
    void line(int, const char* file, int line, std::string_view text) override {
        // A string_view need not end in a zero, hence the explicit length.
        std::fprintf(stderr, "%s:%d %.*s\n", file, line, int(text.size()), text.data());
    }
};

int showProgress(const ProgressRecord* record, void*) {
    // The carriage return writes each percentage over the one before. At 100 the five characters
    // of "100 %" are blanked with five spaces, which leaves the terminal line free for other
    // messages.
    std::fprintf(stderr, "\r%3d %%%s", record->percentage, record->percentage == 100 ? "\r     \r" : "");
    return 0;
}

// The engine may have worked on an enlarged image; dividing brings places and sizes back to pixels
// of the file, rounded down: at enlargement 2 a left of 101 is printed as 50. The unconfirmedWord
// bit is a mark, not part of the doubt, and is masked out.
void printLetters(const LetterContainer& letters, int enlargement) {
    for (const Letter& letter : letters.letters()) {
        std::string alternatives;
        for (const char16_t alternative : letter.alternatives) alternatives += toUtf8({&alternative, 1});
        std::printf("%s %d,%d %dx%d baseline %d doubt %d%s%s\n", toUtf8({&letter.code, 1}).c_str(),
                    letter.left / enlargement, letter.top / enlargement, letter.width / enlargement,
                    letter.height / enlargement, letter.baseline / enlargement, letter.doubt & ~unconfirmedWord,
                    alternatives.empty() ? "" : " or ", alternatives.c_str());
    }
}

std::string meaning(const UnreadKnowledge& unread) {
    const std::string language = languageName(unread.language);
    // A language that is not English and whose name begins with a letter has a target of its own,
    // such as knowledge-german; everything else is sent to all-knowledge. The cast keeps isalpha
    // away from negative values, for which it is undefined.
    const bool isMadeAlone = unread.language != 0 /*English*/ && std::isalpha(uint8_t(language[0]));
    return dataDirectory() + '/' + unread.file + ", which " + language +
           " needs, is missing or damaged: the build target " +
           (isMadeAlone ? "knowledge-" + language : "all-knowledge") + " makes it";
}

std::string meaning(uint32_t result, const std::string& file) {
    switch (result) {
    case HostResult::NotStarted:
        return "the engine does not start: it lacks memory, or \"charsettable.chr\" in " + dataDirectory();
    case HostResult::NoLanguages: return meaning(unreadKnowledge());
    case HostResult::Fault: return "the engine failed on " + file;
    default: return file + " could not be read";
    }
}

using OwnedPage = std::unique_ptr<Page, decltype(&deletePage)>;

// Zones come in pixels of the file and are cut to the page before they are enlarged. On a file of
// 1000x800 pixels with enlargement 2, the zone 900,700,1200,900 is cut to 900,700,1000,800 and
// stored as 1800,1400,2000,1600.
void addZone(Page& page, const PixelRect& wanted) {
    const int enlargement = page.image.enlargement;
    const int width = page.image.width / enlargement, height = page.image.height / enlargement;
    const PixelRect box{std::max(wanted.left, 0), std::max(wanted.top, 0), std::min(wanted.right, width),
                        std::min(wanted.bottom, height)};
    if (box.left >= box.right || box.top >= box.bottom) {
        std::fprintf(stderr, "recognise: a page of %dx%d pixels has nothing at --zone %d,%d,%d,%d\n", width, height,
                     wanted.left, wanted.top, wanted.right, wanted.bottom);
        // A zone that misses this page is only reported, since the same zones serve all pages and
        // may fit another one.
        return;
    }
    Zone zone;
    zone.box = {box.left * enlargement, box.top * enlargement, box.right * enlargement, box.bottom * enlargement};
    page.zones.push_back(zone);
}

OwnedPage pageOf(const Options& options, BitImage image) {
    // Owned from the start, so that each throw below deletes the page.
    OwnedPage page(newPage(std::move(image)), deletePage);
    if (!page) throw std::runtime_error("the image is refused");
    for (const std::string& name : split(options.languages)) {
        const std::optional<int> language = languageNumber(name);
        if (!language) throw std::runtime_error("unknown language \"" + name + "\" (known: " + languageNames() + ")");
        page->languages[size_t(*language)] = 1;
    }
    // Asks about pairs, so it has to wait until all languages are marked on the page.
    if (const auto apart = languagesApart(*page)) {
        const std::string one = languageName(apart->first), other = languageName(apart->second);
        throw std::runtime_error(one + " and " + other + " can't be read together: read the page with --languages " +
                                 one + ", and again with --languages " + other);
    }
    for (const PixelRect& zone : options.zones) addZone(*page, zone);
    return page;
}

void complain(const std::exception& error) { std::fprintf(stderr, "recognise: %s\n", error.what()); }

// The pages of all files, one at a time.
class Pages {
public:
    explicit Pages(const Options& options) : options(options) {}

    // Deletes the page handed out before, so a pointer from here holds only until the next call,
    // and no two pages are kept at once. Null means that all files are used up.
    Page* next() {
        page.reset();
        std::optional<PnmImage> image = nextImage();
        if (!image) return nullptr;
        // Plain text and lists of letters need the image just for reading; the other formats ask
        // for a scan that can also be shown.
        const ScanFor purpose = options.format == DocumentFormat::Text ? ScanFor::Reading : ScanFor::Showing;
        page = pageOf(options, scanOf(std::move(*image), options.xDpi, options.yDpi, purpose));
        if (options.xDpi == 0) page->image.xDpi = page->image.yDpi = 1; // it will be guessed
        return page.get();
    }

    // The position already stands behind the file that was opened last. Valid only after next()
    // has been called, as before that there is no such file.
    const std::string& lastFile() const { return options.pages[position - 1]; }

    // Turns false at the first damage and stays so; reading goes on, but the program's exit status
    // tells of it.
    bool areWhole = true;

private:
    // A damaged file ends only itself.
    std::optional<PnmImage> nextImage() {
        // An open file goes on giving images, one for each call, until it has no more; then the
        // next name is tried. The loop therefore passes over any number of empty or damaged files
        // within one call.
        while (file || position < options.pages.size()) {
            try {
                // The position moves on before the file is opened, so a file that can't be opened
                // is not tried again for ever.
                if (!file) file.emplace(options.pages[position++]);
                if (std::optional<PnmImage> image = file->next()) return image;
            } catch (const std::runtime_error& damage) {
                complain(damage);
                areWhole = false;
            }
            // Reached when the file has ended as well as after damage; without it the loop would
            // keep asking the same file.
            file.reset();
        }
        return std::nullopt;
    }

    // Only referred to, so the options must outlive this object.
    const Options& options;
    size_t position = 0;
    std::optional<PnmFile> file;
    // The deleter is a function pointer and has to be given even while there is no page.
    OwnedPage page{nullptr, deletePage};
};

// Stops at the first page the engine fails on and returns its result. The letters of earlier pages
// are printed by then, and the failed page is still the current one, so that check can name its
// file.
uint32_t writeLetters(Pages& pages, bool hasZones, WordChecker* words, ProgressCallback progress) {
    for (bool isFirst = true; Page* page = pages.next(); isFirst = false) {
        // Stands before each page but the first, so a single page gets no form feed.
        if (!isFirst) std::puts("\f");
        LetterContainer letters;
        const uint32_t result = hasZones ? QuorvexRec(page, words, progress, nullptr, &letters, 0, 0)
                                         : readWholePage(*page, words, progress, nullptr, letters);
        if (result != HostResult::Ok) return result;
        printLetters(letters, page->image.enlargement);
    }
    return HostResult::Ok;
}

void finishOutput() {
    // Output is buffered, so a full disk may show only when it is flushed; ferror also finds a
    // write that failed earlier.
    if (std::fflush(stdout) != 0 || std::ferror(stdout))
        throw std::runtime_error(std::string("standard output takes no more: ") + std::strerror(errno));
}

void writePiece(std::string_view piece) {
    // The count is not looked at because finishOutput sees the error mark that a short write
    // leaves. Flushing after each piece stops a long document soon after its reader has gone.
    std::fwrite(piece.data(), 1, piece.size(), stdout);
    finishOutput();
}

void check(uint32_t result, const Pages& pages) {
    if (result == HostResult::Ok) return;
    // The text takes 13 characters and its closing zero, as the number is always written with
    // eight digits.
    char code[16];
    std::snprintf(code, sizeof code, " (0x%08x)", result);
    throw std::runtime_error(meaning(result, pages.lastFile()) + code);
}

// False when not all files could be read.
bool recognise(const Options& options) {
    setDataDirectory(options.data.empty() ? dataBesideProgram() : options.data);
    // Declared out here because the reading keeps a pointer to it, which must hold until the last
    // page is done.
    std::optional<WordListChecker> words;
    if (!options.words.empty()) words.emplace(options.words);
    static ErrorLog log; // the engine ends after this function when a page is damaged
    if (options.logs) sordane::moduleLog[sordane::recognitionModule] = &log;

    // Progress goes only to a terminal; in a redirected error stream its carriage returns would be
    // litter. The kind of zones follows from --zone alone and is the same for all pages.
    const DocumentReading reading{.format = options.format,
                                  .zones = options.zones.empty() ? ZonesFrom::Engine : ZonesFrom::Host,
                                  .progress = isatty(STDERR_FILENO) ? showProgress : nullptr,
                                  .words = words ? &*words : nullptr};
    Pages pages(options);
    // Both ways draw their pages from the same object, one at a time. readDocument gets a function
    // to fetch them and another to take the finished pieces.
    const uint32_t result = options.printsLetters
                                ? writeLetters(pages, !options.zones.empty(), reading.words, reading.progress)
                                : readDocument([&] { return pages.next(); }, reading, writePiece);
    // Throws on an engine failure, so the return below speaks only of damaged files.
    check(result, pages);
    return pages.areWhole;
}

}

int main(int count, char** arguments) {
    growHeapInLargePages();
    try {
        // Comes before any option is acted on, because it may replace this process, which then
        // starts afresh with the same arguments.
        backToScriptIfOutdated(arguments);
        // Found at any position, even where it would be the value of another option.
        const bool asksForHelp =
            std::find(arguments, arguments + count, std::string_view("--help")) != arguments + count;
        if (count < 2 || asksForHelp) {
            std::fputs(usage, asksForHelp ? stdout : stderr);
            // Help that was asked for is a success and goes to standard output; a call without
            // arguments gives status 1.
            return !asksForHelp;
        }
        const bool isWhole = recognise(readOptions(count, arguments));
        // Needed before _Exit, which does not flush the streams.
        finishOutput();
        std::_Exit(!isWhole); // the system takes the engine's memory back faster than the engine could
    } catch (const std::exception& error) {
        complain(error);
        return 1;
    }
}
