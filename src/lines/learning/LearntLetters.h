#pragma once

// The table of learnt letters for the page's resolution and recognition mode.

#include "lines/learning/AlterEntry.h"
#include "lines/learning/LetterTemplates.h"

#include <array>

struct SizeRange {
    int least = 32767, most = 0;
    void widen(int size);
};

struct LetterTable {
    static constexpr int bucketCount = 100;
    static constexpr int widthOfBucket = 4;

    std::array<MpdRecord*, bucketCount> buckets{}; // by width
    SizeRange heights, widths;
    uint32_t readingsAdded = 0; // ever
    int readings = 0;
    int mode = 0, xDpi = 0, yDpi = 0;
};

LetterTable& letterTable();
int bucketOf(int width);

// A letter with that picture, filed in the table.
MpdRecord& addLetter(const SChunk&);
AlterEntry& addReading(MpdRecord&, const Guess&);
// The entry of this very reading, in the same style; null: there is none.
AlterEntry* findReading(const MpdRecord&, const Guess&);
// The same for a reading that came from a learnt letter. Null for others, too.
AlterEntry* Wd_FindAlterEntry(const Guess&);
// The reading counts as just used.
void touch(AlterEntry&);

int learntConfidence(const AlterEntry&);

// How good a reading is that was learnt for a letter at this distance; between minimum and 1000.
int scoreOfLearnt(const AlterEntry&, int distance, int minimum);
