// Words that no lexicon knows become known ones, where the readings allow it.

#include "classify/KnowledgeWriter.h"
#include "classify/PoolsForTests.h"
#include "classify/languages/KnowledgeFile.h"
#include "classify/languages/Lexicons.h"
#include "imaging/bitmap/ByteRaster.h"
#include "lines/MadeLine.h"
#include "lines/rereading/ReadingChecks.h"
#include "text/ChunkReadings.h"
#include "text/Ranges.h"
#include "tools/Ink.h"
#include "tools/PrintedPage.h"

#include <array>
#include <vector>

namespace {

class Substitutions : public MadeLine {
protected:
    // The reading of each chunk; none where it is empty.
    WordChunk* addRead(const std::vector<std::string>& readings) {
        newLine();
        // Each question mark makes a chunk without a reading, whatever the number of characters
        // its entry holds.
        WordChunk* word = addWord(std::string(readings.size(), '?'), 100);
        auto reading = readings.begin();
        // The iterator steps on for empty entries too, or later readings would slip to the wrong
        // chunks.
        for (SChunk& chunk : chunksOf(*word))
            if (const std::string& name = *reading++; !name.empty())
                Lex_InsertGuess(&chunk, name.c_str(), nullptr, 690);
        return word;
    }
};

// Gives a chunk the picture of a printed letter: the ink is cut out of a page in the named font
// and copied into the chunk's raster, one byte per pixel. The chunk keeps its left and bottom
// edges.
void show(char letter, SChunk& chunk) {
    const PrintedPage page =
        printPage(std::string(1, letter), {.font = "/usr/share/fonts/truetype/paratype/PTF55F.ttf"});
    const hostara::PixelRect ink = page.letters[0].ink;
    // Ink ends one past its last pixel while boxes include theirs, hence the 1 taken off here and
    // added to the top.
    chunk.box.right = chunk.box.left + ink.right - ink.left - 1;
    chunk.box.top = chunk.box.bottom - (ink.bottom - ink.top) + 1;
    Sc_NewRaster(&chunk, ink.right - ink.left, ink.bottom - ink.top);
    // Runs on without a break at row ends, so the raster must be exactly as wide as the ink.
    uint8_t* pixel = chunk.raster->pixels.data();
    for (int y = ink.top; y < ink.bottom; ++y)
        for (int x = ink.left; x < ink.right; ++x) *pixel++ = isInk(page.image, x, y);
}

using OtherScripts = WithPools;

// One for each character
void addChunks(WordChunk& word, const char* codes) {
    SChunk** end = &word.schunks;
    for (const char* code = codes; *code; ++code, end = &(*end)->next) {
        *end = Sc_Alloc();
        Lex_InsertGuess(*end, std::string(1, *code).c_str(), nullptr, 690);
    }
}

}

TEST_F(Substitutions, UnknownWordsBecomeKnownOnes) {
    const struct {
        std::vector<std::string> read;
        const char* text;
    } cases[] = {
        {{"f", "a", "m", "i", "l", "v"}, "family"},
        {{"K", "e", "v"}, "Key"},
        {{"n", "a", "r", "ne"}, "name"},
        {{"n", "ar", "ne"}, "name"},
        {{"S", "l", "a", "v"}, "Slav"},
        {{"A", "r", "i", "t", "a"}, "Arita"},
    };
    // In "narne" the m has fallen into r and n, and the n shares a chunk with e, so swapping
    // single chunks is not enough. Slav must stay, though v becomes y in family and Key.
    for (const auto& [read, text] : cases) {
        Wd_ReReadChecks(*addRead(read));
        EXPECT_EQ(this->text(), text);
    }
}

// Later steps would take them for what was read.
TEST_F(Substitutions, ATrialThatMakesNoWordLeavesNoReadings) {
    WordChunk* word = addRead({"q", "a", "r", "ne"});
    // Unlike "narne", this gives no word when r and n are joined, so the call must fail and each
    // chunk keep just the one reading it had.
    EXPECT_FALSE(Wd_TrySplitPairs(word));
    EXPECT_EQ(text(), "qarne");
    for (const SChunk& chunk : chunksOf(*word)) EXPECT_FALSE(chunk.guesses->next);
}

TEST_F(Substitutions, TheOnlyUnreadLetterIsWhatMakesAWord) {
    // The word asks for an o in the gap. The picture of an o allows it; that of a W does not, and
    // the letter stays unread.
    for (const auto& [shown, text] : {std::pair('o', "harbour"), {'W', "harb?ur"}}) {
        WordChunk* word = addRead({"h", "a", "r", "b", "", "u", "r"});
        for (SChunk& chunk : chunksOf(*word))
            if (!chunk.guesses) show(shown, chunk);
        Wd_ReReadChecks(*word);
        EXPECT_EQ(this->text(), text);
    }
}

// As Latin letters on a Greek page do
TEST_F(OtherScripts, LettersBecomeThoseThatLookAlike) {
    constexpr int ordinary = 6; // bit of the lexicon's categories
    Eng_SetParamDefaults();
    Lang_Startup();
    std::vector<CharInfo> letters;
    for (const char* code = "lakept"; *code; ++code)
        letters.push_back({.code = *code, .flags = Char::Small | Char::Enabled, .caselessCode = uint8_t(*code)});
    letters.push_back({.code = 0xE4, .flags = Char::Small | Char::Enabled | Char::Foreign, .caselessCode = 0xE4});
    // Text 0 is the "a" handed to characterSection below, so code 0xE4 may give way to an a.
    letters.back().variants.push_back({.text = 0, .flags = Variant::SamePicture});
    LexiconWriter lexicon;
    lexicon.add("lake", ordinary);
    ASSERT_EQ(Lang_LoadLanguageFile(MemoryStream(languageFile(1, characterSection(letters, {"a"}), lexicon))), 1);
    // Each step takes what the one before returned: language 1 goes into a set, the set into a
    // specification, and that into the region whose lexicons are selected.
    const int set = Lang_RegisterLanguageSet(std::array{1});
    const int spec =
        Lang_RegisterCharSetSpec(std::array{SpecEntry{SpecKind::LanguageSet, set}}, LexiconMode::OfLanguages);
    Obj_CreateTable();
    ASSERT_TRUE(Lex_SelectRegionLexicons(Obj_SetAttr(Select::NewHandle, ObjectAttribute::CharSetSpec, spec)));

    // Both words could trade 0xE4 for an a, but only "lake" is in the lexicon, so the other stays
    // as read.
    for (const auto& [read, text] : {std::pair("l\xE4ke", "lake"), {"l\xE4pt", "l\xE4pt"}}) {
        WordChunk word{};
        addChunks(word, read);
        Wd_ReReadChecks(word);
        EXPECT_EQ(textOf(word), text);
        Sc_DestroyChain(word.schunks);
    }
    Lang_Shutdown();
    Eng_ResetState();
}

TEST_F(OtherScripts, GreekCapitalsHaveNoAccentsInsideAWord) {
    constexpr int greek = 1253;
    std::vector<CharInfo> characters{{.code = 0xAB, .flags = Char::Sign | Char::Enabled}};
    for (const char* code = "\xC1\xA2\xC9\xBA\xDA"; *code; ++code)
        characters.push_back({.code = uint8_t(*code), .flags = Char::Capital | Char::Enabled});
    Lang_Startup();
    MemoryStream stream(characterSection(characters));
    KnowledgeReader reader(stream);
    ASSERT_EQ(Kf_LoadSectionS(0, greek, reader), 0);

    // In code page 1253, 0xA2 and 0xBA are Alpha and Iota with an accent, 0xC1 and 0xC9 the plain
    // ones. Accents go inside a word but stay on its first letter, even behind the quotation mark
    // 0xAB. The dieresis of 0xDA stays, too.
    const std::pair<const char*, const char*> cases[] = {{"\xC1\xA2\xBA", "\xC1\xC1\xC9"},
                                                         {"\xA2\xC1", "\xA2\xC1"},
                                                         {"\xAB\xA2\xC1", "\xAB\xA2\xC1"},
                                                         {"\xC1\xDA", "\xC1\xDA"}};
    for (const auto& [read, text] : cases) {
        WordChunk word{};
        addChunks(word, read);
        Wd_GreekCapitals(word);
        EXPECT_EQ(textOf(word), text);
        Sc_DestroyChain(word.schunks);
    }
    Lang_Shutdown();
}
