#include "fragments/ScanFragment.h"
#include "imaging/rects/BoxSize.h"
#include "lines/chunking/ChunkingSteps.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/Signs.h"
#include "text/TextLine.h"

#include <algorithm>
#include <string_view>
#include <utility>

namespace {

bool isUnit(const SChunk& chunk) {
    constexpr std::string_view units = "CcFf";
    return chunk.guesses && isOneCharacter(*chunk.guesses) && units.find(char(chunk.guesses->name[0])) != units.npos;
}

// At most three fifths as tall as the letter, and well above its foot.
bool isRingBefore(const SChunk& ring, const SChunk& letter) {
    const int height = Box_Height(ring.box), whole = Box_Height(letter.box);
    return isRound(ring.box) && ring.pieces <= 1 && 5 * height <= 3 * whole && 4 * height >= whole &&
           3 * (letter.box.bottom - ring.box.bottom) >= whole;
}

// Behind a figure or an n, as in 40° 26’ and n° 5, the ring must be seen, and stand above the line: old-style figures
// hang below it.
bool isRingBehind(const SChunk& before, const SChunk& ring, const TextLine* line) {
    constexpr uint8_t ordinal = 0xBA; // 1º in languages that have it
    // The bar of an e, as in "12e" with a raised ending, crosses the white within.
    const bool isRing = ring.combs && ring.combs->item->loops == 1 && strokesAcrossMiddle(*ring.combs->item) <= 2 &&
                        (isReadAs(before, 'n') || isRingBefore(ring, before));
    return isRing && line && line->groupStats.valid && !Lang_CharIsEnabled(ordinal) &&
           (beginsWith(&before, Char::Digit) || isReadAs(before, 'n') || isReadAs(before, 'N')) &&
           line->groupStats.baseRow - ring.box.bottom >= Box_Height(ring.box) / 2;
}

bool endsWord(const SChunk& chunk) {
    return std::ranges::all_of(LinkedRange<const SChunk>(chunk.next), [](const SChunk& after) {
        return after.guesses && !startsWith(*after.guesses, Char::Letter | Char::Digit);
    });
}

} // namespace

bool isRound(const Box& box) {
    const int width = Box_Width(box), height = Box_Height(box);
    return 5 * width >= 4 * height && 4 * height >= 3 * width;
}

void Wd_ReadDegreeSigns(WordChunk& word) {
    const SChunk* before = nullptr;
    for (SChunk& chunk : chunksOf(word)) {
        if (isReadAs(chunk, '.')) continue; // Spanish "n.º" and "3.º"
        const SChunk *unit = chunk.next, *digit = std::exchange(before, &chunk);
        const bool hasUnit = unit && isUnit(*unit) && endsWord(*unit) && isRingBefore(chunk, *unit);
        if (!chunk.guesses || !(hasUnit || (digit && endsWord(chunk) && isRingBehind(*digit, chunk, word.line))))
            continue;
        // Right behind a figure, it may still be the e of "12e".
        const bool isSure = hasUnit || digit->next != &chunk || !beginsWith(digit, Char::Digit);
        const int score = chunk.guesses->score;
        const char name[] = {char(Sign::Degree), 0};
        const int evidence = isSure ? Evidence::Settled | Evidence::SeldomMet : 0;
        if (Guess* degree = Lex_InsertGuess(&chunk, name, nullptr, score, evidence)) {
            Sc_PromoteToFront(&chunk, degree);
            while (degree->next) {
                Guess* other = degree->next;
                Sc_DeleteGuess(&chunk, other);
            }
        }
    }
}
