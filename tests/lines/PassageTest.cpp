/*
 * Checks how a Passage treats ink and white beside a recorded vertical ruling, each time measuring
 * before and after Eng_AddVerticalRuling.
 */
#include "lines/proofreading/Passage.h"

#include "engine/Rulings.h"
#include "imaging/rects/BoxSize.h"
#include "lines/MadeLine.h"
#include "tools/Ink.h"

using Passages = MadeLine;

// It would be read as a bracket.
TEST_F(Passages, LeaveOutTheRulingBesideANumber) {
    constexpr int left = 300, ruling = left + letterPitch + letterWidth + 7;
    hostara::BitImage page{.width = 2000, .height = 1000, .bytesPerRow = 250, .rows = std::vector<uint8_t>(250000)};
    for (int y = baseRow - 50; y < baseRow + 20; y++)
        for (int x = ruling - 1; x <= ruling + 1; x++) setInk(page, x, y);
    // The page from SetUp was blank, so region and line are taken again from this one.
    startPage(page);
    region = Obj_Handles(Select::ZonesInOrder).front();
    newLine();
    WordChunk* words[] = {addWord("25", left)};
    const auto heightOfInk = [&] {
        return Box_Height(Passage(words, words, {letterHeight, letterPitch}).inkBox(ruling - 1, ruling + 1));
    };
    // The digits end at column 342; the ruling fills 350 to 352 over 70 rows, more than the 30 of
    // a letter.
    EXPECT_GT(heightOfInk(), letterHeight);
    Eng_AddVerticalRuling(baseRow - 50, baseRow + 20, ruling, 3);
    EXPECT_EQ(heightOfInk(), 1);
}

// Letters without any may get lost.
TEST_F(Passages, KeepTheWhiteBesideALetterNearARuling) {
    constexpr int left = 300;
    newLine();
    WordChunk* words[] = {addWord("lamp", left)};
    const auto firstColumn = [&] { return Passage(words, words, {letterHeight, letterPitch}).columnOf(0); };
    const int usual = firstColumn();
    // The ruling at 294 lies within the white that the passage keeps, as usual is below 285.
    Eng_AddVerticalRuling(baseRow - 50, baseRow + 20, left - 6, 3);
    EXPECT_EQ(firstColumn(), usual);
    EXPECT_LT(usual, left - letterHeight / 2);
}
