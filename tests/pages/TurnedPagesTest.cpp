// Pages as they come, through the road of a program that lets the engine find the zones.

#include "bridge/PageDelivery.h"
#include "bridge/PageDocument.h"
#include "bridge/PageLanguages.h"
#include "bridge/PageReading.h"
#include "bridge/Quorvex.h"
#include "bridge/WholePage.h"
#include "bridge/module/ByteStreams.h"
#include "control/EngineApi.h"
#include "engine/EngineState.h"
#include "engine/PageGeometry.h"
#include "engine/Parameters.h"
#include "engine/RunControl.h"
#include "host/GreyTurning.h"
#include "host/HostSettings.h"
#include "host/PageScan.h"
#include "host/Utf8.h"
#include "output/OutputFormat.h"
#include "pages/SampleText.h"
#include "tools/Ink.h"
#include "tools/PrintedPage.h"
#include "tools/TextDistance.h"
#include "tools/TurnedPage.h"

#include <gtest/gtest.h>

#include <functional>
#include <memory>
#include <utility>

using namespace hostara;

namespace {

// Prints text into images, turns, tilts, inverts or joins them, and compares what is read with
// what was printed. The helpers take different roads: readWholePage for letters and the corrected
// image, readDocument for text in which form feeds part the pages, readPageGuarded with a callback
// that looks at the engine before the page ends, and the D_ calls without the bridge. The fixture
// sets the data directory before each test and calls QuorvexQuit after it. Where a page is only
// tilted, a small text distance is allowed, as tilting moves pixels off their grid.
constexpr const char* font = "/usr/share/fonts/truetype/paratype/PTF55F.ttf";

struct Reading {
    std::string text;
    BitImage image; // as it was read
    Letter first;
};

Reading read(const BitImage& image) {
    const std::unique_ptr<Page, decltype(&deletePage)> page(newPage(image), deletePage);
    page->languages[0] = 1;
    // The second plane starts as a copy of the first. If the two still agree after reading, each
    // turn or inversion of the rows was applied to the dots as well.
    page->image.dots = page->image.rows;
    page->zones.resize(3); // which don't count
    page->zones[2].box = {0, 0, image.width, image.height};
    LetterContainer letters;
    EXPECT_EQ(readWholePage(*page, nullptr, nullptr, nullptr, letters), HostResult::Ok);
    EXPECT_EQ(page->image.dots, page->image.rows) << "the greys of photos go where the page goes";
    // Only the third of the given zones has an extent, so a first letter in zone 1 shows that the
    // areas were found anew.
    EXPECT_TRUE(letters.letters().empty() || letters.letters().front().zone == 1);
    // front() is undefined on an empty container. A page without letters yields an empty Letter,
    // and the test fails on its text instead.
    return {toUtf8(letters.text()), page->image, letters.letters().empty() ? Letter{} : letters.letters().front()};
}

// Collects the pieces in the order in which readDocument hands them out, so form feeds between
// pages stay in the result.
std::string documentOf(const BitImage& image) {
    std::string read;
    const std::unique_ptr<Page, decltype(&deletePage)> page(newPage(image), deletePage);
    page->languages[0] = 1;
    bool isGiven = false;
    // The first call of the source gets the page, as exchange returns the old false. The second
    // gets nullptr, which ends the document.
    EXPECT_EQ(readDocument([&] { return std::exchange(isGiven, true) ? nullptr : page.get(); }, {},
                           [&](std::string_view piece) { read += piece; }),
              HostResult::Ok);
    return read;
}

// Form feeds stand between pages, so one of them means two pages. A document without text counts
// as one page, too.
int countPages(const BitImage& image) { return 1 + int(std::ranges::count(documentOf(image), '\f')); }

// Upright, and so far from the edges of the image
BitImage withLine(BitImage image, int left, int end) {
    for (int y = end; y < image.height - end; ++y)
        for (int x = 0; x < 4; ++x) setInk(image, left + x, y);
    return image;
}

// Without what the bridge does to a page
std::string textOfEngine(const BitImage& image, const std::function<void()>& beforeRecognition) {
    const std::unique_ptr<Page, decltype(&deletePage)> page(newPage(image), deletePage);
    page->languages[0] = 1;
    EXPECT_EQ(QuorvexInit(), HostResult::Ok);
    D_StartSession();
    EXPECT_TRUE(QVX_SetUpLanguages(*page) && giveImage(page->image));
    // The callback runs when the engine has the image but has not yet prepared recognition, so it
    // can still change zones or turn the page.
    beforeRecognition();
    D_PrepareRecognize(ReadingMode::ByResolution);
    EXPECT_EQ(D_Recognize(), 0);
    D_PreparePageText();
    CIoBufferObj text;
    EXPECT_GT(D_GetPageText(*text.callbacks(), OutputFormat::ByteText, 1), 1000);
    // The text is already in the buffer, so regions, page and session can go, in this order.
    D_DeleteRegions(allRegions);
    D_EndPage();
    D_EndSession();
    return std::string(text.bytes());
}

int skewCorrectionsOf(const BitImage& image) {
    const std::unique_ptr<Page, decltype(&deletePage)> page(newPage(image), deletePage);
    page->languages[0] = 1;
    // Stays -1 if takeText never runs, which differs from 0, the answer for a page that was left
    // as it is.
    int corrections = -1;
    const auto takeText = [&](Page&, const PagePreparation&) {
        corrections = Eng_Page().skewCorrections;
        return true;
    };
    EXPECT_EQ(readPageGuarded(page.get(), {.zones = ZonesFrom::Engine, .takeText = takeText}), HostResult::Ok);
    return corrections;
}

class TurnedPages : public testing::Test {
protected:
    void SetUp() override { setDataDirectory(KNOWLEDGE_DIR); }
    void TearDown() override { QuorvexQuit(); }
};

}

TEST_F(TurnedPages, AreReadAsIfUpright) {
    const PrintedPage page = printPage(sampleText, {.font = font, .points = 10});
    const Reading upright = read(page.image);
    EXPECT_LT(textDistance(fromUtf8(upright.text), fromUtf8(page.text)), 10);
    // Quarter turns and inversion lose no pixel, so the text, the rows and the place of the first
    // letter must be the same as upright. The tilted page below can only come close.
    for (const BitImage& image : {turned(page.image, 1), turned(page.image, 2), turned(page.image, 3),
                                  negative(page.image), negative(turned(page.image, 2))}) {
        const Reading reading = read(image);
        EXPECT_EQ(reading.text, upright.text);
        EXPECT_EQ(reading.image.rows, upright.image.rows);
        EXPECT_EQ(reading.first.left, upright.first.left);
        EXPECT_EQ(reading.first.top, upright.first.top);
    }
    EXPECT_LT(textDistance(fromUtf8(read(tilted(turned(page.image, 2), 3)).text), fromUtf8(page.text)), 20);
}

// Where their print lies and how wide its strokes are decides how they become black and white.
TEST_F(TurnedPages, AreTurnedInTheGreysOfTheirScan) {
    constexpr int coarse = 5;
    const PrintedPage printed = printPage(sampleText, {.font = font, .points = 4.5, .dpi = 250 * coarse});
    GreyImage scan{printed.image.width / coarse, printed.image.height / coarse, {}};
    // Each grey comes from a square of 5 by 5 printed pixels. A result of 0 gives 240, one of 25
    // gives 240 - 200 = 40, so the greys stay within a byte.
    for (int y = 0; y < scan.height; ++y)
        for (int x = 0; x < scan.width; ++x)
            scan.pixels.push_back(uint8_t(240 - 8 * inkOfSquare(printed.image, coarse, x, y)));
    const auto readTurned = [&](const Turning& turning) {
        const std::unique_ptr<Page, decltype(&deletePage)> page(newPage(scanOf(turned(scan, turning), 250, 250)),
                                                                deletePage);
        page->languages[0] = 1;
        LetterContainer letters;
        EXPECT_EQ(readWholePage(*page, nullptr, nullptr, nullptr, letters), HostResult::Ok);
        return std::pair(letters.text(), page->image.rows);
    };
    const auto upright = readTurned({});
    // The pair holds text and black and white rows. Quarter turns must leave both unchanged; for
    // the slight tilts below only the text is compared.
    for (int quarters = 1; quarters < 4; ++quarters)
        EXPECT_TRUE(readTurned({.quarters = quarters}) == upright) << quarters;
    for (const double tilt : {-0.03, 0.015})
        EXPECT_LE(textDistance(readTurned({.tilt = tilt}).first, upright.first), 4) << tilt;
}

TEST_F(TurnedPages, KnowHowFarTheyWereStraightened) {
    constexpr double degrees = 2;
    // A full turn has 32768 units here, so 2 degrees are about 182 of them and the tolerance of 12
    // is about 0.13 degrees. The correction has the opposite sign of the tilt.
    EXPECT_NEAR(skewCorrectionsOf(tilted(printPage(sampleText, {.font = font}).image, degrees)), -degrees * 32768 / 360,
                12);
}

TEST_F(TurnedPages, StayAsTheyAreWhereOnlyTheirRulingsLean) {
    BitImage image = printPage(sampleText, {.font = font}).image;
    const int textHeight = image.height;
    image.height += 600;
    // Rows added by resize are zero, which is white, so the text above keeps its place and its
    // level lines.
    image.rows.resize(size_t(image.height) * size_t(image.bytesPerRow));
    // Six rulings, each sinking by one pixel in 200, about 0.3 degrees. The text is level, so any
    // correction would follow the wrong lines.
    for (int ruling = textHeight; ruling < image.height; ruling += 100)
        for (int x = 100; x < image.width - 100; ++x)
            for (int y = 0; y < 6; ++y) setInk(image, x, ruling + x / 200 + y);
    EXPECT_EQ(skewCorrectionsOf(image), 0);
}

TEST_F(TurnedPages, StandUprightInDocumentsThoughTheCallerGivesTheZones) {
    const TypeSetting setting{.font = font, .widthInches = 3.5};
    const std::string text = sampleText;
    // The right side begins at a later word, so the two sides differ and a wrong order shows in
    // the distance.
    const PrintedPage left = printPage(text, setting), right = printPage(text.substr(text.find("When")), setting);
    for (const double degrees : {-3.0, -0.5, 0.5, 3.0}) {
        const BitImage image = tilted(sideBySide(left.image, right.image), degrees);
        const std::unique_ptr<Page, decltype(&deletePage)> page(newPage(image), deletePage);
        page->languages[0] = 1;
        // The right half comes first, and the expected text follows this order rather than the one
        // on the page.
        page->zones = {{.box = {image.width / 2, 0, image.width, image.height}},
                       {.box = {0, 0, image.width / 2, image.height}}};
        // The leading line break lets the search for "\n " find an indented first line as well.
        // Such a blank would mean that the left margin still leans.
        std::string read = "\n";
        readDocument([&, isGiven = false]() mutable { return std::exchange(isGiven, true) ? nullptr : page.get(); },
                     {.zones = ZonesFrom::Host}, [&](std::string_view piece) { read += piece; });
        EXPECT_LT(textDistance(fromUtf8(read), fromUtf8(right.text + left.text)), 40) << degrees;
        EXPECT_EQ(read.find("\n "), read.npos) << read;
    }
}

// Of a program that calls the engine itself.
TEST_F(TurnedPages, HaveOneMarginWhenTheEngineGetsThemAsTheyAre) {
    for (const double degrees : {-2, 2}) {
        const std::string text = textOfEngine(tilted(printPage(sampleText, {.font = font}).image, degrees), [] {});
        EXPECT_NEAR(Eng_GetState(State::SkewMeasured), -degrees * 32768 / 360, 12);
        EXPECT_EQ(("\n" + text).find("\n "), std::string::npos) << text;
    }
}

TEST_F(TurnedPages, KeepTheirZonesWhenTheEngineTurnsThemByHalf) {
    const TypeSetting setting{.font = font, .widthInches = 3.5};
    const std::string text = sampleText;
    const PrintedPage left = printPage(text, setting), right = printPage(text.substr(text.find("When")), setting);
    // Zones are found while the page is upside down and have to follow the half turn. A failed
    // ASSERT leaves only this lambda; textOfEngine goes on.
    const auto findZonesAndTurn = [] {
        Bitmap drawnShapes;
        ASSERT_TRUE(findZones(drawnShapes));
        ASSERT_EQ(D_ProcessPageImage(RunFlag::TurnHalf), 0);
    };
    const std::string read = textOfEngine(turned(sideBySide(left.image, right.image), 2), findZonesAndTurn);
    EXPECT_LT(textDistance(fromUtf8(read), fromUtf8(left.text + right.text)), 100) << read;
}

TEST_F(TurnedPages, MayStateNoRealResolution) {
    PrintedPage page = printPage(sampleText, {.font = font});
    for (const int dpi : {0, 1}) {
        page.image.xDpi = page.image.yDpi = dpi;
        EXPECT_LT(textDistance(fromUtf8(read(page.image).text), fromUtf8(page.text)), 10) << dpi;
    }
}

TEST_F(TurnedPages, MayBeStoppedAtAnyReport) {
    struct Stop {
        int at, calls, percentage = -1;
    };
    // The lambda captures nothing, so that it converts to a plain callback; its counters travel
    // through the context pointer.
    const ProgressCallback countDown = [](const ProgressRecord* record, void* context) {
        Stop& stop = *static_cast<Stop*>(context);
        if (stop.percentage == record->percentage) return 0; // a slow machine repeats reports
        stop.percentage = record->percentage;
        return int(++stop.calls == stop.at);
    };
    const BitImage image = turned(printPage(sampleText, {.font = font}).image, 3);
    const auto resultWith = [&](Stop& stop) {
        const std::unique_ptr<Page, decltype(&deletePage)> page(newPage(image), deletePage);
        page->languages[0] = 1;
        LetterContainer letters;
        return readWholePage(*page, nullptr, countDown, &stop, letters);
    };
    // Calls are counted from 1, so 0 matches no report. This run only finds out how many different
    // reports there are.
    Stop never{0, 0};
    ASSERT_EQ(resultWith(never), HostResult::Ok);
    // With 40 reports the step is 1 + 40 / 12 = 4, which stops at 2, 6 and so on to 38: about a
    // dozen runs at most, however many reports come. The last two are left out.
    for (int at = 2; at < never.calls - 1; at += 1 + never.calls / 12) { // the first report has no answer
        Stop stop{at, 0};
        EXPECT_EQ(resultWith(stop), HostResult::Cancelled) << at << " of " << never.calls;
    }
}

TEST_F(TurnedPages, TwoSideBySideAreReadOneAfterTheOther) {
    const TypeSetting setting{.font = font, .widthInches = 3.5}; // higher than wide, as pages are
    const std::string text = sampleText;
    const PrintedPage left = printPage(text, setting), right = printPage(text.substr(text.find("When")), setting);
    const BitImage image = sideBySide(left.image, right.image);
    for (const int quarters : {0, 1, 2}) {
        const std::string read = documentOf(turned(image, quarters));
        EXPECT_EQ(std::ranges::count(read, '\f'), 1) << quarters;
        EXPECT_LT(textDistance(fromUtf8(read), fromUtf8(left.text + "\f" + right.text)), 40) << quarters;
    }
}

TEST_F(TurnedPages, ABindingPartsTwoThatStandClose) {
    // Only the width shrinks; rows and bytesPerRow stay, so the cut pixels are simply no longer
    // looked at.
    const auto trimmed = [](BitImage page) { // on its right
        page.width -= 100;
        return page;
    };
    // The right page is turned by half, trimmed and turned back, so it loses its left edge. The
    // white between the two is thus 200 pixels narrower.
    const BitImage text = printPage(sampleText, {.font = font, .widthInches = 3.5}).image,
                   both = sideBySide(trimmed(text), turned(trimmed(turned(text, 2)), 2));
    EXPECT_EQ(countPages(withLine(both, both.width / 2, 0)), 2);
    EXPECT_EQ(countPages(withLine(both, both.width / 2, 150)), 1) << "a ruling between columns";
}

// Clips at the top, right and bottom. A negative top drops the first rows of the print, but left
// must not be negative, as x starts at 0.
void printInto(BitImage& page, const BitImage& print, int left, int top) {
    for (int y = std::max(-top, 0); y < std::min(print.height, page.height - top); ++y)
        for (int x = 0; x < std::min(print.width, page.width - left); ++x)
            if (isInk(print, x, y)) setInk(page, left + x, top + y);
}

TEST_F(TurnedPages, ATitleOverBothColumnsOfASlideStaysWhole) {
    const BitImage text = printPage(sampleText, {.font = font, .widthInches = 3.5}).image,
                   title =
                       printPage("Three steps that lead from a draft to a book", {.font = font, .points = 20}).image;
    BitImage slide = sideBySide(text, text), book = slide;
    ASSERT_EQ(countPages(slide), 2);
    constexpr int raised = 110; // into the margin
    // The top 110 rows of the title's image fall off the page. Centred, its letters cross the
    // white between the columns, which then no longer parts two pages.
    printInto(slide, title, (slide.width - title.width) / 2, -raised);
    EXPECT_EQ(countPages(slide), 1);

    const BitImage number = printPage("2108", {.font = font}).image;
    printInto(book, number, text.width - 305, book.height - number.height);
    EXPECT_EQ(countPages(book), 2) << "a number at the foot reaches into the white";
}

TEST_F(TurnedPages, TheHalvesOfAWideTableAreNoPages) {
    const std::string white = "\u00A0\u00A0\u00A0\u00A0\u00A0\u00A0\u00A0\u00A0\u00A0\u00A0";
    std::string crossings, sums, masters;
    // All three strings get 21 lines, so the rows of the halves stand level. Day 10 gives 370.50
    // and 4190.25.
    for (int day = 10; day < 31; ++day) {
        crossings += std::to_string(day) + ".3.84 Night ferry\n";
        sums += std::to_string(day * 37) + ".50" + white + std::to_string(day * 419) + ".25\n";
        masters += (day % 3 ? "Bennett" : "Anne Fisher") + white + "Harbour\n";
    }
    const TypeSetting setting{.font = font, .widthInches = 2.5};
    const BitImage left = printPage(crossings, setting).image;
    for (const std::string& column : {sums, masters}) {
        const BitImage right = printPage(column, setting).image;
        EXPECT_EQ(countPages(sideBySide(left, right)), 1);
        EXPECT_EQ(countPages(sideBySide(right, right)), 2) << "two copies on a sheet";
    }
}

TEST_F(TurnedPages, RulingsDoNotGoOnFromOneToTheOther) {
    const BitImage text = printPage(sampleText, {.font = font, .widthInches = 3.5}).image;
    BitImage table = sideBySide(text, text);
    ASSERT_EQ(countPages(table), 2);
    // The rulings cross the white in the middle without a break, which makes one table of two
    // texts that counted as two pages before.
    for (int y = 150; y < table.height; y += table.height / 8)
        for (int x = 150; x < table.width - 150; ++x) setInk(table, x, y);
    EXPECT_EQ(countPages(table), 1);
}

// The white before its numbers is nearly as wide as that between the pages, or wider: then only a binding tells.
TEST_F(TurnedPages, OneOfTwoMayBeATableOfContents) {
    const auto contents = [](const std::string& title, double widthOfTitles) {
        std::string titles, numbers;
        // Titles and numbers get 22 lines each, so each number stands level with its title.
        for (int page = 11; page < 33; ++page) {
            titles += title + '\n';
            numbers += std::to_string(page) + '\n';
        }
        return sideBySide(printPage(titles, {.font = font, .widthInches = widthOfTitles}).image,
                          printPage(numbers, {.font = font, .widthInches = 0.5}).image);
    };
    const BitImage text = printPage(sampleText, {.font = font, .widthInches = 3.5}).image,
                   wide = contents("The Village beyond the River", 3);
    EXPECT_EQ(countPages(sideBySide(text, contents("The Village", 2))), 2);
    EXPECT_EQ(countPages(withLine(sideBySide(wide, text), wide.width, 0)), 2);
}

TEST_F(TurnedPages, OfAnOpenedBookTheResolutionIsGuessedFromOneSheet) {
    BitImage sheet = printPage(sampleText, {.font = font, .widthInches = 7.27}).image;
    // With the margins the sheet measures 8.27 by 11.69 inches at 300 dpi, which is A4. Measured
    // over both sheets, the guess would miss the 300 expected below.
    sheet.height = 3508;
    sheet.rows.resize(size_t(sheet.height) * size_t(sheet.bytesPerRow));
    std::unique_ptr<Page, decltype(&deletePage)> page(newPage(sideBySide(sheet, sheet)), deletePage);
    page->languages[0] = 1;
    page->image.xDpi = page->image.yDpi = 1;
    bool isGiven = false;
    readDocument([&] { return std::exchange(isGiven, true) ? nullptr : page.get(); }, {}, [](std::string_view) {});
    EXPECT_NEAR(page->image.xDpi, 300, 5);
}

// The engine sees it when it has read some lines, and starts again. The years were years all the same.
TEST_F(TurnedPages, TeachNothingWhileTheyStandUpsideDown) {
    const std::string years = "The boats were built in 1961, 1809, 1890, 1981 and 1968.\n"
                              "Nobody asked for those of 1801, 1861 or 1891.";
    const BitImage first = printPage(sampleText, {.font = font, .points = 10}).image,
                   second = printPage(sampleText + years, {.font = font, .points = 10}).image;
    // Reads both pages in one session, so what the first teaches still holds for the second. The
    // text is overwritten for each page, and only that of the second is returned.
    const auto textBehindFirst = [&](const BitImage& next) {
        std::string text;
        const auto takeText = [&](Page&, const PagePreparation&) {
            CIoBufferObj stream;
            D_GetPageText(*stream.callbacks(), OutputFormat::TaggedText, 1); // tells how sure the letters are
            text = stream.bytes();
            return true;
        };
        for (const BitImage& image : {first, next}) {
            const std::unique_ptr<Page, decltype(&deletePage)> page(newPage(image), deletePage);
            page->languages[0] = 1;
            readPageGuarded(page.get(), {.zones = ZonesFrom::Engine, .takeText = takeText, .sessionGoesOn = true});
        }
        // sessionGoesOn keeps the session open behind each page, so it has to be ended here before
        // the next comparison starts.
        endSession();
        return text;
    };
    EXPECT_EQ(textBehindFirst(turned(second, 2)), textBehindFirst(second));
}
