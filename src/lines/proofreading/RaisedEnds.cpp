#include "lines/proofreading/RaisedEnds.h"

#include "classify/languages/WordVerification.h"
#include "engine/PageGeometry.h"
#include "engine/PageImage.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/rects/BoxSize.h"
#include "text/ChunkReadings.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/SegmentChunk.h"
#include "text/Signs.h"
#include "text/Words.h"

#include <algorithm>
#include <ranges>
#include <utility>

namespace {

constexpr uint32_t shifted = Mark::Raised | Mark::Lowered;

int lowestRaised(int baseRow, float capitalHeight) { return baseRow - int(capitalHeight / 4) - 1; }

// The last column of it that isn't raised: a comma may have been read as one sign with the bracket behind it. But a
// quotation mark is whole.
int lastColumnOnLine(const SChunk& chunk, int lowestRaised) {
    if (chunk.box.bottom <= lowestRaised || !Box_Contains(wholeOf(Eng_Page()), chunk.box)) return chunk.box.right;
    const Bitmap ink = partOf(Eng_PageImage(), chunk.box);
    int last = ink.width - 1;
    for (int x = last; x > 0; --x) {
        const Box column{.left = x, .top = 0, .right = x, .bottom = ink.height - 1};
        const int lowest = Bm_InkBounds(partOf(ink, column)).bottom;
        if (chunk.box.top + lowest > lowestRaised) break;
        if (lowest < 0) last = x - 1;
    }
    return chunk.box.left + last;
}

void partChunkAfter(SChunk& chunk, int column) {
    SChunk* rest = Sc_Alloc();
    rest->box = chunk.box;
    rest->box.left = column + 1;
    rest->next = std::exchange(chunk.next, rest);
    chunk.box.right = column;
}

bool isLetter(const SChunk& chunk) { return beginsWith(&chunk, Char::Letter); }

// In heights of a capital on the line: a raised e is lower, a raised l higher.
constexpr float highestLow = 0.58F;

// "er", but not "th"
bool areLowLetters(SChunk& first, float capitalHeight) {
    return std::ranges::all_of(LinkedRange(&first), [&](const SChunk& chunk) {
        return isLetter(chunk) && float(Box_Height(chunk.box)) <= highestLow * capitalHeight;
    });
}

// Letters so small may have been read as anything, but not surely.
constexpr int readsBadly = 200;
bool mayBeLetter(const SChunk& chunk) { return isLetter(chunk) || bestScore(chunk) < readsBadly; }
bool isClearLetter(const SChunk& chunk) { return isLetter(chunk) && bestScore(chunk) >= readsBadly; }

bool isQuotationMark(const SChunk& chunk) {
    const int code = Sign::straightForm(uint8_t(firstCharacter(&chunk)));
    return code == '\'' || code == '"';
}

// Quotation marks hang higher than letters, or are lower.
bool isLikeQuote(const Box& box, int baseRow, float capitalHeight) {
    return float(baseRow - box.bottom) >= 0.6F * capitalHeight && float(Box_Height(box)) <= 0.43F * capitalHeight;
}

// Behind it stand signs above the line that are too large for mere marks. A digit, or the end of "10th", reads well
// where it is, and so does a letter that has lost its foot; but low letters, as in "1er", don't, nor does what stands
// behind a single letter, as in "Mlle".
SChunk* findLastOnLine(const WordChunk& word, int baseRow, float capitalHeight) {
    constexpr float narrowest = 0.85F; // in heights of a capital: "[1]"
    const int lowest = lowestRaised(baseRow, capitalHeight);
    const auto isRaised = [&](const SChunk& chunk) {
        return chunk.box.bottom <= lowest && !isQuotationMark(chunk) &&
               (isLetter(chunk) || 2 * float(Box_Height(chunk.box)) > capitalHeight ||
                (mayBeLetter(chunk) && !isLikeQuote(chunk.box, baseRow, capitalHeight)));
    };
    SChunk* last = nullptr;
    for (SChunk& chunk : chunksOf(word))
        if (!isRaised(chunk)) last = &chunk;
    if (!last || !last->next) return nullptr;
    const bool isEnding = (beginsWith(last, Char::Letter | Char::Digit) || isReadAs(*last, '.')) &&
                          std::ranges::all_of(LinkedRange(last->next), mayBeLetter);
    const bool isOfTitle = isEnding && last == word.schunks && isClearLetter(*last);
    if (isEnding && !isOfTitle && !areLowLetters(*last->next, capitalHeight)) return nullptr;
    const int column = lastColumnOnLine(*last, lowest);
    // "1er" and "1.ª", not "st"
    const bool mayBeNarrow = isOfTitle || (isEnding && isOneOf("ae", firstCharacter(lastChunk(word))));
    if (!mayBeNarrow && float(word.box.right - column) <= narrowest * capitalHeight) return nullptr;
    if (column < last->box.right) partChunkAfter(*last, column);
    return last;
}

// The digits stand on the new line. Brackets reach below it, and may have been read as a 1.
void markAlone(WordChunk& raised) {
    const auto bottomOf = [](const SChunk& chunk) { return chunk.box.bottom; };
    const int base = std::ranges::min(chunksOf(raised) | std::views::transform(bottomOf));
    for (SChunk& chunk : chunksOf(raised)) {
        const bool isBelow = 10 * (chunk.box.bottom - base) > Box_Height(raised.box);
        if (chunk.guesses) chunk.guesses->marks = (chunk.guesses->marks & ~shifted) | (isBelow ? Mark::Lowered : 0);
    }
}

}

bool isEndOfTitle(const WordChunk& word) {
    return word.wordFlags & Word::Raised && word.prev && isClearLetter(*word.prev->schunks) &&
           !word.prev->schunks->next && std::ranges::any_of(chunksOf(word), mayBeLetter);
}

bool partRaisedEnd(WordChunk& word, int baseRow, float capitalHeight) {
    SChunk* last = findLastOnLine(word, baseRow, capitalHeight);
    if (!last) return false;
    WordChunk& raised = *Wc_PartAfter(word, *last);
    raised.wordFlags |= Word::Raised;
    markAlone(raised);
    return true;
}

bool partRaisedStart(WordChunk& word, int baseRow, float capitalHeight) {
    const auto isRaised = [=](const SChunk& chunk) { return chunk.box.bottom <= lowestRaised(baseRow, capitalHeight); };
    SChunk* last = nullptr;
    for (SChunk& chunk : chunksOf(word)) {
        if (!isRaised(chunk) || !beginsWith(&chunk, Char::Digit)) break;
        last = &chunk;
    }
    const SChunk* first = last ? last->next : nullptr;
    const bool isWord = first && isLetter(*first) && first->next && isLetter(*first->next); // but "14C"
    if (!isWord || isRaised(*first)) return false;
    Lex_CheckAnew(*Wc_PartAfter(word, *last));
    word.wordFlags |= Word::Raised | Word::BeforeWord;
    markAlone(word);
    return true;
}

// Its digits are lower than the brackets around them, which may have been read with these as one letter.
float capitalHeightOfRaised(const WordChunk& raised, float capitalHeight) {
    constexpr float ofBracket = 0.8F, ofSmallLetters = 1.45F;
    const int whole = Box_Height(raised.box);
    int lowest = whole;
    bool isNumber = true;
    for (const SChunk& chunk : chunksOf(raised)) {
        if (2 * Box_Height(chunk.box) > whole) lowest = std::min(lowest, Box_Height(chunk.box));
        isNumber = isNumber && beginsWith(&chunk, Char::Digit);
    }
    if (areLowLetters(*raised.schunks, capitalHeight)) return ofSmallLetters * float(lowest);
    if (isEndOfTitle(raised)) return float(whole) * (float(whole) <= highestLow * capitalHeight ? ofSmallLetters : 1);
    return 10 * lowest > 9 * whole && !isNumber ? ofBracket * float(whole) : float(lowest);
}

void joinRaisedEnds(TextLine& line) {
    for (WordChunk *word = line.firstWord, *next; word; word = next) {
        next = word->next;
        if (!(word->wordFlags & Word::Raised)) continue;
        const bool isEnd = word->prev && !(word->wordFlags & Word::BeforeWord); // the network may drop the word before
        word->wordFlags &= ~uint32_t(Word::Raised | Word::BeforeWord);
        for (SChunk& chunk : chunksOf(*word))
            if (chunk.guesses) chunk.guesses->marks = (chunk.guesses->marks & ~shifted) | Mark::Raised;
        if (isEnd) Wc_JoinTwoKeepFont(word->prev, word);
    }
}
