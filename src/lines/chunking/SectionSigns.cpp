#include "fragments/ScanFragment.h"
#include "imaging/rects/BoxSize.h"
#include "lines/chunking/ChunkingSteps.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/Signs.h"
#include "text/SpanWalk.h"

#include <string_view>

namespace {

bool isSection(const SChunk& chunk) {
    constexpr std::string_view alike = "Ss$5\xA7";
    constexpr int strokes = 4; // of two bows and the loop between them
    const bool isOnePiece = chunk.combs && !chunk.combs->next;
    return isOnePiece && chunk.guesses && alike.find(char(firstCharacter(&chunk))) != alike.npos &&
           chunk.combs->item->loops == 1 && strokesAcrossMiddle(*chunk.combs->item) == strokes;
}

}

int strokesAcrossMiddle(const ScanFragment& fragment) {
    const int middle = centreColumn(fragment.box);
    int strokes = 0, lastRow = fragment.box.top - 2;
    forEachSpan(fragment, [&](const SpanCell& span) {
        if (span.first > middle || span.last < middle) return;
        strokes += span.row > lastRow + 1;
        lastRow = span.row;
    });
    return strokes;
}

void Wd_ReadSectionSigns(WordChunk& word) {
    constexpr char name[] = {char(Sign::Section), 0};
    for (SChunk& chunk : chunksOf(word)) {
        if (!isSection(chunk)) continue;
        Guess* section = Lex_InsertGuess(&chunk, name, nullptr, bestScore(chunk));
        if (section) Sc_PromoteToFront(&chunk, section, Evidence::Settled | Evidence::SeldomMet);
    }
}
