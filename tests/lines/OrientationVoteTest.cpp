// Printed lines, read as they stand and upside down.

#include "lines/LineReader.h"
#include "lines/flow/LaterPasses.h"
#include "lines/flow/Lines.h"
#include "lines/flow/WordPasses.h"
#include "text/SChunk.h"
#include "text/Words.h"
#include "tools/PrintedPage.h"
#include "tools/TurnedPage.h"

#include <cstring>

using namespace hostara;

#include <string_view>

namespace {

constexpr const char* serif = "/usr/share/fonts/truetype/liberation2/LiberationSerif-Regular.ttf";
constexpr const char* sans = "/usr/share/fonts/truetype/liberation2/LiberationSans-Regular.ttf";

// Compares the list heads by address and the box by value; Pass::VoteDone is the one flag that the
// step may have added.
bool isSameButForVote(const WordChunk& before, const WordChunk& after) {
    const Box &a = before.box, &b = after.box;
    return before.fragments == after.fragments && before.schunks == after.schunks &&
           (before.passFlags | Pass::VoteDone) == after.passFlags && a.left == b.left && a.top == b.top &&
           a.right == b.right && a.bottom == b.bottom;
}

// Plays a page through the line reader with an observer around the word steps. The step named
// orientation is counted and must leave the word as it was.
class OrientationVote : public LineReader {
protected:
    int verdictOn(const BitImage& image) {
        startPage(image);
        int votes = 0, changes = 0;
        currentRun().observer = [&](const WordStepName& step, WordChunk*& word, const auto& run) {
            // A copy, since run() works on the same word. The observer has to call run() whatever
            // the step is, and sorts out the names only afterwards.
            const WordChunk before = *word;
            run();
            if (step.name != std::string_view("orientation")) return;
            ++votes;
            changes += !isSameButForVote(before, *word);
        };
        WordChunk* word = nullptr;
        // A line may come without a word; a word that does come is the caller's to destroy.
        for (int region = 0; Ln_NextRecognisedLine(word, region) != Supply::PageEnd;)
            if (word) Wc_Destroy(word);
        // The vote is closed after the last line, and its verdict is read from the state only
        // then.
        Wd_EndOrientationVote(currentRun().vote);
        EXPECT_GT(votes, 0);
        EXPECT_EQ(changes, 0);
        return Eng_GetState(State::TurnedVote);
    }
};

}

TEST_F(OrientationVote, TellsWhetherAPageIsUpsideDown) {
    const BitImage page = printPage("Fifty ragged barges dragged the quarry's\ngrey freight beyond Ely yesterday.",
                                    {.font = serif, .points = 11})
                              .image;
    // Here the upright page ends at 2, and the same page on its head at -2.
    EXPECT_EQ(verdictOn(page), 2);
    EXPECT_EQ(verdictOn(turned(page, 2)), -2);
    const BitImage note = printPage("Do not lift\nthis side up", {.font = serif, .points = 24}).image;
    EXPECT_EQ(verdictOn(turned(note, 2)), -2);
}

// On its head, a 7 may pass for an L, a 2 for a Z, and a point for an asterisk.
TEST_F(OrientationVote, CountsNumbersThatHoldNoLetters) {
    std::string years, sums;
    for (int year = 1967; year < 1997; ++year) {
        years += std::to_string(year) + '\n';
        // 1967 gives 57.9, as 1967 % 41 is 40 and 13769 ends in 9; 1968 gives 17.6.
        sums += std::to_string(year % 41 + 17) + '.' + std::to_string(year * 7 % 10) + '\n';
    }
    for (const double letterSpace : {0.0, -0.9})
        for (const std::string& numbers : {years, sums}) {
            const BitImage page = printPage(numbers, {.font = sans, .points = 9, .letterSpace = letterSpace}).image;
            // An upright page of numbers need only avoid the verdict for a turned one; the turned
            // page must get it in full.
            EXPECT_NE(verdictOn(page), -2) << letterSpace << ' ' << numbers;
            EXPECT_EQ(verdictOn(turned(page, 2)), -2) << letterSpace << ' ' << numbers;
        }
}

TEST_F(OrientationVote, CountsCodesOfLettersAndDigits) {
    const BitImage page = printPage("HJ-4471-K2\nKL-2093-P7\nRT-5518-G3\nBV-7723-F4", {.font = serif}).image;
    EXPECT_NE(verdictOn(page), -2);
    EXPECT_EQ(verdictOn(turned(page, 2)), -2);
}
