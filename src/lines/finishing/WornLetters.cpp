#include "lines/finishing/ReadingDecisions.h"

#include "classify/languages/WordVerification.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"

#include <string>

namespace {

// Letters that read as another one when they touch, or when thin strokes of them are lost.
struct WornLetter {
    char seen;
    const char* printed;
};
constexpr WornLetter joinedPairs[] = {{'h', "li"}, {'h', "ri"}, {'n', "ri"}, {'d', "ri"}, {'m', "rn"}, {'m', "ni"},
                                      {'m', "in"}, {'d', "cl"}, {'k', "ic"}, {'b', "li"}, {'b', "ti"}, {'u', "ti"},
                                      {'w', "vi"}, {'h', "it"}, {'n', "ii"}, {'u', "il"}};
constexpr WornLetter wornLetters[] = {{'c', "e"}, {'c', "o"}, {'e', "c"}, {'i', "r"}, {'i', "t"}, {'r', "t"},
                                      {'t', "r"}, {'l', "f"}, {'l', "t"}, {'n', "u"}, {'u', "n"}, {'h', "b"},
                                      {'b', "h"}, {'l', "i"}, {'i', "l"}, {'t', "f"}, {'o', "a"}, {'a', "o"}};
constexpr int surelyRead = 600, anyScore = 1001;

bool isKnown(const WordChunk& word) { return Lex_CheckWordCopy(&word, Visit::Last) & Pass::InLexicon; }

bool readsAsKnown(const WordChunk& word, SChunk& chunk, const char* name) {
    const std::string before(nameOf(*chunk.guesses));
    Lex_SetGuessName(chunk.guesses, name);
    if (isKnown(word)) return true;
    Lex_SetGuessName(chunk.guesses, before.c_str());
    return false;
}

template<size_t count> bool restore(const WordChunk& word, const WornLetter (&table)[count], int sure) {
    for (SChunk& chunk : chunksOf(word)) {
        if (!isOneCharacter(*chunk.guesses) || chunk.guesses->score >= sure) continue;
        const char seen = char(chunk.guesses->name[0]);
        for (const WornLetter& worn : table)
            if (worn.seen == seen && readsAsKnown(word, chunk, worn.printed)) return true;
    }
    return false;
}

// Small letters, perhaps behind a capital, with marks around them.
bool isLongWord(const WordChunk& word) {
    constexpr int fewest = 5;
    int letters = 0;
    for (const SChunk& chunk : chunksOf(word)) {
        if (!chunk.guesses) return false;
        if (startsWith(*chunk.guesses, Char::Digit)) return false;
        letters += startsWith(*chunk.guesses, Char::Letter);
    }
    return letters >= fewest;
}

}

void restoreWornLetters(WordChunk& word) {
    if (word.passFlags & Pass::Numeric || !isLongWord(word) || isKnown(word)) return;
    if (!restore(word, joinedPairs, anyScore)) restore(word, wornLetters, surelyRead);
}
