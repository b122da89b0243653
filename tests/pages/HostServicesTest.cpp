// What a host may ask for beside the letters: log lines, files for its developers, character sets for zones, documents
// of several pages, and an answer when the engine itself fails.

#include "bridge/PageDocument.h"
#include "bridge/Quorvex.h"
#include "host/Diagnostics.h"
#include "host/HostSettings.h"
#include "host/PnmImage.h"
#include "host/Utf8.h"
#include "pages/EnglishDocument.h"
#include "tools/FailingMemory.h"
#include "tools/Ink.h"
#include "tools/PrintedPage.h"
#include "tools/TemporaryFolder.h"
#include "tools/TurnedPage.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <csignal>
#include <fstream>
#include <iterator>
#include <memory>
#include <regex>
#include <utility>

using namespace hostara;

namespace {

BitImage printed(const char* text) {
    return printPage(text, {.font = "/usr/share/fonts/truetype/paratype/PTF55F.ttf", .widthInches = 3}).image;
}

// Reads one page without a dictionary or a progress callback, into a container of its own, so the
// text is that of this call alone. A result other than Ok is noted as a failure, but the caller
// still gets the text to compare.
std::string read(Page& page) {
    LetterContainer letters;
    EXPECT_EQ(QuorvexRec(&page, nullptr, nullptr, nullptr, &letters, 0, 0), HostResult::Ok);
    return toUtf8(letters.text());
}

struct KeptLog : sordane::Log {
    std::string lines;
    void line(int, const char*, int, std::string_view text) override { lines.append(text) += '\n'; }
};

class HostServices : public testing::Test {
protected:
    void SetUp() override { setDataDirectory(KNOWLEDGE_DIR); }
    // The engine ends while the log is still attached, as quitting may write lines. The pointer is
    // global and log dies with the fixture, so it must be cleared before the next test.
    void TearDown() override {
        QuorvexQuit();
        sordane::moduleLog[sordane::recognitionModule] = nullptr;
    }
    KeptLog log;
};

}

TEST_F(HostServices, ThePageIsLoggedAndItsTextAndWarningsAreKept) {
    sordane::moduleLog[sordane::recognitionModule] = &log;
    const TemporaryFolder folder;
    const std::string pageText = folder / "page-text", warnings = folder / "warnings";
    setSetting("qvx_save_tavo", pageText);
    setSetting("qvx_debug_logfile", warnings);
    EXPECT_EQ(read(*englishPage(printed("Two words"))), "Two words\n");
    setSetting("qvx_save_tavo", "");
    setSetting("qvx_debug_logfile", "");

    // The 8 letters are those of "Two words" without the blank.
    for (const char* line : {">QuorvexRec(", "nLetters: 8", "QuorvexRec Return 0x0"})
        EXPECT_NE(log.lines.find(line), std::string::npos) << line << " is missing in\n" << log.lines;
    std::ifstream kept(pageText);
    EXPECT_NE(std::string(std::istreambuf_iterator<char>(kept), {}).size(), 0U);
    // The stream is true once the file could be opened, so an empty file passes.
    EXPECT_TRUE(std::ifstream(warnings)) << "written even when nothing was odd";
}

TEST_F(HostServices, TheEngineComesBackAfterMemoryRanOut) {
    const OwnedPage page = englishPage(printed("Two words"));
    // Makes one call with memory running out at the given allocation, and tells whether the call
    // got that far. Once it needs fewer allocations than number, it has met no failure and the
    // loops below end. The count is taken and the failing switched off before the expectation,
    // which may need memory itself.
    const auto attempt = [](int number, const auto& call) {
        failAllocationsFrom(number);
        const uint32_t result = call();
        const int allocations = allocationsSince();
        failAllocation(0);
        EXPECT_NE(result, HostResult::Cancelled) << number;
        return allocations >= number;
    };
    const auto readPage = [&] {
        LetterContainer letters;
        return QuorvexRec(page.get(), nullptr, nullptr, nullptr, &letters, 0, 0);
    };
    // Both rounds are needed because the kept log has a string that grows, so memory can also run
    // out while a line is logged.
    for (sordane::Log* kept : {static_cast<sordane::Log*>(nullptr), static_cast<sordane::Log*>(&log)}) {
        sordane::moduleLog[sordane::recognitionModule] = kept;
        // The steps grow with the number: 1, 2, 4, 7, 11, 17. Early failures are tried closely and
        // late ones sparsely, which keeps the count of readings low. After each failure the same
        // page must be read in full, without a restart of the engine in between.
        for (int number = 1; attempt(number, readPage); number += 1 + number / 2)
            ASSERT_EQ(read(*page), "Two words\n") << "after allocation " << number;
        // Without this the first QuorvexInit below would find the engine already started. For the
        // same reason each successful start in the loop is followed by a quit.
        QuorvexQuit();
        for (int number = 1; attempt(number, QuorvexInit); number += 1 + number / 2) {
            ASSERT_EQ(QuorvexInit(), HostResult::Ok) << "after allocation " << number;
            QuorvexQuit();
        }
    }
}

TEST_F(HostServices, AProgressCallbackCanNotCallTheModule) {
    struct Inner {
        Page* page;
        uint32_t read = 0, quit = 0;
    };
    // Captures nothing, so that it converts to a plain function pointer; what it needs comes
    // through the context. It returns 0 to let the outer reading go on.
    const ProgressCallback callsBack = [](const ProgressRecord*, void* context) {
        Inner& inner = *static_cast<Inner*>(context);
        LetterContainer letters;
        inner.read = QuorvexRec(inner.page, nullptr, nullptr, nullptr, &letters, 0, 0);
        inner.quit = QuorvexQuit();
        return 0;
    };
    const OwnedPage page = englishPage(printed("Two words"));
    Inner inner{page.get()};
    LetterContainer letters;
    EXPECT_EQ(QuorvexRec(page.get(), nullptr, callsBack, &inner, &letters, 0, 0), HostResult::Ok);
    EXPECT_EQ(toUtf8(letters.text()), "Two words\n");
    // Both results began as 0, so this also shows that the callback ran. The refused calls must
    // leave the outer reading and its letters unharmed, which is checked first.
    EXPECT_EQ(inner.read, HostResult::PageFailed);
    EXPECT_EQ(inner.quit, HostResult::PageFailed);
}

TEST_F(HostServices, NoPageIsAnErrorThatTheHostCanAskFor) {
    LetterContainer letters;
    EXPECT_EQ(QuorvexRec(nullptr, nullptr, nullptr, nullptr, &letters, 0, 0), HostResult::NoPage);
    EXPECT_EQ(sordane::lastError().code, HostResult::NoPage);
}

TEST_F(HostServices, TheEngineEndsBeforeItsDataAtExit) {
    // The exit code tells which end came first. If the engine quits first, its log line ends the
    // process with 0; if the static data is destroyed first, it ends with 1. If neither happens,
    // the 2 given to std::exit remains. std::_Exit runs no further destructors, so the first of
    // them decides.
    struct AtExit : sordane::Log {
        void line(int, const char*, int, std::string_view text) override {
            if (text.find(">QuorvexQuit") != text.npos) std::_Exit(0);
            static const struct DataOfTheEngine { // made while it reads
                ~DataOfTheEngine() { std::_Exit(1); }
            } data;
        }
    };
    const auto readAndExit = [] {
        LetterContainer letters;
        // Static objects are destroyed in the reverse order of their making. Were the end of the
        // engine arranged as early as this first call, it would come after the data made during
        // the reading, and the code would be 1. The log is attached later, so this call can not
        // make that data.
        QuorvexRec(nullptr, nullptr, nullptr, nullptr, &letters, 0, 0); // starts no engine
        // std::exit does not unwind the stack, so this local log can still be called while the
        // process ends.
        AtExit log;
        sordane::moduleLog[sordane::recognitionModule] = &log;
        read(*englishPage(printed("Two words")));
        std::exit(2);
    };
    // This style runs the test program anew for the child instead of going on from a fork. The
    // flag holds for the whole program, so it is set back below.
    GTEST_FLAG_SET(death_test_style, "threadsafe"); // in a process that has never read a page
    EXPECT_EXIT(readAndExit(), testing::ExitedWithCode(0), "");
    GTEST_FLAG_SET(death_test_style, "fast");
}

TEST_F(HostServices, WithoutAPlaceForLettersNothingIsRead) {
    const OwnedPage page = englishPage(printed("Two words"));
    // A missing container gives PageFailed, unlike a missing page, which has a result of its own.
    // The second reading shows that the refusal leaves the engine usable.
    EXPECT_EQ(QuorvexRec(page.get(), nullptr, nullptr, nullptr, nullptr, 0, 0), HostResult::PageFailed);
    EXPECT_EQ(read(*page), "Two words\n");
}

TEST_F(HostServices, ImpossibleResolutionsAreRefused) {
    const OwnedPage page = englishPage(printed("Two words"));
    // In each pair one value is enough to refuse the page, whichever direction it belongs to: 300
    // does not make up for a 0 or a -1.
    for (const auto& [x, y] : {std::pair(1, 1000000000), {1000000000, 1}, {0, 300}, {300, -1}}) {
        page->image.xDpi = x;
        page->image.yDpi = y;
        LetterContainer letters;
        EXPECT_EQ(QuorvexRec(page.get(), nullptr, nullptr, nullptr, &letters, 0, 0), HostResult::PageFailed) << x;
    }
}

TEST_F(HostServices, UnlikelyResolutionsAreReplaced) {
    const OwnedPage page = englishPage(printed("Two words"));
    // A resolution of 1 is accepted here, so in the pairs refused above it was the 1000000000 that
    // counted. Two directions that differ as widely as 2400 and 50 are no reason to refuse either.
    for (const auto& [x, y] : {std::pair(1, 1) /*as of many files without any*/, {2400, 50}}) {
        page->image.xDpi = x;
        page->image.yDpi = y;
        EXPECT_EQ(read(*page), "Two words\n") << x;
    }
}

TEST_F(HostServices, TheResolutionOfAScreenIsNotBelievedOfAScan) {
    // Returns the resolution that the page has afterwards, as reading may replace the one in the
    // host's own image. The text must be right in both cases.
    const auto dpiAfterReading = [](const std::string& text) {
        const OwnedPage page = englishPage(printed(text.c_str()));
        page->image.xDpi = page->image.yDpi = 72;
        EXPECT_EQ(read(*page), text);
        return page->image.xDpi;
    };
    std::string lines;
    for (int i = 0; i < 10; ++i) lines += "The ferry leaves at nine; dogs ride free.\n";
    // Ten full lines are evidence enough to correct 72 to something between 225 and 375. Two words
    // are not, and the value of the host stays.
    EXPECT_NEAR(dpiAfterReading(lines), 300, 75);
    EXPECT_EQ(dpiAfterReading("Way out\n"), 72) << "a sign";
}

TEST_F(HostServices, AZoneMayHaveItsOwnCharacters) {
    const BitImage image = printed("SOIL 105");
    const OwnedPage page = englishPage(image);
    page->characterSets[2] = u"0123456789";
    // Having a set on the page changes nothing until a zone names it by its index.
    EXPECT_EQ(read(*page), "SOIL 105\n");
    page->zones[0].characterSet = 2;
    // The search is for single characters, so it needs UTF-16: U+FFFD takes three bytes in UTF-8,
    // and each would count by itself. Letters of SOIL may come out as digits or as unread, but 105
    // has to be exact.
    const std::u16string text = fromUtf8(read(*page));
    EXPECT_TRUE(text.ends_with(u" 105\n"));
    EXPECT_EQ(text.find_first_not_of(u"0123456789 \n\uFFFD"), std::u16string::npos) << toUtf8(text);
}

TEST_F(HostServices, AZoneWithItsOwnCharactersKeepsTheWordsOfItsLanguage) {
    for (const std::string word : {"cows", "zoo"}) {
        const BitImage image = printed(word.c_str());
        const OwnedPage page = englishPage(image);
        // The set is full of doubles: 0 beside O and o, 5 beside S, 2 beside Z, and capitals that
        // differ from their small letters in size alone. Shapes can hardly settle "zoo" against
        // "200", so the words of the language have to.
        page->characterSets[2] = u"0123456789COSWZcoswz";
        page->zones[0].characterSet = 2;
        EXPECT_EQ(read(*page), word + '\n');
    }
}

TEST_F(HostServices, AZoneMayBeLightOnDark) {
    EXPECT_EQ(read(*englishPage(negative(printed("Opening hours of the office")))), "Opening hours of the office\n");
}

TEST_F(HostServices, NoYenSignsAreReadWhereTheHostWantsNone) {
    for (const char* face : {"paratype/PTF55F.ttf", "dejavu/DejaVuSans.ttf"}) {
        const std::string font = std::string("/usr/share/fonts/truetype/") + face;
        const OwnedPage page = englishPage(printPage("It costs ¥500", {.font = font}).image);
        EXPECT_EQ(read(*page), "It costs ¥500\n");
        // The setting takes effect at the next reading of the same page, without a restart. It is
        // set back below because the next typeface is first read with the sign allowed.
        setSetting("Kernel.Ocr.QVR.RecognizeYen", "0");
        EXPECT_EQ(read(*page), "It costs Y500\n");
        setSetting("Kernel.Ocr.QVR.RecognizeYen", "1");
    }
}

TEST_F(HostServices, SomeSignsAreUnreadForHostsButStandInDocuments) {
    const std::string line = "If x ≤ 5, y≥12 and x ≠ y, then x < 9 ÷ 3 or y > 7 + 2.\n";
    for (const char* face : {"paratype/PTF55F.ttf", "crosextra/Carlito-Regular.ttf"}) { // with slanted bars, and level
        const std::string font = std::string("/usr/share/fonts/truetype/") + face;
        const OwnedPage page = englishPage(printPage(line, {.font = font}).image);
        // Four signs come to the host as U+FFFD, while <, > and + are given as they are. The
        // document made from the same page has all of them.
        EXPECT_EQ(read(*page), "If x \uFFFD 5, y\uFFFD12 and x \uFFFD y, then x < 9 \uFFFD 3 or y > 7 + 2.\n") << face;
        std::string document;
        // Gives the page once and then null, which ends the document: std::exchange returns the
        // old isGiven, first false and then true. The lambda must be mutable to change its own
        // copy.
        readDocument([&, isGiven = false]() mutable { return std::exchange(isGiven, true) ? nullptr : page.get(); }, {},
                     [&](std::string_view piece) { document += piece; });
        EXPECT_EQ(document, line) << face;
    }
}

TEST_F(HostServices, BlottedHyphensAreNoComparisons) {
    const std::string line = "Part of a group - and all of a sea.\n";
    PrintedPage printed =
        printPage(line, {.font = "/usr/share/fonts/truetype/liberation2/LiberationMono-Regular.ttf", .points = 12});
    // The line has a single hyphen, so the first one found is the one to blot.
    const PixelRect hyphen = std::ranges::find(printed.letters, u'-', &LetterOnPage::code)->ink;
    constexpr int rise = 10, thickness = 6;
    for (int x = hyphen.left; x < hyphen.right; ++x) {
        // A bar of 6 pixels rises from 4 below the top of the hyphen to about 5 above it. In a
        // hyphen 20 pixels wide, column 19 gives 10 * 19 / 20 = 9 and so top - 5. Together they
        // resemble a comparison sign, but the text around them calls for a hyphen.
        const int top = hyphen.top + 4 - rise * (x - hyphen.left) / (hyphen.right - hyphen.left);
        for (int y = top; y < top + thickness; ++y) setInk(printed.image, x, y);
    }
    EXPECT_EQ(read(*englishPage(printed.image)), line);
}

// Those of this typewriter are as high as half a capital, and stand apart from it.
TEST_F(HostServices, DocumentsRaiseNoQuotationMarks) {
    const BitImage image =
        printPage("10 PRINT \"READY\"\n20 LET A = B + 1\n30 PRINT \"READY\"",
                  {.font = "/usr/share/fonts/opentype/urw-base35/NimbusMonoPS-Regular.otf", .points = 11})
            .image;
    const std::string html = documentOf(image, DocumentFormat::Html);
    // The mark has to follow the Y directly and stand right before a tag, so nothing may come
    // between the word and its quotation mark.
    EXPECT_TRUE(html.find("READY”<") != html.npos && html.find("<sup>") == html.npos) << html;
}

TEST_F(HostServices, SeveralPagesMakeOneDocument) {
    const BitImage images[] = {printed("The first page"), printed("and the last")};
    // readDocument gets a bare pointer, so the page must be owned out here. Assigning the next one
    // deletes the page before, which is right because the reader asks for another only when it is
    // done with it.
    OwnedPage page(nullptr, deletePage);
    size_t next = 0;
    std::string document;
    const auto nextPage = [&] {
        EXPECT_EQ(QuorvexQuit(), HostResult::PageFailed) << "the document has the engine";
        page = next < std::size(images) ? englishPage(images[next++]) : OwnedPage(nullptr, deletePage);
        return page.get();
    };
    EXPECT_EQ(readDocument(nextPage, {}, [&](std::string_view piece) { document += piece; }), HostResult::Ok);
    EXPECT_EQ(document, "The first page\n\fand the last\n");
    next = 0;
    document.clear();
    readDocument(nextPage, {.format = DocumentFormat::Html}, [&](std::string_view piece) { document += piece; });
    // [^] matches line breaks too, which a dot does not. The whole document must fit, so nothing
    // may stand before the head or behind the end.
    const std::regex html("<!DOCTYPE html>[^]*<body>[^]*The first page[^]*and the last[^]*</body>\\s*</html>\\s*");
    EXPECT_TRUE(std::regex_match(document, html)) << document;
    // The first and the last match are the same, so the body is closed once, not once for each
    // page.
    EXPECT_EQ(document.find("</body>"), document.rfind("</body>"));
    std::string postScript[2]; // the second document starts anew, though the first one ends with what is no page
    Page noPage, *last = &noPage;
    // last gives the empty page a single time, behind the two real ones of the first document, and
    // is null from then on. The second document therefore has just the two real pages, and equal
    // texts show that neither the empty page nor anything counted in the first document leaves a
    // trace.
    const auto nextOrLast = [&] {
        Page* const given = nextPage();
        return given ? given : std::exchange(last, nullptr);
    };
    for (std::string& text : postScript) {
        next = 0;
        readDocument(nextOrLast, {.format = DocumentFormat::PostScript},
                     [&](std::string_view piece) { text += piece; });
    }
    EXPECT_EQ(postScript[0], postScript[1]);
}

TEST_F(HostServices, ASentenceGoesOnBehindThePageInHtml) {
    // The first page ends within a word and the second has a line that ends within a range of
    // years. Both end in a hyphen, but just the word may lose it.
    const BitImage images[] = {
        printed("When the ice broke at last the men found that\nthe wall had moved, and that the "
                "stairs beside it,\nwhich nobody had ever liked, were now so inconven-"),
        printed("ient that the council ordered new ones. They\nwere made of wood, and stood there from 1990-\n1995 "
                "and longer.")};
    OwnedPage page(nullptr, deletePage);
    size_t next = 0;
    const auto nextPage = [&] {
        page = next < std::size(images) ? englishPage(images[next++]) : OwnedPage(nullptr, deletePage);
        return page.get();
    };
    std::string document;
    readDocument(nextPage, {.format = DocumentFormat::Html}, [&](std::string_view piece) { document += piece; });
    EXPECT_NE(document.find("so inconvenient that the council"), document.npos) << document;
    EXPECT_NE(document.find("from 1990-"), document.npos) << document; // no number goes on in the next line
    // Text held back for the next page must not be written a second time at the end.
    EXPECT_EQ(document.find("longer."), document.rfind("longer."));
}

TEST_F(HostServices, LettersOfATitleAreNoDrawingsInHtml) {
    const PrintedPage title =
        printPage("View of the Wye Valley",
                  {.font = "/usr/share/fonts/truetype/liberation2/LiberationSerif-Regular.ttf", .points = 36});
    const OwnedPage page = englishPage(title.image);
    std::string document;
    readDocument([&, isGiven = false]() mutable { return std::exchange(isGiven, true) ? nullptr : page.get(); },
                 {.format = DocumentFormat::Html}, [&](std::string_view piece) { document += piece; });
    EXPECT_NE(document.find("View of the Wye Valley"), document.npos) << document;
    EXPECT_EQ(document.find("<img"), document.npos);
}

TEST_F(HostServices, ListingsKeepTheirIndentsAndStraightMarks) {
    const std::string listing = "10 FOR I = 1 TO 10\n20     IF X > 3 THEN 200\n30     FOR K = 1 TO 4\n"
                                "40         PRINT \"NOW\"\n50         GOTO 40\n60     NEXT K\n70 NEXT I\n80 GOTO 10\n"
                                "90 END OF IT ALL\n";
    // Each pair of blanks becomes two no-break spaces for printing, so an indent of four is
    // replaced twice. The text read back is compared with plain blanks.
    const std::string asPrinted = std::regex_replace(listing, std::regex("  "), "\u00A0\u00A0"); // others are one
    const OwnedPage page = englishPage(
        printPage(asPrinted, {.font = "/usr/share/fonts/truetype/liberation2/LiberationMono-Regular.ttf"}).image);
    const auto written = [&](DocumentFormat format) {
        std::string document;
        readDocument([&, isGiven = false]() mutable { return std::exchange(isGiven, true) ? nullptr : page.get(); },
                     {.format = format}, [&](std::string_view piece) { document += piece; });
        return document;
    };
    EXPECT_EQ(written(DocumentFormat::Text), listing);
    // HTML writes > as an entity, which is undone before the comparison. The straight quotation
    // marks are compared as they stand.
    const std::string html = std::regex_replace(written(DocumentFormat::Html), std::regex("&gt;"), ">");
    // The last line break is cut off because the closing tag follows the last line directly. As
    // the listing is searched for in one piece, all its lines must share one block.
    EXPECT_NE(html.find(listing.substr(0, listing.size() - 1) + "</pre>"), html.npos) << html;
}

TEST_F(HostServices, TypedLinesKeepStraightMarks) {
    const std::string lines = "It's all of the \"old\" harbour, she said.\nNobody answered the \"captain\" there.\n";
    for (const char* face : {"Mono", "Serif"}) {
        const std::string font =
            std::string("/usr/share/fonts/truetype/liberation2/Liberation") + face + "-Regular.ttf";
        const std::string text = documentOf(printPage(lines, {.font = font}).image, DocumentFormat::Text);
        // Equality is expected for the typewriter face and a difference for the other, so one
        // expectation covers both. The std::string is needed because comparing two bare pointers
        // would compare addresses.
        EXPECT_EQ(text == lines, face == std::string("Mono")) << text;
    }
}

TEST_F(HostServices, EveryPageOfADocumentMayHaveAnotherResolution) {
    constexpr int pages = 20;
    OwnedPage page(nullptr, deletePage);
    int count;
    const auto nextPage = [&] {
        page = englishPage(printed("These letters are learnt there"));
        page->image.xDpi = page->image.yDpi = 290 + count;
        // The pages have resolutions from 290 to 309. On the 21st call count is 20, so the page
        // just made is withheld and null ends the document. count must be set to 0 before each
        // document.
        return count++ < pages ? page.get() : nullptr;
    };
    for (const DocumentFormat format : {DocumentFormat::Text, DocumentFormat::PostScript}) {
        std::string document;
        count = 0;
        EXPECT_EQ(readDocument(nextPage, {.format = format}, [&](std::string_view piece) { document += piece; }),
                  HostResult::Ok);
        const auto timesOf = [&](std::string_view part) {
            int times = 0;
            for (size_t at = 0; (at = document.find(part, at)) != document.npos; ++at) ++times;
            return times;
        };
        EXPECT_EQ(timesOf("These"), pages);
        // The comparison counts as 1 for PostScript and as 0 for plain text, where no such head
        // may appear.
        EXPECT_EQ(timesOf("%!PS"), format == DocumentFormat::PostScript); // one head
    }
}

TEST_F(HostServices, ADocumentIsWholeWhateverItsPagesGive) {
    OwnedPage page(nullptr, deletePage);
    int count = 0;
    const auto nextPage = [&] {
        page = englishPage(printed("Two words"));
        // Pages 1 and 3 have nothing to read within their zone, page 2 is in order, and asking for
        // page 4 throws. The zones must come from the host, or the box set here would not matter.
        if (++count != 2) page->zones[0].box = {5000, 5000, 6000, 6000}; // off the page
        if (count == 4) throw std::runtime_error("no page");
        return page.get();
    };
    std::string document;
    const DocumentReading reading{.format = DocumentFormat::Html, .zones = ZonesFrom::Host};
    // The exception reaches the caller, but not before the body and the document are closed.
    EXPECT_THROW(readDocument(nextPage, reading, [&](std::string_view piece) { document += piece; }),
                 std::runtime_error);
    const std::regex html("<!DOCTYPE html>[^]*<body>[^]*Two words[^]*</body>\\s*</html>\\s*");
    EXPECT_TRUE(std::regex_match(document, html)) << document;
}

TEST_F(HostServices, NothingMoreIsWrittenOnceWritingFailed) {
    const OwnedPage page = englishPage(printed("Two words"));
    int pieces = 0;
    const auto write = [&](std::string_view) {
        if (++pieces > 1) throw std::runtime_error("the disk is full");
    };
    // The source gives the same page without end, so just the exception can stop the document. The
    // second piece throws, and a count of 2 shows that not even the closing tags were tried after
    // it, unlike when the source of pages fails.
    EXPECT_THROW(readDocument([&] { return page.get(); }, {.format = DocumentFormat::Html}, write), std::runtime_error);
    EXPECT_EQ(pieces, 2);
}

TEST_F(HostServices, WhateverBecomesOfALaterPageTheLettersBeforeItStay) {
    struct BrokenDictionary : WordChecker {
        int find(const Page&, int, std::u16string_view) override { throw std::runtime_error("the disk is gone"); }
    } broken;
    LetterContainer letters;
    const OwnedPage first = englishPage(printed("If x ≤ 5")), second = englishPage(printed("Two words"));
    ASSERT_EQ(QuorvexRec(first.get(), nullptr, nullptr, nullptr, &letters, 0, 0), HostResult::Ok);
    ASSERT_EQ(letters.letters().size(), 5U);
    // The fifth letter of the first page is the 5, and the one before it, the comparison sign, is
    // unread.
    EXPECT_EQ(letters.letters()[3].doubt, unreadDoubt);

    sordane::moduleLog[sordane::recognitionModule] = &log;
    // The failing dictionary costs the confirmation of the words, not the letters: the result is
    // Ok, the cause is in the log, and eight more letters are added to the five.
    EXPECT_EQ(QuorvexRec(second.get(), &broken, nullptr, nullptr, &letters, 0, 0), HostResult::Ok);
    EXPECT_NE(log.lines.find("the disk is gone"), std::string::npos);
    // Stops at the report of 0 percent, so the third reading adds no letters and removes none.
    const ProgressCallback stopsAtOnce = [](const ProgressRecord* told, void*) { return int(told->percentage == 0); };
    EXPECT_EQ(QuorvexRec(second.get(), nullptr, stopsAtOnce, nullptr, &letters, 0, 0), HostResult::Cancelled);
    std::string isConfirmed;
    for (const Letter& letter : letters.letters()) isConfirmed += letter.doubt & unconfirmedWord ? '-' : '+';
    // Five letters of the first page and eight of the second. Those read without a dictionary are
    // not marked as unconfirmed, and even the unread sign counts as a plus.
    EXPECT_EQ(isConfirmed, "+++++--------");
}

// One of Western Europe and one of the East, which have no words
TEST_F(HostServices, LanguagesWithDifferentLettersAreReadWithThoseOfOne) {
    const TemporaryFolder folder;
    const std::filesystem::path knowledge = KNOWLEDGE_DIR;
    std::filesystem::copy(knowledge / "charsettable.chr", folder / "charsettable.chr");
    // The shapes of one file are stored under the name of the other, and no latin1.shp is there.
    // So one of the two languages has to do without its own letters, and the log must say so.
    std::filesystem::copy(knowledge / "latin1.shp", folder / "latin2.shp");
    setDataDirectory(folder.path());
    sordane::moduleLog[sordane::recognitionModule] = &log;
    const OwnedPage page = englishPage(printed("Two words"));
    // englishPage() has chosen a language already, which must be cleared so that just these two
    // remain.
    page->languages = {};
    page->languages[11] = page->languages[22] = 1;
    EXPECT_EQ(read(*page), "Two words\n");
    EXPECT_NE(log.lines.find("is read without its own letters beside"), std::string::npos) << log.lines;
}

TEST_F(HostServices, ADocumentMayBeStoppedWhileAPageIsWrittenAndBehindIt) {
    std::string lines;
    for (int i = 0; i < 400; ++i) lines += "one\n"; // to write them takes as many reports as there are percents left
    const OwnedPage page = englishPage(printed(lines.c_str()));
    const ProgressCallback stopsLate = [](const ProgressRecord* told, void* from) {
        return int(told->percentage >= *static_cast<int*>(from));
    };
    // from is a copy that can be changed, as its address goes to the callback as a plain void*.
    // Stopping at 90 comes before any text of the page is handed over; at 100 its text is already
    // there, though the result is Cancelled in both cases.
    for (auto [from, isWritten] : {std::pair(90, false), {100, true}}) {
        std::string document;
        const auto nextPage = [&, given = 0]() mutable { return given++ < 2 ? page.get() : nullptr; };
        EXPECT_EQ(readDocument(nextPage, {.format = DocumentFormat::Html, .progress = stopsLate, .context = &from},
                               [&](std::string_view piece) { document += piece; }),
                  HostResult::Cancelled);
        EXPECT_EQ(document.find("one") != document.npos, isWritten);
    }
    // The stopped documents must leave both the page and the engine fit for another reading.
    EXPECT_EQ(read(*page), lines);
}

#ifndef __SANITIZE_ADDRESS__ // has handlers of its own

// In a process of its own: nobody should go on with an engine that met a fault.
TEST_F(HostServices, AFaultOfTheEngineBecomesAResult) {
    const auto readDamagedPage = [] {
        const auto hostsHandler = [](int) {};
        std::signal(SIGSEGV, hostsHandler);
        const OwnedPage page = englishPage(printed("Two words"));
        // Width and height still promise pixels, so the engine reaches into memory that is not
        // there.
        page->image.rows = std::vector<uint8_t>(); // the host breaks its word
        LetterContainer letters;
        // The host changes one handler while the engine is at work. Afterwards SIGSEGV must have
        // the handler from before the call, but SIGFPE the one set meanwhile, so old handlers can
        // not simply all be put back.
        const ProgressCallback setsHandler = [](const ProgressRecord*, void*) {
            std::signal(SIGFPE, SIG_IGN);
            return 0;
        };
        const uint32_t result = QuorvexRec(page.get(), nullptr, setsHandler, nullptr, &letters, 0, 0);
        // std::signal returns the handler it replaces, so setting the default is the way to ask
        // what was there. The plus turns the lambda into a function pointer for the comparison.
        const bool isRestored = std::signal(SIGSEGV, SIG_DFL) == +hostsHandler;
        const bool keepsNewHandler = std::signal(SIGFPE, SIG_DFL) == SIG_IGN;
        const OwnedPage next = englishPage(printed("Two words"));
        // This page is whole, yet the result is expected to be Fault again: after one fault the
        // engine reads no more.
        const uint32_t later = QuorvexRec(next.get(), nullptr, nullptr, nullptr, &letters, 0, 0);
        const bool isRight = result == HostResult::Fault && later == HostResult::Fault;
        // Made last, this object would be the first static one to be destroyed, ending the process
        // with 2. The expected 0 therefore requires that the exit does not get to its destructor.
        static const struct StaticData {
            ~StaticData() { std::_Exit(2); } // it may be broken
        } isLeftAsItIs;
        std::exit(isRight && isRestored && keepsNewHandler ? 0 : 1);
    };
    EXPECT_EXIT(readDamagedPage(), testing::ExitedWithCode(0), "");
}

TEST_F(HostServices, SignalsFromOutsideReachTheHost) {
    const auto readWhileSignalled = [] {
        std::signal(SIGSEGV, [](int) { std::_Exit(0); });
        const OwnedPage page = englishPage(printed("Two words"));
        LetterContainer letters;
        // The signal is raised by the host itself, not by an access of the engine, so it must
        // reach the handler set above, which ends with 0. If it were turned into a result, the
        // reading would return and the process would end with 1.
        const ProgressCallback raises = [](const ProgressRecord*, void*) { return std::raise(SIGSEGV); };
        QuorvexRec(page.get(), nullptr, raises, nullptr, &letters, 0, 0);
        std::_Exit(1);
    };
    EXPECT_EXIT(readWhileSignalled(), testing::ExitedWithCode(0), "");
}

#endif
