#pragma once

// In many faces without serifs I and l are both bare strokes, but capitals are a little lower than b, d, h and k.

#include <map>

struct WordChunk;

class StrokeHeights {
public:
    // Of a known word.
    void learn(const WordChunk&);

    // 'I' or 'l' where the page's letters of about this height tell it so far, else 0.
    char strokeOf(int height) const;

private:
    std::map<int, int> capitals, ascenders; // how many there were of each height
};
