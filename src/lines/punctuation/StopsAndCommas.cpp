#include "classify/languages/LexiconConstants.h"
#include "classify/referencelines/ReferenceLines.h"
#include "imaging/rects/BoxSize.h"
#include "lines/MonthNames.h"
#include "lines/punctuation/PunctuationSteps.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"

#include <string>
#include <string_view>

namespace {

// A point stands on the baseline. What is left of a comma's tail in thin print hangs below it.
bool hangsBelowLine(const SChunk& chunk, const Estimate& estimate) {
    int trust = 0, smallTrust = 0;
    const int x = (chunk.box.left + chunk.box.right) / 2;
    const int base = Est_ValueAt(RefLine::Base, estimate, x, trust);
    const int xHeight = base - Est_ValueAt(RefLine::SmallTop, estimate, x, smallTrust);
    if (!trust || !smallTrust || xHeight <= 0) return false;
    return Box_Height(chunk.box) > Box_Width(chunk.box) && 8 * (chunk.box.bottom - base) >= xHeight;
}

// Surely a word of small letters: an i or l may be an I, and a sign inside belongs to an address.
bool isSmallWord(const WordChunk& word) {
    if (!word.schunks || isReadAs(*word.schunks, 'i') || isReadAs(*word.schunks, 'l')) return false;
    for (const SChunk& chunk : chunksOf(word)) {
        if (!chunk.guesses) return false;
        if (startsWith(*chunk.guesses, Char::Small)) continue;
        return &chunk != word.schunks && !chunk.next && startsWith(*chunk.guesses, Char::Sign);
    }
    return true;
}

// Abbreviations that are words or parts of names, too.
bool isShortForm(std::string_view word) {
    constexpr std::string_view forms =
        " adj adv al art ave chap cf co ed eds est etc ex fig gen in inc jan lib mar max mid min mt "
        "no nos op pat pop pp pt ref rev sat sec st sun tab tel vol vs ";
    return word.size() < 2 || forms.find(" " + std::string(word) + " ") != forms.npos;
}

// A known word and no abbreviation, perhaps with a mark before or behind it.
bool endsKnownWord(const WordChunk& word, const SChunk& mark) {
    constexpr int longestShortForm = 3, longestWithCapital = 4;
    std::string text;
    int letters = 0, capitals = 0;
    bool isOver = false;
    for (const SChunk* chunk = word.schunks; chunk != &mark; chunk = chunk->next) {
        if (!chunk->guesses) return false;
        const bool isLetter = startsWith(*chunk->guesses, Char::Letter);
        if (isOver ? isLetter : !isLetter && !startsWith(*chunk->guesses, Char::Sign)) return false;
        isOver = letters && !isLetter;
        letters += isLetter;
        if (isLetter) text += nameOf(*chunk->guesses);
        capitals += startsWith(*chunk->guesses, Char::Capital);
    }
    const bool isLong = letters > (capitals ? longestWithCapital : longestShortForm);
    return (isLong || (!capitals && !isShortForm(text))) && word.passFlags & Pass::InLexicon;
}

// Nothing but a quotation mark or a bracket follows.
bool isLastMark(const SChunk& mark) {
    return !mark.next || (!mark.next->next && !isReadAs(*mark.next, ',') && mark.next->guesses &&
                          startsWith(*mark.next->guesses, Char::Sign));
}

int digitsFrom(const SChunk* chunk) {
    int digits = 0;
    for (; beginsWith(chunk, Char::Digit); chunk = chunk->next) ++digits;
    return digits;
}

// A worn comma keeps some of its tail.
bool isRound(const SChunk& mark) { return 5 * Box_Height(mark.box) <= 6 * Box_Width(mark.box); }

// "$12.821": most amounts have two places behind the point. Dividends and prices of fuel have three, but are small.
bool partsThousands(const WordChunk& word, const SChunk& mark) {
    constexpr uint8_t dollar = '$';
    constexpr int group = 3;
    const SChunk* first = word.schunks;
    while (first != &mark && firstCharacter(first) != dollar) first = first->next;
    if (first == &mark || Lang_LexiconConstants().groupingMark() != ',') return false;
    first = first->next;
    const int before = digitsFrom(first);
    const SChunk* behind = first;
    for (int i = 0; i < before; ++i) behind = behind->next;
    if (before == 0 || behind != &mark || digitsFrom(mark.next) != group) return false;
    return before == group || (before < group && !isReadAs(*first, '0') && !isRound(mark));
}

// "July 2. 1975" and "in 1975. but": a sentence doesn't go on like that.
bool followsNumber(const WordChunk& word, const SChunk& mark) {
    constexpr int ofYear = 4;
    if (!word.next || !isLastMark(mark)) return false;
    const SChunk* last = word.schunks;
    while (last->next != &mark) last = last->next;
    if (!digitsFrom(last)) return false;
    const int digits = digitsFrom(word.schunks);
    if (digits <= 2 && isMonth(word.prev)) return digitsFrom(word.next->schunks) == ofYear;
    return digits != 1 && digits != 2 && word.next->passFlags & Pass::InLexicon && isSmallWord(*word.next);
}

}

void Ln_TellCommasFromStops(TextLine& line) {
    for (WordChunk& word : wordsOf(line)) {
        if (word.wordFlags & Word::Leader) continue;
        for (SChunk& chunk : chunksOf(word)) {
            if (!isReadAs(chunk, '.') || &chunk == word.schunks || (chunk.next && isReadAs(*chunk.next, ','))) continue;
            const bool goesOn = word.next && isSmallWord(*word.next) && isLastMark(chunk) && endsKnownWord(word, chunk);
            if (goesOn || partsThousands(word, chunk) || followsNumber(word, chunk) ||
                (line.estimate && hangsBelowLine(chunk, *line.estimate)))
                Lex_SetGuessCode(chunk.guesses, ',');
        }
    }
}
