#include "lines/proofreading/FirstReading.h"

#include "classify/languages/CharTables.h"
#include "classify/languages/LexiconConstants.h"
#include "engine/PageImage.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/rects/BoxSize.h"
#include "lines/chunking/TwinMarks.h"
#include "lines/finishing/ReadingDecisions.h"
#include "lines/punctuation/PunctuationSteps.h"
#include "text/ChunkReadings.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/Signs.h"

#include <algorithm>
#include <cmath>

namespace {

// What the first reader's word is worth against the network's. These costs and those of Spelling.cpp were fitted
// together, to the fewest mistakes on pages of all kinds.
constexpr float ofLetter = 1, ofDigitOrMark = 0.4F, ofOtherSign = 1.6F, ofLearntLetter = 0.8F, ofConfidence = 0.6F;
constexpr float ofBlank = 1.5F, ofNewBlank = 1.8F, ofAnythingNew = 1.2F;
// It has measured heights and compared strokes all over the page, where the network sees a few words.
constexpr float ofTwin = 0.6F, ofSettled = 4.5F;
// The network misreads with confidence what it has seldom met.
constexpr float ofSeldomMet = 10;
constexpr int asLikelyAsNot = 500;

float firmnessOfKind(const SChunk& chunk) {
    if (beginsWith(&chunk, Char::Letter)) return ofLetter;
    const bool isMark = isOneOf(".,:;", firstCharacter(&chunk));
    return isMark || beginsWith(&chunk, Char::Digit) || isQuoteStroke(chunk) ? ofDigitOrMark : ofOtherSign;
}

// It takes an i with another accent than its dot, or none, for i, f, l or 1, Italian ò and ù for o and u, and ‚ for „;
// and leaves out the Greek semicolon, the dots of many an Ö, and the hooks of ď and ť. A raised † becomes t, l or 1.
bool isSeldomMet(const SChunk& chunk) {
    constexpr int lowMark = 0x82;
    constexpr std::string_view graves = "\xF2\xF9";
    const int code = firstCharacter(&chunk);
    const bool isLikeI = code != 'i' && (Lang_CharLookAlikeKey(code) == 'i' || Lang_OtherCaseChar(code) == 'I');
    const bool isGrave = Lang_CodePage() == WindowsPage::Western && isOneOf(graves, code);
    const bool isOwn = !Lang_CharIsConfusable(code), isSmall = beginsWith(&chunk, Char::Small);
    const bool isAccentedCapital = beginsWith(&chunk, Char::Capital) && Lang_CharHasAttr(code, Look::Stacked);
    return chunk.guesses->evidence & Evidence::SeldomMet ||
           (isOwn && (isSmall ? isLikeI || isGrave || hasHook(chunk) : isAccentedCapital)) ||
           (code == lowMark && Lang_LexiconConstants().singleOpen() == lowMark) || code == Sign::Dagger ||
           (code == Sign::MiddleDot && Lang_CodePage() == WindowsPage::Greek);
}

// Behind a figure: "20€" has become 206, "1'250" 1250, and Greek "19ο" 190.
bool isSeldomMetInNumber(const SChunk& chunk) {
    const bool isCurrency = beginsWith(&chunk, Char::Numeric) && beginsWith(&chunk, Char::OpensWord);
    const bool isOrdinal = Lang_CodePage() == WindowsPage::Greek && isReadAs(chunk, '\xEF') && !chunk.next;
    return isCurrency || isOrdinal || (isQuoteStroke(chunk) && beginsWith(chunk.next, Char::Digit));
}

float firmnessOf(const SChunk& chunk, const SChunk* before) {
    if (!chunk.guesses) return 0;
    const float confidence = float(std::clamp(bestScore(chunk), asLikelyAsNot, 995));
    const bool isLearnt = chunk.guesses->evidence & Evidence::Store;
    const bool isSettled = chunk.guesses->evidence & Evidence::Settled;
    const bool misleads = isSeldomMet(chunk) || (beginsWith(before, Char::Digit) && isSeldomMetInNumber(chunk));
    return firmnessOfKind(chunk) + (isLearnt ? ofLearntLetter : 0) + (isSettled ? ofSettled : 0) +
           (misleads ? ofSeldomMet : 0) + ofConfidence * std::log(confidence / (1000 - confidence));
}

// As the Q of "2Q, 2013" is
bool isTooWideForZero(const SChunk& chunk, const WordChunk& word) {
    return isReadAs(chunk, '0') && ringByFigures(chunk, word) == 'O';
}

// Of the one before this word. Broken words fall into small letters, and an I has white of its own.
float firmnessOfBlank(const WordChunk& word) {
    const SChunk *left = lastChunk(*word.prev), *right = word.schunks;
    const bool areRead =
        std::min(word.prev->confidence, word.confidence) >= asLikelyAsNot; // noise looks like words, too
    if (areRead && left->guesses && left->guesses->marks & Mark::EndsWord) return ofSeldomMet;
    const auto isLoneCapital = [](const WordChunk& one) {
        return !one.schunks->next && beginsWith(one.schunks, Char::Capital) && !isReadAs(*one.schunks, "I");
    };
    Box white = right->box;
    white.left = left->box.right + 1;
    white.right = right->box.left - 1;
    const bool isWide = 3 * Box_Width(white) > Box_Height(right->box);
    const bool isBehindItem = !word.prev->prev && isReadAs(*left, '.') && beginsWith(right, Char::Digit);
    const bool isPercentOfHead = beginsWith(left, Char::Letter) && isReadAs(*right, '%'); // "VOTE %"
    const bool isClear =
        areOfTwoNumbers(*left, *right) ||
        (isWide && (isBehindItem || isPercentOfHead || (isLoneCapital(*word.prev) && isLoneCapital(word))));
    return isClear && !word.line->metrics.grid && isBlank(white) ? ofSeldomMet : ofBlank;
}

// Names may be made of known words: "OpenAI". But what leans or reaches over a blank hides it.
bool standClose(const SChunk& left, const SChunk& right, const WordChunk& word) {
    const int white = right.box.left - left.box.right - 1;
    const bool mayHideBlank = isSlanted(word) || isReadAs(left, 'f') || isReadAs(right, 'J');
    return !mayHideBlank && beginsWith(&left, Char::Small) && beginsWith(&right, Char::Capital) &&
           20 * (white - word.line->metrics.lowerGap) <= Box_Height(right.box);
}

bool areTwins(char one, char other) {
    const auto areBothOf = [&](std::string_view set) {
        return set.find(one) != set.npos && set.find(other) != set.npos;
    };
    return areBothOf("Il1") || areBothOf("O0o") || areBothOf("x\xD7") || Lang_CaseTwin(uint8_t(one)) == uint8_t(other);
}

// The network has seldom met an í, but knows it from an Í.
float firmnessAgainst(char other, char own, float firmness) {
    const bool isOfOtherCase = uint8_t(other) >= 0x80 && Lang_OtherCaseChar(uint8_t(own)) == uint8_t(other);
    return isOfOtherCase && firmness > ofSeldomMet ? firmness - ofSeldomMet : firmness;
}

}

bool isBlank(const Box& white) { return Bm_InkBounds(partOf(Eng_PageImage(), white)).right < 0; }

FirstReading::FirstReading(Words words, const LineAlphabet& alphabet) {
    for (WordChunk* word : words) {
        if (!text.empty()) {
            text += ' ';
            letters.push_back({word, nullptr, firmnessOfBlank(*word)});
        }
        for (SChunk& chunk : chunksOf(*word))
            for (const char code : chunk.guesses ? nameOf(*chunk.guesses) : std::string_view(&unread, 1)) {
                const uint8_t plain = alphabet.plainForm(uint8_t(code));
                const bool isClear = bestScore(chunk) > asLikelyAsNot || Sign::isBeyondNetworks(code);
                isBeyondNetwork |= !plain && (beginsWith(&chunk, Char::Letter) || isClear);
                text += plain ? char(plain) : unread;
                const SChunk* before = letters.empty() ? nullptr : letters.back().chunk;
                const bool isClose = before && before != &chunk && standClose(*before, chunk, *word);
                letters.push_back({word, &chunk, isTooWideForZero(chunk, *word) ? 0 : firmnessOf(chunk, before),
                                   isClose ? ofSeldomMet : ofNewBlank});
            }
    }
}

Changes FirstReading::changesTo(std::string_view other) const {
    const size_t width = other.size() + 1;
    std::vector<float> costs((text.size() + 1) * width);
    const auto at = [&](size_t own, size_t others) -> float& { return costs[own * width + others]; };
    const auto dropping = [&](size_t i, size_t k) { return i ? at(i - 1, k) + letters[i - 1].firmness : INFINITY; };
    const auto adding = [&](size_t i, size_t k) {
        const float ofBlankHere = i < letters.size() && letters[i].chunk ? letters[i].ofBlankBefore : ofNewBlank;
        return k ? at(i, k - 1) + (other[k - 1] == ' ' ? ofBlankHere : ofAnythingNew) : INFINITY;
    };
    const auto keeping = [&](size_t i, size_t k) {
        if (!i || !k || (text[i - 1] == ' ') != (other[k - 1] == ' ')) return INFINITY;
        if (text[i - 1] == other[k - 1]) return at(i - 1, k - 1);
        const float firmness = firmnessAgainst(other[k - 1], text[i - 1], letters[i - 1].firmness);
        return at(i - 1, k - 1) + firmness + (areTwins(text[i - 1], other[k - 1]) ? ofTwin : 0);
    };
    for (size_t i = 0; i <= text.size(); ++i)
        for (size_t k = !i; k < width; ++k) at(i, k) = std::min({keeping(i, k), dropping(i, k), adding(i, k)});

    Changes changes{costs.back(), std::vector<int>(other.size(), -1)};
    for (size_t i = text.size(), k = other.size(); i && k;) {
        if (at(i, k) == keeping(i, k))
            changes.origins[--k] = int(--i);
        else if (at(i, k) == dropping(i, k))
            --i;
        else
            --k;
    }
    return changes;
}
