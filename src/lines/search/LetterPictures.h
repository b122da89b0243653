#pragma once

// What the letters of this page look like, learnt from words that were surely read.

#include "text/WordChunk.h"

#include <array>
#include <cstdint>
#include <vector>

struct SChunk;

// Ink by columns, from left to right. A column has a bit for each row.
struct InkColumns {
    static constexpr int rows = 64, baseBit = 16; // the row that letters stand on; higher bits lie above it
    std::vector<uint64_t> columns;
    int scale = 1; // of so many rows and columns one is kept
    int left = 0;  // on the page

    int width() const { return int(columns.size()); }
    int columnAt(int x) const { return (x - left) / scale; }
    int countInk() const;
};
// Of the word's chunks from the first up to `end`.
InkColumns inkOf(const WordChunk&, SChunk* first, const SChunk* end);

class LetterPicture {
public:
    LetterPicture(uint8_t code, const InkColumns& print);
    void add(const InkColumns& print); // of the same width

    int width() const { return int(ink.size()); }
    int prints() const { return seen; }
    const std::vector<uint64_t>& shape() const { return ink; } // by column
    // In how many pixels the letter differs from what starts at the column.
    int misfit(const InkColumns&, int start) const;

    uint8_t code;
    int scale;

private:
    void summarise();

    int seen = 0, doubt = 0;                                   // what the pixels that differ from print to print cost
    std::vector<std::array<uint8_t, InkColumns::rows>> counts; // of the prints with ink there
    std::vector<uint64_t> everInked;                           // where that is more than none
    std::vector<uint64_t> ink, sure;
};

class LetterPictures {
public:
    void learn(const WordChunk&);
    const std::vector<LetterPicture>& all() const { return pictures; }

private:
    void learn(uint8_t code, const InkColumns& print);

    std::vector<LetterPicture> pictures;
    std::array<int, 256> printsSeen{}; // by code
};

// Between readings that are about equally good, a letter is the one that looks like it elsewhere on the page. Lexicons
// and neighbours have had their say: they know neither "office1" nor "Ilford".
void Wd_ReadByPictures(WordChunk&, const LetterPictures&);
