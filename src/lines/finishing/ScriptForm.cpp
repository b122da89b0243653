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

// How much worse the word looks without the unwanted letters. No letter is written as a digit.
template<class Test> int costWithout(const Chunks& part, Test isUnwanted) {
    constexpr int missing = 1000, digitForLetter = 200;
    int cost = 0;
    for (const SChunk* chunk : part) {
        const Guess* best = chunk->guesses;
        if (!best || !startsWith(*best, Char::Letter)) continue;
        int least = missing;
        for (const Guess& reading : readingsOf(*chunk)) {
            if (reading.evidence & Evidence::Substituted || isUnwanted(reading)) continue;
            if (startsWith(reading, Char::Letter)) least = std::min(least, best->score - reading.score);
            if (startsWith(reading, Char::Digit)) least = std::min(least, best->score - reading.score + digitForLetter);
        }
        cost += least;
    }
    return cost;
}

bool isStroke(const SChunk& chunk) { return Lex_FindGuessByName(&chunk, "l"); }

// The first later reading without the unwanted letters comes first, a letter of the same case if there is one. A stroke
// has the case of its word.
template<class Test> void promote(SChunk& chunk, uint32_t caseOfWord, Test isUnwanted) {
    Guess* best = chunk.guesses;
    if (!best || !isUnwanted(*best)) return;
    const uint32_t ownCase = isStroke(chunk) ? caseOfWord : Lang_CharFlagBits(best->name[0], Char::Letter);
    Guess* chosen = nullptr;
    for (Guess* guess = best->next; guess && !(guess->evidence & Evidence::Substituted); guess = guess->next) {
        if (isUnwanted(*guess)) continue;
        if (!chosen || (startsWith(*guess, ownCase) && !startsWith(*chosen, ownCase))) chosen = guess;
    }
    if (!chosen) return;
    Sc_DetachGuess(&chunk, chosen);
    chosen->next = best;
    chosen->score = best->score + 1;
    chosen->evidence |= Evidence::Matcher | Evidence::Network | Evidence::Store;
    chunk.guesses = chosen;
}

} // namespace

void Wd_CaseForm(WordChunk* word) {
    if (everyChunkHas(*word, [](const Guess& guess) { return !hasForeign(guess); }))
        word->passFlags |= Pass::NativeForm;
    if (!everyChunkHas(*word, [](const Guess& guess) { return !hasNative(guess) && !hasDigit(guess); })) return;
    if (Eng_GetState(State::CodePage) == WindowsPage::Cyrillic && isSurelyCyrillic(*word)) return;
    word->passFlags |= Pass::ForeignForm;
}

// The parts of "IP-адрес" have alphabets of their own. Where a part looks as well in both, its neighbours tell.
void Wd_ApplyCaseForm(WordChunk* word) {
    constexpr int clearly = 40;
    const bool isOpen = (word->passFlags & bothForms) == bothForms;
    const bool isFollower =
        isSurelyForeign(*word) || (isOpen && (isBesideForeign(word->prev) || isBesideForeign(word->next)));
    if (isFollower) word->passFlags &= ~Pass::NativeForm;
    const Chunks chunks = listOfChunks(*word);
    const auto isHyphen = [](const SChunk* chunk) { return beginsWith(chunk, Char::Hyphen); };
    for (auto start = chunks.begin(); start != chunks.end();) {
        const auto end = std::find_if(start, chunks.end(), isHyphen);
        const Chunks part(start, end);
        const int lead = costWithout(part, hasForeign) - costWithout(part, hasNative);
        const bool foreign = (isFollower && part.size() > 1) || lead > clearly;
        const auto isSmall = [](const SChunk* chunk) { return beginsWith(chunk, Char::Small) && !isStroke(*chunk); };
        const uint32_t ownCase = std::ranges::count_if(part, isSmall) > 1 ? Char::Small : Char::Capital; // "If"
        for (SChunk* chunk : part) {
            if (foreign)
                promote(*chunk, ownCase, hasNative);
            else
                promote(*chunk, ownCase, hasForeign);
        }
        start = end == chunks.end() ? end : end + 1;
    }
}

void Wd_KeepOneAlphabet(WordChunk& word) {
    for (SChunk& chunk : chunksOf(word)) {
        if (!beginsWith(&chunk, Char::Letter)) continue;
        const auto isOther = hasForeign(*chunk.guesses) ? hasNative : hasForeign;
        for (Guess* reading = nullptr; Sc_NextGuess(&chunk, reading);)
            if (reading != chunk.guesses && isOther(*reading)) Sc_DeleteGuess(&chunk, reading);
    }
}
