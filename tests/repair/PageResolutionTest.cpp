#include "repair/PageResolution.h"
#include "tools/Ink.h"
#include "tools/PrintedPage.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <memory>
#include <random>
#include <vector>

using namespace hostara;

namespace {

int guessedFor(BitImage image) {
    Page* page = newPage(std::move(image));
    guessResolution(*page);
    const int dpi = page->image.xDpi;
    deletePage(page);
    return dpi;
}

// The print at the top of a sheet of that size
BitImage onSheet(const std::string& text, const TypeSetting& setting, int width, int height) {
    BitImage sheet = printPage(text, setting).image;
    EXPECT_EQ(sheet.width, width);
    sheet.height = height;
    sheet.rows.resize(size_t(height) * size_t(sheet.bytesPerRow));
    return sheet;
}

}

TEST(PageResolution, IsTakenFromThePrintOrTheSheet) {
    const std::string font = "/usr/share/fonts/truetype/paratype/PTF55F.ttf";
    const std::string text =
        "The ferry to Marrow Island leaves at nine. Dogs ride free, pianos do not. Whoever misses it "
        "may wait in the tea room until the next one ............ 12\n............... 14\n";
    for (const int dpi : {150, 300, 600}) {
        const BitImage page = printPage(text + text, {.font = font, .points = 10, .dpi = dpi}).image;
        EXPECT_NEAR(guessedFor(page), dpi, .25 * dpi);
    }
    EXPECT_EQ(guessedFor(printPage(text + text, {.font = font, .points = 20, .dpi = 600}).image), 600) << "large print";
    std::string contents;
    for (int line = 0; line < 12; ++line) contents += "Ferries" + std::string(120, '.') + "14\n";
    BitImage leaders = printPage(contents, {.font = font, .points = 10}).image;
    EXPECT_NEAR(guessedFor(leaders), 300, 75) << "dots are no letters";
    EXPECT_NEAR(findLetters(leaders).height, 25, 10);
    BitImage dusty = printPage(text + text, {.font = font, .points = 10, .dpi = 600}).image;
    std::minstd_rand random;
    for (int specks = dusty.width * dusty.height / 40; specks > 0; --specks)
        setInk(dusty, int(random()) % dusty.width, int(random()) % dusty.height);
    EXPECT_NEAR(guessedFor(dusty), 600, 150);
    EXPECT_EQ(guessedFor(onSheet(text, {.font = font, .points = 12, .dpi = 200, .widthInches = 7.5}, 1700, 2200)), 200);
    EXPECT_EQ(
        guessedFor(onSheet(text + text, {.font = font, .points = 10, .dpi = 600, .widthInches = 10.69}, 7014, 9921)),
        600)
        << "a larger sheet";
    const std::string title = "The Harbour\nand its Boats";
    EXPECT_EQ(guessedFor(onSheet(title, {.font = font, .points = 60, .dpi = 300, .widthInches = 7.5}, 2550, 3300)), 300)
        << "large print on a sheet as scanners take it";
    EXPECT_EQ(guessedFor(onSheet(title, {.font = font, .points = 60, .dpi = 220, .widthInches = 7.5}, 1870, 2420)), 220)
        << "exactly a sheet";
    EXPECT_EQ(guessedFor(onSheet(text, {.font = font, .points = 10, .dpi = 300, .widthInches = 4.83}, 1749, 2480)), 300)
        << "with the proportions of a whole sheet";
    EXPECT_EQ(guessedFor(onSheet(title, {.font = font, .points = 60, .dpi = 240, .widthInches = 9}, 2400, 1800)), 240)
        << "a slide";

    std::vector<WordToPrint> poster = {
        {"Harbour", font, 90}, {"boats", font, 90}, {"for", font, 90}, {"sale", font, 90}};
    for (int word = 0; word < 16; ++word) poster.push_back({"ferry", font, 10, word == 0});
    BitImage trimmed = printWords(poster, {.dpi = 240, .widthInches = 7.5}).image;
    trimmed.height = 2600;
    trimmed.rows.resize(size_t(trimmed.height) * size_t(trimmed.bytesPerRow));
    EXPECT_NEAR(guessedFor(trimmed), 240, 5) << "a few large words outweigh the text";

    const BitImage slide = printPage(title, {.font = font, .points = 24, .dpi = 300}).image;
    EXPECT_LT(guessedFor(slide), 450) << "it may have small print, too";
}

TEST(PageResolution, IsNotBelievedWhereItMakesAllPrintTiny) {
    std::string text;
    for (int line = 0; line < 6; ++line) text += "The ferry to Marrow Island leaves at nine. Dogs ride free.\n";
    for (const auto& [dpi, said, believed] : {std::tuple(150, 300, 150), {300, 300, 300}, {200, 300, 300}}) {
        BitImage page =
            printPage(text, {.font = "/usr/share/fonts/truetype/paratype/PTF55F.ttf", .points = 10, .dpi = dpi}).image;
        page.xDpi = page.yDpi = said;
        correctResolution(page, findLetters(page));
        EXPECT_NEAR(page.xDpi, believed, .25 * dpi);
    }
}

TEST(PageResolution, IsNotDoubtedForTheDotsOfLetters) {
    std::string text;
    for (int line = 0; line < 6; ++line) text += "The ferry to Marrow Island leaves at nine.\n";
    BitImage page =
        printPage(text, {.font = "/usr/share/fonts/truetype/dejavu/DejaVuSansMono.ttf", .points = 12}).image;
    constexpr int dot = 5, pitch = 6;
    for (int y = 0; y < page.height; ++y)
        for (int x = 0; x < page.width; ++x)
            if (x % pitch >= dot || y % pitch >= dot) clearInk(page, x, y);
    correctResolution(page, findLetters(page));
    EXPECT_EQ(page.xDpi, 300);
}

TEST(PageResolution, IsNotTakenFromDotsThatTouch) {
    std::string text;
    for (int line = 0; line < 6; ++line) text += "The ferry to Marrow Island leaves at nine.\n";
    BitImage page =
        printPage(text, {.font = "/usr/share/fonts/truetype/dejavu/DejaVuSansMono.ttf", .points = 12}).image;
    constexpr int dot = 2, pitch = 5;
    const BitImage letters = page;
    for (int y = 0; y < page.height; ++y)
        for (int x = 0; x < page.width; ++x) {
            clearInk(page, x, y);
            if (x % pitch < dot && (y % pitch < dot || y / pitch % 4 == 0) &&
                isInk(letters, x / pitch * pitch, y / pitch * pitch)) // a needle strikes whole dots
                setInk(page, x, y);
        }
    EXPECT_NEAR(guessedFor(page), 72 * pitch, 80);
}

// As tiny print it would be enlarged, and read speck by speck.
TEST(PageResolution, NoiseIsNoPrint) {
    BitImage noise{.width = 1024, .height = 1024, .bytesPerRow = 128};
    std::mt19937 random;
    for (int i = 0; i < noise.bytesPerRow * noise.height; ++i) noise.rows.push_back(uint8_t(random()));
    EXPECT_EQ(guessedFor(noise), usualDpi);
}

TEST(PageResolution, DiffersAcrossAndDownInAFax) {
    const std::string line = "The ferry to Marrow Island leaves at nine. Dogs ride free.\n";
    const BitImage page =
        printPage(
            line + line + line,
            {.font = "/usr/share/fonts/truetype/paratype/PTF55F.ttf", .points = 12, .dpi = 204, .widthInches = 7.5})
            .image;
    BitImage fax = page; // every other row
    fax.height = 1078;
    fax.rows.assign(size_t(fax.height) * size_t(fax.bytesPerRow), 0);
    for (int y = 0; y < page.height; y += 2)
        std::copy_n(&page.rows[size_t(y * page.bytesPerRow)], page.bytesPerRow,
                    &fax.rows[size_t(y / 2 * page.bytesPerRow)]);
    const std::unique_ptr<Page, decltype(&deletePage)> read(newPage(std::move(fax)), deletePage);
    guessResolution(*read);
    EXPECT_NEAR(read->image.xDpi, 204, 5);
    EXPECT_NEAR(read->image.yDpi, 102, 5);
}
