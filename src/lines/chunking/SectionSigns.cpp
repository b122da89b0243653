/*
 * Corrects the reading of § and € from the shape of their ink. Wd_ReadSectionSigns walks the
 * chunks in order and remembers the one before, which isEuro needs. Both tests ask
 * strokesAcrossMiddle for four strokes in a single fragment and differ in the loops, one for § and
 * none for €, so a chunk passes at most one of them.
 */
#include "classify/languages/CharTables.h"
#include "fragments/ScanFragment.h"
#include "imaging/rects/BoxSize.h"
#include "lines/chunking/ChunkingSteps.h"
#include "text/ChunkReadings.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/Signs.h"
#include "text/SpanWalk.h"

#include <cstdlib>
#include <string_view>

namespace {

// Two bows and the loop between them, or the two bars of a euro
bool hasFourStrokes(const SChunk& chunk, int loops) {
    const bool isOnePiece = chunk.combs && !chunk.combs->next;
    return isOnePiece && chunk.combs->item->loops == loops && strokesAcrossMiddle(*chunk.combs->item) == 4;
}

bool isSection(const SChunk& chunk) {
    constexpr std::string_view alike = "Ss$5\xA7";
    return chunk.guesses && alike.find(char(firstCharacter(&chunk))) != alike.npos && hasFourStrokes(chunk, 1);
}

// Behind a number, as in "20€", it passes for a 6 or C. A curled 2 has four strokes, too.
bool isEuro(const SChunk& chunk, const SChunk* before) {
    // At the first chunk, before is null, so the box tests depend on the digit test in front of
    // them.
    return beginsWith(before, Char::Digit) && !isReadAs(chunk, '2') && hasFourStrokes(chunk, 0) &&
           8 * std::abs(chunk.box.top - before->box.top) <= Box_Height(before->box) &&
           8 * std::abs(chunk.box.bottom - before->box.bottom) <= Box_Height(before->box);
}

void readAs(SChunk& chunk, int sign, int score) {
    const char name[] = {char(sign), 0};
    if (Guess* guess = Lex_InsertGuess(&chunk, name, nullptr, score))
        Sc_PromoteToFront(&chunk, guess, Evidence::Settled | Evidence::SeldomMet);
}

}

int strokesAcrossMiddle(const ScanFragment& fragment) {
    const int middle = centreColumn(fragment.box);
    // Starts two rows above the box, so that a span in the top row counts as a stroke. From top
    // row 3, spans in rows 3, 4, 5 and 9 make two strokes, as only 9 leaves a gap.
    int strokes = 0, lastRow = fragment.box.top - 2;
    forEachSpan(fragment, [&](const SpanCell& span) {
        if (span.first > middle || span.last < middle) return;
        strokes += span.row > lastRow + 1;
        lastRow = span.row;
    });
    return strokes;
}

void Wd_ReadSectionSigns(WordChunk& word) {
    constexpr int likely = 800;
    const uint8_t euro = Lang_CodeOf(u'€');
    const SChunk* before = nullptr;
    for (SChunk& chunk : chunksOf(word)) {
        if (isSection(chunk)) readAs(chunk, Sign::Section, bestScore(chunk));
        if (isEuro(chunk, before)) readAs(chunk, euro, likely);
        before = &chunk;
    }
}
