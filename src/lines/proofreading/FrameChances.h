#pragma once

// What the line network says of a passage, in the characters that may be read there, and how likely texts are by it.
//
// A text is spread over the frames: each character takes one or more, and frames between characters may stand anywhere,
// but must between equal ones. Costs are natural logarithms: what costs one more is e times less likely.

#include "classify/strips/LineNetwork.h"

#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// Codes of the page's code page. All dashes count as hyphens and all high quotation marks as straight ones, since their
// forms are settled otherwise.
class LineAlphabet {
public:
    LineAlphabet(); // of the characters that are enabled now

    const LineScript script;

    // The code that the network would say for this one; 0 when it doesn't know it.
    uint8_t plainForm(uint8_t code) const { return plainForms[code]; }
    uint8_t codeOf(size_t lineClass) const { return codes[lineClass]; }
    // With a word's Latin letters as those of the page that look the same, if they all do.
    std::string inOwnLetters(std::string text) const;

private:
    std::array<uint8_t, 256> plainForms{};
    std::array<uint8_t, lineClasses> codes{};
    std::array<uint8_t, 128> ownTwins{}; // of Latin letters on Greek and Cyrillic pages

    void findOwnTwins();
};

inline constexpr uint8_t noCharacter = 0;

struct Chance {
    uint8_t code;
    float chance;
};

class Frame {
public:
    Frame(const FrameAnswer&, const LineAlphabet&);

    float chanceOf(uint8_t code) const;                                        // never 0
    std::span<const Chance> likely() const { return {chances.data(), count}; } // the likeliest first

private:
    std::array<Chance, 12> chances;
    size_t count = 0;
};

using Frames = std::span<const Frame>;

std::vector<Frame> framesOf(const LineStrip&, const LineAlphabet&); // asks the network

// Of all ways to spread the text, together.
float costOfText(std::string_view, Frames);

struct PlacedCharacter {
    float frame; // its middle
    float chance;
};

// The likeliest way to spread it. There must be one.
std::vector<PlacedCharacter> placesOf(std::string_view, Frames);
