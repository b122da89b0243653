#include "imaging/bitmap/BitCounts.h"

#include "imaging/PixelWords.h"

#include <algorithm>

namespace {

constexpr int wordsAtATime = 31; // so that no byte counter overflows

int sumOfBytes(uint64_t counters) {
    constexpr uint64_t evenBytes = 0x00FF00FF00FF00FF;
    uint64_t pairs = (counters & evenBytes) + (counters >> 8 & evenBytes);
    return int(pairs * 0x0001000100010001 >> 48);
}

}

int countDifferences(const uint64_t* words, const uint64_t* others, const uint64_t* counting, int wordCount) {
    int count = 0;
    for (int start = 0; start < wordCount; start += wordsAtATime) {
        uint64_t counters = 0;
        for (int i = start; i < std::min(start + wordsAtATime, wordCount); ++i)
            counters += inkByBytes((words[i] ^ others[i]) & counting[i]);
        count += sumOfBytes(counters);
    }
    return count;
}

int countInk(const uint8_t* row, int width) {
    int count = 0, whole = width / pixelsPerWord;
    for (int start = 0; start < whole; start += wordsAtATime) {
        uint64_t counters = 0;
        for (int i = start; i < std::min(start + wordsAtATime, whole); ++i)
            counters += inkByBytes(loadPixels64(row + i * 8));
        count += sumOfBytes(counters);
    }
    uint64_t rest = 0;
    loadRow(row + whole * 8, width % pixelsPerWord, &rest);
    return count + sumOfBytes(inkByBytes(rest));
}

int inkInRange(const uint8_t* row, int firstColumn, int lastColumn) {
    if (firstColumn > lastColumn) return 0;
    const uint8_t* firstByte = row + firstColumn / 8;
    const int before = firstColumn % 8, width = before + lastColumn - firstColumn + 1;
    if (width <= pixelsPerWord) {
        uint64_t pixels = 0;
        loadRow(firstByte, width, &pixels);
        return sumOfBytes(inkByBytes(pixels << before));
    }
    return countInk(firstByte, width) - countInk(firstByte, before);
}

int64_t Ip_CountBits(const ImagePart& part, int depth) {
    const Box& box = part.box;
    int64_t count = 0;
    for (int y = box.top; y <= box.bottom; y++)
        count +=
            inkInRange(part.image.first + y * part.image.bytesPerRow, box.left * depth, (box.right + 1) * depth - 1);
    return count;
}
