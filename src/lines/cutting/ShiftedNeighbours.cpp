#include "imaging/rects/BoxSize.h"
#include "lines/cutting/WordCutting.h"
#include "lines/heights/ZoneReadings.h"
#include "text/Ranges.h"
#include "text/Words.h"

#include <cstdlib>

namespace {

bool mayShift(const SChunk& chunk) {
    for (const Guess& guess : readingsOf(chunk)) {
        if (startsWith(guess, Char::Shifts) || !Lang_CharFlagBits(guess.name[0], ~0u)) return true;
    }
    return !chunk.guesses;
}

bool hasLetterOrDigit(const SChunk& chunk) {
    for (const Guess& guess : readingsOf(chunk)) {
        if (startsWith(guess, Char::Letter | Char::Digit)) return true;
    }
    return false;
}

bool mayBeShifted(const WordChunk& word) {
    if (word.wordFlags & (Word::Leader | Word::Split)) return false;
    bool isReadable = false;
    for (const SChunk& chunk : chunksOf(word)) {
        if (!mayShift(chunk)) return false;
        isReadable = isReadable || hasLetterOrDigit(chunk);
    }
    return isReadable;
}

bool isShiftedAgainst(const WordChunk& word, const WordChunk& neighbour) {
    const WordMeasure body = Ln_MeasureWord(neighbour);
    if (body.quality == 0) return false;
    int height = topToBottom(word.box);
    if (neighbour.wordFlags & Word::JoinedShifted) height -= height / 4;
    const int quarter = height / 4, least = quarter + height / 8;
    const Box& box = word.box;
    const bool isInside = (body.baseline - box.bottom <= quarter || body.xLine <= box.top) &&
                          (box.top - body.xLine <= quarter || box.bottom <= body.baseline);
    return !isInside && std::abs(body.xLine + body.baseline - box.top - box.bottom) >= least;
}

void join(WordChunk*& word, WordChunk* neighbour) {
    Wc_JoinTwo(word, neighbour);
    word->wordFlags |= Word::JoinedShifted;
}

} // namespace

void Ln_JoinShiftedNeighbours(WordChunk*& word) {
    if (!mayBeShifted(*word)) return;
    const int width = metricsOf(*word).charWidth, reach = width * 5 / 8 + 1;
    WordChunk* left = word->prev;
    if (left && !(left->passFlags & Pass::DropCapital) && word->box.left - left->box.right <= reach &&
        isShiftedAgainst(*word, *left)) {
        join(word, left);
    }
    WordChunk* right = word->next;
    if (right && right->box.left - word->box.right <= reach && isShiftedAgainst(*word, *right)) join(word, right);
}
