// Drawn tables and the columns around them, as documents and letters have them.

#include "bridge/PageReading.h"
#include "bridge/WholePage.h"
#include "bridge/module/ByteStreams.h"
#include "control/EngineApi.h"
#include "host/HostSettings.h"
#include "imaging/rects/Box.h"
#include "output/OutputFormat.h"
#include "pages/EnglishDocument.h"
#include "tools/Ink.h"
#include "tools/PrintedPage.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <regex>
#include <utility>

using namespace hostara;

namespace {

// Besides filling pages it serves as a search pattern in columnsIn, where its full stops match any
// character, so it must hold no other signs with a meaning in a regex. Several tests also rely on
// its beginning with "The" and ending with "gate.", between which they look for the letters of a
// table.
const std::string harbour =
    "The harbour is open from six in the morning until the last boat has come in. Whoever leaves goods on the quay "
    "over night pays for the watch, and for the room that they take. Nobody sells fish there before the bell has been "
    "rung, and all barrels are weighed at the gate.";

// In columns and rows of the table. Rulings run round each cell.
struct DrawnCell {
    // These are indexes of borders and not of columns: {1, 0, 3, 1} reaches from border 1 to
    // border 3, which is over the columns 1 and 2, and over row 0. Right and bottom must therefore
    // be greater than left and top.
    int left, top, right, bottom;
    // A line break starts a new line in the cell. With an empty text the cell gets its rulings and
    // nothing else, which lets a test print into it later with its own size and offset.
    std::string text;
};

// Describes a table and draws it on a page of its own. The order in page() counts: cells and
// rulings come first, then the ground of the heads is turned dark, and wear comes last. Tests that
// need more on the page go on printing on the image that they get.
struct DrawnTable {
    // In ascending order, and one more than there are columns or rows. A table without rulings
    // within needs at least two of each, since its first column and first row are drawn by them.
    std::vector<int> columns, rows; // their borders, in pixels
    // They need not fill the grid. What no cell covers stays white, as the narrow column between
    // 900 and 960 in some of the tables below.
    std::vector<DrawnCell> cells;
    // Leaves out the right side of the cells that end at the last border. It has no effect on a
    // table that is not ruled within.
    bool isOpen = false;        // at the right
    bool isRuledWithin = true;  // else only around the table, its heads and its first column
    bool hasLightHeads = false; // on dark ground
    Box worn{};                 // no ink is left there

    BitImage page() const {
        // The page is 2480 pixels wide, which takes 310 bytes a row, rounded up to 312.
        // Coordinates elsewhere are pixels at 300 dpi, so 300 of them make an inch.
        BitImage page{.width = 2480, .height = 1600, .xDpi = 300, .yDpi = 300, .bytesPerRow = 312};
        page.rows.resize(size_t(page.bytesPerRow) * size_t(page.height));
        for (const DrawnCell& cell : cells) {
            const int left = columns[size_t(cell.left)], right = columns[size_t(cell.right)];
            const int top = rows[size_t(cell.top)], bottom = rows[size_t(cell.bottom)];
            const bool isAtOpenSide = isOpen && right == columns.back();
            if (isRuledWithin) {
                // Three pixels thick, going right and down from the border. The 3 added at the far
                // end closes the corner. Neighbours draw their common ruling twice in the same
                // place, which changes nothing.
                draw(page, left, top, right + 3, top + 3);
                draw(page, left, bottom, right + 3, bottom + 3);
                draw(page, left, top, left + 3, bottom + 3);
                if (!isAtOpenSide) draw(page, right, top, right + 3, bottom + 3);
            }
            if (!cell.text.empty()) print(page, cell.text, left, right - left, top);
        }
        if (!isRuledWithin) drawAround(page);
        // Turns one pixel from white to ink or back. The leftmost pixel is the highest bit of its
        // byte: x = 10 lies in byte 1 under the mask 128 >> 2 = 32. Turning a pixel twice restores
        // it.
        const auto turn = [&](int x, int y) { page.rows[size_t(y * page.bytesPerRow + x / 8)] ^= 128 >> x % 8; };
        // This has to come after the printing, since it is the turning that makes printed letters
        // and rulings light. It covers the first row up to the last border, while the right side
        // itself begins there and stays dark.
        for (int y = rows[0]; hasLightHeads && y < rows[1]; y++)
            for (int x = columns[0]; x < columns.back(); x++) turn(x, y);
        // Unlike the other loops this one includes the right and bottom edge. It comes last so
        // that nothing is drawn over the gap again. The worn box from 998 to 1004 takes away the
        // ruling at 1000 to 1002 with some white on both sides.
        for (int y = worn.top; y <= worn.bottom; y++)
            for (int x = worn.left; x <= worn.right; x++)
                if (isInk(page, x, y)) turn(x, y);
        return page;
    }

    // Numbers end beside the ruling.
    static void print(BitImage& page, const std::string& text, int left, int width, int top, double points = 10,
                      const char* font = "/usr/share/fonts/truetype/liberation2/LiberationSans-Regular.ttf") {
        // The margin is what printPage leaves around its text, and it is taken off again when the
        // letters are copied. The white is kept free at both sides of the width, so a width of 300
        // leaves 268 pixels for a line before it wraps.
        constexpr int margin = 150, white = 16;
        const PrintedPage printed =
            printPage(text, {.font = font, .points = points, .widthInches = double(width - 2 * white) / 300});
        // Figures, points, commas and line breaks make a number: "1,118,240.00" is one, as is a
        // whole column such as "26\n118\n4", while "3 - 5 years" is text.
        const bool isNumber = text.find_first_not_of("0123456789.,\n") == text.npos;
        int end = 0;
        for (const LetterOnPage& letter : printed.letters) end = std::max(end, letter.ink.right);
        // A number is moved so that its rightmost ink leaves five white pixels before the right
        // border, and text begins 16 pixels after the left one. The block is moved as a whole:
        // lines of a column of numbers keep their common left edge, and the longest of them
        // reaches the right.
        const int shift = isNumber ? left + width - 5 - end : left + white - margin;
        // Copies ink and no white, so rulings and letters that are already on the page stay where
        // they are.
        for (const LetterOnPage& letter : printed.letters)
            for (int y = letter.ink.top; y < letter.ink.bottom; y++)
                for (int x = letter.ink.left; x < letter.ink.right; x++)
                    if (isInk(printed.image, x, y)) setInk(page, x + shift, y + top + 14 - margin);
    }

private:
    // With more on the page, of which the table is only a part
    void drawAround(BitImage& page) const {
        const int left = columns[0], right = columns.back(), top = rows[0], bottom = rows.back();
        // Under light heads there is no ruling: the top one is drawn twice instead, and the edge
        // of the dark ground parts the heads from the rest.
        for (const int y : {top, hasLightHeads ? top : rows[1], bottom}) draw(page, left, y, right + 3, y + 3);
        for (const int x : {left, columns[1], right}) draw(page, x, top, x + 3, bottom + 3);
        // These paragraphs are why a table without rulings within has to end above 900.
        for (const int y : {900, 1200}) print(page, harbour, 200, 2000, y);
    }

    // Right and bottom are not drawn themselves, so a ruling three pixels thick goes from y to y +
    // 3.
    static void draw(BitImage& page, int left, int top, int right, int bottom) {
        for (int y = top; y < bottom; y++)
            for (int x = left; x < right; x++) setInk(page, x, y);
    }
};

// Joins the codes of the letters in the order of reading. They come without spaces or line breaks,
// which is why the expected strings have none either. The cast keeps one byte of a code, so this
// suits plain ASCII text.
std::string lettersOn(const BitImage& image) {
    setDataDirectory(KNOWLEDGE_DIR);
    LetterContainer letters;
    EXPECT_EQ(readWholePage(*englishPage(image), nullptr, nullptr, nullptr, letters), HostResult::Ok);
    std::string read;
    for (const Letter& letter : letters.letters()) read += char(letter.code);
    return read;
}

// In a format that no document has
std::string written(const BitImage& image, int format) {
    setDataDirectory(KNOWLEDGE_DIR);
    std::string text;
    // The text can be fetched only while the page is being read, so the callback copies it into
    // the variable outside. If the reading fails before that, the check below reports it and an
    // empty string is returned.
    const PageReading road{.zones = ZonesFrom::Engine, .takeText = [&](Page&, const PagePreparation&) {
                               CIoBufferObj document;
                               D_GetPageText(*document.callbacks(), format, 1);
                               text = document.bytes();
                               return true;
                           }};
    EXPECT_EQ(readPageGuarded(englishPage(image).get(), road), HostResult::Ok);
    return text;
}

// The columns behind bars
std::string columnsIn(const BitImage& page) {
    std::string html = written(page, OutputFormat::HtmlWithColumns);
    // The head goes first, so that nothing in it can be taken for a column. If there is no body,
    // nothing is left at all.
    html.erase(0, html.find("<body>"));
    // The order counts. Whole tables are replaced first, or their cells would give bars of their
    // own; then the known paragraph, then the cells that are left, which are the columns of the
    // page. A column with a table and two paragraphs becomes "|table text text ".
    for (const auto& [part, sign] : {std::pair(R"re(<table class="(ruled|apart)"[^]*?</table>)re", "table"),
                                     {harbour.c_str(), "text"},
                                     {"<td[^>]*>", "|"},
                                     {"<[^>]*>", ""},
                                     {R"(\s+)", " "}})
        html = std::regex_replace(html, std::regex(part), sign);
    return html;
}

// The cells behind bars, with the columns and rows that they reach over
std::string tableIn(const BitImage& image) {
    std::string html = documentOf(image, DocumentFormat::Html);
    html.erase(0, std::min(html.find("<table"), html.size()));
    // The smaller of both values matters here: erasing from npos would throw, while erasing from
    // the end does nothing. A page without a table thus gives an empty string, and the comparison
    // fails with a readable message.
    html.erase(std::min(html.find("</table>"), html.size()));
    // White is folded first, so that the line breaks put in for rows survive. Cells with spans
    // come before plain ones, and each sign ends in "<" to keep the rest of its tag whole for the
    // rule that drops tags: <td colspan="2" ...>Toll becomes "|2 columns <...>Toll" and then "|2
    // columns Toll". Where colspan comes first in the tag, a rowspan behind it is dropped with the
    // rest.
    for (const auto& [tag, sign] : {std::pair(R"(\s+)", " "),
                                    {"<tr[^>]*>", "\n"},
                                    {R"re(<td colspan="(\d)")re", "|$1 columns <"},
                                    {R"re(<td rowspan="(\d)")re", "|$1 rows <"},
                                    {"<td", "|<"},
                                    {"<[^>]*>", ""},
                                    {R"( *(\||\n|$))", "$1"}})
        html = std::regex_replace(html, std::regex(tag), sign);
    return html;
}

}

// The same print has to be understood differently depending on its surroundings: lines that wrap
// stay one cell, while entries listed below each other between two rulings become rows. A title
// and a note that reach over the full width within the frame are expected outside the table.
TEST(RuledTables, KeepTheirCells) {
    // The tables give columns, rows and cells in this order. In the first one {0, 0, 1, 2} is
    // expected as "|2 rows Harbour" and {1, 0, 3, 1} as "|2 columns Boats in the morning". The
    // expected text leaves out the line break with which tableIn begins its first row.
    const struct {
        const char* name;
        DrawnTable table;
        const char* expected;
    } cases[] = {
        {"headings over columns, labels over rows",
         {{200, 700, 1000, 1300, 1600},
          {200, 270, 340, 410, 480, 550},
          {{0, 0, 1, 2, "Harbour"},
           {1, 0, 3, 1, "Boats in the morning"},
           {3, 0, 4, 2, "Toll"},
           {1, 1, 2, 2, "Large"},
           {2, 1, 3, 2, "Small"},
           {0, 2, 1, 3, "Northern quay"},
           {1, 2, 2, 3, "25"},
           {2, 2, 3, 3, "5"},
           {3, 2, 4, 3, "16.50"},
           {0, 3, 1, 4, "Mill"},
           {1, 3, 2, 4, "No"},
           {2, 3, 3, 4, "na"},
           {3, 3, 4, 4, "2"},
           {0, 4, 1, 5, "Old bridge"},
           {1, 4, 2, 5, "61"},
           {2, 4, 3, 5, ""},
           {3, 4, 4, 5, "3"}}},
         "|2 rows Harbour|2 columns Boats in the morning|2 rows Toll\n|Large|Small\n|Northern quay|25|5|16.50\n"
         "|Mill|No|na|2\n|Old bridge|61|&nbsp;|3"},
        {"texts in cells",
         {{200, 600, 1300, 2000},
          {200, 270, 480, 640},
          {{0, 0, 1, 1, "Sign"},
           {1, 0, 2, 1, "Meaning"},
           {2, 0, 3, 1, "What to do"},
           {0, 1, 1, 2, "Red flag"},
           {1, 1, 2, 2, "A storm is near and small boats stay in the harbour until the evening"},
           {2, 1, 3, 2, "Take in the nets and fasten all the ropes before the wind comes"},
           {0, 2, 1, 3, "White flag"},
           {1, 2, 2, 3, "The pilot is on board and waits for orders"},
           {2, 2, 3, 3, "Wait"}}},
         "|Sign|Meaning|What to do\n"
         "|Red flag|A storm is near and small boats stay in the harbour until the evening|"
         "Take in the nets and fasten all the ropes before the wind comes\n"
         "|White flag|The pilot is on board and waits for orders|Wait"},
        {"rows that no ruling parts, open at the right",
         {{200, 700, 1000, 1300},
          {200, 270, 520},
          {{0, 0, 1, 1, "Goods"},
           {1, 0, 2, 1, "Barrels"},
           {2, 0, 3, 1, "Price"},
           {0, 1, 1, 2, "Lamp oil\nTar\nSalted herring\nVinegar"},
           {1, 1, 2, 2, "26\n4\n118\n7"},
           {2, 1, 3, 2, "8.40\n3.15\n2.60\n1.90"}},
          true},
         "|Goods|Barrels|Price\n|Lamp oil|26|8.40\n|Tar|4|3.15\n|Salted herring|118|2.60\n|Vinegar|7|1.90"},
        {"groups of rows beside their names",
         {{200, 500, 900, 1200, 1500},
          {200, 270, 440, 610},
          {{0, 0, 1, 1, "Quay"},
           {1, 0, 2, 1, "Goods"},
           {2, 0, 3, 1, "Barrels"},
           {3, 0, 4, 1, "Price"},
           {0, 1, 1, 2, "North"},
           {1, 1, 2, 2, "Lamp oil\nSalted herring\nTar"},
           {2, 1, 3, 2, "26\n118\n4"},
           {3, 1, 4, 2, "8.40\n2.60\n3.15"},
           {0, 2, 1, 3, "South"},
           {1, 2, 2, 3, "Lamp oil\nSalted herring\nTar"},
           {2, 2, 3, 3, "31\n240\n12"},
           {3, 2, 4, 3, "8.10\n2.45\n3.20"}}},
         "|Quay|Goods|Barrels|Price\n|3 rows North|Lamp oil|26|8.40\n|Salted herring|118|2.60\n|Tar|4|3.15\n"
         "|3 rows South|Lamp oil|31|8.10\n|Salted herring|240|2.45\n|Tar|12|3.20"},
        {"a title and a note within the frame",
         {{200, 700, 1000, 1300},
          {200, 270, 340, 410, 480, 550},
          {{0, 0, 3, 1, "Goods that came by sea in the year"},
           {0, 1, 1, 2, "Goods"},
           {1, 1, 2, 2, "Barrels"},
           {2, 1, 3, 2, "Price"},
           {0, 2, 1, 3, "Lamp oil"},
           {1, 2, 2, 3, "26"},
           {2, 2, 3, 3, "8.40"},
           {0, 3, 1, 4, "Tar"},
           {1, 3, 2, 4, "41"},
           {2, 3, 3, 4, "3.15"},
           {0, 4, 3, 5, "Prices are those of the harbour master"}}},
         "|Goods|Barrels|Price\n|Lamp oil|26|8.40\n|Tar|41|3.15"},
        {"a ruling that is worn off between two cells",
         {.columns = {200, 700, 1000, 1300},
          .rows = {200, 270, 340, 410, 480},
          .cells = {{0, 0, 1, 1, "Goods"},
                    {1, 0, 2, 1, "Barrels"},
                    {2, 0, 3, 1, "Price"},
                    {0, 1, 1, 2, "Lamp oil"},
                    {1, 1, 2, 2, "26"},
                    {2, 1, 3, 2, "8.40"},
                    {0, 2, 1, 3, "Tar"},
                    {1, 2, 2, 3, "41"},
                    {2, 2, 3, 3, "3.15"},
                    {0, 3, 1, 4, "Salted herring"},
                    {1, 3, 2, 4, "118"},
                    {2, 3, 3, 4, "2.60"}},
          .worn = {.left = 998, .top = 275, .right = 1004, .bottom = 335}},
         "|Goods|Barrels|Price\n|Lamp oil|26|8.40\n|Tar|41|3.15\n|Salted herring|118|2.60"},
        {"one upright ruling, heads of two lines",
         {.columns = {200, 700, 900, 960, 1160},
          .rows = {200, 310, 380, 450, 520, 590},
          .cells = {{0, 0, 1, 1, "Goods"},
                    {1, 0, 2, 1, "Barrels\nsold"},
                    {3, 0, 4, 1, "Price of\none"},
                    {0, 1, 1, 2, "Lamp oil"},
                    {1, 1, 2, 2, "26"},
                    {3, 1, 4, 2, "8.40"},
                    {0, 2, 1, 3, "Tar"},
                    {1, 2, 2, 3, "41"},
                    {3, 2, 4, 3, "3.15"},
                    {0, 3, 1, 4, "Salted herring"},
                    {1, 3, 2, 4, "118"},
                    {3, 3, 4, 4, "2.60"},
                    {0, 4, 1, 5, "Vinegar"},
                    {1, 4, 2, 5, "70"},
                    {3, 4, 4, 5, "1.90"}},
          .isRuledWithin = false},
         "|Goods|Barrels sold|Price of one\n|Lamp oil|26|8.40\n|Tar|41|3.15\n|Salted herring|118|2.60\n"
         "|Vinegar|70|1.90"},
        {"an entry of two lines beside the middles of others, heads flush left above numbers",
         {.columns = {200, 480, 700, 980, 1200, 1400},
          .rows = {200, 270, 340, 410, 433, 540, 610},
          .cells = {{0, 0, 1, 1, "Goods"},   {1, 0, 2, 1, "Taken"}, {2, 0, 3, 1, "Counted"},
                    {3, 0, 4, 1, "Sold"},    {4, 0, 5, 1, "Left"},  {0, 1, 1, 2, "Lamp oil"},
                    {1, 1, 2, 2, "Yes"},     {2, 1, 3, 2, "Yes"},   {3, 1, 4, 2, "26"},
                    {4, 1, 5, 2, "14"},      {0, 2, 1, 3, "Tar"},   {1, 2, 2, 3, "No"},
                    {2, 2, 3, 3, "Partly"},  {3, 2, 4, 3, "41"},    {4, 2, 5, 3, "35"},
                    {0, 4, 1, 5, "Vinegar"}, {1, 4, 2, 5, "Yes"},   {2, 3, 3, 5, "Nobody\nwas there"},
                    {3, 4, 4, 5, "70"},      {4, 4, 5, 5, "12"},    {0, 5, 1, 6, "Salt"},
                    {1, 5, 2, 6, "Yes"},     {2, 5, 3, 6, "No"},    {3, 5, 4, 6, "18"},
                    {4, 5, 5, 6, "22"}},
          .isRuledWithin = false},
         "|Goods|Taken|Counted|Sold|Left\n|Lamp oil|Yes|Yes|26|14\n|Tar|No|Partly|41|35\n|Vinegar|Yes|Nobody was "
         "there|70|12\n|Salt|Yes|No|18|22"},
        {"light heads on dark ground",
         {.columns = {200, 700, 900, 960, 1160},
          .rows = {200, 270, 340, 410, 480},
          .cells = {{0, 0, 1, 1, "Goods"},
                    {1, 0, 2, 1, "Barrels"},
                    {3, 0, 4, 1, "Price"},
                    {0, 1, 1, 2, "Lamp oil"},
                    {1, 1, 2, 2, "26"},
                    {3, 1, 4, 2, "8.40"},
                    {0, 2, 1, 3, "Tar"},
                    {1, 2, 2, 3, "41"},
                    {3, 2, 4, 3, "3.15"},
                    {0, 3, 1, 4, "Salted herring"},
                    {1, 3, 2, 4, "118"},
                    {3, 3, 4, 4, "2.60"}},
          .isRuledWithin = false,
          .hasLightHeads = true},
         "|Goods|Barrels|Price\n|Lamp oil|26|8.40\n|Tar|41|3.15\n|Salted herring|118|2.60"},
    };
    // A failed case does not stop the others, and its name tells which it was.
    for (const auto& [name, table, expected] : cases)
        EXPECT_EQ(tableIn(table.page()), "\n" + std::string(expected)) << name;
}

TEST(RuledTables, HaveARowAboveTheirRulings) {
    // Without cells this is a blank page. One border is still needed for the rows, because page()
    // reads the first one even when no heads are to be turned.
    BitImage page = DrawnTable{.columns = {0}, .rows = {0}}.page();
    DrawnTable::print(page, harbour.substr(0, 108), 200, 2000, 100);
    int top = 250;
    for (const char* goods : {"Lamp oil", "Tar", "Vinegar", "Rope"}) {
        int left = 200;
        for (const char* entry : {goods, "yes", "26", "8.40"}) {
            DrawnTable::print(page, entry, left, 300, top + 28);
            left += 300;
        }
        // The ruling lies below its row: the first row is printed from 278 on and its ruling
        // stands at 358. Nothing is drawn above the first row, and there are no upright rulings,
        // yet all four rows and columns are expected.
        top += 108;
        for (int x = 200; x < left; x++) setInk(page, x, top);
    }
    EXPECT_EQ(tableIn(page), "\n|Lamp oil|yes|26|8.40\n|Tar|yes|26|8.40\n|Vinegar|yes|26|8.40\n|Rope|yes|26|8.40");
}

// The opposite of the lists in KeepTheirCells: here the second row has two lines in both columns,
// and they are expected as one row, since the other rulings stand around single lines.
TEST(RuledTables, HaveOneRowBetweenTwoRulings) {
    BitImage page = DrawnTable{.columns = {0}, .rows = {0}}.page();
    DrawnTable::print(page, harbour.substr(0, 108), 200, 2000, 100);
    int top = 250;
    for (const auto& [goods, place] : {std::pair("Lamp oil", "Northern quay"),
                                       {"Salted\nherring", "Below the\nold bridge"},
                                       {"Tar", "Mill"},
                                       {"Vinegar", "Watch house"},
                                       {"Rope", "Gate"}}) {
        DrawnTable::print(page, goods, 200, 300, top);
        DrawnTable::print(page, place, 600, 400, top);
        // Only the first column is asked for a line break, so an entry of two lines in the second
        // needs a partner in the first. The rulings come at 320, 436, 506, 576 and 646.
        top += std::string(goods).find('\n') != std::string::npos ? 116 : 70;
        for (int x = 200; x < 1000; x++) setInk(page, x, top);
    }
    EXPECT_EQ(tableIn(page), "\n|Lamp oil|Northern quay\n|Salted herring|Below the old bridge\n|Tar|Mill\n"
                             "|Vinegar|Watch house\n|Rope|Gate");
}

// In a form open at its sides, one ruling begins behind the upright that it leads to, and ends beyond the others.
TEST(RuledTables, MayHaveARulingOutOfPlace) {
    BitImage page = DrawnTable{.columns = {0}, .rows = {0}}.page();
    // The third ruling is the odd one: it begins 25 pixels behind the upright at 1100 and ends 20
    // pixels beyond the others.
    for (const auto& [y, left, right] :
         {std::tuple(200, 200, 2000), {290, 200, 2000}, {420, 1125, 2020}, {550, 1100, 2000}, {680, 200, 2000}})
        for (int x = left; x < right; x++) setInk(page, x, y);
    // The upright stands at 700 in the first row and at 1100 below. That makes three columns in
    // all, so "Offer" reaches over the last two and the address over the first two.
    for (int y = 200; y < 680; y++) setInk(page, y < 290 ? 700 : 1100, y);
    for (const auto& [text, left, top] : {std::tuple("Date", 200, 200),
                                          {"Offer", 700, 200},
                                          {"Sold by\nThe harbour of Weston\nNorthern quay 26\nCall 737 7603", 200, 290},
                                          {"Goods", 1100, 290},
                                          {"Barrels", 1100, 420},
                                          {"Price", 1100, 550}})
        DrawnTable::print(page, text, left, 900, top);
    // Underscores behind a space are taken out before the comparison, so that it is about the
    // cells and their entries alone.
    EXPECT_EQ(std::regex_replace(tableIn(page), std::regex(" _+"), ""),
              "\n|Date|2 columns Offer\n|2 columns Sold by The harbour of Weston Northern quay 26 Call 737 7603|Goods\n"
              "|Barrels\n|Price");
}

// The white around letters is as narrow as that within them.
TEST(RuledTables, MayHaveSmallPrintInLowRows) {
    DrawnTable table{.columns = {200, 460, 620, 780}, .rows = {200}};
    for (int row = 0; row < 24; row++) {
        // The cells are left empty, as page() would print them in 10 points. The rows are 22
        // pixels high, of which the ruling takes 3.
        table.rows.push_back(table.rows.back() + 22);
        for (int column = 0; column < 3; column++) table.cells.push_back({column, row, column + 1, row + 1, ""});
    }
    BitImage page = table.page();
    std::string expected;
    for (int row = 0; row < 24; row++) {
        int column = 0;
        for (const char* entry : {"TOTAL", "MEALS", "51.24"}) {
            // The column is raised between both initialisers, which are evaluated from left to
            // right, so left and right are the two borders of the same cell.
            const int left = table.columns[size_t(column)], right = table.columns[size_t(++column)];
            // As print adds 14, the line is set one pixel below the border. Print of 4.4 points is
            // about 18 pixels high, which nearly fills the 19 between two rulings.
            DrawnTable::print(page, entry, left, right - left, table.rows[size_t(row)] - 13, 4.4);
            expected += entry;
        }
    }
    DrawnTable::print(page, "as seen on a morning in 2012 or 2013", 200, 800, 900, 3.6);
    EXPECT_EQ(lettersOn(page), expected + "asseenonamorningin2012or2013");
}

// Its last line stands level with the other heads, and it is wider than its column.
TEST(RuledTables, HoldAllLinesOfTheirHighestHead) {
    BitImage page = DrawnTable{.columns = {0, 0}, .rows = {0, 0}}.page();
    DrawnTable::print(page, "Country\n\nFrance\n\nFinland\n\nMalta\n\nHungary", 200, 300, 346);
    DrawnTable::print(page, "Remarks\n\n1966\n\n2000\n\n1968\n\n1988", 500, 300, 346);
    // Printed 46 pixels higher than its neighbours, so that its second line "persons" and not
    // "Number of" is level with them.
    DrawnTable::print(page, "Number of\npersons\n\nY\n\nYes\n\nYes\n\nNo", 850, 350, 300);
    DrawnTable::print(page, "Quantity", 1250, 300, 346);
    for (const int y : {250, 425, 900})
        for (int x = 190; x < 1600; x++)
            for (int row = 0; row < 4; row++) setInk(page, x, y + row);
    // The check covers the heads alone. The whole table is written out if it fails.
    EXPECT_TRUE(tableIn(page).starts_with("\n|Country|Remarks|Number of persons|Quantity")) << tableIn(page);
}

TEST(RuledTables, MayHaveSmallerPrintFarAboveThem) {
    DrawnTable table{.columns = {200, 600, 1000, 1400}, .rows = {400}};
    for (int row = 0; row < 20; row++) {
        table.rows.push_back(table.rows.back() + 32);
        for (int column = 0; column < 3; column++) table.cells.push_back({column, row, column + 1, row + 1, ""});
    }
    BitImage page = table.page();
    // The table begins at 400 and fills the page down to 1040 with print of 6.5 points. This line
    // stands far above it in 3.8, and its letters have to come first and complete.
    DrawnTable::print(page, "Printed for the pilots", 200, 900, 150, 3.8);
    for (int row = 0; row < 20; row++)
        for (int column = 0; column < 3; column++)
            DrawnTable::print(page, column ? "51.24" : "HARBOUR", table.columns[size_t(column)], 400,
                              table.rows[size_t(row)] - 12, 6.5);
    EXPECT_TRUE(lettersOn(page).starts_with("Printedforthepilots"));
}

// Of less than 3 points: its capitals are as low as small letters that are expected at this resolution.
TEST(RuledTables, MayHaveTinyPrint) {
    const char* entries[] = {"Mail ID", "1", "Illinois", "L S Fish", "P-275A", "Till 11"};
    DrawnTable table{.columns = {200, 440, 700}, .rows = {200}};
    for (int row = 0; row < int(std::size(entries)); row++) {
        table.rows.push_back(table.rows.back() + 60);
        for (int column = 0; column < 2; column++) table.cells.push_back({column, row, column + 1, row + 1, ""});
    }
    BitImage page = table.page();
    // The page is drawn for 300 dpi and then declared to have 600, which halves all sizes: 5.6
    // points become 2.8. The entries mix capital I, small l and the figure 1, which look much
    // alike at this size.
    page.xDpi = page.yDpi = 600;
    std::string expected;
    for (int row = 0; const char* entry : entries) {
        DrawnTable::print(page, "Harbour", 200, 240, table.rows[size_t(row)], 5.6);
        DrawnTable::print(page, entry, 440, 260, table.rows[size_t(row++)], 5.6);
        expected += "Harbour" + std::regex_replace(entry, std::regex(" "), "");
    }
    EXPECT_EQ(lettersOn(page), expected);
}

// No rulings part the rows, and an entry of two lines stands out of step with them.
TEST(RuledTables, KeepLettersCloseToTheirSides) {
    // The ruled cells are 520 pixels high, one to a column, and hold eight lines at a distance of
    // 62, or 496 in all. The rows have to be found from the print alone.
    constexpr int left = 200, width = 300, rowHeight = 62;
    const char* names[] = {"Iceland", "Finland", "Ireland", "Italy", "Latvia", "Hungary", "Norway", "Israel"};
    DrawnTable table{.columns = {left}, .rows = {200, 720}};
    for (int column = 0; column < 4; column++) {
        table.columns.push_back(left + (column + 1) * width);
        table.cells.push_back({column, 0, column + 1, 1, ""});
    }
    BitImage page = table.page();
    for (int top = 200; const char* name : names) {
        const bool isLong = name == names[4];
        // Taking 8 off leaves half of the white that print puts before a text. The name begins 8
        // pixels after the border, and 5 after the ruling that stands there.
        DrawnTable::print(page, name, left - 8, width, top);
        DrawnTable::print(page, "26", left + width, width, top);
        // The entry of two lines is raised by 24 pixels, about half a line, so that its middle is
        // level with the row and neither of its lines is.
        DrawnTable::print(page, isLong ? "Nobody\nwas there" : "Yes", left + 2 * width, width, top - (isLong ? 24 : 0));
        DrawnTable::print(page, "8.40", left + 3 * width, width, top);
        top += rowHeight;
    }
    const std::string read = lettersOn(page);
    // The names in the first column are what is checked here, as they are the ones that stand
    // close to a side.
    for (const char* name : names) EXPECT_NE(read.find(name), read.npos) << read;
}

// Its sides are too short for rulings.
TEST(RuledTables, MayHoldFourLetters) {
    const DrawnTable table{.columns = {200, 290, 380},
                           .rows = {400, 478, 556},
                           .cells = {{0, 0, 1, 1, "A"}, {1, 0, 2, 1, "B"}, {0, 1, 1, 2, "C"}, {1, 1, 2, 2, "D"}}};
    BitImage page = table.page();
    for (const int y : {100, 700}) DrawnTable::print(page, harbour, 200, 2000, y);
    // The letters must come between the end of the paragraph above and the beginning of the one
    // below, which also shows that the small table was neither dropped nor moved.
    EXPECT_NE(lettersOn(page).find("gate.ABCDThe"), std::string::npos);
}

// What stands beside a box to fill in, within a cell
TEST(RuledTables, KeepTheLabelsOfTheirBoxes) {
    // The last cell is the box. It reaches from 1740 to 2180 and from 540 to 612 inside the cell
    // of the label, which goes from 1700 to 2200 and from 480 to 612, so both share their lower
    // side.
    const DrawnTable table{.columns = {200, 900, 1700, 1740, 2180, 2200},
                           .rows = {200, 270, 340, 410, 480, 540, 612},
                           .cells = {{0, 0, 1, 1, "Goods"},
                                     {1, 0, 2, 1, "Harbour"},
                                     {2, 0, 5, 1, "Price"},
                                     {0, 1, 1, 2, "Lamp oil"},
                                     {1, 1, 2, 2, "Old bridge"},
                                     {2, 1, 5, 2, "8.40"},
                                     {0, 2, 1, 3, "Tar"},
                                     {1, 2, 2, 3, "Mill"},
                                     {2, 2, 5, 3, "3.15"},
                                     {0, 3, 1, 4, "Salted herring"},
                                     {1, 3, 2, 4, "Northern quay"},
                                     {2, 3, 5, 4, "2.60"},
                                     {0, 4, 1, 6, "Vinegar"},
                                     {1, 4, 2, 6, "Mill"},
                                     {2, 4, 5, 6, "Day of sale"},
                                     {3, 5, 4, 6, ""}}};
    // The label is the last text of the page and has to be there in full.
    EXPECT_TRUE(lettersOn(table.page()).ends_with("VinegarMillDayofsale"));
}

// Its p hangs right above a side.
TEST(RuledTables, TakeNoPartOfTheLineAboveThem) {
    for (const int side : {286, 290}) {
        DrawnTable table{.columns = {200, side, 1400, 1700, 2000}, .rows = {400, 470, 540, 610}};
        for (int row = 0; row < 3; row++)
            for (int column = 0; column < 4; column++)
                table.cells.push_back(
                    {column, row, column + 1, row + 1, column == 1 ? "Gifts by cash" : std::to_string(row + 1)});
        BitImage page = table.page();
        // With the 16 pixels that print adds, the line begins at 200 and so is flush with the left
        // side of the table.
        DrawnTable::print(page, "Complete the sheet to see how much you gave to the harbour office", 184, 2000, 338);
        // Position 0 asks for two things: the line comes before the table, and no letter was taken
        // out of its first three words.
        EXPECT_EQ(written(page, OutputFormat::ByteText).find("Complete the sheet"), 0) << side;
    }
}

// The sides reach into a column of pixels more or less as the page is reduced, and level rulings have rough edges.
TEST(RuledTables, MayHaveOtherSidesInEachRow) {
    constexpr int thickness = 3, step = 60;
    // Moves the whole table by one pixel at a time through all eight places within a byte, since a
    // width that is reduced well at one place may not be at the next.
    for (int place = 0; place < 8; place++) {
        const int left = 200 + place;
        // The first row is parted at 700 from the left and the second at 300, so no inner side
        // runs through both.
        const DrawnTable table{
            .columns = {left, left + 300, left + 700, left + 1200},
            .rows = {400, 458, 516},
            .cells = {{0, 0, 2, 1, "Total"}, {2, 0, 3, 1, "Paid"}, {0, 1, 1, 2, "Net"}, {1, 1, 3, 2, "Weight"}}};
        BitImage page = table.page();
        for (const int y : {100, 700}) DrawnTable::print(page, harbour, 200, 2000, y);
        // Thickens each level ruling by one pixel, in stretches of 60: above it where x / 60 is
        // odd, below it where it is even. At x = 200 that is 3, so the pixel goes above.
        for (const int row : table.rows)
            for (int x = left; x < table.columns.back(); x++) setInk(page, x, x / step % 2 ? row - 1 : row + thickness);
        EXPECT_NE(lettersOn(page).find("gate.TotalPaidNetWeightThe"), std::string::npos) << place;
    }
}

TEST(RuledTables, HaveAllOfTheirLightHeads) {
    DrawnTable table{.columns = {600}, .rows = {270, 334, 398, 462}};
    for (int column = 0; column < 7; column++) {
        table.columns.push_back(table.columns.back() + 200);
        for (int row = 0; row < 3; row++) table.cells.push_back({column, row, column + 1, row + 1, "Total"});
    }
    BitImage page = table.page();
    // The title and the label are printed outside the rulings, but within the area that is made
    // dark below. They are the two heads that are checked.
    DrawnTable::print(page, "The schools of the district", 900, 900, 200, 12);
    DrawnTable::print(page, "Town or village", 220, 350, 340);
    // Turns eight pixels at a time, from x = 200 to 2039, so the sides of the area have to be
    // multiples of 8. The paragraph below is printed after this and outside the area, and so stays
    // dark on white.
    for (int y = 200; y < 500; y++)
        for (int i = 200 / 8; i < 2040 / 8; i++) page.rows[size_t(y * page.bytesPerRow + i)] ^= 0xFF;
    DrawnTable::print(page, harbour, 200, 2000, 700);
    const std::string read = lettersOn(page);
    for (const char* head : {"Theschoolsofthedistrict", "Townorvillage"}) EXPECT_NE(read.find(head), read.npos) << read;
}

// The rulings of a table in narrow rows hang on the dark ground of its heads, and these stand in its middle.
TEST(RuledTables, HaveLightHeadsOfOneLineAndOfTwo) {
    constexpr int rows = 12, rowHeight = 44, width = 240, ground = 120;
    const std::string heads[] = {"Region", "Number of\nbarges", "Price", "Boats that\nreturned", "Weight"};
    DrawnTable table{.columns = {200}, .rows = {200, 200 + ground}};
    for (int row = 0; row < rows; row++) table.rows.push_back(table.rows.back() + rowHeight);
    for (int column = 0; column < 5; column++) {
        table.columns.push_back(table.columns.back() + width);
        // Rows are counted from 1 because row 0 is the ground of the heads, which gets no rulings.
        // The ruling above the first row of entries stands at 320, right where the dark ground
        // ends.
        for (int row = 1; row <= rows; row++) table.cells.push_back({column, row, column + 1, row + 1, ""});
    }
    BitImage page = table.page();
    for (int column = 0; column < 5; column++) {
        const std::string& head = heads[column];
        const int left = table.columns[size_t(column)];
        // A head of one line is set 22 pixels lower, about half a line, which brings it to the
        // middle of those with two.
        DrawnTable::print(page, head, left, width, head.find('\n') == head.npos ? 222 : 200);
        for (int row = 1; row <= rows; row++)
            DrawnTable::print(page, column ? "319,118.75" : "Harbour", left, width, table.rows[size_t(row)] - 18);
    }
    // The five columns of 240 pixels end at 1400, so both sides of the ground fall on whole bytes.
    // A width that is no multiple of 8 would need turning by single pixels.
    for (int y = 200; y < 200 + ground; y++)
        for (int i = 200 / 8; i < (200 + 5 * width) / 8; i++) page.rows[size_t(y * page.bytesPerRow + i)] ^= 0xFF;
    DrawnTable::print(page, harbour, 200, 2000, 1000);
    const std::string read = lettersOn(page);
    // Both lines of a head are looked for by themselves, as the order in which the lines of
    // neighbouring heads are read is left open.
    for (const char* head : {"Region", "Numberof", "barges", "Price", "Boatsthat", "returned", "Weight"})
        EXPECT_NE(read.find(head), read.npos) << head;
}

// The dark ground of a timetable's heads hangs together with that of lessons.
TEST(RuledTables, HaveLightHeadsAboveDarkCells) {
    constexpr int left = 200, top = 200, width = 360, height = 74;
    const std::string days[] = {"Monday", "Tuesday", "Wednesday", "Thursday", "Friday"};
    DrawnTable table{.columns = {left}, .rows = {top}};
    for (int column = 0; column < 5; column++) table.columns.push_back(left + (column + 1) * width);
    for (int row = 0; row < 7; row++) {
        table.rows.push_back(top + (row + 1) * height);
        for (int column = 0; column < 5; column++)
            table.cells.push_back({column, row, column + 1, row + 1, row ? "Swimming" : days[column]});
    }
    BitImage page = table.page();
    for (const DrawnCell& cell : table.cells) {
        // Leaves three of five cells white in each row below the heads. In row 1 the columns 3 and
        // 4 become dark, in row 2 the columns 1 and 2. The heads in row 0 are turned without
        // exception.
        if (cell.top > 0 && (2 * cell.top + cell.left) % 5 > 1) continue;
        // Begins behind the ruling and ends before the next one, so the rulings stay dark and join
        // the grounds of dark neighbours into one shape.
        for (int y = table.rows[size_t(cell.top)] + 3; y < table.rows[size_t(cell.bottom)]; y++)
            for (int x = table.columns[size_t(cell.left)] + 3; x < table.columns[size_t(cell.right)]; x++)
                page.rows[size_t(y * page.bytesPerRow + x / 8)] ^= 128 >> x % 8;
    }
    DrawnTable::print(page, harbour, 200, 2000, 1000);
    const std::string read = lettersOn(page);
    for (const std::string& day : days) EXPECT_NE(read.find(day), read.npos) << day;
}

// The white between two of them, with the ruling in it, is as wide as that around a point.
TEST(RuledTables, PartNumbersThatStandClose) {
    DrawnTable table{.columns = {200, 420, 519, 603, 702}, .rows = {200}};
    std::string expected;
    for (int row = 0; row < 12; row++) {
        table.rows.push_back(table.rows.back() + 62);
        // The figures change from row to row but keep their length: the years run from 1931 to
        // 2008, the next column from 26.9 to 81.9 and the last from 2846 to 3759. Each number ends
        // five pixels before the ruling that parts it from the next.
        const std::string entries[] = {"Harbour", std::to_string(1931 + 7 * row), std::to_string(26 + 5 * row) + ".9",
                                       std::to_string(2846 + 83 * row)};
        for (int column = 0; column < 4; column++) {
            table.cells.push_back({column, row, column + 1, row + 1, entries[column]});
            expected += (column ? "|" : "\n|") + entries[column];
        }
    }
    EXPECT_EQ(tableIn(table.page()), expected);
}

// The white between a dark ground and the letters beside it is as high and as wide as a light I.
TEST(RuledTables, HaveValuesRightBesideTheirLightLabels) {
    constexpr int left = 200, right = 2000, top = 200, rowHeight = 62, ground = 361;
    BitImage page = DrawnTable{.columns = {0}, .rows = {0}}.page();
    // Works on single pixels, as the ground is 361 wide and does not end on a whole byte. Here
    // right and bottom are not included.
    const auto turn = [&](const Box& box) {
        for (int y = box.top; y < box.bottom; y++)
            for (int x = box.left; x < box.right; x++) page.rows[size_t(y * page.bytesPerRow + x / 8)] ^= 128 >> x % 8;
    };
    const int labels = top + 5 * rowHeight, totals = labels + 2 * rowHeight;
    for (const int column : {left, 1200}) {
        for (int row = 1; row < 5; row++) DrawnTable::print(page, "Policy", column, ground, top + row * rowHeight);
        DrawnTable::print(page, "Repair Order", column, ground, labels);
        turn({.left = column, .top = labels, .right = column + ground, .bottom = labels + rowHeight});
        // The value begins 12 pixels behind the dark ground, as print adds 16 and 4 are taken off.
        // This strip of white between the ground and the letters is what could pass for a light I.
        DrawnTable::print(page, "Ellis Turner", column + ground - 4, 400, labels);
    }
    for (const int bar : {top, totals}) {
        DrawnTable::print(page, "Estimate Totals", 900, 500, bar);
        turn({.left = left, .top = bar, .right = right, .bottom = bar + rowHeight});
    }
    // The sides touch the bars but do not overlap them. Where they did, the second turning would
    // make the pixels white again.
    for (const int side : {left - 6, right}) turn({.left = side, .top = top, .right = side + 6, .bottom = totals + 62});
    DrawnTable::print(page, harbour, 200, 2000, 1000);
    const std::string read = lettersOn(page);
    EXPECT_NE(read.find("EllisTurner"), read.npos) << read;
    EXPECT_EQ(read.find("IEllis"), read.npos) << read;
}

TEST(RuledTables, NumbersEndBeneathEachOther) {
    const std::string numbers[] = {"4.00", "1,118,240.00", "1,320.50", "19,118.75"};
    DrawnTable table{.columns = {200, 700, 950}, .rows = {200}};
    for (int row = 0; row < 4; row++) {
        table.rows.push_back(table.rows.back() + 70);
        table.cells.push_back({0, row, 1, row + 1, "Harbour dues"});
        table.cells.push_back({1, row, 2, row + 1, numbers[row]});
    }
    const std::string html = documentOf(table.page(), DocumentFormat::Html);
    // The cell must be set flush right and have the number at the beginning of its first
    // paragraph. The points of the number match any character here.
    for (const std::string& number : numbers)
        EXPECT_TRUE(std::regex_search(html, std::regex("right;\">\\s*<p>" + number))) << html;
}

TEST(RuledTables, HaveRowsAndColumnsBetweenTheirRulings) {
    // The rulings make two columns and three rows, but the table that is expected has three
    // columns and eight rows: the right column holds two lists, and the middle row six lines.
    BitImage page =
        DrawnTable{.columns = {200, 650, 1300},
                   .rows = {200, 270, 600, 670},
                   .cells = {{0, 0, 1, 1}, {1, 0, 2, 1}, {0, 1, 1, 2}, {1, 1, 2, 2}, {0, 2, 1, 3}, {1, 2, 2, 3}}}
            .page();
    // All of this is set in a face of fixed width and over a width of 420, whatever cell it falls
    // into. A list of numbers thus ends 415 pixels after the given left: at 1015 for the lists at
    // 600 and at 1285 for the one at 870.
    const auto type = [&](const std::string& text, int left, int top) {
        DrawnTable::print(page, text, left, 420, top, 10,
                          "/usr/share/fonts/truetype/liberation2/LiberationMono-Regular.ttf");
    };
    type("Age", 200, 200);
    type("Children", 800, 200);
    type("Under 1 year\n1 - 2 years\n3 - 5 years\n10 - 12 years\n13 - 15 years\n16 - 18 years", 200, 270);
    type("15\n28\n41\n92\n14\n18", 600, 270);
    // Four numbers beside six labels: the last two rows are expected to have an empty cell at the
    // right, and the numbers above must not slip into other rows.
    type("26\n20\n17\n15", 870, 270);
    type("All", 200, 600);
    type("208", 600, 600);
    EXPECT_EQ(tableIn(page),
              "\n|Age|Children|&nbsp;\n|Under 1 year|15|26\n|1 - 2 years|28|20\n|3 - 5 years|41|17\n"
              "|10 - 12 years|92|15\n|13 - 15 years|14|&nbsp;\n|16 - 18 years|18|&nbsp;\n|All|208|&nbsp;");
}

// As low and wide as the ovals of a flow chart, with corners for their ends
TEST(RuledTables, MayLean) {
    const DrawnTable table{.columns = {200, 480, 760, 1460},
                           .rows = {200, 270, 430, 590},
                           .cells = {{0, 0, 1, 1, "Goods"},
                                     {1, 0, 2, 1, "Barrels"},
                                     {2, 0, 3, 1, "Who sold them"},
                                     {0, 1, 1, 2, "Lamp oil"},
                                     {1, 1, 2, 2, "26"},
                                     {2, 1, 3, 2, "The widow of the miller"},
                                     {0, 2, 1, 3, "Vinegar"},
                                     {1, 2, 2, 3, "70"},
                                     {2, 2, 3, 3, "Nobody knows"}}};
    const BitImage level = table.page();
    BitImage page = level;
    // The copy keeps the size and resolution of the level page and loses its ink, which comes back
    // at its new height below.
    std::ranges::fill(page.rows, uint8_t(0));
    for (int y = 0; y < 1000; y++)
        for (int x = 0; x < level.width; x++)
            if (isInk(level, x, y)) setInk(page, x, y + x / 82);
    // Measured against the reading of the level page and not against a fixed text, so this is
    // about the leaning alone.
    EXPECT_EQ(tableIn(page), tableIn(level));
}

TEST(RuledTables, ComeBeforeTheTextBelowThemAsLettersToo) {
    const DrawnTable table{.columns = {200, 480, 700, 980},
                           .rows = {200, 270, 340, 410},
                           .cells = {{0, 0, 1, 1, "Goods"},
                                     {1, 0, 2, 1, "Barrels"},
                                     {2, 0, 3, 1, "Price"},
                                     {0, 1, 1, 2, "Lamp oil"},
                                     {1, 1, 2, 2, "26"},
                                     {2, 1, 3, 2, "8.40"},
                                     {0, 2, 1, 3, "Vinegar"},
                                     {1, 2, 2, 3, "70"},
                                     {2, 2, 3, 3, "1.90"}},
                           .isRuledWithin = false};
    const std::string read = lettersOn(table.page());
    // The paragraph printed below the table begins "The harbour is open", and the text is cut
    // before its third word. What remains is the whole table in rows, followed directly by the
    // paragraph.
    EXPECT_EQ(read.substr(0, read.find("isopen")), "GoodsBarrelsPriceLampoil268.40Vinegar701.90Theharbour");
}

// Its cells hold texts.
const DrawnTable signs{.columns = {200, 420, 800, 1180},
                       .rows = {200, 270, 480, 640},
                       .cells = {{0, 0, 1, 1, "Sign"},
                                 {1, 0, 2, 1, "Meaning"},
                                 {2, 0, 3, 1, "What to do"},
                                 {0, 1, 1, 2, "Red flag"},
                                 {1, 1, 2, 2, "A storm is near and small boats stay in the harbour"},
                                 {2, 1, 3, 2, "Take in the nets and fasten all the ropes"},
                                 {0, 2, 1, 3, "White flag"},
                                 {1, 2, 2, 3, "The pilot is on board and waits for orders"},
                                 {2, 2, 3, 3, "Wait"}}};

// One begins the columns, the other stands in the second one.
TEST(RuledTables, StandWholeInTheirColumn) {
    BitImage page = signs.page();
    // The width of 950 makes this the left column of the page, together with the ruled table above
    // it. The right column begins at 1300.
    DrawnTable::print(page, harbour + ' ' + harbour, 200, 950, 700);
    DrawnTable::print(page, harbour, 1300, 950, 200);
    // Three lists side by side make a table without any ruling. The paragraphs above and below it
    // have to stay in the same column with it.
    DrawnTable::print(page, "Lamp oil\nSalted herring\nVinegar\nTar\nRope", 1300, 500, 600);
    DrawnTable::print(page, "26\n118\n70\n4\n31", 1700, 200, 600);
    DrawnTable::print(page, "8.40\n2.60\n1.90\n3.15\n0.80", 2000, 200, 600);
    DrawnTable::print(page, harbour, 1300, 950, 950);
    // Two bars are two columns. The first has the ruled table and the paragraph twice, the second
    // the table between two paragraphs.
    EXPECT_EQ(columnsIn(page), "|table text text |text table text ");
}

TEST(Columns, GoOnPastACaption) {
    BitImage page = DrawnTable{.columns = {0}, .rows = {0}}.page();
    DrawnTable::print(page, harbour + ' ' + harbour + ' ' + harbour, 200, 950, 200);
    // Something like a picture: slanting stripes of blocks 8 pixels wide, of which two in three
    // are dark.
    for (int y = 200; y < 600; y++)
        for (int x = 1316; x < 2230; x++)
            if ((x / 8 + y / 8) % 3) setInk(page, x, y);
    DrawnTable::print(page, "The harbour, seen from the bank", 1300, 950, 610, 8);
    DrawnTable::print(page, harbour, 1300, 950, 720);
    const std::string columns = columnsIn(page);
    // The caption in its smaller type stands between the picture and the text and must not open a
    // third column.
    EXPECT_EQ(std::ranges::count(columns, '|'), 2) << columns;
}

TEST(Columns, GoOnInsideASentenceWithoutALabel) {
    BitImage page = DrawnTable{.columns = {0}, .rows = {0}}.page();
    DrawnTable::print(page,
                      "When the ice broke the town came to the quay\nto see the first boats go. The catch of that\n"
                      "spring was larger than any they could\nremember, and before June came the worth\n"
                      "of all that was sold there had risen to more than",
                      200, 1000, 200);
    // The sentence of the left column goes on here with a figure and a point, which looks like the
    // label of a list. The next line is moved in by 60 pixels as a new paragraph, so the lines
    // after it stand further left than it does.
    DrawnTable::print(page, "3.5 million crowns in all.", 1300, 1000, 200);
    DrawnTable::print(page, "There was a dance in the square on the last", 1360, 1000, 252);
    DrawnTable::print(page,
                      "day of the month, and the band played until the\nlamps went out. Some say that it was the best\n"
                      "night that the town ever had.",
                      1300, 1000, 304);
    const std::string html = documentOf(page, DocumentFormat::Html);
    // A negative indent is how a label is hung out before its paragraph, and no text on this page
    // has one.
    EXPECT_EQ(html.find("text-indent:-"), html.npos) << html;
}

TEST(RuledTables, HaveTheirPlaceAndBordersInTaggedText) {
    // The text has to stay in a variable, since the match below keeps positions in it and no copy.
    const std::string tagged = written(signs.page(), OutputFormat::TaggedText);
    std::smatch box;
    // This check ends the test when it fails, because the loop below would otherwise turn empty
    // matches into numbers.
    ASSERT_TRUE(std::regex_search(tagged, box, std::regex(R"(\[j;\d+;(\d+);(\d+);(\d+);(\d+);3;3;)"))) << tagged;
    const int sides[] = {signs.columns.front(), signs.rows.front(), signs.columns.back(), signs.rows.back()};
    // Turns pixels at 300 dpi into tenths of a millimetre, 254 to the inch: the right side at 1180
    // becomes 999 and the lower one at 640 becomes 541. Half a millimetre of difference is
    // allowed.
    for (size_t i = 0; i < 4; i++) EXPECT_NEAR(std::stoi(box[i + 1]), sides[i] * 254 / 300, 5);
    EXPECT_NE(tagged.find("[o;0;1111;1111;1111]"), tagged.npos) << tagged;
}
