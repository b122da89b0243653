#pragma once

// Judges a letter as it stands in its word: by its own ink, the ink on either side and its height on the line. Unlike
// the templates and the networks of the shape file it tells a letter from a part of one and from two that touch.

#include "imaging/bitmap/ByteRaster.h"

#include <array>
#include <cstdint>
#include <optional>
#include <string_view>

inline constexpr int placedRows = 18, ownColumns = 14, columnsBeside = 5;
inline constexpr int placedFeatures = placedRows * (ownColumns + 2 * columnsBeside) + 4;
using PlacedFeatures = std::array<int16_t, placedFeatures>;

struct PlacedLetter {
    const ByteRaster& word; // all its ink
    const ByteRaster& own;  // the letter's
    int left, top;          // of the letter in the word
    int xRow, baseRow;      // the first row of small letters in the word and the last one
    bool isCutLeft, isCutRight;
};

PlacedFeatures placedFeaturesOf(const PlacedLetter&);

// Characters that share a picture also where size and place are seen; each other one stands for itself.
inline constexpr std::string_view placedClasses[] = {
    "O0", "Il|", "1", "!", "\"", "#", "$", "%", "&", "'`", "(", ")", "*", "+", ",", "-", ".", "/", "2", "3", "4", "5",
    "6",  "7",   "8", "9", ":",  ";", "<", "=", ">", "?",  "@", "A", "B", "C", "D", "E", "F", "G", "H", "J", "K", "L",
    "M",  "N",   "P", "Q", "R",  "S", "T", "U", "V", "W",  "X", "Y", "Z", "[", "]", "_", "a", "b", "c", "d", "e", "f",
    "g",  "h",   "i", "j", "k",  "m", "n", "o", "p", "q",  "r", "s", "t", "u", "v", "w", "x", "y", "z"};
inline constexpr int noLetter = int(std::size(placedClasses)); // a part of one, or several
// -1: none.
int placedClassOf(int code);

// Whether the page is in a script that the network knows.
bool Cls_KnowsPlacedLetters();

// How likely each class is, in thousandths; `noLetter` stands last.
using PlacedChances = std::array<int, noLetter + 1>;
PlacedChances placedChances(const PlacedFeatures&);
