#include "lines/punctuation/PunctuationSteps.h"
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
