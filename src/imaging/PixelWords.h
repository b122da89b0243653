#pragma once

// Pixels in words. A word holds 64 (or 32) pixels with the leftmost in its top bit, whatever the machine's byte
// order. Nothing else turns bytes round: image rows are bytes everywhere, words exist only while they are worked on.

#include <cstdint>
#include <cstring>

inline constexpr int pixelsPerWord = 64;

inline uint64_t loadPixels64(const uint8_t* from) {
    uint64_t bytes;
    std::memcpy(&bytes, from, sizeof bytes);
    return __builtin_bswap64(bytes);
}

inline void storePixels64(uint8_t* to, uint64_t pixels) {
    uint64_t bytes = __builtin_bswap64(pixels);
    std::memcpy(to, &bytes, sizeof bytes);
}

inline uint32_t loadPixels32(const uint8_t* from) {
    uint32_t bytes;
    std::memcpy(&bytes, from, sizeof bytes);
    return __builtin_bswap32(bytes);
}

inline void storePixels32(uint8_t* to, uint32_t pixels) {
    uint32_t bytes = __builtin_bswap32(pixels);
    std::memcpy(to, &bytes, sizeof bytes);
}

inline int wordsForPixels(int width) { return (width + pixelsPerWord - 1) / pixelsPerWord; }
inline int bytesForPixels(int width) { return (width + 7) / 8; }

// The first count (0 to 64) pixels of a word.
inline uint64_t firstPixels(int count) { return count <= 0 ? 0 : ~uint64_t(0) << (pixelsPerWord - count); }

// The pixels of a row's last word that belong to the image.
inline uint64_t lastWordMask(int width) { return firstPixels((width - 1) % pixelsPerWord + 1); }

// A part of a word: that many of its bytes, 1 to 8, belong to the image.
inline uint64_t loadFirstBytes(const uint8_t* from, int count) {
    uint64_t pixels = 0;
    for (int i = 0; i < count; ++i) pixels |= uint64_t(from[i]) << (56 - 8 * i);
    return pixels;
}

// Reads a row into wordsForPixels(width) words; what lies after the width reads as blank. Touches the bytes of the
// width alone.
inline void loadRow(const uint8_t* row, int width, uint64_t* words) {
    int whole = width / pixelsPerWord;
    for (int i = 0; i < whole; ++i) words[i] = loadPixels64(row + i * 8);
    int rest = width % pixelsPerWord;
    if (rest != 0) words[whole] = loadFirstBytes(row + whole * 8, bytesForPixels(rest)) & firstPixels(rest);
}

// Writes the bytes of the width. The last byte's bits after the width become blank.
inline void storeRow(const uint64_t* words, int width, uint8_t* row) {
    int whole = width / pixelsPerWord;
    for (int i = 0; i < whole; ++i) storePixels64(row + i * 8, words[i]);
    int rest = width % pixelsPerWord;
    if (rest == 0) return;
    const uint64_t last = words[whole] & firstPixels(rest);
    for (int i = 0; i < bytesForPixels(rest); ++i) row[whole * 8 + i] = uint8_t(last >> (56 - 8 * i));
}
