#pragma once

// One reading that was seen for a learnt letter. Its record owns it.

#include "text/Guess.h"

#include <cstdint>
#include <type_traits>

// What speaks for it.
struct LetterSupport {
    // The word's width signature that the evidence came from; 0: none, manyWords: several.
    int64_t evidence;
    int confidence; // 0 to 100
    int bestScore, weight;
    int unsureHits, hits, sureHits, misses;
    uint32_t lastUse; // the number of the last letter that was learnt as it

    static constexpr int64_t manyWords = -1;
};

struct AlterEntry : LetterSupport {
    AlterEntry* next;
    LetterSupport ofFinishedPages; // all 0: they did not show it
    int8_t slant;                  // as in CodePair. Whether print has serifs is seen in words, not in single letters.
    uint8_t name[6];
};

static_assert(std::is_trivially_copyable_v<AlterEntry>);
