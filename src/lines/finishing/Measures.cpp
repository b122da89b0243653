#include "classify/StrokeEnds.h"
#include "lines/PageLore.h"
#include "lines/finishing/ReadingDecisions.h"
#include "text/ChunkReadings.h"

#include <algorithm>
#include <span>
#include <string>
#include <string_view>

namespace {

using Letters = std::span<SChunk* const>;

bool isOfText(const SChunk* chunk) { return beginsWith(chunk, Char::Letter | Char::Digit); }

// Or the mark between two: "0.5"
bool isOfNumber(const SChunk* chunk) {
    return isOfText(chunk) || (isOneOf(".,", firstCharacter(chunk)) && isOfText(chunk->next));
}

bool isUnit(std::string_view ending) {
    constexpr std::string_view units[] = {"mm", "cm", "m",  "km", "in", "pt", "px", "mg",
                                          "kg", "ml", "kB", "MB", "GB", "kW", "kWh"};
    return std::ranges::find(units, ending) != std::end(units);
}

// What it would be in a number; 0: nothing
char figureOf(const SChunk& chunk) {
    const int code = firstCharacter(&chunk);
    if (isOneOf("Oo", code)) return '0';
    if (isOneOf("Il", code)) return '1';
    return beginsWith(&chunk, Char::Letter) ? 0 : char(code);
}

// A 1 has a flag in most faces without serifs, and a 0 is narrower than an O.
bool looksLikeFigure(const SChunk& chunk) {
    constexpr float clearly = 1.5F;
    constexpr StrokeEnds flag{StrokeEnd::Serif, StrokeEnd::Plain, StrokeEnd::Plain, StrokeEnd::Plain};
    return figureOf(chunk) == '0' ? pageLore().letterSizes.speakFor('0', 'O', chunk.box) > clearly
                                  : strokeEnds(chunk) == flag;
}

// "Om", "lm", "opt", "lin" and "OMB" may be words, as "loom" and "loin" are, but few that end in "in" stand in
// width="1in".
bool mayBeWord(Letters figures, std::string_view unit, bool isValue) {
    if (std::ranges::any_of(figures, [](const SChunk* chunk) { return beginsWith(chunk, Char::Digit); })) return false;
    return unit == "m" || (unit == "in" && !isValue) || (unit == "pt" && figureOf(*figures[0]) == '0') ||
           Lang_CharHasFlags(uint8_t(unit[0]), Char::Capital);
}

void readMeasure(Letters letters, bool isValue) {
    const auto isFigure = [](const SChunk* chunk) { return figureOf(*chunk) != 0; };
    const Letters figures(letters.begin(), std::ranges::find_if_not(letters, isFigure));
    std::string unit;
    for (const SChunk* chunk : letters.subspan(figures.size())) unit += char(firstCharacter(chunk));
    if (figures.empty() || !isUnit(unit)) return;
    const auto isClear = [](const SChunk* chunk) { return looksLikeFigure(*chunk); };
    if (mayBeWord(figures, unit, isValue) && !std::ranges::all_of(figures, isClear)) return;
    for (SChunk* chunk : figures) {
        if (!beginsWith(chunk, Char::Letter)) continue;
        Lex_SetGuessCode(chunk->guesses, figureOf(*chunk));
        chunk->guesses->evidence |= Evidence::Settled;
    }
}

}

void readMeasures(WordChunk& word) {
    const Chunks chunks = listOfChunks(word);
    for (auto first = chunks.begin(); (first = std::find_if(first, chunks.end(), isOfText)) != chunks.end();) {
        const auto end = std::find_if_not(first, chunks.end(), isOfNumber);
        const bool isValue =
            std::any_of(chunks.begin(), first, [](const SChunk* chunk) { return isReadAs(*chunk, '='); });
        readMeasure(Letters(first, end), isValue);
        first = end;
    }
}
