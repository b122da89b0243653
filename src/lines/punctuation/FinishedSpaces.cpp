#include "classify/languages/WordVerification.h"
#include "imaging/Median.h"
#include "imaging/rects/BoxSize.h"
#include "lines/PageLore.h"
#include "lines/proofreading/Passage.h"
#include "lines/punctuation/FinishedChunks.h"
#include "lines/punctuation/PunctuationSteps.h"
#include "text/ChunkReadings.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/Words.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace {

int gapBehind(const SChunk& left) { return left.next->box.left - left.box.right - 1; }

float capitalHeightOf(const TextLine& line) {
    std::vector<WordChunk*> words;
    for (WordChunk& word : wordsOf(line))
        if (word.schunks) words.push_back(&word);
    return words.empty() ? 0 : scaleOf(words).capitalHeight;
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
    if (!words.empty() && letters.size() > words.size()) pageLore().spaces = {capitalHeightOf(line), medianOf(words)};
    const int usual = letters.empty() ? 0 : std::max(medianOf(letters), 0);
    return {usual, words.empty() ? usual + 2 * line.metrics.charWidth / 3 : medianOf(words)};
}

// "7 8 9" in a line of its own: the only gaps are as wide as the spaces of the text above. Those beside a 1 may be,
// too, but figures of one number are narrower than high.
bool isRowOfFigures(const TextLine& line, int gap) {
    const auto isFigure = [](const SChunk& chunk) { return beginsWith(&chunk, Char::Digit); };
    const auto& above = pageLore().spaces;
    const WordChunk* word = line.firstWord;
    if (!word || word->next || !std::ranges::all_of(chunksOf(*word), isFigure)) return false;
    const float capitalHeight = capitalHeightOf(line);
    const auto areClose = [&](const SChunk& left) {
        return left.next && float(centreColumn(left.next->box) - centreColumn(left.box)) < capitalHeight;
    };
    if (std::ranges::any_of(chunksOf(*word), areClose)) return false;
    return 5 * gap >= 4 * above.width && 8 * std::abs(capitalHeight - above.capitalHeight) <= capitalHeight;
}

// What stands in brackets is no part of the word before, except a short ending: "licence(s)".
bool opensBracket(const SChunk& left) {
    constexpr int longestEnding = 4;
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
        const int white = left.next ? gapBehind(left) - usual.letters : 0;
        if (white <= 0) continue;
        if (opensBracket(left) ? 9 * white >= Box_Height(left.box) : mayStandApart(left) && 10 * white >= 9 * space)
            return &left;
    }
    return nullptr;
}

SChunk* findGap(const WordChunk& word, int least) {
    for (SChunk& left : chunksOf(word))
        if (left.next && gapBehind(left) >= least) return &left;
    return nullptr;
}

// On a typewriter, a speck that was taken for a letter at first leaves its place empty.
SChunk* findEmptyPlace(const WordChunk& word, const LetterGrid& grid) {
    for (SChunk& left : chunksOf(word))
        if (left.next && grid.firstPlace(left.next->box) > grid.lastPlace(left.box) + 1) return &left;
    return nullptr;
}

}

void Ln_PartFinishedWords(TextLine& line) {
    const LetterGrid& grid = line.metrics.grid;
    if (grid && line.metrics.isLetterSpaced) return;
    const UsualGaps usual = usualGapsOf(line);
    const bool isRow = !grid && isRowOfFigures(line, usual.letters);
    for (WordChunk& word : wordsOf(line)) {
        if (word.wordFlags & Word::Leader) continue;
        SChunk* last = grid    ? findEmptyPlace(word, grid)
                       : isRow ? findGap(word, usual.letters / 2)
                               : findSpace(word, usual);
        if (!last) continue;
        for (WordChunk* part : {&word, Wc_PartAfter(word, *last)})
            part->passFlags = (part->passFlags & ~uint32_t(Pass::InLexicon)) |
                              (Lex_CheckWordCopy(part, Visit::Last) & Pass::InLexicon);
    }
}
