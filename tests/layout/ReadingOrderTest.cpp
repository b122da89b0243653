/*
 * Draws pages with letters or places boxes by hand, finds the reading order or runs all of layout
 * analysis, and compares the order in which the texts come out. A character is the number of its
 * block, so an order can be written as a string such as "CAB"; '#' draws a picture and '=' a
 * ruling. Many tests run one page twice with a single difference in size, kind, line end, white or
 * ruling, and expect another order, which shows what the decision hangs on. Where the page may
 * join blocks, the pieces are listed in its member joined under the text they went into. The last
 * test puts random boxes on the page and checks that no text is lost or read twice.
 */
#include "layout/BoxPage.h"

#include "imaging/rects/BoxUnion.h"
#include "imaging/rects/RectList.h"
#include "layout/LayoutPasses.h"
#include "layout/ZoneChecks.h"
#include "layout/order/Bands.h"
#include "layout/order/ReadingOrder.h"
#include "layout/page/RegionImport.h"
#include "layout/roles/RegionRoles.h"
#include "tools/TimeLimit.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <tuple>

namespace {

// A page as a drawing with the order that is expected of it. The name goes into the message of a
// failure.
struct DrawnPage {
    const char* name;
    // From the top of the page down. Equal letters that touch make one block, and blanks are
    // white, so the width of a gutter is the number of blanks in it.
    std::vector<std::string> rows;
    // The blocks as they should be read. In "one column" C stands above A and A above B, which
    // gives "CAB". Pictures and rulings are drawn but have no place in it.
    std::string order;
};

// The letters say nothing of the order: blocks come in by them.
const DrawnPage drawnPages[] = {
    {"one column",
     {"CCCCCCCCCCCCCCCCCC", "CCCCCCCCCCCCCCCCC ", "                  ", "AAAAAAAAAAAAAAAAAA", "                  ",
      "BBBBBBBBBBBBBBBBBB"},
     "CAB"},
    {"a table in the middle of its column, and a short heading below it",
     {"CCCCCCCCCCCCCCCCCC", "CCCCCCCCCCCCCCCCCC", "      DDDDDDDDD   ", "      DDDDDDDDD   ", "AAAA              ",
      "BBBBBBBBBBBBBBBBBB", "BBBBBBBBBBBBBBBBBB"},
     "CDAB"},
    {"two columns under a headline",
     {"9999999999999999999", "                   ", "DDDDDDDDD  AAAAAAAAA", "DDDDDDDDD  AAAAAAAAA",
      "DDDDDDDDD  AAAAAAAAA", "BBBBBBBBB  AAAAAAAAA", "BBBBBBBBB  CCCCCCCCC", "BBBBBBBBB  CCCCCCCCC"},
     "9DBAC"},
    {"titles over two columns that begin with headings",
     {"      FFFFFFFF      ", "        GGGG        ", "44         3333333  ", "CCCCCCCCC  AAAAAAAAA",
      "CCCCCCCCC  AAAAAAAAA", "CCCCCCCCC  AAAAAAAAA"},
     "FG4C3A"},
    {"three columns, the breaks anywhere",
     {"CCCCCCCCC  GGGGGGGGG  BBBBBBBBB", "CCCCCCCCC  GGGGGGGGG  BBBBBBBBB", "FFFFFFFFF  GGGGGGGGG  EEEEEEEEE",
      "FFFFFFFFF  AAAAAAAAA  EEEEEEEEE", "FFFFFFFFF  AAAAAAAAA  DDDDDDDDD", "FFFFFFFFF  AAAAAAAAA  DDDDDDDDD"},
     "CFGABED"},
    {"three columns, white across them",
     {"CCCCCCCCC  GGGGGGGGG  BBBBBBBBB", "CCCCCCCCC  GGGGGGGGG  BBBBBBBBB", "                               ",
      "FFFFFFFFF  AAAAAAAAA  EEEEEEEEE", "FFFFFFFFF  AAAAAAAAA  EEEEEEEEE"},
     "CFGABE"},
    {"running text in two columns, more white across them than between",
     {"DDDDDDDDD  BBBBBBBBB", "DDDDDDDDD  BBBBBBBBB", "DDDDDDDDD  BBBBBBBBB", "DDDDDDDDD  BBBBBBBBB",
      "                    ", "                    ", "CCCCCCCCC  AAAAAAAAA", "CCCCCCCCC  AAAAAAAAA",
      "CCCCCCCCC  AAAAAAAAA", "CCCCCCCCC  AAAAAAAAA"},
     "DCBA"},
    {"the name under a letter, at the right edge of its column",
     {"DDDDDDDDDDDDDD  BBBBBBBBBBBBBB", "DDDDDDDDDDDDDD  BBBBBBBBBBBBBB", "DDDDDDDDDDDDDD  BBBBBBBBBBBBBB",
      "         77777                ", "CCCCCCCCCCCCCC  AAAAAAAAAAAAAA", "CCCCCCCCCCCCCC  AAAAAAAAAAAAAA",
      "CCCCCCCCCCCCCC  AAAAAAAAAAAAAA"},
     "D7CBA"},
    {"two of three columns go on where the other has ended",
     {"DDDDDDDDD  BBBBBBBBB  EEEEEEEEE", "DDDDDDDDD  BBBBBBBBB  EEEEEEEEE", "DDDDDDDDD  BBBBBBBBB  EEEEEEEEE",
      "                               ", "CCCCCCCCC             AAAAAAAAA", "CCCCCCCCC             AAAAAAAAA"},
     "DCBEA"},
    {"a side column that ends before the text it stands beside",
     {"DDDDDDDDDDDDDDDDDDDD  AAAAAAAAA", "DDDDDDDDDDDDDDDDDDDD  AAAAAAAAA", "DDDDDDDDDDDDDDDDDDDD  AAAAAAAAA",
      "CCCCCCCCC BBBBBBBBBB  AAAAAAAAA", "                               ", "EEEEEEEEEEEEEEEEEEEE           "},
     "DCBEA"},
    {"a side column that goes on beside several articles",
     {"8888888888888888888888  AAAAAA", "GGGGGGGGGG  FFFFFFFFFF  AAAAAA", "GGGGGGGGGG  FFFFFFFFFF  AAAAAA",
      "GGGGGGGGGG  FFFFFFFFFF  AAAAAA", "                              ", "                        BBBBBB",
      "                        BBBBBB", "7777777777  6666666666  BBBBBB", "EEEEEEEEEE  CCCCCCCCCC  BBBBBB",
      "EEEEEEEEEE  CCCCCCCCCC  BBBBBB", "EEEEEEEEEE  CCCCCCCCCC        "},
     "8GF7E6CAB"},
    {"a column on the left that reaches below the articles beside it",
     {"FFFFFFF  8888888888888888", "FFFFFFF  GGGGGGG  DDDDDDD", "FFFFFFF  GGGGGGG  DDDDDDD",
      "FFFFFFF  GGGGGGG  DDDDDDD", "FFFFFFF                  ", "FFFFFFF                  ",
      "         7777777777777777", "EEEEEEE  CCCCCCC  BBBBBBB", "EEEEEEE  CCCCCCC  BBBBBBB",
      "EEEEEEE                  ", "                         ", "AAAAAAA                  ",
      "AAAAAAA                  "},
     "FEA8GD7CB"},
    {"a side column on the left of the text",
     {"8888888888888888888888888", "                         ", "AAAAAA  77777777777777777",
      "AAAAAA  CCCCCCCCCCCCCCCCC", "AAAAAA  CCCCCCCCCCCCCCCCC", "BBBBBB  CCCCCCCCCCCCCCCCC",
      "BBBBBB  CCCCCCCCCCCCCCCCC", "        CCCCCCCCCCCCCCCCC"},
     "8AB7C"},
    {"a narrow box at the head of the first of three columns",
     {" EEEEEE   BBBBBBBBB  CCCCCCCCC", " EEEEEE   BBBBBBBBB  CCCCCCCCC", "          BBBBBBBBB  CCCCCCCCC",
      "DDDDDDDDD BBBBBBBBB  CCCCCCCCC", "DDDDDDDDD BBBBBBBBB  CCCCCCCCC", "DDDDDDDDD BBBBBBBBB  CCCCCCCCC"},
     "EDBC"},
    {"short notices in rows",
     {"DDDDDDDDD  BBBBBBBBB", "                    ", "                    ", "CCCCCCCCC  AAAAAAAAA"},
     "DBCA"},
    {"two articles",
     {"555555555555555555", "                  ", "DDDDDDDD  BBBBBBBB", "DDDDDDDD  BBBBBBBB", "DDDDDDDD  BBBBBBBB",
      "                  ", "333333333333333333", "                  ", "CCCCCCCC  AAAAAAAA", "CCCCCCCC  AAAAAAAA"},
     "5DB3CA"},
    {"two articles side by side",
     {"999999999999999999999  44444444", "                               ", "DDDDDDDDD   BBBBBBBBB  AAAAAAAA",
      "DDDDDDDDD   BBBBBBBBB  AAAAAAAA", "DDDDDDDDD   BBBBBBBBB  AAAAAAAA", "DDDDDDDDD   BBBBBBBBB  AAAAAAAA"},
     "9DB4A"},
    {"a heading lower down than the author beside it",
     {"         FFFFFFFFFFFFF                     ", "         FFFFFFFFFFFFF                     ",
      "BBBBB                  EEEEEEEEEEEEEEEEEEEE", "DDDDDDDDDDDDDDDDDDDDD  EEEEEEEEEEEEEEEEEEEE",
      "DDDDDDDDDDDDDDDDDDDDD  EEEEEEEEEEEEEEEEEEEE", "DDDDDDDDDDDDDDDDDDDDD  EEEEEEEEEEEEEEEEEEEE"},
     "FBDE"},
    {"a heading over the first of the columns of its article",
     {"DDDDDDDDD  BBBBBBBBB", "DDDDDDDDD  BBBBBBBBB", "DDDDDDDDD  BBBBBBBBB", "333333              ",
      "CCCCCCCCC  AAAAAAAAA", "CCCCCCCCC  AAAAAAAAA", "CCCCCCCCC  AAAAAAAAA"},
     "DB3CA"},
    {"a heading in its column, beside a blank line",
     {"DDDDDDDDD  BBBBBBBBB", "DDDDDDDDD  BBBBBBBBB", "           BBBBBBBBB", "cccccc              ",
      "CCCCCCCCC  AAAAAAAAA", "CCCCCCCCC  AAAAAAAAA", "CCCCCCCCC  AAAAAAAAA"},
     "DcCBA"},
    {"a heading over two of three columns, of which the last is a little longer",
     {"EEEEEEEEE  DDDDDDDDD  CCCCCCCCC", "EEEEEEEEE  DDDDDDDDD  CCCCCCCCC", "EEEEEEEEE  DDDDDDDDD  CCCCCCCCC",
      "                      CCCCCCCCC", "                               ", "333333333333333                ",
      "GGGGGGGGG  BBBBBBBBB  AAAAAAAAA", "GGGGGGGGG  BBBBBBBBB  AAAAAAAAA", "GGGGGGGGG  BBBBBBBBB  AAAAAAAAA"},
     "EDC3GBA"},
    {"the second of three articles, its heading over two columns of three, and white across them",
     {"DDDDDDDDD  CCCCCCCCC  BBBBBBBBB", "DDDDDDDDD  CCCCCCCCC  BBBBBBBBB", "                               ",
      "555555555555555555             ", "GGGGGGGGG  FFFFFFFFF  EEEEEEEEE", "GGGGGGGGG  FFFFFFFFF  EEEEEEEEE",
      "                               ", "AAAAAAAAA  HHHHHHHHH  IIIIIIIII", "AAAAAAAAA  HHHHHHHHH  IIIIIIIII",
      "                               ", "3333333333333333333333333      ", "JJJJJJJJJJJJJJJJJJJJJJJJJJJJJJJ"},
     "DCB5GAFHEI3J"},
    {"a heading below an equation with its number",
     {"DDDDDDDDDDD  BBBBBBBBBBB", "DDDDDDDDDDD  BBBBBBBBBBB", "DDDDDDDDDDD  BBBBBBBBBBB", "DDDDDDDDDDD      EEE   F",
      "             333333     ", "CCCCCCCCCCC  AAAAAAAAAAA", "CCCCCCCCCCC  AAAAAAAAAAA"},
     "DCBEF3A"},
    {"headings beside each other, one below an equation",
     {"DDDDDDDDDDDDDD  BBBBBBBBBBBBBB", "DDDDDDDDDDDDDD  BBBBBBBBBBBBBB", "DDDDDDDDDDDDDD  BBBBBBBBBBBBBB",
      "                     EEE      ", "4444            33333         ", "CCCCCCCCCCCCCC  AAAAAAAAAAAAAA",
      "CCCCCCCCCCCCCC  AAAAAAAAAAAAAA"},
     "D4CBE3A"},
    {"the first line of a paragraph, beside a blank line",
     {"DDDDDDDDD  BBBBBBBBB", "DDDDDDDDD  BBBBBBBBB", "DDDDDDDDD  BBBBBBBBB", "ccccccccc           ",
      "CCCCCCCCC  AAAAAAAAA", "CCCCCCCCC  AAAAAAAAA", "CCCCCCCCC  AAAAAAAAA"},
     "DcCBA"},
    {"a heading as large as the text of its article",
     {"DDDDDDDDD  BBBBBBBBB", "DDDDDDDDD  BBBBBBBBB", "DDDDDDDDD  BBBBBBBBB", "cccccc              ",
      "CCCCCCCCC  AAAAAAAAA", "CCCCCCCCC  AAAAAAAAA", "CCCCCCCCC  AAAAAAAAA"},
     "DBcCA"},
    {"short texts side by side at the end of a column",
     {"DDDDDDDDDDDDDDDDDD  BBBBBBBBBBBBBBBBBBB", "DDDDDDDDDDDDDDDDDD  BBBBBBBBBBBBBBBBBBB",
      "DDDDDDDDDDDDDDDDDD  BBBBBBBBBBBBBBBBBBB", "ccccccccccccccc     bbbbbbbbb ddddddddd",
      "CCCCCCCCCCCCCCCCCC  AAAAAAAAAAAAAAAAAAA", "CCCCCCCCCCCCCCCCCC  AAAAAAAAAAAAAAAAAAA",
      "CCCCCCCCCCCCCCCCCC  AAAAAAAAAAAAAAAAAAA"},
     "DcCBbdA"},
    {"a heading under the first of two columns, over text that runs across both",
     {"CCCCCCCCC  AAAAAAAAA", "CCCCCCCCC  AAAAAAAAA", "CCCCCCCCC  AAAAAAAAA", "                    ",
      "bbbbb               ", "DDDDDDDDDDDDDDDDDDDD", "DDDDDDDDDDDDDDDDDDDD", "DDDDDDDDDDDDDDDDDDDD"},
     "CAbD"},
    {"a headline right under the first of two columns, over text that runs across both",
     {"CCCCCCCCC  AAAAAAAAA", "CCCCCCCCC  AAAAAAAAA", "CCCCCCCCC  AAAAAAAAA", "CCCCCCCCC  AAAAAAAAA",
      "55555               ", "DDDDDDDDDDDDDDDDDDDD", "DDDDDDDDDDDDDDDDDDDD"},
     "CA5D"},
    {"a list that is set in, and a heading that ends before it begins",
     {"CCCCCCCCCCCCCCCCCCCC", "CCCCCCCCCCCCCCCCCCCC", "      BBBBBBBBBBBBBB", "      BBBBBBBBBBBBBB",
      "                    ", "aaaa                "},
     "CBa"},
    {"articles in three columns, their headings over the first",
     {"666666                      ", "GGGGGGGG  CCCCCCCC  BBBBBBBB", "GGGGGGGG  CCCCCCCC  BBBBBBBB",
      "GGGGGGGG  CCCCCCCC  BBBBBBBB", "555555                      ", "FFFFFFFF  DDDDDDDD  AAAAAAAA",
      "FFFFFFFF  DDDDDDDD  AAAAAAAA", "FFFFFFFF  DDDDDDDD  AAAAAAAA"},
     "6GCB5FDA"},
    {"the last words of a paragraph, and notes beside the text",
     {"DDDDDDDDDDDDDDDD  BBBBB", "DDDDDDDDDDDDDDDD  BBBBB", "DDDDDDDDDDDDDDDD  BBBBB", "cccccc                 ",
      "CCCCCCCCCCCCCCCC  AAAAA", "CCCCCCCCCCCCCCCC  AAAAA", "CCCCCCCCCCCCCCCC  AAAAA"},
     "DcCBA"},
    {"a heading in the second column, beside a blank line",
     {"DDDDDDDDD  BBBBBBBBB", "DDDDDDDDD  BBBBBBBBB", "DDDDDDDDD  BBBBBBBBB", "           aaaaaa   ",
      "CCCCCCCCC  AAAAAAAAA", "CCCCCCCCC  AAAAAAAAA", "CCCCCCCCC  AAAAAAAAA"},
     "DCBaA"},
    {"headings in both columns at one height",
     {"DDDDDDDDD  BBBBBBBBB", "DDDDDDDDD  BBBBBBBBB", "DDDDDDDDD  BBBBBBBBB", "cccccc              ",
      "CCCCCCCCC  aaaaaa   ", "CCCCCCCCC  AAAAAAAAA", "CCCCCCCCC  AAAAAAAAA"},
     "DcCBaA"},
    {"a headline that is longer than the last line above it",
     {"DDDDDDDDD  BBBBBBBBB", "DDDDDDDDD  BBBBBBBBB", "DDDDDDDDD  BBBBBBBBB", "cc         BBBBBBBBB",
      "555555              ", "CCCCCCCCC  33333    ", "CCCCCCCCC  AAAAAAAAA", "CCCCCCCCC  AAAAAAAAA"},
     "Dc5CB3A"},
    {"a few short lines within a column",
     {"DDDDDDDDDDDDDD  AAAAAAAAAAAAAA", "DDDDDDDDDDDDDD  AAAAAAAAAAAAAA", "EEEEEE          AAAAAAAAAAAAAA",
      "EEEEEE          AAAAAAAAAAAAAA", "CCCCCCCCCCCCCC  AAAAAAAAAAAAAA", "CCCCCCCCCCCCCC  AAAAAAAAAAAAAA"},
     "DECA"},
    {"white across two columns, and a line across them at their foot",
     {"DDDDDDDDD  BBBBBBBBB", "DDDDDDDDD  BBBBBBBBB", "DDDDDDDDD  BBBBBBBBB", "                    ",
      "CCCCCCCCC  AAAAAAAAA", "CCCCCCCCC  AAAAAAAAA", "EEEEEEEEEEEEEEEEEEEE"},
     "DCBAE"},
    {"a heading in a side column, with room on both sides",
     {"DDDDDDDDDDDDDDDDDDDD  BBBBBBBBBBBB", "DDDDDDDDDDDDDDDDDDDD  BBBBBBBBBBBB", "                      999999      ",
      "CCCCCCCCCCCCCCCCCCCC  AAAAAAAAAAAA", "CCCCCCCCCCCCCCCCCCCC  AAAAAAAAAAAA", "CCCCCCCCCCCCCCCCCCCC  AAAAAAAAAAAA"},
     "DCB9A"},
    {"the names over the columns of a table, level with white in the next column",
     {"DDDDDDDDDDDDDDD  BBBBBBBBBBBB", "DDDDDDDDDDDDDDD  BBBBBBBBBBBB", "DDDDDDDDDDDDDDD  BBBBBBBBBBBB",
      "       eeeeeee               ", "CCCCCCCCCCCCCCC  AAAAAAAAAAAA", "CCCCCCCCCCCCCCC  AAAAAAAAAAAA"},
     "DeCBA"},
    {"short headlines over the columns of their articles, beside a column that runs on",
     {"DDDDDDD             99999           ", "DDDDDDD  CCCCCCCC  GGGGGGGG  BBBBBBBB",
      "DDDDDDD  CCCCCCCC  GGGGGGGG  BBBBBBBB", "DDDDDDD  CCCCCCCC  GGGGGGGG  BBBBBBBB",
      "DDDDDDD             33333           ", "DDDDDDD  FFFFFFFF  AAAAAAAA  EEEEEEEE",
      "DDDDDDD  FFFFFFFF  AAAAAAAA  EEEEEEEE", "DDDDDDD  FFFFFFFF  AAAAAAAA  EEEEEEEE"},
     "D9CGB3FAE"},
    {"a ruling over the columns of an article, beside a column that runs on",
     {"DDDDDDD  CCCCCCC  BBBBBBB", "DDDDDDD  CCCCCCC  BBBBBBB", "DDDDDDD  CCCCCCC  BBBBBBB",
      "DDDDDDD  ================", "DDDDDDD  FFFFFFF  AAAAAAA", "DDDDDDD  FFFFFFF  AAAAAAA",
      "DDDDDDD  FFFFFFF  AAAAAAA"},
     "DCBFA"},
    {"date and price over the columns of a paper",
     {"bbbbb            aaaaa", "                      ", "DDDDDDDDDD  CCCCCCCCCC", "DDDDDDDDDD  CCCCCCCCCC",
      "DDDDDDDDDD  CCCCCCCCCC", "DDDDDDDDDD  CCCCCCCCCC"},
     "baDC"},
    {"headlines side by side, and text that goes on across the columns below them",
     {"99999999   44444444 ", "                    ", "DDDDDDDDD  BBBBBBBBB", "DDDDDDDDD  BBBBBBBBB",
      "DDDDDDDDD  BBBBBBBBB", "CCCCCCCCCCCCCCCCCCCC"},
     "9D4BC"},
    {"an address at the top right of a letter",
     {"BBBBBBBBBBBBBBB          AAAAAA", "BBBBBBBBBBBBBBB          AAAAAA", "CCCCCCCCCCCCCCCCCCCCCCCCCCCCCCC",
      "CCCCCCCCCCCCCCCCCCCCCCCCCCCCCCC", "CCCCCCCCCCCCCCCCCCCCCCCCCCCCCCC"},
     "BAC"},
    {"name and address of the sender, then the receiver",
     {"aaaaaaaaaaaa           BBBBBBBB", "                       BBBBBBBB", "                               ",
      "CCCCCCCCCC                     ", "CCCCCCCCCC                     ", "                               ",
      "DDDDDDDDDDDDDDDDDDDDDDDDDDDDDDD", "DDDDDDDDDDDDDDDDDDDDDDDDDDDDDDD", "DDDDDDDDDDDDDDDDDDDDDDDDDDDDDDD"},
     "aBCD"},
    {"a formula and its number, and short words before the next one",
     {"AAAAAAAAAAAAAAAAAAAA", "AAAAAAAAAAAAAAAAAAAA", "    bbbbbbbb      cc", "ddd                 ",
      "                    ", "    eeeeeeee        ", "BBBBBBBBBBBBBBBBBBBB", "BBBBBBBBBBBBBBBBBBBB"},
     "AbcdeB"},
    {"authors over two columns",
     {"     9999999999999      ", "                        ", "  DDDDDD       BBBBBB   ", "  DDDDDD       BBBBBB   ",
      "                        ", "CCCCCCCCCCC  AAAAAAAAAAA", "CCCCCCCCCCC  AAAAAAAAAAA", "CCCCCCCCCCC  AAAAAAAAAAA"},
     "9DBCA"},
    {"two rows of authors",
     {"  DDDDDD       BBBBBB   ", "  DDDDDD       BBBBBB   ", "                        ", " EEEEEEEE     FFFFFFFF  ",
      " EEEEEEEE     FFFFFFFF  ", "                        ", "CCCCCCCCCCC  AAAAAAAAAAA", "CCCCCCCCCCC  AAAAAAAAAAA",
      "CCCCCCCCCCC  AAAAAAAAAAA"},
     "DBEFCA"},
    {"authors beside the abstract, over two columns, the first of which begins with a heading",
     {"EEEEEEEEEE  FFFFFFFFFFFFFFFFFFFF", "EEEEEEEEEE  FFFFFFFFFFFFFFFFFFFF", "EEEEEEEEEE  FFFFFFFFFFFFFFFFFFFF",
      "                                ", "                                ", "bbbbb              AAAAAAAAAAAAA",
      "CCCCCCCCCCCCCCCCC  AAAAAAAAAAAAA", "CCCCCCCCCCCCCCCCC  AAAAAAAAAAAAA", "CCCCCCCCCCCCCCCCC  AAAAAAAAAAAAA"},
     "EFbCA"},
    {"a picture in its column",
     {"CCCCCCCCC  BBBBBBBBB", "CCCCCCCCC  BBBBBBBBB", "CCCCCCCCC  #########", "DDDDDDDDD  #########",
      "DDDDDDDDD  #########", "DDDDDDDDD  AAAAAAAAA", "DDDDDDDDD  AAAAAAAAA"},
     "CDBA"},
    {"a picture at the head of the first column, under the headline of both, and another article",
     {"99999999999999      ", "#########  BBBBBBBBB", "#########  BBBBBBBBB", "CCCCCCCCC  AAAAAAAAA",
      "CCCCCCCCC  AAAAAAAAA", "                    ", "88888888888888888888", "DDDDDDDDDDDDDDDDDDDD"},
     "9CBA8D"},
    {"header and footers",
     {"          z         ", "DDDDDDDDD  BBBBBBBBB", "DDDDDDDDD  BBBBBBBBB", "DDDDDDDDD  BBBBBBBBB",
      "DDDDDDDDD  BBBBBBBBB", "DDDDDDDDD  BBBBBBBBB", "CCCCCCCCC  BBBBBBBBB", "CCCCCCCCC  AAAAAAAAA",
      "CCCCCCCCC  AAAAAAAAA", "CCCCCCCCC  AAAAAAAAA", "CCCCCCCCC  AAAAAAAAA", "                    ",
      "aaa              ccc"},
     "zDCBAac"},
    {"the last paragraph of a column, lower than the other column ends",
     {"DDDDDDDDD  BBBBBBBBB", "DDDDDDDDD  BBBBBBBBB", "DDDDDDDDD  BBBBBBBBB", "DDDDDDDDD  BBBBBBBBB",
      "DDDDDDDDD  BBBBBBBBB", "DDDDDDDDD  BBBBBBBBB", "           BBBBBBBBB", "CCCCCCCCC  BBBBBBBBB",
      "CCCCCCCCC  BBBBBBBBB", "CCCCCCCCC  BBBBBBBBB", "CCCCCCCCC  BBBBBBBBB", "                    ",
      "aaaaaaaaa           "},
     "DCaB"},
    {"a caption at the foot of the first column",
     {"DDDDDDDDD  BBBBBBBBB", "DDDDDDDDD  BBBBBBBBB", "DDDDDDDDD  BBBBBBBBB", "DDDDDDDDD  BBBBBBBBB",
      "DDDDDDDDD  BBBBBBBBB", "DDDDDDDDD  BBBBBBBBB", "DDDDDDDDD  BBBBBBBBB", "#########  BBBBBBBBB",
      "#########  BBBBBBBBB", "aaaaa               "},
     "DaB"},
    {"a title that reaches over the right one of two texts only",
     {"           CCCCCCCCCCCCCC    ", "           CCCCCCCCCCCCCC    ", "BBBBBBBBB          AAAAAAAAAA",
      "BBBBBBBBB          AAAAAAAAAA", "BBBBBBBBB          AAAAAAAAAA", "DDDDDDDDDDDDDDDDDDDDDDDDDDDDD",
      "DDDDDDDDDDDDDDDDDDDDDDDDDDDDD"},
     "CBAD"},
    {"a caption is read in its column, before what goes on below it",
     {"CCCCCCCCC  BBBBBBBBB", "CCCCCCCCC  BBBBBBBBB", "#########  BBBBBBBBB", "#########  BBBBBBBBB",
      "#########  BBBBBBBBB", "aaaaaaaa   BBBBBBBBB", "           BBBBBBBBB", "DDDDDDDDD  BBBBBBBBB",
      "DDDDDDDDD  BBBBBBBBB"},
     "CaDB"},
    {"a quotation between two columns that make room for it",
     {"DDDDDDDDDDDDDDDDDD    BBBBBBBBBBBBBBBBBB", "DDDDDDDDDDDDDDDDDD    BBBBBBBBBBBBBBBBBB",
      "DDDDDDDDDDDDDDDDDD    BBBBBBBBBBBBBBBBBB", "EEEEEEEEEEEEEE  88888888  FFFFFFFFFFFFFF",
      "EEEEEEEEEEEEEE  88888888  FFFFFFFFFFFFFF", "EEEEEEEEEEEEEE  88888888  FFFFFFFFFFFFFF",
      "CCCCCCCCCCCCCCCCCC    AAAAAAAAAAAAAAAAAA", "CCCCCCCCCCCCCCCCCC    AAAAAAAAAAAAAAAAAA",
      "CCCCCCCCCCCCCCCCCC    AAAAAAAAAAAAAAAAAA"},
     "DECBFA8"},
    {"a quotation at the foot of two columns",
     {"DDDDDDDDDDDD BBBBBBBBBBBB", "DDDDDDDDDDDD BBBBBBBBBBBB", "DDDDDDDDDDDD BBBBBBBBBBBB",
      "EEEEEEE 888888888 FFFFFFF", "EEEEEEE 888888888 FFFFFFF"},
     "DEBF8"},
    {"a quotation at the head of two columns",
     {"EEEEEEE 888888888 FFFFFFF", "EEEEEEE 888888888 FFFFFFF", "DDDDDDDDDDDD BBBBBBBBBBBB",
      "DDDDDDDDDDDD BBBBBBBBBBBB", "DDDDDDDDDDDD BBBBBBBBBBBB"},
     "EDFB8"},
    {"the title of a paper between short texts",
     {"EEEEEEE 888888888 FFFFFFF", "                         ", "DDDDDDDDDDDD BBBBBBBBBBBB",
      "DDDDDDDDDDDD BBBBBBBBBBBB", "DDDDDDDDDDDD BBBBBBBBBBBB"},
     "E8FDB"},
    {"a title between short texts, over three columns",
     {"EEEEEE 888888888888 FFFFFF", "DDDDDDDD BBBBBBBB CCCCCCCC", "DDDDDDDD BBBBBBBB CCCCCCCC",
      "DDDDDDDD BBBBBBBB CCCCCCCC"},
     "E8FDBC"},
    {"a caption at the foot of its column is read before the next one",
     {"CCCCCCCCC  BBBBBBBBB", "CCCCCCCCC  BBBBBBBBB", "CCCCCCCCC  BBBBBBBBB", "#########  BBBBBBBBB",
      "#########  BBBBBBBBB", "#########  BBBBBBBBB", "aaaaaaaa   BBBBBBBBB"},
     "CaB"},
    {"a picture over two columns, with its caption",
     {"CCCCCCCCC  BBBBBBBBB", "CCCCCCCCC  BBBBBBBBB", "CCCCCCCCC  BBBBBBBBB", "                    ",
      "####################", "####################", "####################", "bbbbbbbbbbbbbbb     "},
     "CBb"},
    {"the shorter of two texts waits for the next row of a web page",
     {"DDDDDDDDD  BBBBBBBBB", "DDDDDDDDD  BBBBBBBBB", "           BBBBBBBBB", "           BBBBBBBBB",
      "           BBBBBBBBB", "                    ", "CCCCCCCCC  AAAAAAAAA", "CCCCCCCCC  AAAAAAAAA"},
     "DBCA"},
    {"a group of an index begins in one column only",
     {"AAAAAAAAAA  DDDDDDDDDD", "AAAAAAAAAA  DDDDDDDDDD", "                      ", "BBBBBBBBBB  EEEEEEEEEE",
      "BBBBBBBBBB  EEEEEEEEEE", "                      ", "ccccc                 ", "GGGGGGGGGG  FFFFFFFFFF",
      "GGGGGGGGGG  FFFFFFFFFF"},
     "ABcGDEF"},
};

// Without a search for captions and insets
std::string orderOfGivenKinds(BoxPage& page) {
    LA la(page);
    // Takes over the kinds that the test has set on the blocks. The order is built from the bands,
    // so these are found before it.
    La_ImportRegions(la, page, KindsTaken::All);
    findBands(la);
    buildReadingOrder(la);
    finishReadingOrder(la);
    std::string order;
    // The number of a block is the character it was drawn with.
    for (const LATextRgn* text : la.regions.order) order += char(text->id);
    return order;
}

} // namespace

TEST(ReadingOrder, FollowsTheColumns) {
    for (const DrawnPage& drawn : drawnPages)
        for (const bool joinsBlocks : {false, true}) {
            // The page is drawn anew for both runs, because reading it changes its blocks and
            // lists. Joining may not change the order, so both runs are held to the same string.
            BoxPage page = drawnPage(drawn.rows);
            page.joinsBlocks = joinsBlocks;
            EXPECT_EQ(readingOrder(page), drawn.order) << drawn.name << (joinsBlocks ? ", joined" : "");
        }
}

// White runs across both columns by chance.
TEST(ReadingOrder, ColumnsGoOnAboveATableThatReachesUpBesideThem) {
    std::vector<std::string> rows(3, "DDDDDDDDD  BBBBBBBBB");
    rows.insert(rows.end(),
                {"                    ", "CCCCCCCCC  AAAAAAAAA", "CCCCCCCCC  AAAAAAAAA", "EEEEEEEEEEEEEEEEEEEE"});
    BoxPage page = drawnPage(rows);
    // A now ends 50 above C, and E begins 20 above the end of C. That leaves 30 of white between A
    // and E, and E stands beside the foot of C. Neither this nor the blank row may end the
    // columns: C still follows D, and E comes after both.
    page.blocks['A'].box.bottom -= 50;
    page.blocks['E'].box.top = page.blocks['C'].box.bottom - 20;
    EXPECT_EQ(readingOrder(page), "DCBAE");
}

TEST(ReadingOrder, ANoteUpTheRightMarginStandsBesideAllRows) {
    std::vector<std::string> rows(3, "DDDDDDDDDDDDDDDDDDDD  BBBBBBBBBBBBBBBBBBBB  AA");
    // In these three rows nothing stands but A, so the columns end here and C and E begin a new
    // row of the page. A runs past both parts without tying them together, and is read when they
    // are done.
    rows.insert(rows.end(), 3, "                                            AA");
    rows.insert(rows.end(), 3, "CCCCCCCCCCCCCCCCCCCC  EEEEEEEEEEEEEEEEEEEE  AA");
    BoxPage page = drawnPage(rows);
    EXPECT_EQ(readingOrder(page), "DBCEA");
}

// Unlike a side column
TEST(ReadingOrder, SmallNotesOnTheLeftFollowTheirText) {
    BoxPage page = drawnPage({"AAAAAA  77777777777777777", "AAAAAA  CCCCCCCCCCCCCCCCC", "AAAAAA  CCCCCCCCCCCCCCCCC",
                              "BBBBBB  CCCCCCCCCCCCCCCCC", "BBBBBB  CCCCCCCCCCCCCCCCC", "        CCCCCCCCCCCCCCCCC"});
    // With type as large as the text, such a column comes first, as A and B do in "a side column
    // on the left of the text" above. Notes in smaller type wait until 7 and C are read.
    for (const char note : {'A', 'B'}) page.blocks[note].size = 12;
    EXPECT_EQ(readingOrder(page), "7CAB");
}

// As the ingredients beside a recipe: its column is wide.
TEST(ReadingOrder, AShortSmallerListOnTheLeftComesFirst) {
    BoxPage page = drawnPage(std::vector<std::string>(4, "BBBB      AAAAAAAAAAAAAA"));
    // As small as the notes in the test before this one, but with six blanks between the list and
    // the text where the notes have two. The list is read first all the same.
    page.blocks['B'].size = 12;
    EXPECT_EQ(readingOrder(page), "BA");
}

// Small as they are, the numbers are no notes.
TEST(ReadingOrder, PagesWithNumberedLinesAreReadOneByOne) {
    // One page has the numbers G beside the text F and B beside A. Two pages put a title, a line
    // above each half and a second row of pages around this.
    for (const int pages : {1, 2}) {
        std::vector<std::string> rows(6, "G FFFFFFFFF  B AAAAAAAAA");
        if (pages > 1) {
            rows.insert(rows.begin(), {"       9999999999       ", "   s            t       "});
            rows.push_back("                        ");
            rows.push_back("   u            v       ");
            rows.insert(rows.end(), 6, "E DDDDDDDDD  H CCCCCCCCC");
        }
        for (const bool joinsBlocks : {false, true}) {
            BoxPage page = drawnPage(rows);
            page.joinsBlocks = joinsBlocks;
            for (const char numbers : {'G', 'B', 'E', 'H'})
                if (page.blocks.contains(numbers)) page.blocks[numbers].size = 10;
            // Each half of the sheet is read to its foot before the other: s, G, F, then u, E, D,
            // and only then t, B, A and v, H, C. Numbers come right before the text they stand
            // beside.
            EXPECT_EQ(readingOrder(page), pages > 1 ? "9sGFuEDtBAvHC" : "GFBA") << joinsBlocks;
        }
    }
}

TEST(ReadingOrder, NumbersComeWithTheirTextWhereTheLineOfAFaxIsBesideThem) {
    std::vector<std::string> rows(6, "G FFFFFFFFF");
    rows.insert(rows.begin(), "G 333333333");
    BoxPage page = drawnPage(rows);
    // The line of the fax is level with the first number in G, so G stands beside both it and F.
    // The line is read first, and G still comes directly before F.
    page.blocks['3'].kind = LayoutKind::TimeStamp;
    EXPECT_EQ(readingOrder(page), "3GF");
}

// Nothing stands beside the line D.
TEST(ReadingOrder, AParagraphOfOneLineStaysInItsColumn) {
    BoxPage page;
    page.page = a4Page();
    // D goes from 350 to 388, which is within the white between A, that ends at 338, and B, that
    // begins at 400. Taken for a row of its own it would part the columns there; it has to wait
    // until A and B are read.
    for (const auto& [id, left, top, lines] :
         {std::tuple('A', 100, 200, 3), {'B', 100, 400, 3}, {'C', 540, 200, 3}, {'D', 540, 350, 1}, {'E', 540, 400, 4}})
        page.blocks[id] = {.box = boxOf(left, top, left + 360, top + 50 * lines - 12), .lines = lines};
    EXPECT_EQ(readingOrder(page), "ABCDE");
}

// A block with its place given in numbers, for pages where a few units decide and a drawing would
// be too coarse.
struct PlacedText {
    char id;
    Box box;
    int lines;
};

BoxPage pageOf(std::initializer_list<PlacedText> texts) {
    BoxPage page;
    page.page = a4Page();
    for (const auto& [id, box, lines] : texts) {
        page.blocks[id] = {.box = box, .lines = lines};
        // A digit stands for a headline in type of 30, and other characters keep the size and kind
        // that a block has by itself. The comma puts both assignments under the condition.
        if (std::isdigit(id)) page.blocks[id].size = 30, page.blocks[id].kind = LayoutKind::Headline;
    }
    return page;
}

// Four rulings that close round something
void addFrame(BoxPage& page, const Box& frame) {
    // A ruling is given by its middle and its length. For a frame from 100 to 300 across, the
    // upper and lower sides have x 200 and length 200.
    const int width = frame.right - frame.left, height = frame.bottom - frame.top, x = frame.left + width / 2,
              y = frame.top + height / 2;
    // The sides get the numbers 10 to 13, so a page takes one frame, and rulings added beside it
    // need other numbers.
    int id = 10;
    for (const int side : {frame.top, frame.bottom})
        page.rulings.push_back({.id = id++, .isHorizontal = true, .x = x, .y = side, .length = width, .thickness = 3});
    for (const int side : {frame.left, frame.right})
        page.rulings.push_back(
            {.id = id++, .isHorizontal = false, .x = side, .y = y, .length = height, .thickness = 3});
}

// It begins between the headline and the article of two columns below it.
TEST(ReadingOrder, ASideColumnBeginsBesideAHeadline) {
    BoxPage page = pageOf({{'1', boxOf(176, 352, 900, 385), 1},
                           {'A', boxOf(176, 413, 758, 1191), 20},
                           {'B', boxOf(786, 413, 1388, 1191), 20},
                           {'C', boxOf(1416, 393, 1909, 2800), 60},
                           {'D', boxOf(176, 1420, 758, 2100), 20}});
    EXPECT_EQ(readingOrder(page), "1ABDC");
}

// The room around the headline of the second column reaches a little over the first.
TEST(ReadingOrder, AHeadlineStandsOverItsOwnColumn) {
    BoxPage page = pageOf({{'G', boxOf(115, 156, 1984, 189), 1},
                           {'A', boxOf(115, 278, 656, 487), 5},
                           {'B', boxOf(115, 542, 731, 676), 4},
                           {'C', boxOf(115, 732, 697, 1334), 14},
                           {'1', boxOf(1070, 271, 1496, 318), 1},
                           {'D', boxOf(1070, 352, 1787, 494), 4},
                           {'E', boxOf(1070, 542, 1564, 683), 4},
                           {'F', boxOf(1070, 738, 1543, 1151), 10}});
    EXPECT_EQ(readingOrder(page), "GABC1DEF");
}

// A page of photographs has no body, only captions and the note B.
TEST(ReadingOrder, ANoteFollowsTheCaptionsAboveIt) {
    BoxPage page = drawnPage({"aaaaaaaaa           ", "                    ", "           BBBBBBBBB"});
    for (auto& [id, block] : page.blocks) block.kind = LayoutKind::CaptionOrInset;
    // The reference to the picture makes a caption of the line a, while B, of the same kind but
    // without one, is an inset. The caption is read first and the note after it.
    page.blocks['a'].values.reference = '#';
    EXPECT_EQ(orderOfGivenKinds(page), "aB");
}

TEST(ReadingOrder, ACaptionAboveAllTextFollowsTheHeader) {
    // Neither z nor a belongs to the body, and there is no text above the caption that it could
    // follow. What is left is its place on the page, below the header and above B.
    BoxPage page = drawnPage({"zzzzzzzz            ", "                    ", "aaaaaaaaa           ",
                              "====================", "BBBBBBBBBBBBBBBBBBBB", "BBBBBBBBBBBBBBBBBBBB"});
    page.blocks['z'].kind = LayoutKind::Header;
    page.blocks['a'].kind = LayoutKind::CaptionOrInset;
    EXPECT_EQ(orderOfGivenKinds(page), "zaB");
}

// Around the text C stands a box. Where it cuts a sentence in two, the columns are read first.
TEST(ReadingOrder, FramedTextStandsBetweenParagraphsOnly) {
    BoxPage page =
        drawnPage({"BBBBBBBBB  AAAAAAAAA", "BBBBBBBBB  AAAAAAAAA", "BBBBBBBBB           ", "BBBBBBBBB   CCCCCCC ",
                   "BBBBBBBBB   CCCCCCC ", "BBBBBBBBB           ", "BBBBBBBBB  DDDDDDDDD", "BBBBBBBBB  DDDDDDDDD"});
    const Box& text = page.blocks['C'].box;
    const int x = (text.left + text.right) / 2, y = (text.top + text.bottom) / 2;
    // The frame is 340 wide and 240 high around the middle of C. It lies in the second column,
    // between A and D.
    addFrame(page, boxOf(x - 170, y - 120, x + 170, y + 120));
    // The copies are made before any of them is read, since reading changes a page. In the first
    // page the last line of A is full and D is not set in, so D goes on with the sentence of A,
    // and C has to wait until after D.
    BoxPage parted = page;
    // A line that ends short closes the paragraph above the box, and so does a first line of D
    // that is set in. In both cases C may stand between A and D, as it does on the page.
    parted.blocks['A'].endsShort = true;
    BoxPage withParagraph = page; // behind a line that is full by chance
    withParagraph.blocks['D'].isSetIn = true;
    BoxPage withHeading = page;
    withHeading.blocks['C'].lines = 2;
    BoxPage inPieces = page; // which the page joins only two at a time
    // E takes the whole box of C first. Then the two are cut apart around the middle, with 20
    // between them, and E gets larger type.
    inPieces.blocks['E'] = inPieces.blocks['C'];
    inPieces.blocks['C'].box.bottom = y - 10;
    inPieces.blocks['E'].box.top = y + 10;
    inPieces.blocks['E'].size = 30;
    inPieces.joinsBlocks = true;
    inPieces.joinsLists = false;
    // Run for the sake of the lists: the two pieces have to be one text, although they differ in
    // type.
    readingOrder(inPieces);
    EXPECT_EQ(inPieces.joined['C'], std::vector<int>{'E'});
    EXPECT_EQ(readingOrder(page), "BADC");
    EXPECT_EQ(readingOrder(parted), "BACD");
    EXPECT_EQ(readingOrder(withParagraph), "BACD");
    EXPECT_EQ(readingOrder(withHeading), "BACD");
}

// The page joins none of them.
TEST(ReadingOrder, PiecesOfABoxFollowEachOther) {
    BoxPage page;
    page.page = a4Page();
    page.blocks['A'] = {.box = boxOf(169, 196, 1130, 954), .lines = 18};
    // The frame holds the heading B, the text C, and D and E side by side below it. A ends at 954,
    // lower than the frame at 920, so it stands beside the whole box. All that is in the frame
    // must be read before F, which begins at 962 below both.
    page.blocks['B'] = {.box = boxOf(1185, 339, 1422, 378)};
    page.blocks['C'] = {.box = boxOf(1179, 393, 1869, 656), .lines = 6};
    page.blocks['D'] = {.box = boxOf(1179, 677, 1381, 846), .lines = 4};
    page.blocks['E'] = {.box = boxOf(1416, 677, 1781, 880), .lines = 5};
    page.blocks['F'] = {.box = boxOf(156, 962, 1930, 2695), .lines = 40};
    addFrame(page, boxOf(1160, 320, 1900, 920));
    EXPECT_EQ(readingOrder(page), "ABCDEF");
}

// The lines of both rows, E and C, are full.
TEST(ReadingOrder, ARuledTableStaysWholeInItsColumn) {
    BoxPage page =
        drawnPage({"BBBBBBBBB   EEEEEEE ", "BBBBBBBBB   EEEEEEE ", "BBBBBBBBB   CCCCCCC ", "BBBBBBBBB   CCCCCCC ",
                   "BBBBBBBBB           ", "BBBBBBBBB  DDDDDDDDD", "BBBBBBBBB  DDDDDDDDD", "BBBBBBBBB  DDDDDDDDD",
                   "BBBBBBBBB  DDDDDDDDD", "AAAAAAAAA  DDDDDDDDD", "AAAAAAAAA  DDDDDDDDD"});
    const Box &first = page.blocks['E'].box, &last = page.blocks['C'].box;
    const int x = (first.left + first.right) / 2, width = first.right - first.left + 20,
              height = last.bottom - first.top + 20;
    // Three rulings, 10 above E, between E and C and 10 below C, with two sides make a table of
    // two rows. The height serves as the number of a horizontal ruling.
    for (const int y : {first.top - 10, (first.bottom + last.top) / 2, last.bottom + 10})
        page.rulings.push_back({.id = y, .isHorizontal = true, .x = x, .y = y, .length = width, .thickness = 3});
    for (const int side : {first.left - 10, first.right + 10})
        page.rulings.push_back({.id = 5000 + side,
                                .isHorizontal = false,
                                .x = side,
                                .y = (first.top + last.bottom) / 2,
                                .length = height,
                                .thickness = 3});
    // B and A fill the first column and are read first. The rows E and C stay together and before
    // D, although white follows them in their column.
    EXPECT_EQ(readingOrder(page), "BAECD");
}

// The head of the table ends with its upper ruling.
TEST(ReadingOrder, TextAroundAFrameIsReadThroughIt) {
    // A ends at 1047, which is 2 below the upper side of the frame at 1045, and B begins at 1270,
    // below its lower side at 1232. The frame does not break the text: C and then B are joined to
    // A.
    BoxPage page = pageOf({{'A', boxOf(500, 655, 1760, 1047), 8},
                           {'C', boxOf(610, 1057, 1660, 1213), 4},
                           {'B', boxOf(500, 1270, 1760, 1790), 10}});
    addFrame(page, boxOf(560, 1045, 1710, 1232));
    page.joinsBlocks = true;
    readingOrder(page);
    EXPECT_EQ(page.joined['A'], (std::vector<int>{'C', 'B'}));
}

// Each box hangs from a head, light on dark, that has no ruling above it.
TEST(ReadingOrder, HeadsOfAdvertisementsComeBeforeTheirText) {
    BoxPage page =
        drawnPage({"aaaaaaaaa  bbbbbbbbb", "AAAAAAAAA  BBBBBBBBB", "AAAAAAAAA  BBBBBBBBB", "                    ",
                   "ccccccccc  ddddddddd", "CCCCCCCCC  DDDDDDDDD", "CCCCCCCCC  DDDDDDDDD"});
    int ruling = 10;
    for (const auto& [head, text] : {std::pair('a', 'A'), {'b', 'B'}, {'c', 'C'}, {'d', 'D'}}) {
        page.blocks[head].isMarked = true;
        const Box &top = page.blocks[head].box, &box = page.blocks[text].box;
        // The sides begin at the lower edge of the head and end 10 below the text, where the last
        // ruling closes the box. Above the head there is none.
        const int height = box.bottom - top.bottom + 10;
        for (const int x : {top.left, top.right})
            page.rulings.push_back({.id = ruling++,
                                    .isHorizontal = false,
                                    .x = x,
                                    .y = top.bottom + height / 2,
                                    .length = height,
                                    .thickness = 3});
        page.rulings.push_back({.id = ruling++,
                                .isHorizontal = true,
                                .x = (top.left + top.right) / 2,
                                .y = top.bottom + height,
                                .length = top.right - top.left,
                                .thickness = 3});
    }
    const std::string order = readingOrder(page);
    // Of the order, only this much is fixed: each text comes directly after its own head. If a is
    // at place 3, A has to be at place 4.
    for (const char head : std::string("abcd"))
        EXPECT_EQ(order.find(char(head - 'a' + 'A')), order.find(head) + 1) << order;
}

// Two pictures that make a pair, the second one larger, with or without a frame
TEST(ReadingOrder, FramedPicturesKeepTheirCaption) {
    for (const bool isFramed : {false, true}) {
        BoxPage page;
        page.page = a4Page();
        page.blocks['A'] = {.box = boxOf(200, 200, 1900, 650), .lines = 10};
        page.blocks['c'] = {.box = boxOf(200, 1130, 550, 1165), .isSlanted = true, .isBold = true};
        page.blocks['B'] = {.box = boxOf(200, 1300, 1900, 2500), .lines = 25};
        page.pictures = {{1, boxOf(200, 700, 550, 1120)}, {2, boxOf(580, 700, 1050, 1120)}};
        // The lower side of the frame is at 1130, just where the caption begins. The ruling lies
        // between the pictures, which end at 1120, and their caption, and may not part them.
        if (isFramed) addFrame(page, boxOf(190, 690, 1060, 1130));
        La_RunLayoutAnalysis(page, {});
        // The caption is found in both runs, although it stands below the first and smaller of the
        // two pictures only.
        EXPECT_EQ(page.blocks['c'].kind, LayoutKind::CaptionOrInset) << isFramed;
    }
}

// Each stands below its own picture, but the pictures pass for one. Pieces of the same lines join.
TEST(ReadingOrder, CaptionsSideBySideStayApart) {
    // The text b ends at 950, so the white between the captions is 50, 20 or 10 wide. At 10 the
    // two pass for pieces of the same lines and become one, which leaves two blocks on the page;
    // at 20 they are still two captions.
    for (const int left : {1000, 970, 960}) {
        BoxPage page;
        page.page = a4Page();
        page.joinsBlocks = true;
        page.blocks['A'] = {.box = boxOf(200, 200, 1900, 650), .lines = 10};
        page.blocks['b'] = {.box = boxOf(200, 1130, 950, 1265), .lines = 3};
        page.blocks['c'] = {.box = boxOf(left, 1130, 1750, 1220), .lines = 2};
        page.pictures = {{1, boxOf(200, 700, 950, 1120)}, {2, boxOf(1000, 700, 1750, 1120)}};
        La_RunLayoutAnalysis(page, {});
        EXPECT_EQ(page.blocks.size(), left == 960 ? 2u : 3u);
    }
}

TEST(ReadingOrder, FootnotesFollowTheColumnAboveThem) {
    const std::vector<std::string> empty(3, std::string(20, ' '));
    std::vector<std::string> rows(8, "DDDDDDDDD  BBBBBBBBB");
    // Three blank rows part the columns from what is below them. Texts of the usual size begin a
    // new row of the page there, so D and B are read before C and A.
    rows.insert(rows.end(), empty.begin(), empty.end());
    rows.insert(rows.end(), 3, "CCCCCCCCC  AAAAAAAAA");
    for (const bool areNotes : {false, true}) {
        BoxPage page = drawnPage(rows);
        // In small type C and A are footnotes, each of the column above it, so C is read before B.
        if (areNotes) page.blocks['C'].size = page.blocks['A'].size = 11;
        EXPECT_EQ(readingOrder(page), areNotes ? "DCBA" : "DBCA");
    }
}

// As the rows of a page from the web do
TEST(ReadingOrder, AFootnoteBesideAHeadingBeginsNoRow) {
    std::vector<std::string> rows(8, "DDDDDDDDD  BBBBBBBBB");
    // D goes on for three rows where B has ended, and one blank row follows. By itself this makes
    // C and A a new row of the page, read after B.
    rows.insert(rows.end(), 3, "DDDDDDDDD           ");
    rows.insert(rows.end(), 1, std::string(20, ' '));
    rows.insert(rows.end(), 2, "CCCCCCCCC  AAAAAAAAA");
    for (const bool isNote : {false, true}) {
        BoxPage page = drawnPage(rows);
        // With the smaller type C belongs to D as its footnote. No row begins there any more, and
        // A follows B in the second column.
        if (isNote) page.blocks['C'].size = 11;
        EXPECT_EQ(readingOrder(page), isNote ? "DCBA" : "DBCA");
    }
}

// The large name makes no small print of all that is below it.
TEST(ReadingOrder, ANameStandsOverTheColumnsFarBelowIt) {
    BoxPage page = pageOf({{'N', boxOf(874, 200, 1226, 267), 1},
                           {'n', boxOf(738, 268, 1361, 301), 1},
                           {'A', boxOf(467, 403, 792, 491), 3},
                           {'B', boxOf(427, 532, 826, 619), 3},
                           {'C', boxOf(1402, 403, 1598, 491), 3},
                           {'D', boxOf(1429, 566, 1578, 619), 2},
                           {'E', boxOf(643, 660, 1449, 687), 1}});
    // N has type of 23 and the others have 9, though these are the text of the page. N lies from
    // 874 to 1226 over the white between the columns, which goes from 826 to 1402, and n ends at
    // 301 where the columns begin at 403. The two lines still come before A.
    for (auto& [name, block] : page.blocks) block.size = name == 'N' ? 23 : 9;
    EXPECT_EQ(readingOrder(page), "NnABCDE");
}

TEST(ReadingOrder, BoxesInTheLastColumnFollowEachOther) {
    BoxPage page =
        drawnPage({"DDDDDDDDDDDDDDDDDD  CCCCCCCC", "DDDDDDDDDDDDDDDDDD  CCCCCCCC", "DDDDDDDDDDDDDDDDDD          ",
                   "DDDDDDDDDDDDDDDDDD  BBBBBBBB", "DDDDDDDDDDDDDDDDDD  BBBBBBBB", "DDDDDDDDDDDDDDDDDD          ",
                   "DDDDDDDDDDDDDDDDDD  AAAAAAAA", "DDDDDDDDDDDDDDDDDD  AAAAAAAA"});
    // The three boxes stand beside one long text. They wait until it is read and then follow from
    // the top down, C, B, A, as they stand in their column.
    for (const char box : {'A', 'B', 'C'}) page.blocks[box].kind = LayoutKind::CaptionOrInset;
    EXPECT_EQ(orderOfGivenKinds(page), "DCBA");
}

// The block B is an inset.
std::string orderWithInset(const std::vector<std::string>& rows) {
    BoxPage page = drawnPage(rows);
    page.blocks['B'].kind = LayoutKind::CaptionOrInset;
    return orderOfGivenKinds(page);
}

// The left column is the longer one, and the note begins under it.
TEST(ReadingOrder, AFootnoteUnderTwoColumnsFollowsBoth) {
    std::vector<std::string> rows(8, "CCCCCCCCC  AAAAAAAAA");
    // In this row there is white under A, so B touches the first column alone. It runs across
    // both, and must not slip in between C and A.
    rows.push_back("CCCCCCCCC           ");
    rows.push_back("BBBBBBBBBBBBBBBBBBBB");
    EXPECT_EQ(orderWithInset(rows), "CAB");
}

TEST(ReadingOrder, ABoxAtTheHeadOfAColumnStaysInIt) {
    std::vector<std::string> rows(3, "DDDDDDDDDDDDDDDDDDDD");
    // B is level with the first rows of C and stands above A. It is no box across the page: C is
    // read to its end first, and then B and A as one column.
    rows.insert(rows.end(), 3, "CCCCCCCCC  BBBBBBBBB");
    rows.insert(rows.end(), 5, "CCCCCCCCC  AAAAAAAAA");
    EXPECT_EQ(orderWithInset(rows), "DCBA");
}

// The line a stands far below B and close over E, in the rows where the left column ends.
TEST(ReadingOrder, AHeadingGoesWithTheTextBelow) {
    BoxPage page = drawnPage({"AAAAAAAAAAA  BBBBBBBBB", "AAAAAAAAAAA           ", "AAAAAAAAAAA           ",
                              "AAAAAAAAAAA           ", "AAAAAAAAAAA           ", "AAAAAAAAAAA  aaaaaaaaa",
                              "CCCCC DDDDD  EEEEEEEEE", "CCCCC DDDDD  EEEEEEEEE"});
    // A is cut by 50 at its foot, where the line a stands beside it. By its height a would be read
    // with the upper row, right after B. It goes with E instead, after C and D, which stand in the
    // row below the first column.
    page.blocks['A'].box.bottom -= 50;
    EXPECT_EQ(readingOrder(page), "ABCDaE");
}

// It stands as close below the other entries as these stand to each other.
TEST(ReadingOrder, AnEntryBetweenTwoColumnsThatBeginLevelIsNoHeading) {
    // B stands between A, that ends at 800, and C, that begins at 900 level with E. At 5 it is
    // close under A and 57 above C, an entry of its column. At 40 it is 22 above C and passes for
    // a heading over both columns, so D is read before it.
    for (const int white : {5, 40}) {
        BoxPage page = pageOf({{'A', boxOf(170, 200, 800, 800), 12},
                               {'B', boxOf(170, 800 + white, 400, 838 + white), 1},
                               {'C', boxOf(170, 900, 800, 1500), 12},
                               {'D', boxOf(900, 200, 1530, 800), 12},
                               {'E', boxOf(900, 900, 1530, 1500), 12}});
        EXPECT_EQ(readingOrder(page), white < 10 ? "ABCDE" : "ADBCE") << white;
    }
}

// Below the entries E stand second lines that are set in.
TEST(ReadingOrder, EntriesAtTheHeadOfTwoColumnsStayInThem) {
    BoxPage page = pageOf({{'A', boxOf(170, 200, 700, 380), 4},
                           {'B', boxOf(170, 396, 800, 1500), 24},
                           {'E', boxOf(900, 200, 1230, 340), 3},
                           {'F', boxOf(940, 396, 1460, 480), 2},
                           {'G', boxOf(900, 500, 1500, 1500), 22}});
    EXPECT_EQ(readingOrder(page), "ABEFG");
}

// One of them ends where the other begins.
TEST(ReadingOrder, LinesAtTheHeadOfTwoColumnsStayInThem) {
    BoxPage page = drawnPage({"EEEEEEEEEEEEEEEEEEEE", "EEEEEEEEEEEEEEEEEEEE", "           bbbbbbb  ",
                              "ddddd               ", "CCCCCCCCC  AAAAAAAAA", "CCCCCCCCC  AAAAAAAAA",
                              "CCCCCCCCC  AAAAAAAAA", "CCCCCCCCC  AAAAAAAAA", "CCCCCCCCC  AAAAAAAAA"});
    Box& line = page.blocks['b'].box;
    // Moves b down until it ends one unit above d, without a change to its height. The two lines
    // then follow each other closely and are nowhere level.
    const int lower = page.blocks['d'].box.top - 1 - line.bottom;
    line.top += lower;
    line.bottom += lower;
    // b stands higher than d and would come first by height. It is the first line of the second
    // column, though, and is read after C, just above A.
    EXPECT_EQ(readingOrder(page), "EdCbA");
}

// Four pages of a transcript on one sheet. Columns run on from the upper to the lower ones.
TEST(ReadingOrder, NumbersOfLinesComeBeforeTheirText) {
    // C and G are two blocks of numbers beside the single text D, which runs through all fourteen
    // rows. Both come before D, as neither can be read in the middle of it. On the right A is one
    // block like its text B.
    std::vector<std::string> rows(7, "C DDDDDDDDD  A BBBBBBBBB");
    rows.insert(rows.end(), 7, "G DDDDDDDDD  A BBBBBBBBB");
    BoxPage page = drawnPage(rows);
    page.blocks['C'].kind = page.blocks['G'].kind = LayoutKind::CaptionOrInset;
    EXPECT_EQ(orderOfGivenKinds(page), "CGDAB");
}

// Each column has a picture at the same height. In a catalogue the texts below them are short.
TEST(ReadingOrder, LongColumnsGoOnBelowTheirPictures) {
    for (const int rowsAbove : {3, 6}) {
        std::vector<std::string> rows(rowsAbove, "DDDDDDDDD  BBBBBBBBB");
        rows.insert(rows.end(), 4, "                    ");
        rows.insert(rows.end(), 3, "CCCCCCCCC  AAAAAAAAA");
        BoxPage page = drawnPage(rows);
        for (const char text : {'D', 'B'}) {
            const Box& box = page.blocks[text].box;
            // Each column gets a picture of 350 in height in the blank rows, 30 below its text.
            // The 100 keeps the numbers of the pictures apart from those of the blocks.
            page.pictures.push_back({text + 100, boxOf(box.left, box.bottom + 30, box.right, box.bottom + 380)});
        }
        // With six rows of text above the pictures, the columns go on below them and C follows D.
        // With three rows the texts pass for entries of a catalogue, and the upper two are read
        // before the lower ones.
        EXPECT_EQ(readingOrder(page), rowsAbove == 6 ? "DCBA" : "DBCA");
    }
}

// No other column goes on.
TEST(ReadingOrder, APanelIsReadWithTheTextBesideIt) {
    std::vector<std::string> rows(6, "DDDDDDDDDDDD  BBBBBB");
    rows.insert(rows.end(), 4, "                    ");
    rows.insert(rows.end(), 3, "CCCCCCCCCCCC        ");
    BoxPage page = drawnPage(rows);
    const Box& box = page.blocks['D'].box;
    // The picture stands under D, and C goes on below it as in the test above. The second column
    // has neither picture nor text there, so B is read before C although D is as long as the
    // columns there.
    page.pictures.push_back({100, boxOf(box.left, box.bottom + 30, box.right, box.bottom + 380)});
    EXPECT_EQ(readingOrder(page), "DBC");
}

TEST(ReadingOrder, OnlyARulingAcrossTheGutterEndsTheColumns) {
    for (const std::string ruling : {"=========           ", "====================", "     ==========     "}) {
        // The gutter takes up places 9 and 10 of a row. The second ruling crosses it over the
        // whole width and the third with its middle part; the first ends with its column.
        const bool isAcross = ruling[10] == '=';
        std::vector<std::string> rows(3, "DDDDDDDDD  BBBBBBBBB");
        rows.push_back(ruling);
        rows.insert(rows.end(), 3, "CCCCCCCCC  AAAAAAAAA");
        BoxPage page = drawnPage(rows);
        if (!isAcross) {
            // Puts a second ruling over the other column, level with the first. As x is the
            // middle, it moves by the distance between the left edges of the columns. Each column
            // then has a ruling but the gutter has none, and the columns run on past them.
            page.rulings.push_back(page.rulings[0]);
            page.rulings[1].id++;
            page.rulings[1].x += page.blocks['B'].box.left - page.blocks['D'].box.left;
        }
        EXPECT_EQ(readingOrder(page), isAcross ? "DBCA" : "DCBA");
    }
}

// They end two articles that have nothing to do with each other.
TEST(ReadingOrder, RulingsThatHappenToStandLevelPartNoColumns) {
    const std::string text = "DDDDDDDDD BBBBBBBBB";
    BoxPage page = drawnPage({text, text, text, "                   ", "CCCCCCCCC AAAAAAAAA", "CCCCCCCCC AAAAAAAAA"});
    const int y = (page.blocks['D'].box.bottom + page.blocks['C'].box.top) / 2;
    const int gutter = (page.blocks['D'].box.right + page.blocks['B'].box.left) / 2;
    // The rulings are 360 long with their middles 180 to either side of the gutter, so they meet
    // in the middle of it, as one ruling across would. Their heights differ by 10, which tells
    // them apart as two. They get the numbers 9 and 11.
    for (const int side : {-1, 1})
        page.rulings.push_back({.id = 10 + side,
                                .isHorizontal = true,
                                .x = gutter + side * 180,
                                .y = y + side * 5,
                                .length = 360,
                                .thickness = 1});
    EXPECT_EQ(readingOrder(page), "DCBA");
}

// A line runs down its middle and branches off above each row.
TEST(ReadingOrder, AChartIsReadRowByRow) {
    BoxPage page =
        drawnPage({"       EEEEE       ", "                   ", "AAAAAA       BBBBBB", "                   ",
                   "CCCCCC       DDDDDD", "                   ", "FFFFFF       GGGGGG"});
    // The line goes down the middle from the foot of E to that of G. Beside a ruling of this kind
    // the left side is read before the right one in LinesBesideARulingStayOnTheirSide; the
    // branches are what makes rows of the boxes here.
    const int x = (page.blocks['A'].box.left + page.blocks['B'].box.right) / 2, top = page.blocks['E'].box.bottom;
    const int length = page.blocks['G'].box.bottom - top;
    page.rulings.push_back({.id = 1, .isHorizontal = false, .x = x, .y = top + length / 2, .length = length});
    // One branch of 600 lies 40 above each row. The letter of the first box in the row is the
    // number of the ruling.
    for (const char first : {'A', 'C', 'F'})
        page.rulings.push_back(
            {.id = first, .isHorizontal = true, .x = x, .y = page.blocks[first].box.top - 40, .length = 600});
    EXPECT_EQ(readingOrder(page), "EABCDFG");
}

// The last line of the first column stands alone, and a little lower than the second one ends.
TEST(ReadingOrder, ALineOfAColumnIsNoFooter) {
    std::vector<std::string> rows(10, "CCCCCCCCC  AAAAAAAAA");
    rows.insert(rows.end(), {"           AAAAAAAAA", "bbbbbbbbb  AAAAAAAAA"});
    BoxPage page = drawnPage(rows);
    // The second column now ends 10 below the upper edge of b, so b is level with its end for 10
    // and reaches lower for the rest. Taken for a footer it would come last; it closes the first
    // column and is read before A.
    page.blocks['A'].box.bottom = page.blocks['b'].box.top + 10;
    EXPECT_EQ(readingOrder(page), "CbA");
}

// As on the first page of a judgment: the parties, the number of the case beside them, and the text.
TEST(ReadingOrder, LinesBesideARulingStayOnTheirSide) {
    // The lines take turns on the left and on the right, with no two in one row. By height alone
    // they would be read a, b, c, d, e.
    std::vector<std::string> rows{"aaaaaaaa            ", "            bbbbbbbb", "cccccccc            ",
                                  "            dddddddd", "eeeeeeee            ", "                    "};
    rows.insert(rows.end(), 14, "FFFFFFFFFFFFFFFFFFFF");
    BoxPage page = drawnPage(rows);
    const Box &first = page.blocks['a'].box, &last = page.blocks['e'].box;
    // The ruling stands in the middle of the page from the top of a to the foot of e. It makes two
    // sides of the lines: a, c and e come first, then b and d.
    page.rulings.push_back({.id = 10,
                            .isHorizontal = false,
                            .x = (page.blocks['F'].box.left + page.blocks['F'].box.right) / 2,
                            .y = (first.top + last.bottom) / 2,
                            .length = last.bottom - first.top,
                            .thickness = 3});
    // Asked before the order is read, since reading changes the page.
    EXPECT_EQ(adviceForZones(page), ZoneAdvice::None);
    EXPECT_EQ(readingOrder(page), "acebdF");
}

// The other headline is one with its column.
TEST(ReadingOrder, AHeadlineOverTwoColumnsJoinsNone) {
    const std::string text = "DDDDDDDDD  AAAAAAAAA  BBBBBBBBB";
    // The 9 is twelve places long and reaches one place over A, which is enough to make it the
    // headline of D and A. The 4 is as wide as B and stands over nothing else.
    BoxPage page = drawnPage({"999999999999          444444444", text, text, text, text});
    page.joinsBlocks = true;
    EXPECT_EQ(readingOrder(page), "9DA4B");
    // A headline over two columns can be no part of the first one, so nothing is joined to it. The
    // other one takes in the text below it.
    EXPECT_TRUE(page.joined['9'].empty());
    EXPECT_FALSE(page.joined['4'].empty());
}

TEST(ReadingOrder, ALineCutInTwoIsOneAgain) {
    BoxPage page = drawnPage({"aaaaabbbbb", "CCCC      "});
    page.joinsBlocks = true;
    readingOrder(page);
    // The pieces a and b touch in one row. What follows in the list does not matter here, so C may
    // be joined or not; b has to be the first.
    EXPECT_EQ(page.joined['a'].front(), 'b');
}

// Some lead on only when those above them are one.
TEST(ReadingOrder, TextsThatLeadOnBecomeOne) {
    BoxPage letter = drawnPage({"            AAAAAAAA", "            2222222 ", "CCCCCCCCCCCCCCC     ",
                                "44444444444444444444", "            eeeee   ", "FFFFFFFFFFFFFFFFFFFF"});
    letter.joinsBlocks = true;
    letter.joinsLists = false;
    readingOrder(letter);
    // The order names a text once with all that was joined to it. A single entry therefore says
    // that none of the other five, headline and centred line included, has been left by itself.
    EXPECT_EQ(letter.order, std::vector<int>{'A'});
}

// White runs across both columns by chance, and below it stands the number of a section apart from its name.
TEST(ReadingOrder, ColumnsGoOnAboveTheNumberOfASection) {
    BoxPage page = pageOf({{'A', boxOf(244, 874, 1036, 1056), 4},
                           {'B', boxOf(244, 1067, 1036, 1295), 5},
                           {'C', boxOf(244, 1341, 1036, 1859), 12},
                           {'D', boxOf(1067, 869, 1869, 1056), 4},
                           {'E', boxOf(1067, 1067, 1869, 1295), 5},
                           {'F', boxOf(1087, 1341, 1854, 1650), 7},
                           {'n', boxOf(1077, 1808, 1117, 1843), 1},
                           {'G', boxOf(1138, 1808, 1473, 1854), 1},
                           {'H', boxOf(1067, 1900, 1859, 2417), 12}});
    page.blocks['n'].size = page.blocks['G'].size = 19;
    EXPECT_EQ(readingOrder(page), "ABCDEFnGH");
}

// Paragraphs are short, and the white above the heading is stretched to fill the column.
TEST(ReadingOrder, ColumnsGoOnPastTheWhiteAboveAHeading) {
    BoxPage page = pageOf({{'A', boxOf(163, 650, 1066, 822), 4},
                           {'B', boxOf(163, 889, 1066, 1117), 5},
                           {'1', boxOf(168, 1285, 568, 1325), 1},
                           {'C', boxOf(163, 1381, 1066, 1920), 12},
                           {'D', boxOf(1102, 650, 1996, 822), 4},
                           {'E', boxOf(1102, 889, 1996, 1117), 5},
                           {'F', boxOf(1102, 1330, 1996, 1920), 13}});
    EXPECT_EQ(readingOrder(page), "AB1CDEF");
}

// Above the second stand only the items of a list, which are set in.
TEST(ReadingOrder, HeadingsBelowAListAndATextKeepToTheirColumns) {
    BoxPage page = pageOf({{'A', boxOf(249, 1234, 1036, 1564), 8},
                           {'a', boxOf(249, 1570, 731, 1605), 1},
                           {'1', boxOf(249, 1697, 609, 1737), 1},
                           {'B', boxOf(249, 1793, 1036, 2031), 6},
                           {'C', boxOf(1128, 1275, 1848, 1396), 3},
                           {'D', boxOf(1128, 1443, 1848, 1518), 2},
                           {'2', boxOf(1057, 1600, 1310, 1640), 1},
                           {'E', boxOf(1062, 1697, 1848, 1986), 7}});
    EXPECT_EQ(readingOrder(page), "Aa1BCD2E");
}

// The second column below the heading begins with a single line.
TEST(ReadingOrder, AHeadingBelowAnIndexStandsOverTheColumnsBelowIt) {
    BoxPage page = pageOf({{'A', boxOf(503, 1346, 1178, 1681), 9},
                           {'B', boxOf(503, 1763, 1178, 1940), 4},
                           {'C', boxOf(1199, 1402, 1869, 1701), 8},
                           {'D', boxOf(1199, 1788, 1869, 1940), 4},
                           {'1', boxOf(508, 2068, 1076, 2138), 1},
                           {'E', boxOf(508, 2225, 1117, 2372), 3},
                           {'F', boxOf(1306, 2225, 1864, 2260), 1},
                           {'G', boxOf(1199, 2266, 1869, 2372), 2}});
    EXPECT_EQ(readingOrder(page), "ABCD1EFG");
}

// The title and the end of the abstract both stand over the first column.
TEST(ReadingOrder, NoColumnComesBeforeTheFirst) {
    BoxPage page = pageOf({{'F', boxOf(183, 218, 736, 290), 2},
                           {'E', boxOf(310, 310, 1737, 705), 7},
                           {'d', boxOf(310, 752, 802, 787), 1},
                           {'c', boxOf(137, 270, 162, 330), 1},
                           {'B', boxOf(132, 850, 1092, 2636), 35},
                           {'A', boxOf(1113, 850, 2001, 2636), 38}});
    for (const char larger : {'F', 'E', 'd'}) page.blocks[larger].size = 18;
    // F ends at 736 and d at 802, within the width of B. They might pass for the head of the first
    // column, with E between them across the page. The three stay together in the order of their
    // heights, ahead of both columns.
    EXPECT_EQ(readingOrder(page), "cFEdBA");
}

// Single signs end the parts of the listings.
TEST(ReadingOrder, AColumnWithListingsBecomesOneText) {
    BoxPage page = pageOf({{'A', boxOf(183, 1427, 1041, 1498), 2},
                           {'B', boxOf(183, 1529, 797, 1635), 3},
                           {'c', boxOf(188, 1646, 208, 1676), 1},
                           {'D', boxOf(183, 1681, 832, 1752), 2},
                           {'E', boxOf(213, 1996, 1005, 2067), 2},
                           {'f', boxOf(188, 2073, 208, 2102), 1},
                           {'G', boxOf(183, 2174, 1041, 2382), 5},
                           {'H', boxOf(183, 2489, 751, 2560), 2},
                           {'i', boxOf(1143, 1382, 1168, 1412), 1},
                           {'j', boxOf(1118, 1417, 1137, 1447), 1},
                           {'K', boxOf(1113, 1829, 1965, 1991), 4},
                           {'L', boxOf(1113, 2388, 1975, 2555), 5}});
    page.joinsBlocks = true;
    readingOrder(page);
    // The first column has eight blocks, so seven are joined to A. The signs c and f are 20 wide
    // and would break the chain if they were passed over; the signs i and j of the second column
    // stay out of it.
    EXPECT_EQ(page.joined['A'].size(), 7);
}

// Of the text around the list, nothing but icons stands beside it. Lines there would be read first.
TEST(ReadingOrder, AListWithIconsPrecedesTheTextBelow) {
    // Takes from the text A its words level with B that reach past the left edge of B. What is
    // left beside the list is the strip from 1367 to 1478, too narrow for more than icons.
    struct : BoxPage {
        std::vector<PageWord> Words(int id) override {
            std::vector<PageWord> words = BoxPage::Words(id);
            std::erase_if(words, [&](const PageWord& word) {
                return id == 'A' && word.box.top < blocks['B'].box.bottom && word.box.right > blocks['B'].box.left;
            });
            return words;
        }
    } icons;
    BoxPage lines = pageOf({{'A', boxOf(1367, 726, 1960, 1691), 17}, {'B', boxOf(1478, 747, 1823, 1173), 8}});
    // Assigns the part of the page that both have in common. The object keeps its own Words(),
    // which looks at the boxes as they are when it is called.
    static_cast<BoxPage&>(icons) = lines;
    EXPECT_EQ(readingOrder(icons), "BA");
    // With all its words A has lines level with the list, and those come first.
    EXPECT_EQ(readingOrder(lines), "AB");
    // The strip beside the list is now 333 wide and the words of A in it count again as lines, so
    // A is read before B.
    icons.blocks['B'].box.left = 1700; // leaves room for lines
    EXPECT_EQ(readingOrder(icons), "AB");
}

TEST(ReadingOrder, TheKeyBesideAChartStaysApartFromTheText) {
    BoxPage page =
        drawnPage({"################  a  ", "################     ", "################  b  ", "################     ",
                   "                     ", "CCCCCCCCCCCCCCCCCCCCC", "CCCCCCCCCCCCCCCCCCCCC", "CCCCCCCCCCCCCCCCCCCCC",
                   "                     ", "DDDDDDDDDDDDDDDDDDDDD", "DDDDDDDDDDDDDDDDDDDDD", "DDDDDDDDDDDDDDDDDDDDD"});
    page.joinsBlocks = true;
    readingOrder(page);
    // The list has D and nothing else. The labels a and b stand above C at the right of the chart,
    // and may not be drawn into the text by it.
    EXPECT_EQ(page.joined['C'], std::vector<int>{'D'});
}

TEST(ReadingOrder, CellsOfATableFollowTheRows) {
    BoxPage page =
        drawnPage({"EEEEE  DDDDDDDDD  FFFFFFFFF", "       DDDDDDDDD  FFFFFFFFF", "                           ",
                   "BBBBB  AAAAAAAAA  CCCCCCCCC", "BBBBB  AAAAAAAAA           "});
    page.joinsBlocks = true;
    // Starts from one cell and grows until it holds them all. It is put on the page as t only
    // after the loop, so that the loop runs over cells alone.
    Box table = page.blocks['E'].box;
    for (const auto& [id, block] : page.blocks) Box_Union(table, block.box);
    page.blocks['t'] = {.box = table, .isText = true};
    // The table overlaps each of its cells and is read after them. The cells go from left to
    // right, row by row, also where D and F are a line longer than E or where C ends before A.
    EXPECT_EQ(readingOrder(page), "EDFBACt");
}

// A quotation stands over the gutter, and numbers run along a text.
TEST(ReadingOrder, InsetsStandBesideTheColumnsOfABand) {
    // X is the block in question. The first four pages have one that must be found as an inset; in
    // the others a block stands apart as an inset would, but belongs to the text, to a heading or
    // to a table.
    const struct {
        const char* name;
        std::vector<std::string> rows;
        bool isInset;
    } cases[] = {{"quotation",
                  {"AAAAAAAAAAAA DDDDDDDDDDDD", "AAAAAAAAAAAA DDDDDDDDDDDD", "AAAAAAAAAAAA DDDDDDDDDDDD",
                   "BBBBBBB XXXXXXXXX EEEEEEE", "BBBBBBB XXXXXXXXX EEEEEEE", "CCCCCCCCCCCC FFFFFFFFFFFF",
                   "CCCCCCCCCCCC FFFFFFFFFFFF", "CCCCCCCCCCCC FFFFFFFFFFFF"},
                  true},
                 {"quotation over both columns",
                  {"AAAAAAAAAAAA DDDDDDDDDDDD", "AAAAAAAAAAAA DDDDDDDDDDDD", "AAAAAAAAAAAA DDDDDDDDDDDD",
                   "XXXXXXXXXXXXXXXXXXXXXXXXX", "BBBBBBBBBBBB EEEEEEEEEEEE", "BBBBBBBBBBBB EEEEEEEEEEEE",
                   "BBBBBBBBBBBB EEEEEEEEEEEE"},
                  true},
                 {"narrow column", std::vector<std::string>(9, "AAAAAAAAAAAA XXXXX BBBBBBBBBBBB CCCCCCCCCCCC"), true},
                 {"words beside the last column",
                  {"AAAAAAAAAAAA BBBBBBBBBBBB    ", "AAAAAAAAAAAA BBBBBBBBBBBB    ", "AAAAAAAAAAAA BBBBBBBBBBBB XXX",
                   "AAAAAAAAAAAA BBBBBBBBBBBB    ", "AAAAAAAAAAAA BBBBBBBBBBBB    "},
                  true},
                 {"numbers",
                  {"X AAAAAAAAAAAA", "X AAAAAAAAAAAA", "X AAAAAAAAAAAA", "X AAAAAAAAAAAA", "X BBBBBBBBBBBB",
                   "X BBBBBBBBBBBB", "X BBBBBBBBBBBB", "X BBBBBBBBBBBB"},
                  false},
                 {"a heading under the authors",
                  {"         AAAAAAAAAAAAAAAAAAAAAAAAAAA       ", "                                           ",
                   "         FFFFFFFFFFFFF GGGGGGGGGGGGG       ", "         FFFFFFFFFFFFF GGGGGGGGGGGGG       ",
                   "XXXXX                  EEEEEEEEEEEEEEEEEEEE", "DDDDDDDDDDDDDDDDDDDDD  EEEEEEEEEEEEEEEEEEEE",
                   "DDDDDDDDDDDDDDDDDDDDD  EEEEEEEEEEEEEEEEEEEE", "DDDDDDDDDDDDDDDDDDDDD  EEEEEEEEEEEEEEEEEEEE",
                   "DDDDDDDDDDDDDDDDDDDDD  EEEEEEEEEEEEEEEEEEEE", "DDDDDDDDDDDDDDDDDDDDD  EEEEEEEEEEEEEEEEEEEE"},
                  false},
                 {"the headline of an article over two of three columns",
                  {"AAAAAAAAAAAA BBBBBBBBBBBB CCCCCCCCCCCC", "AAAAAAAAAAAA BBBBBBBBBBBB CCCCCCCCCCCC",
                   "AAAAAAAAAAAA BBBBBBBBBBBB CCCCCCCCCCCC", "AAAAAAAAAAAA        9999999999        ",
                   "AAAAAAAAAAAA DDDDDDDDDDDD EEEEEEEEEEEE", "AAAAAAAAAAAA DDDDDDDDDDDD EEEEEEEEEEEE",
                   "AAAAAAAAAAAA DDDDDDDDDDDD EEEEEEEEEEEE"},
                  false},
                 {"a line below the sums of an invoice",
                  {"TTTTTTTTTTTTTTTTTTTTTTTTT", "TTTTTTTTTTTTTTTTTTTTTTTTT", "TTTTTTTTTTTTTTTTTTTTTTTTT",
                   "                         ", "               SSSSSSSSSS", "               SSSSSSSSSS",
                   "                         ", "XXXXXX                   "},
                  false},
                 {"a column that something is written beside",
                  std::vector<std::string>(8, "XXXXXXXXXXXXXXX  AAAAAAAA  BBBBBBBB  CCCCCCCC"), false}};
    for (const auto& [name, rows, isInset] : cases) {
        BoxPage page = drawnPage(rows);
        // Large type is a part of what makes the inset, so X gets it only where one is to be
        // found. Elsewhere it keeps the size it was drawn with.
        if (isInset) page.blocks['X'].size = 30;
        if (page.blocks.contains('9')) page.blocks['C'].endsShort = true; // the article above the headline
        // Marks the table of the invoice as text of the caller, with the sums and the line X below
        // it.
        if (page.blocks.contains('T')) page.blocks['T'].isText = true;
        LaOptions options;
        // Insets are looked for only when this is asked for.
        options.findsInsets = true;
        La_RunLayoutAnalysis(page, options);
        // Goes through all blocks and not just X, so a text that is taken for an inset by mistake
        // fails as well.
        for (const auto& [id, block] : page.blocks)
            EXPECT_EQ(block.kind == LayoutKind::CaptionOrInset, isInset && id == 'X') << name << ' ' << char(id);
    }
}

// The note B is no body of the page.
TEST(ReadingOrder, WhatIsLeftOfAPageOfInsetsIsOneToo) {
    // A is given as an inset and B is a single row below it. With nine rows the insets outweigh
    // the rest, and B becomes one of them; with three rows A is too small to make a page of
    // insets, and B stays text.
    for (const int rowsOfInset : {3, 9}) {
        std::vector<std::string> rows(rowsOfInset, "AAAAAAAAAAAAAAAAAAAA");
        rows.insert(rows.end(), {"                    ", "BBBBBBBBBBBBBBBBBBBB"});
        BoxPage page = drawnPage(rows);
        page.blocks['A'].kind = LayoutKind::CaptionOrInset;
        LA la(page);
        La_ImportRegions(la, page, KindsTaken::All);
        findInsets(la);
        // B comes last on the page, so it is the last of the texts.
        EXPECT_EQ(la.regions.text.back()->type == TextType::Inset, rowsOfInset == 9);
    }
}

// Large type over both columns
const std::vector<std::string> cutColumns{
    "AAAAAAAAAAAA CCCCCCCCCCCC", "AAAAAAAAAAAA CCCCCCCCCCCC", "AAAAAAAAAAAA CCCCCCCCCCCC", "6666666666666666666666666",
    "BBBBBBBBBBBB DDDDDDDDDDDD", "BBBBBBBBBBBB DDDDDDDDDDDD", "BBBBBBBBBBBB DDDDDDDDDDDD"};

// Text that it cuts goes on below it, and a headline follows an article that has ended.
TEST(ReadingOrder, TextGoesOnBelowAQuotationOnly) {
    // On this page A goes on in B and C in D, past the large type between them. All three copies
    // are taken before the first one is read, because reading changes the page.
    BoxPage quotation = drawnPage(cutColumns), betweenParagraphs = quotation, headline = quotation;
    // Two changes on two pages: in one the first column ends with a finished paragraph, in the
    // other the text above the large type on the right does.
    betweenParagraphs.blocks['B'].endsShort = headline.blocks['C'].endsShort = true;
    BoxPage besideLastLine = quotation, ruledOff = quotation;
    // B reaches 20 higher and stands beside the foot of the large type. That changes nothing in
    // the order.
    besideLastLine.blocks['B'].box.top -= 20;
    const Box& large = ruledOff.blocks['6'].box;
    const int x = (large.left + large.right) / 2, width = large.right - large.left;
    // A ruling 5 above the large type cuts it off from the text before it, which makes it a
    // headline. With a second one 5 below it, it lies between two rulings and is a quotation
    // again.
    ruledOff.rulings.push_back({.id = 10, .isHorizontal = true, .x = x, .y = large.top - 5, .length = width});
    BoxPage betweenRulings = ruledOff;
    betweenRulings.rulings.push_back({.id = 11, .isHorizontal = true, .x = x, .y = large.bottom + 5, .length = width});
    EXPECT_EQ(readingOrder(quotation), "ABCD6");
    // The quotation is read between paragraphs where there is such a place. The end of B is the
    // first one, so the 6 comes there and not at the end of the page.
    EXPECT_EQ(readingOrder(betweenParagraphs), "AB6CD");
    // C ends short just above the large type, so the article is over. The 6 is the headline of
    // what follows, and the upper columns are read before it.
    EXPECT_EQ(readingOrder(headline), "AC6BD");
    EXPECT_EQ(readingOrder(besideLastLine), "ABCD6");
    EXPECT_EQ(readingOrder(ruledOff), "AC6BD");
    EXPECT_EQ(readingOrder(betweenRulings), "ABCD6");
    // White above the large type decides as well. With 15 more it is still set into the text; with
    // 50 more it stands closer to what is below it, and is a headline.
    for (const auto& [moreWhiteAbove, order] : {std::pair(15, "ABCD6"), std::pair(50, "AC6BD")}) {
        BoxPage page = drawnPage(cutColumns);
        page.blocks['6'].box.top += moreWhiteAbove;
        EXPECT_EQ(readingOrder(page), order) << moreWhiteAbove;
    }
    std::vector<std::string> lastLineApart = cutColumns;
    // E is one bold line at the foot of the second column, beside the last row of A. It closes the
    // article as a short last line does, so the 6 is a headline again.
    lastLineApart.insert(lastLineApart.begin() + 3, "AAAAAAAAAAAA EEE         ");
    BoxPage ended = drawnPage(lastLineApart);
    ended.blocks['E'].lines = 1;
    ended.blocks['E'].isBold = true;
    EXPECT_EQ(readingOrder(ended), "ACE6BD");
    std::vector<std::string> boldLinesAboveRuling = cutColumns;
    // Both columns end with a bold line, and a ruling follows across them. The lines are read with
    // their columns, E after A and F after C, and the ruling makes a headline of the 6.
    boldLinesAboveRuling.insert(boldLinesAboveRuling.begin() + 3,
                                {"EEEEEEEEEEEE FFFFFFFFFFFF", "========================="});
    BoxPage bold = drawnPage(boldLinesAboveRuling);
    bold.blocks['E'].isBold = bold.blocks['F'].isBold = true;
    EXPECT_EQ(readingOrder(bold), "AECF6BD");
}

TEST(ReadingOrder, SignaturesInTwoColumnsAreNoQuotation) {
    std::vector<std::string> rows = cutColumns;
    // Takes the place of the large type with two blocks that stand close together over the gutter.
    rows[3] = "      EEEEEE FFFFFF      ";
    BoxPage page = drawnPage(rows);
    auto &left = page.blocks['E'], &right = page.blocks['F'];
    left.isBold = right.isBold = true;
    left.lines = right.lines = 2;
    // Leaves 28 between the signatures, which is little for a gutter. They are bold and in the
    // middle like a quotation, but each is read in its own column: E between A and B, F between C
    // and D.
    left.box.right = right.box.left - 28;
    EXPECT_EQ(readingOrder(page), "AEBCFD");
}

// The last line before the headline is nearly full, and longer than that of the paragraph above.
TEST(ReadingOrder, AHeadlineFollowsTwoShortParagraphs) {
    struct : BoxPage {
        std::vector<PageWord> Words(int id) override {
            std::vector<PageWord> words = BoxPage::Words(id);
            const int middle = (blocks[id].box.left + blocks[id].box.right) / 2;
            // Takes the right half out of the fifth line of a text, so that a paragraph ends there
            // within the block. The last line of C is longer than this one, and has to count as
            // short even so.
            std::erase_if(words, [&](const PageWord& word) { return word.line == 5 && word.box.right > middle; });
            return words;
        }
    } page;
    static_cast<BoxPage&>(page) = drawnPage(cutColumns);
    page.blocks['C'].endsShort = true;
    EXPECT_EQ(readingOrder(page), "AC6BD");
}

// Its last line, or the speaker's name in the type of the text
TEST(ReadingOrder, PiecesOfAQuotationStayTogether) {
    // The next piece stands right below the large type: a second line that is set in, a short last
    // line, or the name N in the type of the text. In all three cases the text of the columns
    // comes first and then the pieces, one after the other.
    for (const auto& [nextPiece, order] : {std::pair("  777777777777777777777  ", std::string("ABCD67")),
                                           {"77777                    ", "ABCD67"},
                                           {"NNNNNNNN                 ", "ABCD6N"}}) {
        std::vector<std::string> twoLines = cutColumns;
        twoLines.insert(twoLines.begin() + 4, nextPiece);
        BoxPage inPieces = drawnPage(twoLines);
        // The last character of the expected order is the piece, 7 or N. It begins 50 lower and
        // has one line.
        BoxPage::Block& piece = inPieces.blocks[order.back()];
        piece.box.top += 50;
        piece.lines = 1;
        EXPECT_EQ(readingOrder(inPieces), order) << nextPiece;
    }
    BoxPage equation = drawnPage(cutColumns);
    // A new block with the old box and one line, and without the large type. A line of the usual
    // size across both columns is no quotation but a part of the text where it stands, after A and
    // C.
    equation.blocks['6'] = {.box = equation.blocks['6'].box, .lines = 1};
    EXPECT_EQ(readingOrder(equation), "AC6BD");
}

// The article above it ends in a column that it does not stand over.
TEST(ReadingOrder, AShortHeadlineIsNoQuotation) {
    std::vector<std::string> rows(3, "AAAAAAAAAAAA CCCCCCCCCCCC EEEEEEEEEEEE");
    // The headline covers A and a part of C and ends before E. The short last line is that of E,
    // in the third column, and it still ends the article for all three: A, C and E come before the
    // 6.
    rows.push_back("66666666666666666666");
    rows.insert(rows.end(), 3, "BBBBBBBBBBBB DDDDDDDDDDDD FFFFFFFFFFFF");
    BoxPage page = drawnPage(rows);
    page.blocks['E'].endsShort = true;
    EXPECT_EQ(readingOrder(page), "ACE6BDF");
}

TEST(ReadingOrder, AMiddleColumnIsNoQuotationBetweenArticlesOfTwo) {
    std::vector<std::string> rows(3, "AAAAAAAAAAAAAAAAAA BBBBBBBBBBBBBBBBBB");
    rows.push_back("6666666666");
    // D lies over the gutter between A and B, and over that between F and G, as a quotation would.
    // Headlines stand above and below its row, so it is the middle one of three columns and is
    // read between C and E.
    rows.insert(rows.end(), 3, "CCCCCCCCCCC  DDDDDDDDDDD  EEEEEEEEEEE");
    rows.push_back("7777777777");
    rows.insert(rows.end(), 3, "FFFFFFFFFFFFFFFFFF GGGGGGGGGGGGGGGGGG");
    BoxPage page = drawnPage(rows);
    EXPECT_EQ(readingOrder(page), "AB6CDE7FG");
}

// Its type is a third larger than the text's.
TEST(ReadingOrder, ColumnsRunAroundAQuotationInPieces) {
    std::vector<std::string> rows(4, "DDDDDDDDDDDDDDDDDD    BBBBBBBBBBBBBBBBBB");
    rows.insert(rows.end(), 2, "EEEEEEEEEEEE XXXXXXXXXXXXXX FFFFFFFFFFFF");
    rows.insert(rows.end(), 2, "EEEEEEEEEEEE  YYYYYYYYYYYY  FFFFFFFFFFFF");
    rows.insert(rows.end(), 4, "CCCCCCCCCCCCCCCCCC    AAAAAAAAAAAAAAAAAA");
    BoxPage page = drawnPage(rows);
    // The two pieces differ in width, Y being one place narrower on each side than X. Both have
    // type of 20, against 15 for the text.
    page.blocks['X'].size = page.blocks['Y'].size = 20;
    std::string order = readingOrder(page);
    // Where the quotation comes is left open here. What counts is that E follows D and leads on to
    // C, and F stands likewise between B and A.
    std::erase_if(order, [](char text) { return text == 'X' || text == 'Y'; });
    EXPECT_EQ(order, "DECBFA");
}

// These make a table of it.
TEST(ReadingOrder, ColumnsRunAroundAQuotationBetweenRulings) {
    // The middle column has a width of 283 beside the quotation and 595 below it, and the third
    // one 276 and 588. B with C and D with E are each one column that makes room.
    BoxPage page = pageOf({{'7', boxOf(379, 176, 1720, 263), 1},
                           {'A', boxOf(115, 291, 724, 2783), 66},
                           {'B', boxOf(752, 291, 1035, 656), 10},
                           {'C', boxOf(752, 664, 1347, 2783), 57},
                           {'D', boxOf(1687, 291, 1963, 662), 10},
                           {'E', boxOf(1375, 664, 1963, 2729), 56},
                           {'8', boxOf(1070, 305, 1645, 643), 4}});
    // Marks the quotation as text of the caller, as a table is. It lies from 1070 to 1645 over the
    // gutter, and is read after all of the columns.
    page.blocks['8'].isText = true;
    EXPECT_EQ(readingOrder(page), "7ABCDE8");
}

// The last lines of both columns are shorter, but as full as they can be.
TEST(ReadingOrder, AQuotationFollowsTheColumnsThatMakeRoomForIt) {
    // Takes from the columns the words that the box of the quotation covers, and leaves the
    // quotation its own. Between 600 and 740 the lines of A then end before 470, and those of B
    // begin after 830.
    struct : BoxPage {
        std::vector<PageWord> Words(int id) override {
            std::vector<PageWord> words = BoxPage::Words(id);
            std::erase_if(
                words, [&](const PageWord& word) { return id != '8' && Rect_Intersects(word.box, blocks['8'].box); });
            return words;
        }
    } page;
    static_cast<BoxPage&>(page) = pageOf({{'A', boxOf(150, 150, 630, 750), 12},
                                          {'B', boxOf(670, 150, 1150, 750), 12},
                                          {'8', boxOf(470, 600, 830, 740), 2}});
    // Lines that end early would close a paragraph elsewhere, and the quotation could then be read
    // before B. These are short because of the 8 and leave no room for it, so it comes after both
    // columns.
    EXPECT_EQ(readingOrder(page), "AB8");
}

// It stands beside the end of one paragraph and the beginning of the next.
TEST(ReadingOrder, ColumnsRunAroundAFramedNote) {
    BoxPage page;
    page.page = a4Page();
    page.blocks['A'] = {.box = boxOf(173, 193, 1026, 904), .lines = 16};
    page.blocks['B'] = {.box = boxOf(173, 1011, 787, 1407), .lines = 9};
    page.blocks['C'] = {.box = boxOf(173, 1417, 1020, 2270), .lines = 18};
    page.blocks['D'] = {.box = boxOf(1077, 193, 1925, 995), .lines = 18};
    page.blocks['E'] = {.box = boxOf(1311, 1011, 1925, 1407), .lines = 9};
    page.blocks['F'] = {.box = boxOf(1077, 1412, 1925, 2214), .lines = 18};
    // The box of the note overlaps the foot of A, which ends at 904, and that of D, which ends at
    // 995. Below them B ends at 787 and E begins at 1311 to leave room for the frame from 840 to
    // 1258. The note follows both columns.
    page.blocks['X'] = {.box = boxOf(869, 833, 1229, 1056), .lines = 5};
    addFrame(page, boxOf(840, 790, 1258, 1380));
    EXPECT_EQ(readingOrder(page), "ABCDEFX");
}

// The line y stands between its two halves.
TEST(ReadingOrder, AQuotationInPiecesBecomesOneInset) {
    // The first and last rows of the quotation with the pieces that must be joined to X, in
    // reading order. In the second case the last piece is shorter; in the third the first line
    // itself is cut into X and Y.
    const struct {
        std::string first, last;
        std::vector<int> joined;
    } quotations[] = {{"XXXXXXXXX", "ZZZZZZZZZ", {'y', 'Z'}},
                      {"XXXXXXXXX", "ZZZZZ    ", {'y', 'Z'}},
                      {"XXXXYYYYY", "ZZZZZZZZZ", {'Y', 'y', 'Z'}}};
    for (const auto& [first, last, joined] : quotations) {
        std::vector<std::string> rows(7, "AAAAAAAAAAAA DDDDDDDDDDDD");
        rows.insert(rows.end(), 2, "BBBBBBB " + first + " EEEEEEE");
        rows.push_back("BBBBBBB    yyy    EEEEEEE");
        rows.insert(rows.end(), 2, "BBBBBBB " + last + " EEEEEEE");
        rows.insert(rows.end(), 7, "CCCCCCCCCCCC FFFFFFFFFFFF");
        BoxPage page = drawnPage(rows);
        for (auto& [id, block] : page.blocks)
            if (id >= 'X' && id <= 'Z') block.size = 30;
        page.joinsBlocks = true;
        LaOptions options;
        options.findsInsets = true;
        // Keeps the texts of the columns apart, so what is joined here comes from the search for
        // insets.
        options.joinsTexts = false;
        La_RunLayoutAnalysis(page, options);
        EXPECT_EQ(page.joined['X'], joined) << first << last;
    }
}

// The row at the head is still read first; the other texts are read with their columns then.
TEST(ReadingOrder, HeadersAndFootersMayBeText) {
    for (const bool areText : {false, true}) {
        BoxPage page =
            drawnPage({"x                 z ", "DDDDDDDDD  BBBBBBBBB", "DDDDDDDDD  BBBBBBBBB", "DDDDDDDDD  BBBBBBBBB",
                       "DDDDDDDDD  BBBBBBBBB", "DDDDDDDDD  BBBBBBBBB", "CCCCCCCCC  BBBBBBBBB", "CCCCCCCCC  AAAAAAAAA",
                       "CCCCCCCCC  AAAAAAAAA", "CCCCCCCCC  AAAAAAAAA", "CCCCCCCCC  AAAAAAAAA", "                    ",
                       "aaa              ccc"});
        LaOptions options;
        options.headersAreText = areText;
        La_RunLayoutAnalysis(page, options);
        // As footers, a and c come after all columns. As text, a ends the first column after C and
        // c the second one after A. The header row x and z is read first in both runs.
        EXPECT_EQ(std::string(page.order.begin(), page.order.end()), areText ? "xzDCaBAc" : "xzDCBAac");
        // The kind goes with it: the four lines count as text exactly where the options ask for
        // that.
        for (const char id : {'x', 'z', 'a', 'c'}) EXPECT_EQ(page.blocks[id].kind == LayoutKind::Text, areText) << id;
    }
}

TEST(ReadingOrder, CanBeAllThatIsWritten) {
    BoxPage page =
        drawnPage({"BBBBBBBBB  AAAAAAAAA", "BBBBBBBBB  AAAAAAAAA", "CCCCCCCCC  AAAAAAAAA", "                    ",
                   "####################", "####################", "####################", "bbbbbbbbbbbbbbb     "});
    // The line is bold and slanted and stands under a picture, much like a caption. The pass that
    // only finds the order must leave it text.
    page.blocks['b'].isBold = page.blocks['b'].isSlanted = page.joinsBlocks = true;
    La_RunRegionPass(page, {});
    EXPECT_EQ(page.blocks['b'].kind, LayoutKind::Text);
    // Columns count from 0, so C is in the first one, as B above it is.
    EXPECT_EQ(page.blocks['C'].values.columnIndex, 0);
    // No text has been joined, although the page would allow it: all four are in the order by
    // themselves.
    EXPECT_EQ(page.order, (std::vector<int>{'B', 'C', 'A', 'b'}));
}

TEST(ReadingOrder, ATextInPiecesStaysInItsColumn) {
    BoxPage page = drawnPage({"DDDDDDDDD  BBBBBBBBB", "DDDDDDDDD  BBBBBBBBB", "DDDDDDDDD  BBBBBBBBB",
                              "CCCCCCCCC  AAAAAAAAA", "CCCCCCCCC  AAAAAAAAA", "CCCCCCCCC  AAAAAAAAA"});
    EXPECT_EQ(readingOrder(page), "DCBA");
    // D and C must have column 0, B and A column 1. The comparison gives just that, as the letters
    // before C are those on the right.
    for (const int id : page.order) EXPECT_EQ(page.blocks[id].values.columnIndex, id < 'C') << char(id);
}

TEST(ReadingOrder, TextFlowsOnWhereAColumnIsFull) {
    // In the first page both columns end level, so A is full and its text goes on in B. In the
    // other one B has four rows more, and A ends before the foot of the page is reached.
    const std::vector<std::string> both(8, "AAAAAAAAA  BBBBBBBBB"), second(4, "           BBBBBBBBB");
    std::vector<std::string> shorter = both;
    shorter.insert(shorter.end(), second.begin(), second.end());
    for (const auto& [rows, isFull] : {std::pair(both, true), {shorter, false}}) {
        BoxPage page = drawnPage(rows);
        EXPECT_EQ(readingOrder(page), "AB");
        const uint32_t flags = page.blocks['A'].values.flags;
        // The flags are written on the first column. One that is full says that the text flows on,
        // and one that is not says that a break follows.
        EXPECT_EQ(bool(flags & LayoutFlag::BreakBefore), !isFull);
        for (const uint32_t flag : {LayoutFlag::TextFlowsOn, LayoutFlag::FirstColumnIsFull})
            EXPECT_EQ(bool(flags & flag), isFull) << flag;
    }
}

// Nothing is lost and nothing comes twice, however the boxes lie.
TEST(ReadingOrder, EveryTextHasOnePlace) {
    // Starts from its fixed default value, so each run gets the same pages and a failure can be
    // repeated.
    std::mt19937 random;
    // Any number from 0 to the given one, both included, so a box may also have no width or
    // height.
    const auto upTo = [&](int most) { return int(random() % (most + 1)); };
    for (const int count : {0, 1, 2, 10, 100, 2500}) {
        BoxPage page;
        page.page = a4Page();
        // Pages with 0, 100 and 2500 boxes may join their blocks, those with 1, 2 and 10 may not.
        page.joinsBlocks = count % 4 == 0;
        // Boxes on the full page are a tenth of the size, or nearly all of them would lie over
        // each other.
        const int largest = count < 1000 ? 900 : 90;
        for (int id = 1; id <= count; ++id) {
            const int left = upTo(2000), top = upTo(2900);
            const Box box = boxOf(left, top, left + upTo(largest), top + upTo(largest));
            // Each tenth box is a picture. Of 2500 boxes 2250 are texts, and the pages with one or
            // two have no picture.
            if (id % 10 == 0)
                page.pictures.push_back({id, box});
            else
                page.blocks[id] = {.box = box,
                                   .lines = 1 + upTo(9),
                                   .size = 5 + upTo(40),
                                   .isMarked = id % 7 == 0,
                                   .isBold = id % 5 == 0};
        }
        // Listed before the run, since a block that is joined to another may leave the page. The
        // list is compared with sorted numbers, so it relies on the blocks coming by rising
        // number.
        std::vector<int> expected;
        for (const auto& [id, block] : page.blocks) expected.push_back(id);
        LaOptions options;
        options.joinsAcrossPictures = false;
        // The page with ten boxes is the one that is read without a search for articles.
        options.findsArticles = count != 10;
        // Counts from here, so the time to make the page is not in it.
        const TimeLimit sixSeconds(6);
        La_RunLayoutAnalysis(page, options);
        EXPECT_TRUE(sixSeconds.isKept()) << count;
        std::vector<int> read = page.order;
        // The order has the first piece of each joined text, and the lists have the others.
        // Together they must give each number once: one that is missing was lost, and one that
        // comes twice would be read twice.
        for (const int id : page.order) read.insert(read.end(), page.joined[id].begin(), page.joined[id].end());
        std::ranges::sort(read);
        EXPECT_EQ(read, expected) << count;
    }
}
