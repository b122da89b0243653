/*
 * Reads ‰ and, on the Cyrillic code page, № from chunks such as % and N, by the rings within or
 * behind them. Where the ring is a chunk of its own, readAs merges it into the sign before it
 * gives the new reading.
 */
#include "classify/languages/CharTables.h"
#include "fragments/ScanFragment.h"
#include "imaging/rects/BoxSize.h"
#include "lines/chunking/ChunkingSteps.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/SegmentChunk.h"
#include "text/Signs.h"

namespace {

int ringsIn(const SChunk& chunk) {
    int rings = 0;
    for (const Comb* comb = chunk.combs; comb; comb = comb->next) rings += comb->item->loops;
    return rings;
}

// No letter is as low as the ring.
bool hasRingBehind(const SChunk& chunk) {
    return chunk.next && ringsIn(*chunk.next) == 1 && 3 * Box_Height(chunk.next->box) <= 2 * Box_Height(chunk.box);
}

void readAs(SChunk& chunk, uint8_t sign, int parts) {
    // Read first, as the readings it comes from are freed below.
    const int score = bestScore(chunk);
    if (parts > 1) Sc_MergeRun(&chunk, parts);
    Sc_FreeGuesses(&chunk);
    if (Guess* guess = Lex_InsertGuess(&chunk, "%", nullptr, score, Evidence::Settled | Evidence::SeldomMet))
        Lex_SetGuessCode(guess, sign);
}

void readPerMille(SChunk& sign) {
    // A sign 25 wide and 20 high is wide, as 125 > 120; without a ring apart it also needs three
    // loops.
    const bool isRingApart = hasRingBehind(sign), isWide = 5 * Box_Width(sign.box) > 6 * Box_Height(sign.box);
    if (isRingApart || (isWide && ringsIn(sign) > 2)) readAs(sign, Sign::PerMille, isRingApart ? 2 : 1);
}

}

void Wd_ReadSignsWithRing(WordChunk& word) {
    constexpr char number = '\xB9';
    for (SChunk& chunk : chunksOf(word)) {
        if (isReadAs(chunk, '%')) readPerMille(chunk);
        if (Lang_CodePage() != WindowsPage::Cyrillic) continue;
        // One loop in the next chunk means that it has a comb, so a second one can be asked for.
        const bool hasRingOverBar = hasRingBehind(chunk) && chunk.next->combs->next;
        if (isReadAs(chunk, number) || (isReadAs(chunk, 'N') && hasRingOverBar))
            readAs(chunk, Sign::Number, hasRingOverBar ? 2 : 1);
    }
}
