#include "lines/finishing/ReadingDecisions.h"
#include "text/ReadingList.h"

#include <string_view>

namespace {

constexpr std::string_view openings = "([{", closings = ")]}";

size_t kindOf(const SChunk& chunk, std::string_view brackets) {
    return chunk.guesses && isOneCharacter(*chunk.guesses) ? brackets.find(char(chunk.guesses->name[0]))
                                                           : brackets.npos;
}

int scoreAs(const SChunk& chunk, char bracket) {
    const char name[] = {bracket, 0};
    const Guess* reading = Lex_FindGuessByName(&chunk, name);
    return reading ? reading->score : 0;
}

// What both together look most like.
void readAsPair(SChunk& opening, SChunk& closing) {
    size_t best = 0;
    int most = 0;
    for (size_t kind = 0; kind < openings.size(); ++kind) {
        const int score = scoreAs(opening, openings[kind]) + scoreAs(closing, closings[kind]);
        if (score > most) most = score, best = kind;
    }
    Lex_SetGuessCode(opening.guesses, uint8_t(openings[best]));
    Lex_SetGuessCode(closing.guesses, uint8_t(closings[best]));
}

} // namespace

void pairBrackets(WordChunk& word) {
    Chunks open;
    for (SChunk& chunk : chunksOf(word)) {
        if (kindOf(chunk, openings) != openings.npos) {
            open.push_back(&chunk);
        } else if (const size_t kind = kindOf(chunk, closings); kind != closings.npos && !open.empty()) {
            if (kindOf(*open.back(), openings) != kind) readAsPair(*open.back(), chunk);
            open.pop_back();
        }
    }
}
