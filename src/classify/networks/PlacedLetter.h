#pragma once

// Judges a letter as it stands in its word: by its own ink, the ink on either side and its height on the line. Unlike
// the templates and the networks of the shape file it tells a letter from a part of one and from two that touch.

#include "imaging/bitmap/ByteRaster.h"

#include <array>
#include <cstdint>
#include <map>
#include <optional>
#include <string_view>
#include <vector>

inline constexpr int placedRows = 18, ownColumns = 14, columnsBeside = 5;
inline constexpr int placedFeatures = placedRows * (ownColumns + 2 * columnsBeside) + 4;
using PlacedFeatures = std::array<int16_t, placedFeatures>;

struct PlacedLetter {
    const ByteRaster& own; // its ink
    int left, top;         // in the word
    bool isCutLeft, isCutRight;
};

// A word whose letters are judged. Letters that begin or end at the same column share what stands beside them there.
class PlacedWord {
public:
    // All its ink, which must stay as it is; the first row of small letters in it and the last one.
    PlacedWord(const ByteRaster& ink, int xRow, int baseRow);

    PlacedFeatures featuresOf(const PlacedLetter&);
    // The mark of a footnote: all letters that the network knows stand on the line.
    bool isRaised(const PlacedLetter&) const;

    // The part of a source pixel that falls into a cell.
    struct Share {
        int source, cell;
        float part;
    };

private:
    using InkBeside = std::array<std::array<int16_t, columnsBeside>, placedRows>;

    const ByteRaster* ink;
    int baseRow;
    float xHeight, cell /*of the picture, in pixels*/, top;
    std::vector<Share> rowShares;            // of its ink, once a letter was judged
    std::map<int, InkBeside> before, behind; // by the letter's first column and by the one after its last

    const InkBeside& inkBefore(int column);
    const InkBeside& inkBehind(int column);
    InkBeside paintBeside(int first, int end, float start);
};

// Characters that share a picture also where size and place are seen; each other one stands for itself.
inline constexpr std::string_view placedClasses[] = {
    "O0", "Il|", "1", "!", "\"", "#", "$", "%", "&", "'`", "(", ")", "*", "+", ",", "-", ".", "/", "2", "3", "4", "5",
    "6",  "7",   "8", "9", ":",  ";", "<", "=", ">", "?",  "@", "A", "B", "C", "D", "E", "F", "G", "H", "J", "K", "L",
    "M",  "N",   "P", "Q", "R",  "S", "T", "U", "V", "W",  "X", "Y", "Z", "[", "]", "_", "a", "b", "c", "d", "e", "f",
    "g",  "h",   "i", "j", "k",  "m", "n", "o", "p", "q",  "r", "s", "t", "u", "v", "w", "x", "y", "z"};
inline constexpr int noLetter = int(std::size(placedClasses)); // a part of one, or several
// -1: none.
int placedClassOf(int code);

// How likely each class is, in thousandths; `noLetter` stands last.
using PlacedChances = std::array<int, noLetter + 1>;
PlacedChances placedChances(const PlacedFeatures&);
