#pragma once

// One reading that was seen for a learnt letter, with what speaks for it. Its record owns it.

#include "text/Guess.h"

#include <cstdint>
#include <type_traits>

struct AlterEntry {
    AlterEntry* next;
    // The word's width signature that the evidence came from; 0: none, manyWords: several.
    int64_t evidence;
    int confidence; // 0 to 100
    int bestScore, weight;
    int unsureHits, hits, sureHits, misses;
    int8_t slant; // as in CodePair. Whether print has serifs is seen in words, not in single letters.
    uint8_t name[6];

    static constexpr int64_t manyWords = -1;
};

static_assert(std::is_trivially_copyable_v<AlterEntry>);
