/*
 * Counts set bits in packed rows by adding up countPixels over 64-bit words. Ip_CountBits takes a
 * part row by row through inkInRange, which counts a short range in one word and leaves a longer
 * one to countInk.
 */
#include "imaging/bitmap/BitCounts.h"

#include "host/WideOperations.h"
#include "imaging/PixelWords.h"

int countDifferences(const uint64_t* words, const uint64_t* others, const uint64_t* counting, int wordCount) {
    return hostara::inFastestForm([=] {
        int count = 0;
        for (int i = 0; i < wordCount; ++i) count += countPixels((words[i] ^ others[i]) & counting[i]);
        return count;
    });
}

int countInk(const uint8_t* row, int width) {
    return hostara::inFastestForm([=] {
        const int whole = width / pixelsPerWord;
        uint64_t rest = 0;
        // With a width that is a multiple of 64 loadRow reads nothing here, and rest stays 0.
        loadRow(row + whole * 8, width % pixelsPerWord, &rest);
        int count = countPixels(rest);
        for (int i = 0; i < whole; ++i) count += countPixels(loadPixels64(row + i * 8));
        return count;
    });
}

int inkInRange(const uint8_t* row, int firstColumn, int lastColumn) {
    if (firstColumn > lastColumn) return 0;
    const uint8_t* firstByte = row + firstColumn / 8;
    const int before = firstColumn % 8, width = before + lastColumn - firstColumn + 1;
    if (width <= pixelsPerWord) {
        uint64_t pixels = 0;
        loadRow(firstByte, width, &pixels);
        // Columns 10 to 20 give before 2 and width 13; the shift then drops columns 8 and 9.
        return countPixels(pixels << before);
    }
    // countInk starts at a whole byte, so the ink before the range is taken off again.
    return countInk(firstByte, width) - countPixels(*firstByte >> (8 - before));
}

int64_t Ip_CountBits(const ImagePart& part, int depth) {
    const Box& box = part.box;
    int64_t count = 0;
    for (int y = box.top; y <= box.bottom; y++)
        count +=
            inkInRange(part.image.first + y * part.image.bytesPerRow, box.left * depth, (box.right + 1) * depth - 1);
    return count;
}
