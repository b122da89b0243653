/*
 * On a page of the Cyrillic code page, settles whether a word's first sign, read as 3, З or з, is
 * the figure or the capital letter, by what follows it and by initials in the neighbouring words.
 */
#include "classify/languages/CharTables.h"
#include "lines/punctuation/PunctuationSteps.h"
#include "text/ChunkReadings.h"

namespace {

constexpr std::string_view three = "3\xC7\xE7"; // З, з

bool isLone(const WordChunk* word, uint32_t kind) {
    return word && beginsWith(word->schunks, kind) && !beginsWith(word->schunks->next, Char::Letter | Char::Digit);
}

bool isInitial(const WordChunk* word) {
    return isLone(word, Char::Capital) && word->schunks->next && isReadAs(*word->schunks->next, '.');
}

// The house "3а", and not the preposition, which no mark follows.
bool isHouse(const SChunk* sign) {
    const SChunk* letter = sign->next;
    return beginsWith(sign, Char::Capital) && letter && isReadAs(*letter, '\xE0') && letter->next &&
           isOneOf(",.;)", firstCharacter(letter->next));
}

} // namespace

void Ln_ReadCyrillicThrees(TextLine& line) {
    if (Lang_CodePage() != WindowsPage::Cyrillic) return;
    for (const WordChunk& word : wordsOf(line)) {
        SChunk* sign = word.schunks;
        if (!sign || !isOneOf(three, firstCharacter(sign))) continue;
        if (!isLone(&word, Char::Letter | Char::Digit) && !isHouse(sign)) continue;
        const bool hasStop = sign->next && isReadAs(*sign->next, '.');
        // A line may begin with "3. А. С. Пушкин".
        const bool isName = hasStop && word.prev && (isInitial(word.prev) || isInitial(word.next));
        // A stop with no initial beside it proves nothing, so such a "3." keeps the reading it
        // has. In "А. 3." the word before is an initial, and the sign becomes З. Without a stop it
        // becomes 3.
        if (isName || !hasStop) Lex_SetGuessCode(sign->guesses, uint8_t(isName ? three[1] : three[0]));
    }
}
