#include "fragments/ScanFragment.h"
#include "fragments/SpanCell.h"
#include "imaging/rects/BoxSize.h"
#include "lines/chunking/ChunkingSteps.h"
#include "text/ReadingList.h"
#include "text/Signs.h"
#include "text/TextLine.h"

#include <algorithm>
#include <cstdint>

namespace {

// A disk fills less than four fifths of its box.
bool isFullSquare(const ScanFragment& fragment) {
    const int width = Box_Width(fragment.box), height = Box_Height(fragment.box);
    return 5 * width >= 4 * height && 5 * height >= 4 * width &&
           int64_t(8) * fragment.ink >= int64_t(7) * width * height;
}

// An empty square: one stroke from side to side at the top and at the bottom, and between them just its two sides
bool isCheckBox(const ScanFragment& fragment) {
    const int width = Box_Width(fragment.box), height = Box_Height(fragment.box), top = fragment.firstCell->row;
    if (10 * width < 9 * height || 10 * height < 9 * width) return false;
    int longestAbove = 0, longestBelow = 0, sides = 0, rows = 0;
    for (const SpanCell* cell = fragment.firstCell; cell; cell = cell == fragment.lastCell ? nullptr : cell->next) {
        const int row = cell->row - top, length = cell->last - cell->first + 1;
        if (6 * row < height)
            longestAbove = std::max(longestAbove, length);
        else if (6 * row >= 5 * height)
            longestBelow = std::max(longestBelow, length);
        else if (4 * length < width)
            ++sides;
        else
            return false;
        rows += 6 * row >= height && 6 * row < 5 * height && (!cell->prev || cell->prev->row != cell->row);
    }
    return 10 * std::min(longestAbove, longestBelow) >= 9 * width && sides == 2 * rows;
}

bool isAsLargeAsLetters(const WordChunk& word) {
    const int letters = word.line ? word.line->metrics.charHeight : 0, height = Box_Height(word.box);
    return 3 * height > 2 * letters && height <= 2 * letters;
}

bool standsBeforeText(const WordChunk& word) {
    if (word.prev || !word.next || !word.line) return false;
    const int letters = word.line->metrics.charHeight, height = Box_Height(word.box);
    const int gap = word.next->box.left - word.box.right;
    return 3 * height > letters && 4 * height <= 5 * letters && 3 * gap > height;
}

}

void Wd_ReadSquareBullet(WordChunk& word) {
    constexpr int score = 900;
    SChunk* chunk = word.schunks;
    if (!chunk || chunk->next || !word.fragments || word.fragments->next) return;
    const bool isFull = isFullSquare(*word.fragments) && standsBeforeText(word);
    if (!isFull && !(isAsLargeAsLetters(word) && isCheckBox(*word.fragments))) return;
    const char bullet[] = {char(Sign::Bullet), 0};
    Sc_FreeGuesses(chunk);
    Guess* reading = Lex_InsertGuess(chunk, bullet, nullptr, score);
    if (!reading) return;
    reading->marks |= isFull ? Mark::Square : Mark::CheckBox;
    word.passFlags |= Pass::Settled | Pass::InLexicon;
}
