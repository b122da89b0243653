// Letters from fonts that nothing was learnt from, judged where they stand.

#include "classify/networks/PlacedLetter.h"
#include "FontList.h"
#include "LetterPress.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

using maker::PrintedLetter;

// Presses one letter in each held-out font, cuts a range of columns from it and lets the fonts
// vote on its class. The range is given in fractions of the width, so one call fits fonts of
// different widths.
class PlacedLetters : public ::testing::Test {
protected:
    // What the columns from `first` on are taken for, most often among all fonts.
    int seenIn(char32_t letter, double first, double end) {
        std::array<int, noLetter + 1> votes{};
        for (const maker::FontEntry& font : fonts) {
            maker::LetterPress press(font);
            // A new generator with the same seed for each font keeps a font's print independent of
            // the fonts before it.
            maker::RandomNumbers wear(5);
            const maker::Impression how{34};
            const std::optional<PrintedLetter> x = press.print(U"x", how, wear),
                                               whole = press.print(std::u32string(1, letter), how, wear);
            const ByteRaster& word = whole->raster;
            // The right column is exclusive. A width of 41 and an end of 0.6 give 24, so columns 0
            // to 23 are kept and the piece counts as cut on the right.
            const int left = int(first * word.width), right = int(end * word.width);
            ByteRaster own{right - left, word.height, {}};
            for (int y = 0; y < word.height; ++y)
                own.pixels.insert(own.pixels.end(), word.row(y) + left, word.row(y) + right);
            const PlacedLetter seen{
                .own = own, .left = left, .top = 0, .isCutLeft = left > 0, .isCutRight = right < word.width};
            // The height of x places the letter on its line. With a top of 30 for the letter and
            // 20 for x, the two rows passed are 10 and 29.
            const PlacedChances chances =
                placedChances(PlacedWord(word, whole->top - x->top, whole->top - 1).featuresOf(seen));
            ++votes[size_t(std::ranges::max_element(chances) - chances.begin())];
        }
        // On a tie the lowest class wins, so noLetter, the last index, must beat the others
        // outright.
        return int(std::ranges::max_element(votes) - votes.begin());
    }

    std::vector<maker::FontEntry> fonts =
        fontsFor(maker::readFontList(KNOWLEDGE_SOURCES "/fonts.txt"), maker::FontUse::HeldOut);
};

}

TEST_F(PlacedLetters, AreToldFromTheirPartsAndByTheirHeight) {
    for (const char letter : std::string_view("mnwMWNAbdhoOsS2")) {
        SCOPED_TRACE(letter);
        EXPECT_EQ(seenIn(char32_t(letter), 0, 1), placedClassOf(letter));
    }
    for (const char letter : std::string_view("mwMW")) { // n, v, l and more, if they stood alone
        SCOPED_TRACE(letter);
        EXPECT_EQ(seenIn(char32_t(letter), 0, 0.6), noLetter);
    }
}
