#pragma once

// What the confidence network is told of a reading: first its own features, then those of its word.

#include <array>
#include <cstddef>
#include <cstdint>

struct Guess;
struct SChunk;
struct WordChunk;

inline constexpr size_t readingFeatures = 33, wordFeatures = 28;
using ConfidenceInput = std::array<int16_t, readingFeatures + wordFeatures>;

void Wd_ReadingFeatures(const SChunk&, const Guess&, ConfidenceInput&);
void Wd_WordFeatures(const WordChunk&, ConfidenceInput&);
