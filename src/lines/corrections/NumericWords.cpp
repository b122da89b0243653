#include "lines/corrections/CorrectionSteps.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/TextLine.h"

#include <algorithm>
#include <optional>

namespace {

enum class Kind { Digits, Letters };
constexpr uint32_t digitLike = Char::Digit | Char::Numeric;

// What the chunk's readings say, when one kind is clearly better.
std::optional<Kind> voteOf(const SChunk& chunk) {
    constexpr int clearly = 121;
    int digit = 0, letter = 0;
    for (const Guess* guess = chunk.guesses; guess && !(digit && letter); guess = guess->next) {
        const bool isDigit = startsWith(*guess, digitLike), isLetter = startsWith(*guess, Char::Letter);
        if (!isDigit && !isLetter && !digit && !letter) break;
        if (isDigit && !digit) digit = guess->score;
        if (isLetter && !letter) letter = guess->score;
    }
    if (digit - letter >= clearly) return Kind::Digits;
    if (letter - digit >= clearly) return Kind::Letters;
    return {};
}

std::optional<Kind> kindOf(const WordChunk& word) {
    if (word.passFlags & (Pass::Numeric | Pass::MaybeNumeric)) return Kind::Digits;
    if (word.passFlags & Pass::InLexicon) return Kind::Letters;
    return {};
}

bool overlap(const Box& a, const Box& b) { return std::min(a.right, b.right) > std::max(a.left, b.left); }

// Columns of a table hold one kind.
std::optional<Kind> kindOfNeighbours(const WordChunk& word) {
    for (const auto step : {&TextLine::prev, &TextLine::next})
        for (const TextLine* line = word.line->*step; line; line = line->*step)
            for (const WordChunk& other : wordsOf(*line))
                if (const auto kind = kindOf(other); kind && overlap(word.box, other.box)) return kind;
    for (const WordChunk* neighbour : {word.next, word.prev})
        if (const auto kind = neighbour ? kindOf(*neighbour) : std::nullopt) return kind;
    return {};
}

void keepOnly(SChunk& chunk, uint32_t kind) {
    for (Guess* cursor = nullptr; Sc_NextGuess(&chunk, cursor);)
        if (startsWith(*cursor, digitLike | Char::Letter) && !startsWith(*cursor, kind)) Sc_DeleteGuess(&chunk, cursor);
}

} // namespace

void Wd_DecideNumeric(WordChunk& word) {
    int digits = 0, letters = 0;
    for (const SChunk& chunk : chunksOf(word)) {
        const std::optional<Kind> vote = voteOf(chunk);
        digits += vote == Kind::Digits;
        letters += vote == Kind::Letters;
    }
    // An old-style 0 or 1 looks like a letter among many digits.
    std::optional<Kind> kind = digits > letters ? Kind::Digits : Kind::Letters;
    if (2 * std::min(digits, letters) >= std::max(digits, letters)) kind = kindOfNeighbours(word);
    if (!kind) return;
    if (kind == Kind::Digits) word.passFlags |= Pass::Numeric | Pass::InLexicon;
    for (SChunk& chunk : chunksOf(word))
        keepOnly(chunk, kind == Kind::Digits ? uint32_t(digitLike) : uint32_t(Char::Letter));
}
