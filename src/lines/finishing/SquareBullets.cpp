#include "lines/finishing/SquareBullets.h"

#include "fragments/ScanFragment.h"
#include "imaging/rects/BoxSize.h"
#include "text/ReadingList.h"
#include "text/Signs.h"
#include "text/TextLine.h"

#include <cstdint>

namespace {

// A disk fills less than four fifths of its box.
bool isFullSquare(const ScanFragment& fragment) {
    const int width = Box_Width(fragment.box), height = Box_Height(fragment.box);
    return 5 * width >= 4 * height && 5 * height >= 4 * width &&
           int64_t(8) * fragment.ink >= int64_t(7) * width * height;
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
    if (!chunk || chunk->next || !word.fragments || word.fragments->next || !isFullSquare(*word.fragments)) return;
    if (!standsBeforeText(word)) return;
    const char bullet[] = {char(Sign::Bullet), 0};
    Sc_FreeGuesses(chunk);
    Guess* reading = Lex_InsertGuess(chunk, bullet, nullptr, score);
    if (!reading) return;
    reading->marks |= Mark::Square;
    word.passFlags |= Pass::Settled | Pass::InLexicon;
}
