#pragma once

// In most faces without serifs I and l are both bare strokes, but not quite of one size: capitals are a little lower
// than b, d, h and k, and often a little thicker.

#include <map>
#include <utility>

struct Box;
struct WordChunk;

class StrokeSizes {
public:
    // Of strokes that can only be one of them, by the letters beside them, and of the letters that are as high.
    void learn(const WordChunk&);

    // How much likelier an I is so large than an l, as a natural logarithm. Near 0 where the page has not told.
    float speakForCapital(const Box&) const;

private:
    struct Counts {
        std::map<std::pair<int, int>, int> capitals, smallLetters; // by height and width
    };
    Counts strokes, heights; // the latter without widths

    static float speakForCapital(int height, int width, const Counts&);
};
