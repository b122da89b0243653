/*
 * Compares the costs that a Spelling gives to texts as they are meant and to the misreadings they
 * are easily taken for, where the lower cost speaks for a text.
 */
#include "lines/proofreading/Spelling.h"

#include "lines/MadeLine.h"
#include "lines/PageLore.h"

using SpellingCosts = MadeLine;

// Worn print and narrow faces look like the second text.
TEST_F(SpellingCosts, SpeakForTheTextThatMakesSense) {
    addWord("boat", 100); // chooses the lexicons of its zone
    const Spelling spelling(pageLore().pageWords, Sequel::Other);
    const struct {
        const char *meant, *looksLike;
    } cases[] = {
        {"2,067,193.02", "2,067.193.02"},
        {"(1.067,50)", "(1.067.50)"},
        {"jane@example.com", "jane @example.com"},
        {"jane@example.com", "jane@ example.com"},
        {"Ian", "lan"},
        {"I", "l"},
        {"approx.", "approx,"},
    };
    // A bare lead is not enough: the look-alike must cost over 3 more.
    for (const auto& [meant, looksLike] : cases)
        EXPECT_LT(spelling.costOf(meant, true) + 3, spelling.costOf(looksLike, true)) << looksLike;
    for (const char* text : {"12.10.2011", "4b", "10.0.0.12", "1.234.567", "-l", "@ 12.50", "l'"})
        EXPECT_EQ(spelling.costOf(text, true), 0) << text;
}
