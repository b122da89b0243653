#include "engine/PageImage.h"
#include "lines/finder/WordPlacement.h"
#include "text/SChunk.h"

#include <gtest/gtest.h>

#include <array>

// A line of two words, 30 rows high and 200 columns apart.
TEST(LineMembership, WordsBelongToTheLineOnWhichTheyStand) {
    Eng_EditPage().xDpi = Eng_EditPage().yDpi = 300;
    std::array<WordChunk, 2> words{};
    words[0].box = {.left = 100, .top = 100, .right = 200, .bottom = 130};
    words[1].box = {.left = 400, .top = 100, .right = 500, .bottom = 130};
    SChunk lastLetter{};
    lastLetter.box = {.left = 480, .top = 100, .right = 500, .bottom = 130};
    words[1].schunks = &lastLetter;
    words[0].next = &words[1];
    words[1].prev = &words[0];
    TextLine line{.box = {.left = 100, .top = 100, .right = 500, .bottom = 130}};
    line.firstWord = &words[0];
    line.lastWord = &words[1];
    line.metrics.charWidth = 20;

    const struct {
        const char* name;
        Box word;
        int score;
    } cases[] = {
        {"between two words", {.left = 250, .top = 102, .right = 350, .bottom = 128}, 100},
        {"after the last word", {.left = 520, .top = 101, .right = 600, .bottom = 130}, 88},
        {"on the next line", {.left = 250, .top = 145, .right = 350, .bottom = 175}, 0},
        {"a dot above the last letter", {.left = 486, .top = 95, .right = 489, .bottom = 97}, Membership::Likely},
        {"a speck higher up", {.left = 486, .top = 88, .right = 489, .bottom = 90}, 0},
        {"a speck in the gap", {.left = 300, .top = 127, .right = 303, .bottom = 130}, 0},
        {"in another column", {.left = 1200, .top = 100, .right = 1300, .bottom = 130}, 0},
    };
    for (const auto& [name, box, score] : cases) {
        WordChunk word{};
        word.box = box;
        EXPECT_EQ(Ln_MembershipScore(line, word), score) << name;
    }
}
