/*
 * Settles what the drop capital flags of a line are worth. A run of flagged words without a letter
 * or figure loses the flag and takes the font of the word behind it. A real capital at the line's
 * start and the word that goes on behind it are both flagged as joined, but stay two words.
 */
#include "classify/languages/WordVerification.h"
#include "lines/punctuation/PunctuationSteps.h"
#include "text/ChunkReadings.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/SChunk.h"

#include <algorithm>

namespace {

bool hasText(const WordChunk& word) {
    for (const SChunk& chunk : chunksOf(word)) {
        if (chunk.guesses && std::ranges::any_of(nameOf(*chunk.guesses), [](char code) {
                return Lang_CharHasFlags(uint8_t(code), Char::Letter | Char::Digit);
            }))
            return true;
    }
    return false;
}

// "HE" and "he" may go on behind a T, "Babel" is a word of its own.
bool mayGoOn(const WordChunk& rest) {
    const SChunk* first = rest.schunks;
    return beginsWith(first, Char::Letter) &&
           !(beginsWith(first, Char::Capital) && beginsWith(first->next, Char::Small));
}

} // namespace

void Ln_LeadingSymbolRunFont(TextLine& line) {
    const auto isDropCapital = [](const WordChunk* word) { return bool(word->passFlags & Pass::DropCapital); };
    WordChunk* first = line.firstWord;
    while (first && !isDropCapital(first)) first = first->next;
    WordChunk* end = first;
    for (; end && isDropCapital(end); end = end->next) {
        if (hasText(*end)) return;
    }
    for (WordChunk* word = first; word != end; word = word->next) {
        word->passFlags &= ~Pass::DropCapital;
        word->fontNumber = end ? end->fontNumber : 0;
    }
}

void Ln_JoinDropCapital(TextLine& line) {
    WordChunk *capital = line.firstWord, *rest = capital ? capital->next : nullptr;
    if (!rest || !(capital->passFlags & Pass::DropCapital) || capital->passFlags & Pass::JoinedToCapital) return;
    if (!beginsWith(lastChunk(*capital), Char::Capital) || !mayGoOn(*rest)) return;
    const bool isWord = Lex_CheckWordCopy(capital, Visit::Last) & Pass::InLexicon;
    // A capital that is a word by itself, such as "A", stays apart when the gap is wider than a
    // space: with a wordSpace of 12, a gap of 12 still joins and 13 does not. Other capitals join
    // at any gap.
    if (isWord && rest->box.left - capital->box.right > line.metrics.wordSpace) return;
    for (WordChunk* part : {capital, rest}) part->passFlags |= Pass::JoinedToCapital;
}
