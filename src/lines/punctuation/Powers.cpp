#include "classify/languages/CharTables.h"
#include "classify/languages/LanguageSets.h"
#include "lines/punctuation/PunctuationSteps.h"
#include "text/ChunkReadings.h"

namespace {

// Behind a number and the one or two letters of a unit. Behind other words it is the number of a note.
void readPower(WordChunk& word) {
    constexpr int longestUnit = 2;
    bool isBehindNumber = word.prev && beginsWith(lastChunk(*word.prev), Char::Digit);
    int letters = 0;
    for (SChunk& chunk : chunksOf(word)) {
        const int code = firstCharacter(&chunk);
        const bool isRaised = chunk.guesses && chunk.guesses->marks & Mark::Raised;
        if (isRaised && (code == '2' || code == '3') && isBehindNumber && letters && letters <= longestUnit &&
            !beginsWith(chunk.next, Char::Letter | Char::Digit)) {
            Lex_SetGuessCode(chunk.guesses, Lang_CodeOf(code == '2' ? u'²' : u'³'));
            chunk.guesses->marks &= ~uint32_t(Mark::Raised);
            return;
        }
        isBehindNumber = isBehindNumber || beginsWith(&chunk, Char::Digit);
        letters = beginsWith(&chunk, Char::Small) ? letters + int(nameOf(*chunk.guesses).size()) : 0;
    }
}

}

void Ln_ReadPowers(TextLine& line) {
    if (!line.firstWord || !Lang_GetZoneCharFilter(line.firstWord->region).empty()) return;
    for (WordChunk& word : wordsOf(line)) readPower(word);
}
