/*
 * Turns chunks into columns of bits and merges the prints of a letter into pictures that can be
 * compared with other ink. inkOf paints chunks on a shared grid whose rows are counted from the
 * word's base, so prints from different lines match row by row. Learning picks clear single
 * characters, then adds each to the picture nearest to it or starts another. After an added print
 * the picture works out anew which pixels are inked and which vary too much to count.
 */
#include "lines/search/LetterPictures.h"

#include "classify/referencelines/ReferenceLines.h"
#include "imaging/bitmap/BitCounts.h"
#include "imaging/rects/BoxSize.h"
#include "text/ChunkRaster.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/TextLine.h"

#include <algorithm>
#include <bit>
#include <climits>

namespace {

int scaleOf(const WordChunk& word) {
    constexpr int tallest = 46; // capital that fits above the base with its accent
    const int height = word.line && word.line->estimate ? Est_LineHeight(*word.line->estimate) : Box_Height(word.box);
    // Rounds up: a height of 46 keeps every row, 47 every second one.
    return std::max((height + tallest - 1) / tallest, 1);
}

void paint(SChunk& chunk, int baseRow, InkColumns& ink) {
    ByteRaster scratch;
    const ByteRaster& raster = rasterOf(chunk, scratch);
    const int width = std::min(raster.width, Box_Width(chunk.box)); // the box may have changed since
    // All chunks share the grid that begins at ink.left. With scale 2, ink from 100 and a box from
    // 103, the first column is 2, which is page column 104 and x = 1 in the chunk.
    const int first = (chunk.box.left - ink.left + ink.scale - 1) / ink.scale, step = ink.scale;
    const int firstX = first * step + ink.left - chunk.box.left;
    for (int y = 0; y < raster.height; ++y) {
        const int above = baseRow - chunk.box.top - y, bit = above / step + InkColumns::baseBit;
        // Rows between the kept ones, and those more than 16 kept rows below the base or over 47
        // above it, are left out.
        if (above % step || bit < 0 || bit >= InkColumns::rows) continue;
        const uint8_t* pixels = raster.row(y);
        uint64_t* column = ink.columns.data() + first;
        for (int x = firstX; x < width; x += step) *column++ |= uint64_t{pixels[x] != 0} << bit;
    }
}

} // namespace

int InkColumns::countInk() const {
    int ink = 0;
    for (const uint64_t column : columns) ink += countPixels(column);
    return ink;
}

InkColumns inkOf(const WordChunk& word, SChunk* first, const SChunk* end) {
    InkColumns ink{.columns = {}, .scale = scaleOf(word), .left = INT_MAX};
    int right = 0;
    for (const SChunk* chunk = first; chunk != end; chunk = chunk->next) {
        ink.left = std::min(ink.left, chunk->box.left);
        right = std::max(right, chunk->box.right);
    }
    ink.columns.resize(size_t(ink.columnAt(right) + 1));
    for (SChunk* chunk = first; chunk != end; chunk = chunk->next) paint(*chunk, word.baseRow, ink);
    return ink;
}

LetterPicture::LetterPicture(uint8_t code, const InkColumns& print)
    : code(code), scale(print.scale), counts(print.columns.size()), everInked(counts.size()) {
    add(print);
}

void LetterPicture::add(const InkColumns& print) {
    constexpr int enough = 100;
    // The counts are bytes, so some limit below 256 is needed; from here on the picture stays as
    // it is.
    if (seen == enough) return;
    ++seen;
    for (size_t x = 0; x < counts.size(); ++x) {
        everInked[x] |= print.columns[x];
        for (uint64_t left = print.columns[x]; left; left &= left - 1) ++counts[x][size_t(std::countr_zero(left))];
    }
    summarise();
}

void LetterPicture::summarise() {
    ink.assign(counts.size(), 0);
    sure.assign(counts.size(), ~uint64_t{0});
    int unsure = 0;
    for (size_t x = 0; x < counts.size(); ++x)
        for (uint64_t left = everInked[x]; left; left &= left - 1) {
            const int row = std::countr_zero(left), count = counts[x][size_t(row)];
            const uint64_t bit = uint64_t{1} << row;
            if (2 * count > seen) ink[x] |= bit;
            // Of 10 prints, 6 with ink make the pixel inked, but 3 to 7 leave it unsure, so it
            // isn't compared.
            if (4 * count <= seen || 4 * count >= 3 * seen) continue;
            sure[x] &= ~bit;
            ++unsure;
        }
    // Unsure pixels cost 35 in 100 each wherever the picture is laid: 20 of them add 7.
    doubt = unsure * 35 / 100;
}

int LetterPicture::misfit(const InkColumns& print, int start) const {
    const int shared = std::clamp(print.width() - start, 0, width());
    int differing = countDifferences(print.columns.data() + start, ink.data(), sure.data(), shared);
    for (int x = shared; x < width(); ++x) differing += countPixels(ink[size_t(x)] & sure[size_t(x)]);
    return doubt + differing;
}

void LetterPictures::learn(const WordChunk& word) {
    constexpr int clear = 700, enough = 20;
    if (word.baseRow <= 0) return;
    for (SChunk& chunk : chunksOf(word)) {
        const Guess* reading = chunk.guesses;
        if (!reading || !isOneCharacter(*reading) || isUnread(*reading) || reading->score < clear) continue;
        // Later prints teach little, but other faces may come.
        int& seen = printsSeen[reading->name[0]];
        if (++seen <= enough || seen % 4 == 0) learn(reading->name[0], inkOf(word, &chunk, chunk.next));
    }
}

void LetterPictures::learn(uint8_t code, const InkColumns& print) {
    LetterPicture* nearest = nullptr;
    int least = print.countInk() / 5; // what differs more is of another face
    for (LetterPicture& picture : pictures) {
        // Counts are kept by column, so only prints of equal width can be merged.
        if (picture.code != code || picture.scale != print.scale || picture.width() != print.width()) continue;
        const int misfit = picture.misfit(print, 0);
        if (misfit > least) continue;
        least = misfit;
        nearest = &picture;
    }
    // A new entry may move the others in memory, which invalidates pointers into the list, such as
    // those an InkFitting holds.
    if (nearest)
        nearest->add(print);
    else
        pictures.emplace_back(code, print);
}
