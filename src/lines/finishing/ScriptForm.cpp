#include "lines/finishing/ReadingDecisions.h"

#include "classify/languages/CharTables.h"
#include "engine/EngineState.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"

#include <algorithm>
#include <string_view>

namespace {

constexpr uint32_t bothForms = Pass::NativeForm | Pass::ForeignForm;

bool isForeign(char code) { return Lang_CharIsConfusable(uint8_t(code)); }
bool isNative(char code) { return Lang_CharHasFlags(uint8_t(code), Char::Letter) && !isForeign(code); }
bool isDigit(char code) { return Lang_CharHasFlags(uint8_t(code), Char::Digit); }

bool hasForeign(const Guess& guess) { return std::ranges::any_of(nameOf(guess), isForeign); }
bool hasNative(const Guess& guess) { return std::ranges::any_of(nameOf(guess), isNative); }
bool hasDigit(const Guess& guess) { return std::ranges::any_of(nameOf(guess), isDigit); }

template<class Test> bool everyChunkHas(const WordChunk& word, Test fits) {
    for (const SChunk& chunk : chunksOf(word)) {
        const Guess* guess = chunk.guesses;
        while (guess && (guess->evidence & Evidence::Substituted || !fits(*guess))) guess = guess->next;
        if (!guess) return false;
    }
    return true;
}

// Letters that look Latin but stand together only in Cyrillic words.
bool isSurelyCyrillic(const WordChunk& word) {
    static constexpr std::string_view anywhere = "\xE0\xE5\xEE\xF0\xF1\xF3\xF5", inside = "\xE2\xEA\xEC\xED\xF2";
    bool hasFirst = false, hasSecond = false, isStart = true;
    for (const SChunk& chunk : chunksOf(word)) {
        if (!chunk.guesses) continue;
        for (char code : nameOf(*chunk.guesses)) {
            hasFirst = hasFirst || anywhere.find(code) != anywhere.npos;
            hasSecond = hasSecond || (!isStart && inside.find(code) != inside.npos);
            isStart = false;
        }
    }
    return hasFirst && hasSecond;
}

bool isSurelyForeign(const WordChunk& word) { return (word.passFlags & bothForms) == Pass::ForeignForm; }

bool isBesideForeign(WordChunk* neighbour) {
    if (!neighbour) return false;
    if (!(neighbour->passFlags & bothForms)) Wd_CaseForm(neighbour);
    return isSurelyForeign(*neighbour);
}

// The first later reading without the unwanted letters comes first.
template<class Test> void promote(SChunk& chunk, Test isUnwanted) {
    if (!chunk.guesses || !isUnwanted(*chunk.guesses)) return;
    for (Guess* previous = chunk.guesses; Guess* guess = previous->next; previous = guess) {
        if (guess->evidence & Evidence::Substituted) return;
        if (isUnwanted(*guess)) continue;
        previous->next = guess->next;
        guess->next = chunk.guesses;
        guess->score = chunk.guesses->score + 1;
        guess->evidence |= Evidence::Matcher | Evidence::Network | Evidence::Store;
        chunk.guesses = guess;
        return;
    }
}

} // namespace

void Wd_CaseForm(WordChunk* word) {
    if (everyChunkHas(*word, [](const Guess& guess) { return !hasForeign(guess); }))
        word->passFlags |= Pass::NativeForm;
    if (!everyChunkHas(*word, [](const Guess& guess) { return !hasNative(guess) && !hasDigit(guess); })) return;
    if (Eng_GetState(State::CodePage) == WindowsPage::Cyrillic && isSurelyCyrillic(*word)) return;
    word->passFlags |= Pass::ForeignForm;
}

void Wd_ApplyCaseForm(WordChunk* word) {
    const bool isOpen = (word->passFlags & bothForms) == bothForms;
    const bool foreign =
        isSurelyForeign(*word) || (isOpen && (isBesideForeign(word->prev) || isBesideForeign(word->next)));
    if (foreign) word->passFlags &= ~Pass::NativeForm;
    for (SChunk& chunk : chunksOf(*word)) {
        if (foreign)
            promote(chunk, hasNative);
        else
            promote(chunk, hasForeign);
    }
}
