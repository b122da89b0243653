#include "classify/languages/CharTables.h"
#include "classify/languages/WordVerification.h"
#include "imaging/rects/BoxSize.h"
#include "lines/proofreading/Passage.h"
#include "lines/punctuation/FinishedChunks.h"
#include "lines/punctuation/PunctuationSteps.h"
#include "text/ChunkReadings.h"
#include "text/Ranges.h"
#include "text/TextLine.h"
#include "text/Words.h"

#include <algorithm>
#include <ranges>
#include <vector>

namespace {

struct Place {
    int left, right;
};

// A thin 1 stands in the middle of a place as wide as that of other figures.
Place placeOf(const Box& figure) {
    const int middle = centreColumn(figure), half = Box_Height(figure) * 3 / 10;
    return {std::min(figure.left, middle - half), std::max(figure.right, middle + half)};
}

struct NumberComma {
    WordChunk* word;
    SChunk *before, *comma, *behind; // figures on both sides, though the one behind may begin the next word

    // None where they touch: the box of the comma then holds the figure, too.
    int whiteBefore() const { return std::max(comma->box.left - placeOf(before->box).right, 0); }
    int whiteBehind() const { return placeOf(behind->box).left - comma->box.right; }
    bool isBeforeShortNumber() const {
        return !beginsWith(behind->next, Char::Digit) || !beginsWith(behind->next->next, Char::Digit);
    }
    // "1,050": no number of a list begins so.
    bool isWithinNumber() const { return isReadAs(*behind, '0') && beginsWith(behind->next, Char::Digit); }
};

using NumberCommas = std::vector<NumberComma>;

// With nothing but figures between them, from left to right.
std::vector<NumberCommas> listsOf(TextLine& line) {
    std::vector<NumberCommas> lists(1);
    SChunk *before = nullptr, *last = nullptr;
    WordChunk* wordOfLast = nullptr;
    for (WordChunk& word : wordsOf(line))
        for (SChunk& chunk : chunksOf(word)) {
            const bool isFigure = beginsWith(&chunk, Char::Digit), isBehindComma = last && isReadAs(*last, ',');
            if (isFigure && isBehindComma && beginsWith(before, Char::Digit))
                lists.back().push_back({wordOfLast, before, last, &chunk});
            else if (!(isFigure && wordOfLast == &word) && !isReadAs(chunk, ',') && !lists.back().empty())
                lists.emplace_back();
            before = last;
            last = &chunk;
            wordOfLast = &word;
        }
    return lists;
}

// "75,3" or "1,234,567". Three figures follow each mark of thousands.
bool mayBeNumber(const NumberCommas& commas) {
    return commas.size() == 1 || std::ranges::none_of(commas, &NumberComma::isBeforeShortNumber);
}

// The white is alike on both sides of a comma within a number, but slanted figures lean over it from the left, and a
// typed one has a figure's place for itself. A single comma tells less than several.
bool haveBlanks(const NumberCommas& commas, Words line) {
    int before = 0, behind = 0;
    for (const NumberComma& comma : commas) {
        before += comma.whiteBefore();
        behind += comma.whiteBehind();
    }
    const int count = int(commas.size());
    const auto isWider = [capitalHeight = scaleOf(line).capitalHeight](int white, int twentieths) {
        return float(20 * white) > float(twentieths) * capitalHeight;
    };
    if (!mayBeNumber(commas)) return isWider(behind - before, 3 * count + 2);
    const bool leans = std::ranges::any_of(line, [](const WordChunk* word) { return isSlanted(*word); });
    return isWider(behind - before, (leans ? 7 : 3) * count + 2) && !isWider(before, 6 * count);
}

}

void Ln_PartListedNumbers(TextLine& line) {
    std::vector<WordChunk*> words;
    for (WordChunk& word : wordsOf(line))
        if (word.schunks && !(word.wordFlags & Word::Leader)) words.push_back(&word);
    for (const NumberCommas& list : listsOf(line)) {
        if (list.empty() || std::ranges::any_of(list, &NumberComma::isWithinNumber) || !haveBlanks(list, words))
            continue;
        // From the last one on, as what stands behind a blank becomes a new word.
        for (const NumberComma& comma : list | std::views::reverse)
            if (comma.comma->next)
                for (WordChunk* part : {comma.word, Wc_PartAfter(*comma.word, *comma.comma)}) Lex_CheckAnew(*part);
    }
}
