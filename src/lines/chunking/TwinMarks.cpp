#include "lines/chunking/TwinMarks.h"

#include "imaging/rects/BoxSize.h"
#include "text/ReadingList.h"
#include "text/WordChunk.h"

#include <algorithm>
#include <cstdlib>

namespace {

bool areTwins(const Box& left, const Box& right) {
    const int height = Box_Height(left), slack = std::max(height / 5, 1);
    return right.left - left.right <= height && std::abs(left.top - right.top) <= slack &&
           std::abs(left.bottom - right.bottom) <= slack && std::abs(Box_Width(left) - Box_Width(right)) <= slack;
}

void copyReadings(const SChunk& from, SChunk& to) {
    for (const Guess* guess = from.guesses; guess; guess = guess->next)
        Lex_InsertGuess(&to, readingText(*guess), &guess->codePair, guess->score, guess->evidence);
}

}

bool isQuoteStroke(const SChunk& chunk) {
    constexpr uint8_t opening = 0x91, closing = 0x92;
    if (!chunk.guesses || !Lex_IsSingleChar(chunk.guesses)) return false;
    const uint8_t code = chunk.guesses->name[0];
    return code == '\'' || code == opening || code == closing;
}

void readTwinMarks(WordChunk& word) {
    for (SChunk* left = word.schunks; left && left->next; left = left->next) {
        SChunk& right = *left->next;
        if (!areTwins(left->box, right.box)) continue;
        if (isQuoteStroke(*left) && !isQuoteStroke(right)) copyReadings(*left, right);
        if (isQuoteStroke(right) && !isQuoteStroke(*left)) copyReadings(right, *left);
    }
}
