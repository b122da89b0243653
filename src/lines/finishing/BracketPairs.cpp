#include "lines/finishing/ReadingDecisions.h"

#include "imaging/rects/BoxSize.h"
#include "text/ChunkReadings.h"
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

// Brackets reach above and below the figures that they hold, and a 1 does neither.
bool standsAround(const SChunk& stroke, const SChunk& figure) {
    const int height = Box_Height(figure.box);
    return 8 * Box_Height(stroke.box) > 9 * height && 20 * (stroke.box.bottom - figure.box.bottom) > height &&
           stroke.box.top <= figure.box.top && 5 * Box_Width(stroke.box) < 2 * Box_Height(stroke.box);
}

} // namespace

// Those of small raised notes look like strokes: "1121" for "[12]".
void readBracketsOfNotes(WordChunk& word) {
    const auto mayBeBracket = [](const SChunk& chunk) { return isOneOf("1Il[]|", firstCharacter(&chunk)); };
    for (SChunk& opening : chunksOf(word)) {
        if (!mayBeBracket(opening)) continue;
        SChunk* closing = opening.next;
        while (closing && beginsWith(closing, Char::Digit) && standsAround(opening, *closing)) closing = closing->next;
        if (!closing || closing == opening.next || !mayBeBracket(*closing)) continue;
        bool isPair = true;
        for (const SChunk* figure = opening.next; figure != closing; figure = figure->next)
            isPair = isPair && standsAround(*closing, *figure);
        if (!isPair) continue;
        Lex_SetGuessCode(opening.guesses, '[');
        Lex_SetGuessCode(closing->guesses, ']');
    }
}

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
