// Words that no lexicon knows get other readings where those make more sense.

#include "lines/rereading/ReadingChecks.h"
#include "classify/WithKnowledge.h"
#include "text/ReadingList.h"
#include "text/SegmentChunk.h"
#include "text/WordChunk.h"

#include <string>
#include <vector>

namespace {

struct Reading {
    const char* name;
    int score;
};
using Readings = std::vector<Reading>; // of a chunk, the best first

class ReadingChecks : public WithKnowledge {
protected:
    // Runs Wd_ReReadChecks on a word with one chunk per entry of content and joins the readings
    // that then lead. No entry may be empty, since the guesses of each chunk are dereferenced for
    // the text.
    std::string checked(const std::vector<Readings>& content) {
        WordChunk word{};
        // Points at the link to fill next, first the word's own and then that of the last chunk,
        // so the chain keeps the order of content.
        SChunk** next = &word.schunks;
        for (const Readings& readings : content) {
            SChunk* chunk = *next = Sc_Alloc();
            next = &chunk->next;
            for (const Reading& reading : readings) Lex_InsertGuess(chunk, reading.name, nullptr, reading.score);
        }
        Wd_ReReadChecks(word);
        std::string text;
        for (const SChunk* chunk = word.schunks; chunk; chunk = chunk->next) text += readingText(*chunk->guesses);
        // The word lives on the stack but its chunks come from Sc_Alloc, so they are given back
        // here, after their text is copied.
        Sc_DestroyChain(word.schunks);
        return text;
    }
};

}

TEST_F(ReadingChecks, LettersAndDigitsOfAWordAgree) {
    // The first reading leads by only 50 in each, so the neighbours can turn it: O has 700 and 0
    // has 650, yet between 4 and 5 the 0 must win.
    const Readings zeroOrO{{"O", 700}, {"0", 650}}, oneOrL{{"l", 700}, {"1", 650}}, lOrOne{{"1", 700}, {"l", 650}};
    const struct {
        std::vector<Readings> word;
        const char* text;
    } cases[] = {
        {{{{"4", 900}}, zeroOrO, {{"5", 900}}}, "405"},
        {{{{"7", 900}}, oneOrL, {{"2", 900}}, zeroOrO}, "7120"},
        {{{{"w", 900}}, {{"e", 900}}, lOrOne, lOrOne}, "well"},
        {{{{"B", 900}}, zeroOrO, {{"X", 900}}}, "BOX"},
        {{{{"I", 900}}, lOrOne}, "I1"}, // may be anything
        {{{{"w", 900}}, {{"e", 900}}, {{"'", 900}}, lOrOne, lOrOne}, "we'll"},
        {{{{"x", 900}}, {{"3", 900}}}, "x3"},                         // has no other readings
        {{{{"Q", 770}, {"O", 600}, {"0", 598}}, {{"2", 900}}}, "Q2"}, // has its tail
    };
    for (const auto& [word, text] : cases) EXPECT_EQ(checked(word), text);
}
