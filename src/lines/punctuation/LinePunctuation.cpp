/*
 * Runs the punctuation steps over one line. Words are joined and parted first, so that the steps
 * for single words work on the new division. Steps that look at the line's end or at several words
 * follow.
 */
#include "classify/languages/CharLookups.h"
#include "classify/languages/LanguageSets.h"
#include "lines/flow/LaterPasses.h"
#include "lines/heights/ZoneReadings.h"
#include "lines/punctuation/PunctuationSteps.h"
#include "text/Ranges.h"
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
    // A single word with text keeps the flags and fonts of the whole run, as nothing is changed
    // before this loop is through.
    for (; end && isDropCapital(end); end = end->next) {
        if (hasText(*end)) return;
    }
    for (WordChunk* word = first; word != end; word = word->next) {
        word->passFlags &= ~Pass::DropCapital;
        word->fontNumber = end ? end->fontNumber : 0;
    }
}

void Ln_PunctuationPass(TextLine& line) {
    Lang_SelectRegionCharSet(line.firstWord);
    const int letterWidth = line.metrics.charWidth;
    Ln_JoinFinishedWords(line);
    Ln_PartFinishedWords(line);
    Ln_SettleTypewrittenStops(line);
    for (WordChunk& word : wordsOf(line)) {
        Ln_MakePercentSigns(word);
        // Three quarters of a letter's width, each part rounded down: 23 gives 5 + 11 = 16, not
        // 17.
        Ln_NormaliseQuotes(word, letterWidth / 4 + letterWidth / 2);
        Ln_MergeDashes(word, letterWidth);
        Ln_MarkUnderlinedWord(word);
    }
    // Looks for a plain '-' at the end of the last word, so the dashes must have been settled by
    // the loop above.
    Ln_SoftenLineEndHyphen(line);
    Ln_MakeUnderscoreWords(line);
    Ln_LeadingSymbolRunFont(line);
}
