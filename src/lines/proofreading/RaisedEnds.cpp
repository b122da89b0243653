#include "lines/proofreading/RaisedEnds.h"

#include "imaging/rects/BoxSize.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/Words.h"

#include <algorithm>
#include <ranges>

namespace {

constexpr uint32_t shifted = Mark::Raised | Mark::Lowered;

// Behind it stand signs above the line that are too large for mere marks. A digit or two read well where they are.
SChunk* findLastOnLine(const WordChunk& word, float capitalHeight) {
    constexpr float wide = 1.1F; // a reference of one digit, in heights of a capital
    SChunk* last = nullptr;
    for (SChunk& chunk : chunksOf(word)) {
        const bool isRaised = 8 * float(word.baseRow - chunk.box.bottom) > capitalHeight &&
                              2 * float(Box_Height(chunk.box)) > capitalHeight;
        if (!isRaised) last = &chunk;
    }
    return last && last->next && float(word.box.right - last->box.right) > wide * capitalHeight ? last : nullptr;
}

// The digits stand on the new line. Brackets reach below it, and may have been read as a 1.
void markAlone(WordChunk& raised) {
    const auto bottomOf = [](const SChunk& chunk) { return chunk.box.bottom; };
    const int base = std::ranges::min(chunksOf(raised) | std::views::transform(bottomOf));
    for (SChunk& chunk : chunksOf(raised)) {
        const bool isBelow = 10 * (chunk.box.bottom - base) > Box_Height(raised.box);
        if (chunk.guesses) chunk.guesses->marks = (chunk.guesses->marks & ~shifted) | (isBelow ? Mark::Lowered : 0);
    }
}

}

void partRaisedEnd(WordChunk& word, float capitalHeight) {
    SChunk* last = findLastOnLine(word, capitalHeight);
    if (!last) return;
    WordChunk& raised = *Wc_PartAfter(word, *last);
    raised.wordFlags |= Word::Raised;
    markAlone(raised);
}

void joinRaisedEnds(TextLine& line) {
    for (WordChunk* word = line.firstWord; word; word = word->next)
        while (word->next && word->next->wordFlags & Word::Raised) {
            WordChunk* raised = word->next;
            for (SChunk& chunk : chunksOf(*raised))
                if (chunk.guesses) chunk.guesses->marks = (chunk.guesses->marks & ~shifted) | Mark::Raised;
            Wc_JoinTwoKeepFont(word, raised);
            word->wordFlags &= ~uint32_t(Word::Raised);
        }
}
