/*
 * Rewrites a small sign behind a number, "n" or "D." as the raised o or a of an ordinal. ringOf
 * decides once for the line which code stands for the o, and 0 ends the step, for the raised a as
 * well. readOrdinal then goes through each word with the two chunks before the current one at
 * hand: neighbours and height choose the candidates, and reading and page pixels tell o from a.
 */
#include "classify/languages/CharTables.h"
#include "classify/languages/LanguageSets.h"
#include "engine/PageImage.h"
#include "imaging/bitmap/BitCounts.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/rects/BoxSize.h"
#include "lines/punctuation/FinishedChunks.h"
#include "lines/punctuation/PunctuationSteps.h"
#include "text/ChunkReadings.h"
#include "text/Ranges.h"
#include "text/Signs.h"
#include "text/TextLine.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace {

constexpr uint8_t raisedA = 0xAA, raisedO = 0xBA;

// How the line writes the ring of "1º", or 0.
uint8_t ringOf(const TextLine& line) {
    std::vector<int> languages;
    if (!line.firstWord || Lang_CodePage() != WindowsPage::Western ||
        !Lang_GetZoneCharFilter(line.firstWord->region).empty())
        return 0;
    Lang_GetZoneLanguages(line.firstWord->region, languages);
    const auto has = [&](int language) { return std::ranges::find(languages, language) != languages.end(); };
    if (has(LanguageNumber::Spanish) || has(LanguageNumber::Portuguese)) return raisedO;
    return has(LanguageNumber::Italian) ? uint8_t(Sign::Degree) : 0;
}

// Old-style figures hang below the line, and a 0 behind them doesn't.
bool isRaisedBehind(const SChunk& before, const SChunk& sign, const TextLine& line) {
    // Rows count downwards, so the smaller one is the higher foot. With the foot at row 100, a
    // sign of height 20 must end at row 95 or above: 4 * 5 >= 20.
    const int foot = std::min(before.box.bottom, line.groupStats.baseRow);
    return line.groupStats.valid && 4 * (foot - sign.box.bottom) >= Box_Height(sign.box);
}

// "1", "1.", "n", "n." and "D."
bool mayHaveOrdinal(const WordChunk& word, const SChunk& before, const SChunk* beforeStop) {
    if (beginsWith(&before, Char::Digit)) return true;
    if (!isReadAs(before, '.')) return &before == word.schunks && isOneOf("nN", firstCharacter(&before));
    return beforeStop && (beginsWith(beforeStop, Char::Digit) || beforeStop == word.schunks);
}

// A small letter, without the line that many faces have below it.
Box letterOf(const Box& sign) {
    bool hasInkBelow = false;
    // Goes up through the lowest third: for a height of 30 ending at row 100, rows 100 to 91. The
    // first white row above ink parts the line from the letter; without one the box stays whole.
    for (int y = sign.bottom; 3 * (sign.bottom - y) < Box_Height(sign); --y) {
        const bool isWhite = inkInRange(Eng_PageImage().row(y), sign.left, sign.right) == 0;
        if (isWhite && hasInkBelow) return {.left = sign.left, .top = sign.top, .right = sign.right, .bottom = y - 1};
        hasInkBelow |= !isWhite;
    }
    return sign;
}

// Two strokes above each other. A raised a has three.
bool isRing(const Box& letter) {
    const Bitmap& page = Eng_PageImage();
    const int x = (letter.left + letter.right) / 2;
    int strokes = 0;
    // A stroke counts once, where ink follows white on the way down; the first row has none above
    // it within the box.
    for (int y = letter.top; y <= letter.bottom; ++y)
        strokes += Bm_TestPixel(page, x, y) && (y == letter.top || !Bm_TestPixel(page, x, y - 1));
    return strokes == 2;
}

void readOrdinal(WordChunk& word, uint8_t ring) {
    const SChunk *beforeStop = nullptr, *before = nullptr;
    for (SChunk& sign : chunksOf(word)) {
        const SChunk *last = std::exchange(before, &sign), *secondLast = std::exchange(beforeStop, last);
        const int code = firstCharacter(&sign);
        if (!last || (sign.next && isText(*sign.next)) || !mayHaveOrdinal(word, *last, secondLast) ||
            !isRaisedBehind(*last, sign, *word.line) || !Box_Contains(wholeOf(Eng_PageImage()), sign.box))
            continue;
        const Box letter = letterOf(sign.box);
        // Raised figures are slimmer, and have no line below them.
        const bool mayBeFigure = letter.bottom == sign.box.bottom && 10 * Box_Width(letter) <= 9 * Box_Height(letter);
        // The listed readings pass whatever their shape. Others must be text, and either too wide
        // for a figure, as 19 by 20 is, or have a line below.
        if (!isOneOf("aesd0oO\xB0", code) && (!isText(sign) || mayBeFigure)) continue;
        const bool isO = isOneOf("0oO\xB0", code) || (!isOneOf("ad", code) && isRing(letter));
        const bool isRound = 10 * Box_Width(sign.box) > 9 * Box_Height(sign.box);
        // Roundness is measured with the line below, which makes the sign taller, so an underlined
        // ring may still become an ordinal.
        if (code == Sign::Degree && isRound && beginsWith(last, Char::Digit)) continue; // "40° N"
        Lex_SetGuessCode(sign.guesses, isO ? ring : raisedA);
        sign.guesses->marks &= ~uint32_t(Mark::Raised);
    }
}

}

void Ln_ReadOrdinals(TextLine& line) {
    const uint8_t ring = ringOf(line);
    if (!ring) return;
    for (WordChunk& word : wordsOf(line)) readOrdinal(word, ring);
}
