#include "layout/BoxPage.h"

#include "layout/LayoutPasses.h"

#include <gtest/gtest.h>

// X stands beside the text of a column. What the caller calls text stays text.
TEST(Articles, WhatDoesNotFitTheColumnsIsAnInset) {
    for (const bool isText : {false, true}) {
        BoxPage page =
            drawnPage({"AAAAAAAAAAAA  CCCCCCCCCCCC", "AAAAAAAAAAAA  CCCCCCCCCCCC", "AAAAAAAAAAAA  CCCCCCCCCCCC",
                       "BBBBBBBBBBB   CCCCCCCCCCCC", "BBBBBBBBB XXX DDDDDDDDDDDD", "BBBBBBBBB XXX DDDDDDDDDDDD",
                       "BBBBBBBBB     DDDDDDDDDDDD", "EEEEEEEEEEEE  DDDDDDDDDDDD", "EEEEEEEEEEEE              "});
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
    page.blocks['5'].box.bottom -= 40;
    La_RunLayoutAnalysis(page, {.findsArticles = true});
    EXPECT_EQ(page.blocks['5'].kind, LayoutKind::Headline);
}

// Beside the headline of two columns stands that of another article.
TEST(Articles, AHeadlineOverTwoColumnsStaysBeforeThem) {
    std::vector<std::string> rows{"555555555555555  7777777"};
    rows.insert(rows.end(), 12, "AAAAAAA BBBBBBBB CCCCCCC");
    BoxPage page = drawnPage(rows);
    La_RunLayoutAnalysis(page, {.findsArticles = true});
    EXPECT_EQ(page.order, (std::vector<int>{'5', 'A', 'B', '7', 'C'}));
}

// The lines of Y lie further apart than those of its column, so only its place can speak for it.
TEST(Articles, AnOddTextGoesWithTheColumnThatItIsSetIn) {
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
        for (size_t i = 0; i < rows.size(); ++i) rows[i] += i < 4 ? first : i < 8 ? "DDDDDDDDDDDD" : last;
        BoxPage page = drawnPage(rows);
        page.blocks['Y'].lines = 3;
        La_RunLayoutAnalysis(page, {.findsArticles = true});
        EXPECT_EQ(page.blocks['Y'].kind, kind) << first << '|' << last;
    }
}
