#pragma once

// Where the ink of a chunk begins and ends, column by column or row by row.

#include <vector>

struct SChunk;

// Page positions of the first and the last ink. Without ink they stay as made.
struct InkExtent {
    int min = 32767, max = 0;
    bool hasInk() const { return min <= max; }
};

std::vector<InkExtent>
Blob_ColumnExtremes(const SChunk&); // by column of its box: the rows of the topmost and lowest ink
std::vector<InkExtent>
Blob_RowExtremes(const SChunk&); // by row of its box: the columns of the leftmost and rightmost ink
