// Finished words whose letters are still in doubt.

#include "lines/finishing/ReadingDecisions.h"
#include "imaging/rects/BoxSize.h"
#include "lines/MadeLine.h"
#include "lines/PageLore.h"
#include "lines/finishing/FinishingSteps.h"
#include "text/ChunkReadings.h"

namespace {

class ReadingDecisions : public MadeLine {
protected:
    std::string settled(const std::string& read, uint32_t passFlags = 0) {
        newLine();
        WordChunk& word = *addWord(read, 100, passFlags);
        runFinishingSteps(word);
        return text();
    }
};

}

TEST_F(ReadingDecisions, LettersFollowTheWordThatTheyStandIn) {
    const struct {
        const char *read, *settled;
    } cases[] = {
        {"22Oct2002", "22Oct2002"},
        {"MiTek", "MiTek"},
        {"loth", "loth"},
        {"IOU", "IOU"},
        {"o", "0"}, // too narrow for a letter
        {"n-l", "n-1"},
    };
    for (const auto& c : cases) EXPECT_EQ(settled(c.read), c.settled);
    EXPECT_EQ(settled("servIces", Pass::InLexicon), "services");
    EXPECT_EQ(settled("McIntosh", Pass::InLexicon), "McIntosh");
}

// Only where the other letter looks nearly as well, the letters beside it decide.
TEST_F(ReadingDecisions, InkTellsStrokesFirst) {
    const struct {
        const char *read, *other;
        int score; // of the other reading; the best one has 700
        const char* settled;
    } cases[] = {
        {"lnduxtry", "I", 690, "Induxtry"},
        {"lnduxtry", "I", 300, "lnduxtry"},
        {"lb.", "I", 700, "lb."},
        {"1", "I", 400, "1"},
        {"0", "O", 690, "0"}, // too narrow for an O
    };
    for (const auto& c : cases) {
        newLine();
        WordChunk& word = *addWord(c.read, 100);
        Lex_InsertGuess(word.schunks, c.other, nullptr, c.score);
        addWord("had", word.box.right + letterWidth, Pass::InLexicon);
        runFinishingSteps(word);
        EXPECT_EQ(text(), c.settled + std::string(" had"));
    }
}

// What their size tells may come from few letters of the page.
TEST_F(ReadingDecisions, BareStrokesFollowTheLettersBesideThem) {
    const struct {
        const char* taught;
        int rise; // of its l above an I
        const char *read, *settled;
    } cases[] = {
        {"table", 0, "Ml", "MI"},      {"table", 0, "El", "El"},           {"table", 0, "OpenAl", "OpenAI"},
        {"table", 0, "loT", "IoT"},    {"table", 0, "XVllle", "XVIIIe"},   {"table", 0, "ler", "Ier"},
        {"RIBtable", 1, "All", "All"}, {"RIB", 0, "RAMCIoud", "RAMCloud"}, {"RIB", 0, "a@llnl.gov", "a@llnl.gov"},
    };
    for (const auto& c : cases) {
        pageLore() = {};
        const auto read = [&](const char* text, int rise) {
            newLine();
            WordChunk& word = *addWord(text, 100);
            for (SChunk& chunk : chunksOf(word)) {
                if (isReadAs(chunk, 'l')) chunk.box.top -= rise;
                if (isOneOf("Il", firstCharacter(&chunk)))
                    Lex_InsertGuess(&chunk, isReadAs(chunk, 'I') ? "l" : "I", nullptr, 700);
            }
            runFinishingSteps(word);
        };
        for (int i = 0; i < 3; ++i) read(c.taught, c.rise);
        read(c.read, 0);
        EXPECT_EQ(text(), c.settled);
    }
}

// In small print a thin I may come a pixel taller than the capitals beside it.
TEST_F(ReadingDecisions, StrokesAreComparedWithStrokes) {
    LetterSizes sizes;
    Box stroke;
    for (const char* text : {"RIB", "hall", "RIB", "hall", "RIB", "hall", "RIB", "hall"}) {
        newLine();
        WordChunk& word = *addWord(text, 100);
        for (SChunk& chunk : chunksOf(word)) {
            if (!isOneOf("Ihl", firstCharacter(&chunk))) continue;
            --chunk.box.top;
            stroke = chunk.box;
        }
        sizes.learn(word);
    }
    EXPECT_GT(sizes.speakForI(stroke), -1);
}

// As the print above tells. Letters of a made line are as tall as capitals.
TEST_F(ReadingDecisions, WordsAloneInTheirLineAreAsLargeAsThePrintAround) {
    const struct {
        const char* read;
        int smallLetters; // of the line above
        const char* settled;
    } cases[] = {
        {"Us", letterHeight * 2 / 3, "US"},
        {"us", letterHeight, "us"},
        {"xv", letterHeight * 2 / 3, "xv"},
    };
    for (const auto& c : cases) {
        pageLore().smallLetters = c.smallLetters;
        newLine();
        addWord(c.read, 100);
        readLoneWord(*line);
        EXPECT_EQ(text(), c.settled);
    }
}

// Italian titles begin with “Il”, too: there proofreading has the last word.
TEST_F(ReadingDecisions, OnlyLongRomanNumbersAreSettled) {
    for (const auto& [read, isSettled] : {std::pair("(XII)", true), {"(II", false}}) {
        newLine();
        WordChunk& word = *addWord(read, 100);
        runFinishingSteps(word);
        const SChunk& stroke = *word.schunks->next->next;
        EXPECT_EQ(bool(stroke.guesses->evidence & Evidence::Settled), isSettled) << read;
    }
}

TEST_F(ReadingDecisions, BracketsInPairsAreAlike) {
    newLine();
    WordChunk& word = *addWord("(7]", 100);
    Lex_InsertGuess(word.schunks, "[", nullptr, 600);
    runFinishingSteps(word);
    EXPECT_EQ(text(), "[7]");
}

TEST_F(ReadingDecisions, HalvesOfAngleQuotesStandOnTheLine) {
    for (const bool isBelow : {true, false}) {
        newLine();
        WordChunk& word = *addWord("((non))", 100);
        for (SChunk* chunk = word.schunks; chunk; chunk = chunk->next)
            if (isBelow && chunk->guesses->name[0] != 'n' && chunk->guesses->name[0] != 'o') chunk->box.bottom += 6;
        runFinishingSteps(word);
        EXPECT_EQ(text(), isBelow ? "((non))" : "\xABnon\xBB");
    }
}

TEST_F(ReadingDecisions, WhatIsMostlyUnreadIsOneUnreadSign) {
    for (const auto& [read, left] : {std::pair("a?.??", "?"), {"ab?cd?", "ab?cd?"}, {".?,", ".?,"}}) {
        newLine();
        WordChunk* word = addWord(read, 100);
        word->lexiconFlags = LexFlag::NotSearched;
        Wd_CollapseUnreadWord(word);
        EXPECT_EQ(text(), left);
    }
}
