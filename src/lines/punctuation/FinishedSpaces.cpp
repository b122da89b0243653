#include "classify/languages/WordVerification.h"
#include "engine/Parameters.h"
#include "imaging/Median.h"
#include "imaging/rects/BoxSize.h"
#include "lines/PageLore.h"
#include "lines/proofreading/FigurePlaces.h"
#include "lines/punctuation/FinishedChunks.h"
#include "lines/punctuation/PunctuationSteps.h"
#include "lines/search/WordSearch.h"
#include "text/ChunkReadings.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/Words.h"

#include <algorithm>
#include <vector>

namespace {

int gapBehind(const SChunk& left) { return left.next->box.left - left.box.right - 1; }

int usualGapIn(const WordChunk& word) {
    std::vector<int> gaps{0};
    for (const SChunk& chunk : chunksOf(word))
        if (chunk.next) gaps.push_back(gapBehind(chunk));
    return medianOf(gaps);
}

struct UsualGaps {
    int letters = 0, words = 0;
};

// A line of one word has spaces like those of its print. A leader begins and ends right beside its neighbours.
UsualGaps usualGapsOf(const TextLine& line) {
    std::vector<int> letters, words;
    for (const WordChunk& word : wordsOf(line)) {
        for (const SChunk& chunk : chunksOf(word))
            if (chunk.next) letters.push_back(gapBehind(chunk));
        if (word.next && !((word.wordFlags | word.next->wordFlags) & Word::Leader))
            words.push_back(word.next->box.left - word.box.right - 1);
    }
    if (letters.size() > words.size() && !words.empty()) pageLore().space = medianOf(words);
    const int usual = letters.empty() ? 0 : std::max(medianOf(letters), 0);
    return {usual, words.empty() ? usual + 2 * line.metrics.charWidth / 3 : medianOf(words)};
}

// What stands in brackets is no part of the word before, except a short ending: "licence(s)". Nor is the sign of a
// column's head: "VOTE %".
bool endsWord(const SChunk& left) {
    constexpr int longestEnding = 4;
    if (beginsWith(&left, Char::Letter) && firstCharacter(left.next) == '%') return true;
    int chunks = 0;
    for (const SChunk* chunk = left.next; chunk; chunk = chunk->next) ++chunks;
    return isText(left) && firstCharacter(left.next) == '(' && chunks > longestEnding;
}

// The white behind a 1 belongs to its own width, that beside a dash to the dash, and few marks stand apart from what
// they close.
bool mayStandApart(const SChunk& left) {
    return !isReadAs(left, "1") && !beginsWith(&left, Char::Hyphen) &&
           !beginsWith(left.next, Char::Hyphen | Char::ClosesWord);
}

// The last chunk before a space that was not seen, or null.
SChunk* findSpace(const WordChunk& word, const UsualGaps& usual) {
    constexpr uint32_t ofCapital = Pass::DropCapital | Pass::JoinedToCapital;
    if (word.passFlags & ofCapital) return nullptr;
    const int space = std::max(usual.words - usual.letters, 2);
    for (SChunk& left : chunksOf(word)) {
        if (!left.next) break;
        const int usualSpace = pageLore().space; // wider on typewriters, too
        if (usualSpace > 0 && 5 * gapBehind(left) >= 4 * usualSpace && areOfTwoNumbers(left, *left.next)) return &left;
        const int white = gapBehind(left) - usual.letters;
        if (white <= 0) continue;
        if (endsWord(left) ? 9 * white >= Box_Height(left.box) : mayStandApart(left) && 10 * white >= 9 * space)
            return &left;
    }
    return nullptr;
}

void partAfter(WordChunk& word, SChunk& last) {
    for (WordChunk* part : {&word, Wc_PartAfter(word, last)}) Lex_CheckAnew(*part);
}

// "ofthe": where known words show a space, less white than usual is one. Compounds and names fall into known words,
// too, but hardly show more white there than between other letters.
void partKnownWords(TextLine& line, const UsualGaps& usual) {
    constexpr uint32_t isKnown = Pass::InLexicon | Pass::Numeric, ofCapital = Pass::DropCapital | Pass::JoinedToCapital;
    for (WordChunk& word : wordsOf(line)) {
        if (word.passFlags & (isKnown | ofCapital) || word.wordFlags & Word::Leader) continue;
        const int letters = std::max(usual.letters, usualGapIn(word)), space = std::max(usual.words - letters, 2);
        for (SChunk* last : Wd_SearchBlanks(word, letters + (2 * space + 4) / 5)) {
            last->guesses->marks |= Mark::EndsWord;
            partAfter(word, *last);
        }
    }
}

// On a typewriter, a speck that was taken for a letter at first leaves its place empty.
SChunk* findEmptyPlace(const WordChunk& word, const LetterGrid& grid) {
    for (SChunk& left : chunksOf(word))
        if (left.next && grid.firstPlace(left.next->box) > grid.lastPlace(left.box) + 1) return &left;
    return nullptr;
}

}

// The white beside a 1 may be as wide as a space, but all figures are narrower than high: within a number, their
// centres are at most 0.94 of their height apart. Only typewriters set them wider, and the 1 and 0 of old-style figures
// are low.
bool areOfTwoNumbers(const SChunk& left, const SChunk& right) {
    const int distance = centreColumn(right.box) - centreColumn(left.box);
    return beginsWith(&left, Char::Digit) && beginsWith(&right, Char::Digit) && !pageLore().hasOldFigures() &&
           20 * distance > 19 * std::max(Box_Height(left.box), Box_Height(right.box));
}

void Ln_PartFinishedWords(TextLine& line) {
    const LetterGrid& grid = line.metrics.grid;
    if (grid && line.metrics.isLetterSpaced) return;
    const UsualGaps usual = usualGapsOf(line);
    for (WordChunk& word : wordsOf(line)) {
        if (word.wordFlags & Word::Leader) continue;
        if (SChunk* last = grid ? findEmptyPlace(word, grid) : findSpace(word, usual)) partAfter(word, *last);
    }
    if (!grid && Eng_GetParam(Param::WordSearch)) partKnownWords(line, usual);
}

namespace {

// The underscore of "APP_DATE" may have been a line to write on until now.
bool areOfOneWord(const WordChunk& left, const WordChunk& right, const FigurePlaces& figures) {
    const SChunk *beforeLast = nullptr, *last = left.schunks;
    for (; last->next; last = last->next) beforeLast = last;
    if (beginsWith(beforeLast, Char::Letter) && isReadAs(*last, '_') && beginsWith(right.schunks, Char::Letter))
        return 5 * (right.box.left - last->box.right) <= Box_Height(right.box);
    return figures.areOfOneNumber(*last, *right.schunks) ||
           (beforeLast && figures.goOnBehind(*beforeLast, *last, *right.schunks));
}

}

void Ln_JoinTornWords(TextLine& line) {
    if (pageLore().hasOldFigures()) return;
    const auto isText = [](const WordChunk& word) { return word.schunks && !(word.wordFlags & Word::Leader); };
    std::vector<WordChunk*> words;
    for (WordChunk& word : wordsOf(line))
        if (isText(word)) words.push_back(&word);
    const FigurePlaces figures(words, true);
    for (WordChunk* word = line.firstWord; word; word = word->next)
        while (isText(*word) && word->next && isText(*word->next) && areOfOneWord(*word, *word->next, figures)) {
            WordChunk* rest = word->next;
            Wc_JoinTwoKeepFont(word, rest);
            Lex_CheckAnew(*word);
        }
}
