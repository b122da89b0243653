/*
 * Draws pages in letters and checks what the search for articles makes of them: the kinds of
 * blocks, their order, and which texts are left out of the columns. Some tests run the whole
 * layout analysis on a page. Others build GivenColumns, which sets up the columns by hand, so that
 * a single step can be called without those before it. Blocks and regions go by the code of the
 * letter that draws them, and the place and size of the letters decide the outcome, with line
 * counts and styles changed where a test needs it.
 */
#include "layout/BoxPage.h"

#include "layout/LayoutPasses.h"
#include "layout/articles/ArticleColumns.h"
#include "layout/page/RegionImport.h"

#include <gtest/gtest.h>

#include <algorithm>

// X stands beside the text of a column. What the caller calls text stays text.
TEST(Articles, WhatDoesNotFitTheColumnsIsAnInset) {
    // The two pages differ in nothing but this flag, so the changed kind of X comes from it alone.
    for (const bool isText : {false, true}) {
        BoxPage page =
            drawnPage({"AAAAAAAAAAAA  CCCCCCCCCCCC", "AAAAAAAAAAAA  CCCCCCCCCCCC", "AAAAAAAAAAAA  CCCCCCCCCCCC",
                       "BBBBBBBBBBB   CCCCCCCCCCCC", "BBBBBBBBB XXX DDDDDDDDDDDD", "BBBBBBBBB XXX DDDDDDDDDDDD",
                       "BBBBBBBBB     DDDDDDDDDDDD", "EEEEEEEEEEEE  DDDDDDDDDDDD", "EEEEEEEEEEEE              "});
        // Must be set before the analysis, which asks the page for it.
        for (auto& [id, block] : page.blocks) block.isText = isText;
        La_RunLayoutAnalysis(page, {.findsArticles = true});
        for (const auto& [id, block] : page.blocks)
            EXPECT_EQ(block.kind, id == 'X' && !isText ? LayoutKind::CaptionOrInset : LayoutKind::Text) << char(id);
    }
}

// It stands over columns that it doesn't fit.
TEST(Articles, TheHeadlineOfTheSecondIsNoInset) {
    BoxPage page = drawnPage({"AAAAAAAAAA  BBBBBBBBBB  CCCCCCCCCC", "AAAAAAAAAA  BBBBBBBBBB  CCCCCCCCCC",
                              "AAAAAAAAAA  BBBBBBBBBB  CCCCCCCCCC", "                                  ",
                              "                                  ", "                                  ",
                              "555555555555555                   ", "DDDDDDDDDD  EEEEEEEEEE  FFFFFFFFFF",
                              "DDDDDDDDDD  EEEEEEEEEE  FFFFFFFFFF", "DDDDDDDDDD  EEEEEEEEEE  FFFFFFFFFF"});
    // Leaves the headline 50 of its 90 units, so that the gap to the columns below grows from 10
    // to 50.
    page.blocks['5'].box.bottom -= 40;
    La_RunLayoutAnalysis(page, {.findsArticles = true});
    EXPECT_EQ(page.blocks['5'].kind, LayoutKind::Headline);
}

// Beside the headline of two columns stands that of another article.
TEST(Articles, AHeadlineOverTwoColumnsStaysBeforeThem) {
    // The 5 reaches over A and most of B, and the 7 stands over C alone.
    std::vector<std::string> rows{"555555555555555  7777777"};
    rows.insert(rows.end(), 12, "AAAAAAA BBBBBBBB CCCCCCC");
    BoxPage page = drawnPage(rows);
    La_RunLayoutAnalysis(page, {.findsArticles = true});
    // The 7 comes after A and B although it stands higher than both, as it belongs to C.
    EXPECT_EQ(page.order, (std::vector<int>{'5', 'A', 'B', '7', 'C'}));
}

// The lines of Y lie further apart than those of its column, so only its place can speak for it.
TEST(Articles, AnOddTextGoesWithTheColumnThatItIsSetIn) {
    // In the first case Y is centred in its column, with three characters free on either side. In
    // the second it starts at the same indent as C. In the third it does neither, and becomes an
    // inset.
    const struct {
        const char *first, *last;
        int kind;
    } cases[] = {{"CCCCCCCCCCCC", "   YYYYYY   ", LayoutKind::Text},
                 {"  CCCCCCCCCC", "  YYYYY     ", LayoutKind::Text},
                 {"CCCCCCCCCCCC", "  YYYYY     ", LayoutKind::CaptionOrInset}};
    for (const auto& [first, last, kind] : cases) {
        std::vector<std::string> rows{"AAAAAAAAAAAA  ", "AAAAAAAAAAAA  ", "AAAAAAAAAAAA  ", "BBBBBBBBBBB   ",
                                      "BBBBBBBBB XXX ", "BBBBBBBBB XXX ", "BBBBBBBBB     ", "EEEEEEEEEEEE  ",
                                      "EEEEEEEEEEEE  ", "EEEEEEEEEEEE  "};
        // Puts together the right column: four rows of the first pattern, four of D, and two of
        // the last.
        for (size_t i = 0; i < rows.size(); ++i) rows[i] += i < 4 ? first : i < 8 ? "DDDDDDDDDDDD" : last;
        BoxPage page = drawnPage(rows);
        // Two drawn rows would have four lines. Three in 190 units are 63 apart, against 48 in D,
        // which has eight lines in 390.
        page.blocks['Y'].lines = 3;
        La_RunLayoutAnalysis(page, {.findsArticles = true});
        EXPECT_EQ(page.blocks['Y'].kind, kind) << first << '|' << last;
    }
}

namespace {

// X makes it a page whose articles are looked for.
BoxPage besideAnOddColumn(const std::vector<std::string>& right) {
    // Draws the left column with X beside its text and sets the given rows to the right of it.
    std::vector<std::string> rows{"AAAAAAAAAAAA  ", "AAAAAAAAAAAA  ", "AAAAAAAAAAAA  ", "BBBBBBBBBBB   ",
                                  "BBBBBBBBB XXX ", "BBBBBBBBB XXX ", "BBBBBBBBB     "};
    // The left column gets as many rows as the right one, filled up with E. Fewer than six rows on
    // the right would cut into X.
    rows.resize(right.size(), "EEEEEEEEEEEE  ");
    for (size_t i = 0; i < rows.size(); ++i) rows[i] += right[i];
    return drawnPage(rows);
}

// The analysis changes the page it is given, so callers draw a new one for each case.
int kindAfterAnalysis(BoxPage& page, char id) {
    La_RunLayoutAnalysis(page, {.findsArticles = true});
    return page.blocks[id].kind;
}

}

TEST(Articles, BehindAWideGapOnlyTheSameStyleGoesOn) {
    std::vector<std::string> right(8, "CCCCCCCCCCCC");
    // The empty row makes the gap 110 units instead of the usual 10.
    right.insert(right.end(), {"", "YYYYYYYYY", "YYYYYYYYY", "YYYYYYYYY", "YYYYYYYYY"});
    for (const bool isSlanted : {false, true}) {
        BoxPage page = besideAnOddColumn(right);
        // Seven lines in 390 units are 55 apart, against 49 in C. The pitch is a little off in
        // both rounds, so the slant alone makes the difference.
        page.blocks['Y'].lines = 7;
        page.blocks['Y'].isSlanted = isSlanted;
        EXPECT_EQ(kindAfterAnalysis(page, 'Y'), isSlanted ? LayoutKind::CaptionOrInset : LayoutKind::Text);
    }
}

// Unless it is light on dark: then it is a heading.
TEST(Articles, ALoneLineBetweenTextsNeedsTheirPitch) {
    std::vector<std::string> right(5, "CCCCCCCCCCCC");
    right.push_back("  YYYYY");
    right.insert(right.end(), 5, "DDDDDDDDDDDD");
    // C has ten lines in 490 units, a pitch of 49. The line with just that height goes on as text,
    // and the one of 70 doesn't.
    const struct {
        int height;
        bool isMarked;
        int kind;
    } cases[] = {
        {49, false, LayoutKind::Text}, {70, false, LayoutKind::CaptionOrInset}, {70, true, LayoutKind::Headline}};
    for (const auto& [height, isMarked, kind] : cases) {
        BoxPage page = besideAnOddColumn(right);
        BoxPage::Block& line = page.blocks['Y'];
        line.lines = 1;
        line.isMarked = isMarked;
        // Moves the line down to 20 units below C, then sets its height anew. The bottom is
        // counted from the new top, so this order matters.
        line.box.top += 10;
        line.box.bottom = line.box.top + height - 1;
        EXPECT_EQ(kindAfterAnalysis(page, 'Y'), kind) << height;
    }
}

namespace {

// A drawn page with columns as they are named here, not as they would be found.
struct GivenColumns {
    // Takes a copy of the page, so changes made by a step are seen in the member and not in the
    // page that was passed in. Each letter of the columns must be drawn on it, as the result of
    // the search is used without a check.
    GivenColumns(const BoxPage& drawn, const std::vector<std::string>& columns) : page(drawn), la(page) {
        La_ImportRegions(la, page, KindsTaken::Headlines);
        for (const std::string& ids : columns) {
            LARegionGroup& column = article.columns.emplace_back();
            for (const char id : ids) column.add(**std::ranges::find(la.regions.text, id, &LATextRgn::id));
        }
    }
    std::string leftOver() const {
        std::string ids;
        for (const LATextRgn* text : article.leftover.members) ids += char(text->id);
        return ids;
    }

    // Must stay before la, which is built on it: members are initialised in the order of their
    // declaration.
    BoxPage page;
    LA la;
    LAArticle article;
};

}

// It is as wide as the column, and has its line pitch.
TEST(Articles, ALongHeadlineInAColumnNeedsTextBelowIt) {
    for (const bool hasText : {true, false}) {
        std::vector<std::string> rows(13, "AAAAAAAAAAAA  ");
        // The string is read downwards, one character for each row: three rows of C, a blank, four
        // of the headline, a blank, and four of D.
        for (size_t i = 0; i < rows.size(); ++i) rows[i].append(12, "CCC 5555 DDDD"[i]);
        BoxPage page = drawnPage(rows);
        // A headline gets one line for each drawn row. Eight in four rows give it the pitch of the
        // text.
        page.blocks['5'].lines = 8;
        page.blocks['5'].isMarked = true;
        // D is drawn in both cases, and only its place in the column is taken away.
        GivenColumns given(page, {"A", hasText ? "C5D" : "C5"});
        reLabelRegions(given.la, given.article, 2);
        EXPECT_EQ(given.leftOver(), hasText ? "" : "5");
    }
}

TEST(Articles, OfTwoUnlikeColumnsTheNarrowOneIsLeftOverUnlessItHoldsFarMore) {
    // A is 30 characters wide and B 12. With both 12 rows high, B is left over. With A only 3 rows
    // high, B is four times as tall and A has to go.
    for (const auto& [wideRows, leftOver] : {std::pair(12, "B"), {3, "A"}}) {
        std::vector<std::string> rows(wideRows, "AAAAAAAAAAAAAAAAAAAAAAAAAAAAAA  BBBBBBBBBBBB");
        rows.resize(12, "                                BBBBBBBBBBBB");
        GivenColumns given(drawnPage(rows), {"A", "B"});
        pruneOddWidths(given.la, given.article);
        EXPECT_EQ(given.leftOver(), leftOver);
    }
}

// The text X stands amid the second one. Tall ones are columns of text.
TEST(Articles, ShortInsetsSideBySideBecomeOneWhereNoOtherTextIsAmongThem) {
    const std::string row = "AAAAAA BBBBBB CCCCCC";
    // In the second case the box of B spans all three rows and so has X within it, although X is
    // not in the column. In the third the texts are six rows high and stay apart.
    const struct {
        std::vector<std::string> rows;
        bool isOne;
    } cases[] = {{{row, row, row}, true}, {{row, "AAAAAA XXXXXX CCCCCC", row}, false}, {{6, row}, false}};
    for (const auto& [rows, isOne] : cases) {
        BoxPage page = drawnPage(rows);
        // Pages refuse to join blocks unless told otherwise, and then no case could end in one
        // inset.
        page.joinsBlocks = true;
        GivenColumns given(page, {"ABC"});
        for (LATextRgn* text : given.article.columns[0].members) text->setTextType(TextType::Inset);
        assembleInsets(given.la, given.article.columns[0]);
        // B and C have gone into A, the first of the row, which is then marked as text. The copy
        // in given has to be asked, as the joins are made there.
        EXPECT_EQ(given.page.joined['A'], isOne ? (std::vector<int>{'B', 'C'}) : std::vector<int>()) << rows.size();
        EXPECT_EQ(given.page.blocks['A'].isText, isOne) << rows.size();
    }
}

// X reaches over the next column, which goes on beside it.
TEST(Articles, OnlyAShortTextLeavesItsColumn) {
    // X ends three characters inside the box of B. With three rows it is as high as A and leaves
    // the column. With six it is twice as high and stays.
    for (const auto& [rowsOfX, leftOver] : {std::pair(3, "X"), {6, ""}}) {
        std::vector<std::string> rows(3, "AAAAAAAAAA  BBBBBBBBBB");
        rows.resize(3 + rowsOfX, "XXXXXXXXXXXXXXX BBBBBB");
        GivenColumns given(drawnPage(rows), {"AX", "B"});
        resolveColumnOverlaps(given.la, given.article, Measuring::No);
        EXPECT_EQ(given.leftOver(), leftOver);
    }
}

TEST(Articles, ManyColumnsWithTextsAsTallBesideThemAreNone) {
    constexpr int landscape = 2970;
    GivenColumns given(drawnPage(std::vector<std::string>(4, "AAA BBB CCC DDD EEE FFF GGG HHH")),
                       {"A", "B", "C", "D", "E", "F", "G", "H"});
    // The second round goes on from the first: H is left over first, then G too. One such text is
    // still accepted and two are not. compact comes after each move, so that back() doesn't find
    // the emptied column again.
    for (const bool isOneLeft : {true, false}) {
        given.article.columns.back().moveAllTo(given.article.leftover);
        given.article.compact();
        EXPECT_EQ(isImplausible(given.article, landscape), !isOneLeft);
    }
}
