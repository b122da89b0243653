#include "classify/languages/LexiconConstants.h"
#include "classify/referencelines/ReferenceLines.h"
#include "imaging/rects/BoxSize.h"
#include "lines/MonthNames.h"
#include "lines/chunking/TwinMarks.h"
#include "lines/punctuation/PunctuationSteps.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/Signs.h"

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

// Nothing but quotation marks or a bracket follows. Double marks may still be two strokes.
bool isLastMark(const SChunk& mark) {
    const SChunk* last = mark.next;
    while (last && last->next && isQuoteStroke(*last)) last = last->next;
    return !last || (!last->next && !isReadAs(*last, ',') && last->guesses && startsWith(*last->guesses, Char::Sign));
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

// "July 2. 1975", "in 1975. 1976" and "in 1975. but": a sentence doesn't go on like that.
bool followsNumber(const WordChunk& word, const SChunk& mark) {
    constexpr int ofYear = 4;
    if (!word.next || !isLastMark(mark)) return false;
    const SChunk* last = word.schunks;
    while (last->next != &mark) last = last->next;
    if (!digitsFrom(last)) return false;
    const int digits = digitsFrom(word.schunks);
    if (digits <= 2 && isMonth(word.prev)) return digitsFrom(word.next->schunks) == ofYear;
    const bool isClose = word.line && word.next->box.left - word.box.right < 2 * word.line->metrics.charWidth;
    if (digits > 2 && isClose && digitsFrom(word.next->schunks)) return true;
    return digits != 1 && digits != 2 && word.next->passFlags & Pass::InLexicon && isSmallWord(*word.next);
}

bool isDash(const SChunk& chunk) { return isReadAs(chunk, '-') || Sign::isDash(firstCharacter(&chunk)); }

std::string lettersFrom(const SChunk* chunk) {
    std::string text;
    for (; chunk && chunk->guesses && startsWith(*chunk->guesses, Char::Letter); chunk = chunk->next)
        text += nameOf(*chunk->guesses);
    return text;
}

// Capitals inside a sentence are names, but none of these. Headings have more small words with capitals: "And", "Of".
bool startsSentence(const SChunk* first) {
    constexpr std::string_view words =
        " About After All Are Before But Can Did Do He Her His How If In Is It My No Not "
        "Our She So That The Their Then There These They This Those Under We Were What "
        "When Where Which Who Why You Your ";
    const std::string word = lettersFrom(first);
    return !word.empty() && words.find(" " + word + " ") != words.npos;
}

// "Scope.--The", "not. About" and "No. 33".
bool endsLikeStop(const WordChunk& word, const SChunk& mark) {
    const SChunk* behind = mark.next;
    while (behind && isDash(*behind)) behind = behind->next;
    if (behind != mark.next) return behind && behind->guesses && startsWith(*behind->guesses, Char::Capital);
    if (!word.next || !isLastMark(mark)) return false;
    return startsSentence(word.next->schunks) ||
           (lettersFrom(word.schunks) == "No" && digitsFrom(word.next->schunks) > 0);
}

// In small print a stop with a burr looks like a comma, but is hardly higher than wide.
bool mayBeStop(const SChunk& mark, const TextLine& line) {
    const bool hangs = line.estimate && hangsBelowLine(mark, *line.estimate);
    return !hangs && 2 * Box_Height(mark.box) <= 3 * Box_Width(mark.box);
}

}

void Ln_TellCommasFromStops(TextLine& line) {
    for (WordChunk& word : wordsOf(line)) {
        if (word.wordFlags & Word::Leader) continue;
        const SChunk* before = nullptr;
        for (SChunk& chunk : chunksOf(word)) {
            const bool isInEllipsis = before && isReadAs(*before, '.');
            before = &chunk;
            if (line.metrics.grid && isRound(chunk)) { // the commas of typewriters have long tails
                if (isReadAs(chunk, ',')) Lex_SetGuessCode(chunk.guesses, '.');
                continue;
            }
            if (isReadAs(chunk, ',') && &chunk != word.schunks && endsLikeStop(word, chunk) && mayBeStop(chunk, line)) {
                Lex_SetGuessCode(chunk.guesses, '.');
                continue;
            }
            if (!isReadAs(chunk, '.') || &chunk == word.schunks || isInEllipsis ||
                (chunk.next && isReadAs(*chunk.next, ',')))
                continue;
            const bool goesOn = word.next && isSmallWord(*word.next) && isLastMark(chunk) && endsKnownWord(word, chunk);
            if ((!isRound(chunk) && (goesOn || followsNumber(word, chunk))) || partsThousands(word, chunk) ||
                (line.estimate && hangsBelowLine(chunk, *line.estimate)))
                Lex_SetGuessCode(chunk.guesses, ',');
        }
    }
}
