/*
 * Makes one percent sign of a ring, a slash and a ring that were read as three chunks, then looks
 * for a wide dollar behind a digit at the word's end, which is a worn percent sign.
 * Ln_MakePercentSigns does neither where the page may not have the character.
 */
#include "classify/languages/CharTables.h"
#include "imaging/rects/BoxSize.h"
#include "lines/punctuation/FinishedChunks.h"
#include "lines/punctuation/PunctuationSteps.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/Signs.h"

#include <algorithm>
#include <string_view>

namespace {

constexpr int percentScore = 500;

bool begins(const SChunk& chunk, uint8_t code) { return chunk.guesses && chunk.guesses->name[0] == code; }

std::string_view ringLikeCharacters() {
    switch (Lang_CodePage()) {
    case WindowsPage::Cyrillic: return "0oOa\xB0\xCE\xEE";
    case WindowsPage::Greek: return "0oOa\xB0\xCF\xEF\xF3";
    default: return "0oOa\xB0";
    }
}

bool Ln_IsRoundReading(const SChunk& chunk) {
    return chunk.guesses && isOneCharacter(*chunk.guesses) &&
           ringLikeCharacters().find(char(chunk.guesses->name[0])) != std::string_view::npos;
}

bool Ln_IsUnreadChunk(const SChunk& chunk) { return !chunk.guesses || begins(chunk, CharCode::WordFiller); }

bool areRings(const SChunk& upper, const SChunk& lower) {
    const bool upperIsRound = Ln_IsRoundReading(upper), lowerIsRound = Ln_IsRoundReading(lower);
    // One ring may be unread if the other looks round, but two unread ones prove nothing. A degree
    // sign above is enough, whatever the lower one was read as.
    return (upperIsRound && (lowerIsRound || Ln_IsUnreadChunk(lower))) || (lowerIsRound && Ln_IsUnreadChunk(upper)) ||
           begins(upper, Sign::Degree);
}

bool isPercentSign(const SChunk& upper, const SChunk& slash, const SChunk& lower, int heightLimit) {
    constexpr int slack = 3;
    const Box &a = upper.box, &b = slash.box, &c = lower.box;
    const bool areSmall = std::max(Box_Height(a), Box_Height(c)) < heightLimit;
    const bool areStaggered = a.top < c.top && a.bottom < c.bottom;
    // The slash may begin up to 2 rows below the top of the upper ring and end up to 2 rows above
    // the bottom of the lower.
    const bool slashSpansBoth = b.top - a.top < slack && c.bottom - b.bottom < slack;
    return areSmall && areStaggered && slashSpansBoth && sharedColumns(a, b) > 1 && sharedColumns(b, c) > 1 &&
           areRings(upper, lower);
}

// The upper ring, or null.
SChunk* Ln_FindPercentTriple(const WordChunk& word) {
    const TextLine& line = *word.line;
    const GroupStats& stats = line.groupStats;
    const int height = 1 + (stats.valid ? stats.boxBottomRow - stats.boxTopRow : line.box.bottom - line.box.top);
    for (SChunk* chunk = word.schunks; chunk && chunk->next && chunk->next->next; chunk = chunk->next) {
        const SChunk& slash = *chunk->next;
        // Both rings must be lower than about three quarters of the line: a height of 30 gives 7 +
        // 15 = 22, so 21 passes.
        if (begins(slash, '/') && isPercentSign(*chunk, slash, *slash.next, height / 4 + height / 2)) return chunk;
    }
    return nullptr;
}

// A dollar stands before its number, and is slender.
void readWornSign(WordChunk& word) {
    for (SChunk& digit : chunksOf(word)) {
        SChunk* sign = digit.next;
        if (!sign || sign->next || !digit.guesses || !startsWith(*digit.guesses, Char::Digit)) continue;
        if (firstCharacter(sign) == '$' && 3 * Box_Width(sign->box) >= 2 * Box_Height(sign->box))
            Lex_SetGuessCode(sign->guesses, '%');
    }
}

} // namespace

void Ln_MakePercentSigns(WordChunk& word) {
    if (!Lang_CharIsEnabled('%')) return;
    // The slash and then the lower ring go into the upper one, whose old readings are dropped so
    // that "%" alone remains. Then the search starts again for another triple.
    while (SChunk* ring = Ln_FindPercentTriple(word)) {
        absorbNext(*ring);
        absorbNext(*ring);
        Sc_FreeGuesses(ring);
        Lex_InsertGuess(ring, "%", nullptr, percentScore);
    }
    readWornSign(word);
}
