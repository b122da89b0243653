#include "classify/languages/CharTables.h"
#include "classify/languages/WordVerification.h"
#include "imaging/Median.h"
#include "imaging/rects/BoxSize.h"
#include "lines/PageLore.h"
#include "lines/proofreading/Passage.h"
#include "lines/punctuation/PunctuationSteps.h"
#include "text/ChunkReadings.h"
#include "text/Ranges.h"
#include "text/TextLine.h"
#include "text/Words.h"

#include <algorithm>
#include <vector>

namespace {

// In thousandths of the capitals' height. A thin 1 stands in the middle of a place as wide as that of other figures,
// which lean away from what stands before their foot in slanted print.
int whiteBetween(const Box& left, const SChunk& right, int capitalHeight, bool areSlanted) {
    const int place = centreColumn(right.box) - 7 * capitalHeight / 20;
    const int start = std::min(right.box.left, place) - (areSlanted ? capitalHeight / 8 : 0);
    return 1000 * ((beginsWith(&right, Char::Digit) ? start : right.box.left) - left.right) / capitalHeight;
}

// A typed comma has a figure's place for itself, with white on both sides.
int whiteBefore(const Box& comma, const Box& figure, int capitalHeight) {
    return 1000 * (comma.left - centreColumn(figure)) / capitalHeight - 400;
}

// Behind the commas of words, as there are blanks. Before the page has shown any, behind words, though these reach
// further into their blanks.
int usualWhite(const TextLine& line, int capitalHeight) {
    constexpr int besideComma = 200;
    std::vector<int>& behindCommas = pageLore().behindCommas;
    std::vector<int> behindWords;
    for (const WordChunk& word : wordsOf(line)) {
        if (!word.next || !beginsWith(word.next->schunks, Char::Letter | Char::Digit)) continue;
        const SChunk *before = nullptr, *last = word.schunks;
        for (; last && last->next; last = last->next) before = last;
        if (!last) continue;
        const int white = whiteBetween(last->box, *word.next->schunks, capitalHeight, isSlanted(*word.next));
        if (beginsWith(last, Char::Letter)) behindWords.push_back(white + besideComma);
        if (isReadAs(*last, ',') && beginsWith(before, Char::Letter)) behindCommas.push_back(white);
    }
    const std::vector<int>& known = behindCommas.empty() ? behindWords : behindCommas;
    return known.empty() ? 0 : medianOf(known);
}

// "7,394", but not in "bolts, 7, 394"
bool mayBeThousands(const WordChunk& word, const WordChunk& rest) {
    if (word.prev && word.prev->schunks && isReadAs(*lastChunk(*word.prev), ',')) return false;
    int figures = 0;
    for (const SChunk* chunk = rest.schunks; beginsWith(chunk, Char::Digit); chunk = chunk->next) ++figures;
    return figures == 3;
}

}

void Ln_SettleNumberCommas(TextLine& line) {
    std::vector<WordChunk*> words;
    for (WordChunk& word : wordsOf(line))
        if (word.schunks && !(word.wordFlags & Word::Leader)) words.push_back(&word);
    const int capitalHeight = words.empty() ? 0 : int(scaleOf(words).capitalHeight);
    const int usual = capitalHeight ? usualWhite(line, capitalHeight) : 0;
    if (usual <= 0) return;
    for (WordChunk* word = line.firstWord; word; word = word->next)
        for (SChunk* figure = word->schunks; figure && figure->next; figure = figure->next) {
            SChunk* comma = figure->next;
            WordChunk* rest = comma->next ? nullptr : word->next;
            const SChunk* next = rest ? rest->schunks : comma->next;
            if (!beginsWith(figure, Char::Digit) || !isReadAs(*comma, ',') || !beginsWith(next, Char::Digit)) continue;
            const int white = whiteBetween(comma->box, *next, capitalHeight, isSlanted(rest ? *rest : *word));
            const bool hasBlank =
                20 * white > 11 * usual && 2 * white > 5 * whiteBefore(comma->box, figure->box, capitalHeight);
            if (rest ? hasBlank || !mayBeThousands(*word, *rest) : !hasBlank) continue;
            if (rest)
                Wc_JoinTwoKeepFont(word, rest);
            else
                Lex_CheckAnew(*Wc_PartAfter(*word, *comma));
            Lex_CheckAnew(*word);
        }
}
