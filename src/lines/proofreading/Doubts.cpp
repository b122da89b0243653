#include "lines/proofreading/Doubts.h"

#include "engine/PageImage.h"
#include "imaging/Median.h"
#include "imaging/bitmap/BitCounts.h"
#include "imaging/rects/BoxSize.h"
#include "lines/proofreading/FirstReading.h"
#include "lines/proofreading/TouchingLetters.h"
#include "text/ChunkReadings.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/Words.h"

#include <algorithm>
#include <string_view>

namespace {

// "You" for "YOU"
bool looksLikeCapital(const SChunk& chunk, const SChunk& first) {
    return Lang_CaseTwin(firstCharacter(&chunk)) && beginsWith(&chunk, Char::Small) &&
           beginsWith(&first, Char::Capital) && 10 * Box_Height(chunk.box) > 9 * Box_Height(first.box);
}

// A stop may hide under the last letter or touch its foot, and a worn comma may have been taken for a stop. Other ends
// make other known words, too: "will" and "wilt".
bool mayEndOtherwise(const WordChunk& word) {
    constexpr int sureOfEnd = 940, sureOfOther = 850;
    constexpr std::string_view besideStop = ".FPTVWYfkrtvwy";
    const SChunk& last = *lastChunk(word);
    const int sure = isOneOf(besideStop, firstCharacter(&last)) ? sureOfEnd : sureOfOther;
    return &last != word.schunks && bestScore(last) < sure;
}

// No lexicon vouches for marks and names, or for the case of a letter, and still less for numbers: where a point
// touches a digit, another number is left, which looks as good.
bool isUnsure(const WordChunk& word) {
    constexpr int sureOfKnown = 650, sureOfOther = 930, sureOfSign = 900;
    const auto isUnsureSign = [&](const SChunk& chunk) {
        const bool hasCaseTwin = &chunk == word.schunks && Lang_CaseTwin(firstCharacter(&chunk));
        return ((hasCaseTwin || !beginsWith(&chunk, Char::Letter)) && bestScore(chunk) < sureOfSign) ||
               (beginsWith(&chunk, Char::Digit) && word.schunks->next) || looksLikeCapital(chunk, *word.schunks);
    };
    return word.confidence < (isKnownWord(word) && !word.lexiconFlags ? sureOfKnown : sureOfOther) ||
           mayEndOtherwise(word) || std::ranges::any_of(chunksOf(word), isUnsureSign);
}

// Clear letters say nothing of narrow blanks between them: "PARKEWENTLING"
bool mayHoldBlank(const WordChunk& word) {
    std::vector<int> gaps;
    for (const SChunk& chunk : chunksOf(word))
        if (chunk.next) gaps.push_back(chunk.next->box.left - chunk.box.right - 1);
    if (isKnownWord(word) || gaps.empty()) return false;
    const int widest = *std::ranges::max_element(gaps);
    return 4 * widest > Box_Height(word.box) && widest > 2 * medianOf(gaps);
}

// In it or beside it: a stop or an apostrophe may have been taken for dirt.
bool hasInkLeftOver(const WordChunk& word) {
    constexpr int partsOfSquare = 250; // a stop fills more than one such part of a square as high as the word
    const Bitmap& page = Eng_PageImage();
    const int height = Box_Height(word.box);
    const int before = word.prev ? word.prev->box.right + 1 : 0, behind = word.next ? word.next->box.left : page.width;
    const int left = std::max(std::clamp(before, word.box.left - height / 2, word.box.left), 0);
    const int right = std::min(std::clamp(behind - 1, word.box.right, word.box.right + height / 2), page.width - 1);
    int64_t ink = 0;
    for (int y = std::max(word.box.top, 0); y <= std::min(word.box.bottom, page.height - 1) && left <= right; ++y)
        ink += inkInRange(page.row(y), left, right);
    for (const SChunk& chunk : chunksOf(word)) ink -= chunk.ink;
    return partsOfSquare * ink > int64_t(height) * height;
}

// Where all figures are equally wide, there is white beside a 1.
int blankBehind(const WordChunk& word) {
    const bool isOne = isReadAs(*lastChunk(word), '1');
    return word.next->box.left - word.box.right - 1 - (isOne ? Box_Height(lastChunk(word)->box) / 6 : 0);
}

std::vector<bool> doubtfulWords(Words row) {
    std::vector<bool> doubtful;
    std::vector<int> blanks;
    for (const WordChunk* word : row) {
        doubtful.push_back(isUnsure(*word) || mayHoldBlank(*word) || hasInkLeftOver(*word) || hidesKnownWord(*word));
        if (word != row.back()) blanks.push_back(blankBehind(*word));
    }
    const int usualBlank = blanks.empty() ? 0 : medianOf(blanks);
    for (size_t i = 0; i < blanks.size(); ++i)
        if (5 * blanks[i] < 3 * usualBlank) doubtful[i] = doubtful[i + 1] = true;
    return doubtful;
}

// Little can be told of a few letters alone, and a bad word may be a piece of the next one.
bool needsNeighbours(const WordChunk& word) {
    constexpr int few = 3, bad = 500, good = 900;
    return word.confidence < (Wc_CountSChunks(&word) <= few ? good : bad);
}

}

std::vector<Words> doubtfulPassages(Words row) {
    const std::vector<bool> doubtful = doubtfulWords(row);
    std::vector<Words> passages;
    size_t first = 0, end = 0;
    for (size_t i = 0; i < row.size(); ++i) {
        if (!doubtful[i]) continue;
        const size_t neighbours = needsNeighbours(*row[i]);
        if (passages.empty() || i > end + neighbours) {
            first = i - std::min(i, neighbours);
            passages.emplace_back();
        }
        end = std::min(i + 1 + neighbours, row.size());
        passages.back() = row.subspan(first, end - first);
    }
    return passages;
}
