/*
 * Turns a raised 2 or 3 behind a short unit into ² or ³. readPower gathers the letters directly
 * before the figure and notes whether a digit came earlier in the word or began the last chunk of
 * the word before. It changes one figure per word at most, and zones with a character filter are
 * left alone.
 */
#include "classify/languages/CharTables.h"
#include "classify/languages/LanguageSets.h"
#include "lines/punctuation/PunctuationSteps.h"
#include "text/ChunkReadings.h"
#include "text/Signs.h"

#include <algorithm>
#include <string>
#include <string_view>

namespace {

bool isApostrophe(const SChunk& chunk) { return Sign::straightForm(uint8_t(firstCharacter(&chunk))) == '\''; }

// Of x², m² and km², or behind a number: "30 ft²"
bool isRaisedToPowers(std::string_view letters, bool isBehindNumber) {
    constexpr std::string_view lengths[] = {"mm", "cm", "dm", "km"};
    // "m" passes anywhere and "km" by the list, but "ft" only behind a number. No letters, or
    // three, never pass.
    return letters.size() == 1 || (letters.size() == 2 && (isBehindNumber || std::ranges::count(lengths, letters)));
}

// Behind other words it is the number of a note.
void readPower(WordChunk& word) {
    bool isBehindNumber = word.prev && beginsWith(lastChunk(*word.prev), Char::Digit);
    std::string letters;
    for (SChunk& chunk : chunksOf(word)) {
        const int code = firstCharacter(&chunk);
        const bool isRaised = chunk.guesses && chunk.guesses->marks & Mark::Raised;
        if (isRaised && (code == '2' || code == '3') && isRaisedToPowers(letters, isBehindNumber) &&
            !beginsWith(chunk.next, Char::Letter | Char::Digit)) {
            Lex_SetGuessCode(chunk.guesses, Lang_CodeOf(code == '2' ? u'²' : u'³'));
            chunk.guesses->marks &= ~uint32_t(Mark::Raised);
            return;
        }
        isBehindNumber = isBehindNumber || beginsWith(&chunk, Char::Digit);
        // Anything else empties the run, so that "10" gives no unit; an apostrophe stays in it and
        // makes it longer.
        if (beginsWith(&chunk, Char::Small) || isApostrophe(chunk))
            letters += nameOf(*chunk.guesses);
        else
            letters.clear();
    }
}

}

void Ln_ReadPowers(TextLine& line) {
    if (!line.firstWord || !Lang_GetZoneCharFilter(line.firstWord->region).empty()) return;
    for (WordChunk& word : wordsOf(line)) readPower(word);
}
