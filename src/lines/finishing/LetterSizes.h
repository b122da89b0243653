#pragma once

// How large letters that look alike are on this page: an I is mostly a little lower and thicker than an l, and a 0
// narrower than an O.

#include <map>
#include <utility>

struct Box;
struct WordChunk;

class LetterSizes {
public:
    // Of letters that can only be one of them, by those beside them.
    void learn(const WordChunk&);

    // How much likelier the one of two letters is so large than the other, as a natural logarithm. Near 0 where the
    // page has not told.
    float speakFor(char one, char other, const Box&) const;
    float speakForI(const Box&) const; // than for l

private:
    using Counts = std::map<std::pair<int, int>, int>; // by height and width
    std::map<char, Counts> sizes;
    Counts capitalHeights, tallHeights; // of H and others, and of h and others; without widths

    static float compare(const Counts& one, const Counts& other, int height, int width);
};
