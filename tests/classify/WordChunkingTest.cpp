/*
 * Prints words with training fonts, cuts them into separate pieces and checks that chunking puts
 * the pieces of each character together again. One test sends whole words through Sc_ChunkWord and
 * reads them back; the other calls joinLast on a single chunk that asks for its right neighbour.
 */
#include "lines/chunking/WordChunking.h"
#include "FontList.h"
#include "LetterPress.h"
#include "classify/DrawnInk.h"
#include "classify/WithKnowledge.h"
#include "imaging/rects/BoxUnion.h"
#include "lines/chunking/ChunkBuilding.h"

namespace {

class WordChunking : public WithKnowledge {
protected:
    Ink ink;

    WordChunk wordOf(const std::vector<ScanFragment*>& fragments) {
        // The word points to the first piece alone, while its box has to span them all; the list
        // must not be empty.
        WordChunk word{.fragments = fragments[0]};
        for (const ScanFragment* fragment : fragments) Box_Union(word.box, fragment->box);
        return word;
    }
    static std::string reading(const WordChunk& word) {
        std::string text;
        for (const SChunk* chunk = word.schunks; chunk; chunk = chunk->next)
            text += chunk->guesses ? readingText(*chunk->guesses) : "?";
        return text;
    }
};

TEST_F(WordChunking, JoinsThePiecesOfEachCharacter) {
    const std::vector<maker::FontEntry> fonts =
        fontsFor(maker::readFontList(KNOWLEDGE_SOURCES "/fonts.txt"), maker::FontUse::Train);
    for (const maker::FontEntry& font : {fonts[0], fonts[4]}) {
        maker::LetterPress press(font);
        maker::RandomNumbers wear(1);
        // Every word holds a character of several pieces, such as i, j, =, % or a mark with a dot,
        // so none can be read back without a join.
        for (const std::string text : {"jigging", "half;", "men:", "why?", "n=32%"}) {
            const auto print = press.print(std::u32string(text.begin(), text.end()),
                                           {.emSize = 46, .blur = 0.4, .letterGap = 1}, wear);
            ASSERT_TRUE(print);
            WordChunk word = wordOf(ink.pieces(print->raster));
            WordChunk* holder = &word;
            Sc_ChunkWord(holder, Visit::First);
            EXPECT_EQ(reading(word), text) << font.path;
            EXPECT_EQ(word.passFlags, uint32_t(Pass::Chunked | Pass::FirstReading));
            Sc_DestroyChain(word.schunks);
        }
    }
}

TEST_F(WordChunking, APieceThatAsksForTheNextOneGetsItWhenItIsNear) {
    maker::LetterPress press(fontsFor(maker::readFontList(KNOWLEDGE_SOURCES "/fonts.txt"), maker::FontUse::Train)[0]);
    maker::RandomNumbers wear(1);
    // The two pieces of an i are joined. At a letter gap of 9 the second l stays out, and the
    // first one alone has no reading.
    for (const auto& [text, read] : {std::pair(U"i", "i"), {U"ll", "?"}}) {
        WordChunk word =
            wordOf(ink.pieces(press.print(text, {.emSize = 46, .blur = 0.4, .letterGap = 9}, wear)->raster));
        ChunkRow row{Sc_NewFromFragment(word.fragments)};
        row[0]->flags |= Chunk::WantsRight;
        joinLast(Sc_ChunkLimits(word, Visit::First), row);
        word.schunks = row[0];
        EXPECT_EQ(reading(word), read);
        Sc_DestroyChain(word.schunks);
    }
}

}
