#include "lines/finishing/ReadingDecisions.h"

#include "classify/referencelines/ReferenceLines.h"
#include "fragments/ScanFragment.h"
#include "imaging/rects/BoxSize.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/TextLine.h"

#include <algorithm>

namespace {

enum class Size { Unknown, Small, Capital };

// Without its dot or accent. The pieces of a broken letter belong together.
int heightOfBody(const SChunk& chunk) {
    if (!Lang_CharHasAttr(chunk.guesses->name[0], Look::Stacked)) return Box_Height(chunk.box);
    int tallest = 0;
    for (const Comb* comb = chunk.combs; comb; comb = comb->next)
        tallest = std::max(tallest, Box_Height(comb->item->box));
    return tallest;
}

// The line's letters show how tall small ones and capitals are. Where the letter stands says nothing here: on
// typewritten lines each one stands as high as its type bar was bent.
Size sizeOf(const SChunk& chunk, const Estimate& estimate) {
    int trust[3];
    const int x = (chunk.box.left + chunk.box.right) / 2;
    const int base = Est_ValueAt(RefLine::Base, estimate, x, trust[0]);
    const int small = base - Est_ValueAt(RefLine::SmallTop, estimate, x, trust[1]) + 1;
    const int capital = base - Est_ValueAt(RefLine::CapitalTop, estimate, x, trust[2]) + 1;
    if (!trust[0] || !trust[1] || !trust[2] || 8 * capital < 9 * small) return Size::Unknown;
    const int above = heightOfBody(chunk) - small, range = capital - small;
    if (5 * above <= 2 * range) return Size::Small;
    return 5 * above >= 3 * range ? Size::Capital : Size::Unknown;
}

bool isSurely(const SChunk& chunk, uint32_t kind) {
    return chunk.guesses && isOneCharacter(*chunk.guesses) && startsWith(*chunk.guesses, kind) &&
           !Lang_CaseTwin(chunk.guesses->name[0]);
}

// The other case, if only the size tells it: of p and P also the place does, there are tall small letters, and accents
// touch many a letter. The Turkish i and İ differ below their dots.
int twinOf(const Guess& reading) {
    const int code = reading.name[0], twin = isOneCharacter(reading) ? Lang_CaseTwin(code) : 0;
    const int small = startsWith(reading, Char::Small) ? code : twin;
    const bool isLow = Lang_CharShapeClass(small, Shape::Top | Shape::Bottom) == (Shape::TopX | Shape::OnBase);
    return isLow || small == 'i' ? twin : 0;
}

} // namespace

bool isTallAsCapital(const SChunk& chunk, const WordChunk& word) {
    return word.line && word.line->estimate && sizeOf(chunk, *word.line->estimate) == Size::Capital;
}

void settleCaseBySize(WordChunk& word) {
    if (!word.line || !word.line->estimate) return;
    bool hasSmall = false;
    for (const SChunk& chunk : chunksOf(word)) {
        hasSmall = hasSmall || isSurely(chunk, Char::Small);
        if (&chunk != word.schunks && isSurely(chunk, Char::Capital)) return;
    }
    if (!hasSmall) return;
    bool isStart = true;
    for (SChunk* chunk = word.schunks; chunk; chunk = chunk->next) {
        Guess* best = chunk->guesses;
        if (!best || !startsWith(*best, Char::Letter)) continue;
        const int twin = twinOf(*best);
        if (twin) {
            const Size size = sizeOf(*chunk, *word.line->estimate);
            const bool isCapital = startsWith(*best, Char::Capital);
            if (isCapital ? size == Size::Small || (!isStart && size == Size::Unknown)
                          : isStart && size == Size::Capital)
                Lex_SetGuessCode(best, twin);
        }
        isStart = false;
    }
}
