#include "classify/StrokeLookalikes.h"

#include "classify/StrokeEnds.h"
#include "classify/languages/CharLookups.h"
#include "text/ReadingList.h"
#include "text/SChunk.h"

#include <algorithm>
#include <cstring>
#include <string>
#include <vector>

namespace {

// Readings that a stroke with such ends is not, by the code of StrokeEnds.h. "?" is an I that stays possible.
std::string excluded[81];

bool isExcluded(const std::string& names, uint8_t code) {
    return names.find(code == 'I' && names == "?" ? '?' : char(code)) != std::string::npos;
}

bool isStroke(const Guess& guess, bool withDottedI) {
    if (!guess.name[0] || guess.name[1]) return false;
    return std::strchr("1?Il", guess.name[0]) || (withDottedI && guess.name[0] == 'i');
}

Guess* takeOut(SChunk& chunk, char code) {
    for (Guess** link = &chunk.guesses; *link; link = &(*link)->next) {
        Guess* guess = *link;
        if (guess->name[0] != code || guess->name[1]) continue;
        *link = guess->next;
        guess->next = nullptr;
        return guess;
    }
    return nullptr;
}

// The record moves to another place of the list and takes over the score there.
void putInto(Guess& place, const Guess& record) {
    Guess moved = record;
    moved.next = place.next;
    if (moved.score < place.score) moved.evidence |= Evidence::Substituted;
    moved.score = place.score;
    place = moved;
}

void reorder(SChunk& chunk, const std::string& names) {
    std::vector<Guess*> places;
    for (Guess* guess = chunk.guesses; guess; guess = guess->next) {
        if (isStroke(*guess, names == "l1i")) places.push_back(guess);
    }
    std::vector<Guess> records;
    for (const Guess* place : places) records.push_back(*place);
    std::stable_partition(records.begin(), records.end(),
                          [&](const Guess& record) { return !isExcluded(names, record.name[0]); });
    for (size_t i = 0; i < places.size(); ++i) putInto(*places[i], records[i]);
}

} // namespace

void Wd_InitLookalikeTable() {
    std::fill(std::begin(excluded), std::end(excluded), std::string());
    excluded[0] = "1";                                      // no ends at all
    excluded[27] = "I";                                     // top left
    excluded[28] = "I1";                                    // top left and bottom right
    excluded[31] = "I";                                     // top left and both at the bottom
    excluded[40] = "l1i";                                   // all four
    for (int code : {58, 59, 61, 62}) excluded[code] = "?"; // a weak top left one and both at the bottom
}

int Wd_ResolveIl1Shape(SChunk& chunk, bool doubtCapital) {
    const bool isOpen = Lang_CharIsEnabled('l') && Lang_CharIsEnabled('1') && Lang_CharIsEnabled('I');
    if (!chunk.guesses || !isOpen) return bestScore(chunk);
    if (!isStroke(*chunk.guesses, true)) return bestScore(chunk);
    const std::optional<int> code = strokeEndCode(chunk);
    if (!code || excluded[*code].empty()) return bestScore(chunk);

    const std::string& names = excluded[*code];
    reorder(chunk, names);
    const bool isLast = !chunk.guesses->next;
    if (names[0] == 'I' && !isLast) {
        if (Guess* capital = takeOut(chunk, 'I')) Lex_FreeGuess(capital);
    } else if (names[0] == '1' && doubtCapital) {
        if (Guess* capital = takeOut(chunk, 'I')) {
            capital->score -= capital->score / 10;
            Lex_InsertGuessRecord(&chunk, capital);
        }
    }
    return bestScore(chunk);
}
