// The lexicons against the word lists that they were made from.

#include "bridge/module/ByteStreams.h"
#include "classify/languages/CharLookups.h"
#include "classify/languages/KnowledgeFile.h"
#include "classify/languages/LanguageSets.h"
#include "classify/languages/Lexicons.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <fstream>
#include <random>
#include <unordered_set>

namespace {

// In the page's code page, which has the letters of Latin-1 at their own numbers. Empty when a letter lies elsewhere.
std::string fromUtf8(const std::string& text) {
    std::string codes;
    for (size_t i = 0; i < text.size(); ++i) {
        const auto byte = uint8_t(text[i]);
        if (byte < 0x80)
            codes += text[i];
        else if (byte == 0xC2 || byte == 0xC3)
            codes += char(uint8_t(text[++i]) | (byte & 1) << 6);
        else
            return {};
    }
    return codes;
}

bool isLetter(char character) { return Lang_CharHasFlags(uint8_t(character), Char::Letter); }

std::string inSmallLetters(std::string word) {
    for (char& character : word)
        if (Lang_CharHasFlags(uint8_t(character), Char::Capital))
            character = char(Lang_OtherCaseChar(uint8_t(character)));
    return word;
}

// One letter more, less, other or exchanged with its neighbour.
std::string misspelt(std::string word, std::mt19937& random) {
    const std::string letters = "etaoinshrdlcum\xE4\xE9\xDF";
    const size_t place = random() % word.size();
    const char letter = letters[random() % letters.size()];
    switch (random() % 4) {
    case 0: word.insert(place, 1, letter); break;
    case 1: word.erase(place, 1); break;
    case 2: word[place] = letter; break;
    default: std::swap(word[place], word[(place + 1) % word.size()]);
    }
    return word;
}

// Of these the lexicons take only real words.
bool isShort(const std::string& word) { return word.substr(0, word.find("'s")).size() < 3; }

bool isWord(const LexCursor& start, const std::string& text) {
    LexCursor cursor = start;
    for (const char character : text)
        if (!Lex_StepChar(uint8_t(character), cursor)) return false;
    return Lex_WordCategories(cursor) != 0;
}

// German, as English may have been made from other issues of its lists than those installed.
TEST(WordLists, AreInTheLexiconsWordForWord) {
    Lang_Startup();
    CIoFileObj file;
    ASSERT_TRUE(file.Open(KNOWLEDGE_DIR "/german.lng", FileMode::Read));
    ASSERT_EQ(Lang_LoadLanguageFile(*file.callbacks()), 2);
    const LexCursor start = Lex_FindLexicon(2)->words;

    std::vector<std::string> words;
    std::unordered_set<std::string> known;
    std::ifstream source("/usr/share/dict/ngerman");
    for (std::string line; std::getline(source, line);) {
        const std::string word = fromUtf8(line);
        if (word.empty() || isShort(word)) continue;
        EXPECT_TRUE(isWord(start, word)) << line;
        if (!std::ranges::all_of(word, isLetter)) continue;
        words.push_back(word);
        known.insert(inSmallLetters(word));
    }
    ASSERT_GT(words.size(), 50000u);

    std::mt19937 random(5);
    for (int i = 0; i < 100000; ++i) {
        const std::string word = misspelt(words[random() % words.size()], random);
        if (isShort(word)) continue;
        EXPECT_EQ(isWord(start, word), known.contains(inSmallLetters(word))) << word;
    }
    Lang_Shutdown();
}

}
